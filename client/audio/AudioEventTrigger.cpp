/*
 * Plays and stops sounds by their event names through SoundManager, from one list for each kind of
 * component. The component's kind chooses the list that is played, while stopping doesn't ask for
 * it. Button and tween sounds wait for a call from outside. Effects also start by themselves:
 * enabling notes the time and fills the waiting set, and each update plays those whose delay has
 * passed.
 */
#include "client/audio/AudioEventTrigger.h"

#include "client/audio/SoundManager.h"
#include "engine/core/Describe.h"
#include "engine/core/Time.h"

#include <algorithm>

using namespace Engine;
using Trigger = AudioEventTrigger;

static const auto kinds =
    Describe<Trigger::ComponentType>("AudioEventTrigger.ComponentType")
        .Members<Trigger::ComponentType::Button, Trigger::ComponentType::Tween, Trigger::ComponentType::Effect>();
static const auto base =
    Describe<Trigger::DataBase>("AudioEventTrigger.DataBase").Members<&Trigger::DataBase::audioEvent>();
static const auto button = Describe<Trigger::ButtonTypeData, Trigger::DataBase>("AudioEventTrigger.ButtonTypeData")
                               .Members<&Trigger::ButtonTypeData::isOnPointerDown>();
static const auto tween = Describe<Trigger::TweenTypeData, Trigger::DataBase>("AudioEventTrigger.TweenTypeData")
                              .Members<&Trigger::TweenTypeData::progress, &Trigger::TweenTypeData::clockwise>();
static const auto effect = Describe<Trigger::EffectTypeData, Trigger::DataBase>("AudioEventTrigger.EffectTypeData")
                               .Members<&Trigger::EffectTypeData::delayTime>();
// PlayAudio has two overloads, so its bare name would be ambiguous here; each cast picks one.
static const auto description =
    Describe<Trigger, Component>("AudioEventTrigger")
        .Members<&Trigger::componentType, &Trigger::buttonTypeList, &Trigger::tweenTypeList, &Trigger::effectTypeList,
                 static_cast<void (Trigger::*)(int32_t)>(&Trigger::PlayAudio),
                 static_cast<void (Trigger::*)(int32_t, bool)>(&Trigger::PlayAudio), &Trigger::PlayAudioByIndex,
                 &Trigger::StopAudio, &Trigger::StopAll>();

/// The entry at that place or the nearest one, to be played or stopped; nothing of an empty list.
template <class T>
static void Do(void (SoundManager::*aWhat)(const std::string &), const std::vector<T> &aList, int32_t aIndex)
{
    // This must come before the clamp, whose upper bound would be -1 for an empty list, below the
    // lower one. With three entries, index 7 becomes 2 and -1 becomes 0.
    if (aList.empty()) return;
    const size_t index = size_t(std::clamp(aIndex, 0, int32_t(aList.size()) - 1));
    (SoundManager::Instance().*aWhat)(aList[index].audioEvent);
}

void Trigger::PlayAudio(int32_t aIndex)
{
    if (componentType == ComponentType::Button) Do(&SoundManager::PlayAudio, buttonTypeList, aIndex);
}

void Trigger::PlayAudio(int32_t /*aIndex*/, bool aIsOnPointerDown)
{
    if (componentType != ComponentType::Button) return;
    // The index plays no part here: each entry of the phase is heard, not just one.
    for (const ButtonTypeData &entry : buttonTypeList)
        if (entry.isOnPointerDown == aIsOnPointerDown) SoundManager::Instance().PlayAudio(entry.audioEvent);
}

void Trigger::PlayAudioByIndex(int32_t aIndex)
{
    switch (componentType)
    {
    case ComponentType::Button: return Do(&SoundManager::PlayAudio, buttonTypeList, aIndex);
    case ComponentType::Tween: return Do(&SoundManager::PlayAudio, tweenTypeList, aIndex);
    case ComponentType::Effect: return Do(&SoundManager::PlayAudio, effectTypeList, aIndex);
    }
}

void Trigger::StopAudio(int32_t aIndex) { Do(&SoundManager::StopAudio, buttonTypeList, aIndex); }

void Trigger::StopAll()
{
    const auto stop = [](const auto &aList)
    {
        for (const DataBase &entry : aList) SoundManager::Instance().StopAudio(entry.audioEvent);
    };
    stop(buttonTypeList);
    stop(tweenTypeList);
    stop(effectTypeList);
}

void Trigger::BeginEffects()
{
    mEnableTime = Time::UnscaledNow();
    // Cleared before the kind is checked, so nothing from an earlier start is left waiting,
    // whatever the kind is now.
    mWaiting.clear();
    if (componentType != ComponentType::Effect) return;
    // A set holds each event once, so entries that share an event are heard once per start.
    for (const EffectTypeData &entry : effectTypeList) mWaiting.insert(entry.audioEvent);
}

void Trigger::OnUpdate()
{
    if (mWaiting.empty()) return;
    // The delay is tested first, so an event isn't taken out too early. Erasing gives 1 only the
    // first time: with the same event at 0.5 and 2 seconds, it plays once 0.5 has passed and not
    // again at 2.
    for (const EffectTypeData &entry : effectTypeList)
        if (entry.delayTime <= Time::UnscaledNow() - mEnableTime && mWaiting.erase(entry.audioEvent))
            SoundManager::Instance().PlayAudio(entry.audioEvent);
}
