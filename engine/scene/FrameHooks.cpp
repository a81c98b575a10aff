/*
 * Keeps a list of components for each frame hook and calls them in the order in which they came.
 * Enter puts a component that hasn't started into the START list alone; Start then moves it on to
 * the lists of the hooks for which its class has marks. Each component remembers its places, so it
 * can leave without a search. A place that is left becomes null and is closed up only when that
 * hook is next called.
 */
#include "engine/scene/FrameHooks.h"

namespace Engine
{
constinit std::array<FrameHooks::List, size_t(EFrameHook::COUNT)> FrameHooks::sLists;

void FrameHooks::Enter(Component &aComponent)
{
    const uint32_t marks = aComponent.Type().Marks & ((1u << int(EFrameHook::COUNT)) - 1);
    if (!marks) return;
    if (aComponent.mStage != Component::EStage::STARTED) return Put(aComponent, EFrameHook::START);
    for (EFrameHook hook : {EFrameHook::STEP, EFrameHook::UPDATE, EFrameHook::LATE_UPDATE})
        if (marks >> int(hook) & 1) Put(aComponent, hook);
}

void FrameHooks::Leave(Component &aComponent)
{
    if (!aComponent.mPlaces) return;
    for (size_t hook = 0; hook < sLists.size(); ++hook) Take(aComponent, EFrameHook(hook));
}

void FrameHooks::Put(Component &aComponent, EFrameHook aHook)
{
    // A place is the index plus 1, since 0 means that the component isn't in that list.
    auto &components = sLists[size_t(aHook)].Components;
    components.push_back(&aComponent);
    if (!aComponent.mPlaces) aComponent.mPlaces = std::make_unique<Component::Places>();
    (*aComponent.mPlaces)[size_t(aHook)] = uint32_t(components.size());
}

void FrameHooks::Take(Component &aComponent, EFrameHook aHook)
{
    uint32_t &place = (*aComponent.mPlaces)[size_t(aHook)];
    if (!place) return;
    List &list = sLists[size_t(aHook)];
    // Erasing here would shift the components behind it, while their places and a loop in Call
    // still go by the old indices.
    list.Components[place - 1] = nullptr;
    list.HasGaps = true;
    place = 0;
}

void FrameHooks::CloseGaps(EFrameHook aHook)
{
    List &list = sLists[size_t(aHook)];
    if (!std::exchange(list.HasGaps, false)) return;
    std::erase(list.Components, nullptr);
    for (size_t i = 0; i < list.Components.size(); ++i) (*list.Components[i]->mPlaces)[size_t(aHook)] = uint32_t(i + 1);
}

void FrameHooks::Begin(Component &aComponent)
{
    // Enter goes by the stage, so the stage has to change first, or the component would land in
    // the START list again. All this comes before OnStart, so a component whose OnStart throws
    // counts as started.
    Take(aComponent, EFrameHook::START);
    aComponent.mStage = Component::EStage::STARTED;
    Enter(aComponent);
}

template <auto Hook>
void FrameHooks::Call(EFrameHook aHook)
{
    CloseGaps(aHook);
    const auto &components = sLists[size_t(aHook)].Components;
    Component *component = nullptr;
    // The count is fixed beforehand: whoever enters during the loop is appended behind it and
    // waits for the next call.
    for (size_t i = 0, count = components.size(); i < count;)
    {
        try // around many calls: to enter it costs as much as one of them
        {
            while (i < count)
            {
                // The index moves on before the hook runs, so after an exception the outer loop
                // goes on with the next component.
                component = components[i++];
                if (!component) continue;
                if (aHook == EFrameHook::START) Begin(*component);
                (component->*Hook)();
            }
        }
        catch (...)
        {
            ReportException(component->CallName(NameOf<Hook>()));
        }
    }
}

void FrameHooks::Start() { Call<&Component::OnStart>(EFrameHook::START); }
void FrameHooks::Step() { Call<&Component::OnStep>(EFrameHook::STEP); }
void FrameHooks::Update() { Call<&Component::OnUpdate>(EFrameHook::UPDATE); }
void FrameHooks::LateUpdate() { Call<&Component::OnLateUpdate>(EFrameHook::LATE_UPDATE); }
}
