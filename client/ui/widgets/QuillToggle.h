#pragma once

#include "client/ui/widgets/PressScale.h"
#include "engine/scene/Event.h"
#include "engine/ui/Selectable.h"

class QuillToggleGroup;

/// The game's toggle: besides its mark, it shows some objects, hides others and colours graphics while it is on.
class QuillToggle : public Engine::Selectable, public Engine::IPointerClick, public Engine::ISubmit
{
public:
    enum class ToggleTransition : int32_t
    {
        None,
        Fade,
    };
    using ToggleEvent = Engine::Event<bool>;

    /// The mark; it comes and goes at once, whatever the transition says.
    Engine::Ref<Engine::Graphic> graphic;
    ToggleTransition toggleTransition = ToggleTransition::Fade;
    ToggleEvent onValueChanged;
    std::vector<Engine::Ref<Engine::SceneObject>> controlSceneObjects, hideSceneObjects;
    Engine::Color activeColor, unActiveColor{43 / 255.f, 193 / 255.f, 1, 1};
    std::vector<Engine::Ref<Engine::Graphic>> changeColorGraphic;
    /// Plays the `TweenScale` on its object while it is pressed.
    bool isPlayTweenScale = false;
    /// Nobody plays it.
    std::string mSoundStr;

    bool isOn() const { return mIsOn; }
    /// In a group, as that one allows it.
    void SetIsOn(bool aIsOn);
    void Set(bool aValue, bool aSendCallback);
    QuillToggleGroup *group() const;
    void SetGroup(QuillToggleGroup *aGroup);

    void AttachSceneObject(Engine::SceneObject *aObject);
    void RemoveControlObj(Engine::SceneObject *aObject);
    const std::string &soundStr() const { return mSoundStr; }
    void SetSoundStr(const std::string &aSound) { mSoundStr = aSound; }

    void OnPointerClick(Engine::PointerEvent &aEvent) override;
    void OnSubmit() override;
    void OnPointerDown(Engine::PointerEvent &aEvent) override;
    void OnPointerUp(Engine::PointerEvent &aEvent) override;
    void OnEnable() override;
    void OnDisable() override;
    void OnStart() override;
    void OnAnimated() override;

private:
    bool CanPress(const Engine::PointerEvent &aEvent) const;
    void ShowMark();
    void ShowObjects();

    Engine::Ref<QuillToggleGroup> mGroup;
    PressScale mPressScale;
    bool mIsOn = false;
};
