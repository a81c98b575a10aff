/*
 * Tells components when cameras are about to draw their objects, and when they come into view or
 * leave it. Each camera's call adds to a list for the frame; the call after the last camera
 * compares that list with the one from the frame before. Both go through sorted lists without
 * repeats.
 */
#include "engine/render/Audience.h"

#include "engine/render/Camera.h"

#include <algorithm>

namespace Engine
{
namespace
{
using Components = std::vector<Ref<Component>>;

/// An object may have several renderers.
void SortOut(Components &aComponents)
{
    std::sort(aComponents.begin(), aComponents.end());
    aComponents.erase(std::unique(aComponents.begin(), aComponents.end()), aComponents.end());
}

Components Without(const Components &aAll, const Components &aSome)
{
    // Both lists must be sorted, or the difference is wrong.
    Components rest;
    std::set_difference(aAll.begin(), aAll.end(), aSome.begin(), aSome.end(), std::back_inserter(rest));
    return rest;
}

template <auto Hook, class... Args>
void Call(const Components &aComponents, Args &...aArgs)
{
    // A hook may destroy components further down the list, so each reference is resolved just
    // before its call.
    for (const Ref<Component> &reference : aComponents)
        if (Component *component = reference.Get())
            Guard([&] { return component->CallName(NameOf<Hook>()); }, [&] { (component->*Hook)(aArgs...); });
}
}

bool Audience::TellOfDrawing(const std::vector<const SceneObject *> &aObjects, Camera &aCamera)
{
    Components drawn;
    for (const SceneObject *object : aObjects)
        for (Component *component : object->Components())
        {
            if (!component->IsActive()) continue;
            const auto has = [&](ECameraHook aHook) { return component->Type().Marks >> int(aHook) & 1; };
            if (has(ECameraHook::VIEW)) mSeen.push_back(component);
            if (has(ECameraHook::DRAW)) drawn.push_back(component);
        }
    SortOut(drawn);
    Call<&Component::OnDraw>(drawn, aCamera);
    return !drawn.empty();
}

void Audience::TellOfView()
{
    SortOut(mSeen);
    // The new state is in place before a hook runs. With A and B visible before and B, C, B seen
    // now, A hears that it left, C that it came, and B nothing.
    const Components before = std::exchange(mVisible, std::exchange(mSeen, {}));
    const Components left = Without(before, mVisible), came = Without(mVisible, before);
    Call<&Component::OnInvisible>(left);
    Call<&Component::OnVisible>(came);
}
}
