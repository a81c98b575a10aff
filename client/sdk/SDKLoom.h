#pragma once

#include "engine/scene/Component.h"

/// Brings work from other threads to the main one: what is queued runs in the next frame, or after some seconds of game
/// time.
class SDKLoom : public Engine::Component
{
public:
    using Action = Engine::Delegate<void(const Engine::Value &aParam)>;

    /// Makes the one that stays through all scenes. Main thread only.
    static void Initialize();
    static SDKLoom *ins();
    /// From any thread. Before `Initialize` it is dropped, which is logged.
    static void QueueOnMainThread(const Action &aAction, const Engine::Value &aParam, float aTime = 0);

    void OnCreate() override;
    void OnDisable() override;
    void OnUpdate() override;
};
