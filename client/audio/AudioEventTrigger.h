#pragma once

#include "engine/scene/Component.h"

#include <set>

/// The sounds of the button, the tween or the effect on its object.
class AudioEventTrigger : public Engine::Component
{
public:
    enum class ComponentType : int32_t
    {
        Button,
        Tween,
        Effect,
    };
    struct DataBase
    {
        std::string audioEvent;
    };
    struct ButtonTypeData : DataBase
    {
        /// Whether the sound plays when the pointer goes down, or else when it goes up.
        bool isOnPointerDown = true;
    };
    struct TweenTypeData : DataBase
    {
        /// The place in the movement, from 0 to 1.
        float progress = 0;
        /// Whether the sound plays while the movement goes forward; otherwise on the way back.
        bool clockwise = true;
    };
    struct EffectTypeData : DataBase
    {
        /// Seconds of real time after the object appears.
        float delayTime = 0;
    };

    ComponentType componentType = ComponentType::Button;
    std::vector<ButtonTypeData> buttonTypeList;
    std::vector<TweenTypeData> tweenTypeList;
    std::vector<EffectTypeData> effectTypeList;

    /// Plays a button's sound at that place, or the nearest; with a phase, all sounds of that phase.
    void PlayAudio(int32_t aIndex);
    void PlayAudio(int32_t aIndex, bool aIsOnPointerDown);
    /// The one at that place of its own kind's list, or the nearest.
    void PlayAudioByIndex(int32_t aIndex);
    void StopAudio(int32_t aIndex);
    void StopAll();
    /// The sounds of an effect from their first one on, each after its delay.
    void BeginEffects();

    void OnEnable() override { BeginEffects(); }
    void OnDisable() override { mWaiting.clear(); }
    void OnUpdate() override;

private:
    double mEnableTime = 0;
    std::set<std::string> mWaiting; // effects that have not been heard since then
};
