/*
 * Passes events of animation clips on to the UI proxy or to the sound manager. The two event
 * methods drop the event while there is no proxy. The two sound methods share PlayEach and differ
 * in the SoundManager method they hand to it.
 */
#include "client/ui/sounds/AnimationEventHelper.h"

#include "client/audio/SoundManager.h"
#include "client/ui/pages/UIProxy.h"
#include "engine/core/Console.h"
#include "engine/core/Describe.h"

#include <sstream>

using namespace Engine;
using Quillmark::UI::UIProxy;

static const auto description =
    Describe<AnimationEventHelper, Component>("AnimationEventHelper")
        .Members<&AnimationEventHelper::SendLuaEventById, &AnimationEventHelper::SendAnimEvent,
                 &AnimationEventHelper::PlaySound, &AnimationEventHelper::PlayMusic>()
        .Defaults<&AnimationEventHelper::PlaySound>({""})
        .Defaults<&AnimationEventHelper::PlayMusic>({""});

void AnimationEventHelper::SendLuaEventById(int32_t aEventId)
{
    if (UIProxy *proxy = UIProxy::Instance()) proxy->FireLuaEvent(aEventId, {});
}

void AnimationEventHelper::SendAnimEvent(int32_t aEventId)
{
    if (UIProxy *proxy = UIProxy::Instance()) proxy->FireHostcodeEvent(aEventId, {});
}

static void PlayEach(const Component &aOn, const std::string &aNames, void (SoundManager::*aPlay)(const std::string &))
{
    // Logs and goes on: the loop below finds no name in an empty list.
    if (aNames.empty()) Console::Error("<color=yellow>动画事件 参数为空 sceneNode=" + aOn.Name() + "</color>");
    std::istringstream names(aNames);
    // Empty parts are skipped, so "Steps,,Splash" plays two sounds. Blanks aren't trimmed: "Steps,
    // Splash" asks for " Splash".
    for (std::string name; std::getline(names, name, ',');)
        if (!name.empty()) (SoundManager::Instance().*aPlay)(name);
}

void AnimationEventHelper::PlaySound(const std::string &aNames) { PlayEach(*this, aNames, &SoundManager::PlayAudio); }
void AnimationEventHelper::PlayMusic(const std::string &aNames) { PlayEach(*this, aNames, &SoundManager::PlayMusic); }
