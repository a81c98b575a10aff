#pragma once

#include "engine/scene/Component.h"

/// What the events of animation clips can do on any object: each calls one of these methods, with its argument.
class AnimationEventHelper : public Engine::Component
{
public:
    // To scripts, and to the client's own listeners. Before there are any screens, nobody hears.
    void SendLuaEventById(int32_t aEventId);
    void SendAnimEvent(int32_t aEventId);

    // "Steps,Splash": one or several, by their names.
    void PlaySound(const std::string &aNames);
    void PlayMusic(const std::string &aNames);
};
