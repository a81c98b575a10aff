#pragma once

#include "engine/scene/Component.h"

#include <vector>

namespace Engine
{
/// The active components that answer frame hooks, a list for each hook.
class FrameHooks
{
public:
    static void Enter(Component &aComponent);
    static void Leave(Component &aComponent);

    /// Calls the hook of those that are there now, and still are when their turn comes.
    static void Start(); // only then do newcomers get the other hooks
    static void Step();
    static void Update();
    static void LateUpdate();

private:
    struct List
    {
        std::vector<Component *> Components; // none where one left
        bool HasGaps = false;
    };

    static void Put(Component &aComponent, EFrameHook aHook);
    static void Take(Component &aComponent, EFrameHook aHook);
    static void Begin(Component &aComponent);
    static void CloseGaps(EFrameHook aHook);
    template <auto Hook>
    static void Call(EFrameHook aHook);

    static std::array<List, size_t(EFrameHook::COUNT)> sLists;
};
}
