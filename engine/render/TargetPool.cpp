/*
 * Lends out render textures and keeps them for reuse. An entry is taken by `Take`, set free by
 * `Release`, and destroyed by `EndFrame` once it has lain idle too long. Entries live in one list
 * shared by the whole program.
 */
#include "engine/render/TargetPool.h"

#include "engine/core/Describe.h"

#include <algorithm>

namespace Engine
{
static const auto description =
    Describe<TargetPool>("Engine.TargetPool")
        .Members<&TargetPool::Take, &TargetPool::Find, &TargetPool::Release, &TargetPool::ReleaseNamed>()
        .Defaults<&TargetPool::Take>({""});

namespace
{
struct Entry
{
    Ref<RenderTexture> Target;
    std::string Name;
    bool IsTaken = true;
    int32_t IdleFrames = 0;
};

std::vector<Entry> all;
}

RenderTexture *TargetPool::Find(const std::string &aName)
{
    // Targets without a name can't be found, so each `Take` without one gets a target of its own.
    if (aName.empty()) return nullptr;
    const auto found =
        std::ranges::find_if(all, [&](const Entry &aEntry) { return aEntry.IsTaken && aEntry.Name == aName; });
    return found == all.end() ? nullptr : found->Target.Get();
}

RenderTexture *TargetPool::Take(const TargetForm &aForm, const std::string &aName)
{
    if (RenderTexture *taken = Find(aName))
    {
        if (taken->Form() == aForm) return taken;
        // Same name but another form: the old one is set free, and the search goes on for one that
        // fits.
        Release(taken);
    }
    // The first free target of that form will do, but one that last had the same name is
    // preferred.
    Entry *best = nullptr;
    for (Entry &entry : all)
        if (!entry.IsTaken && entry.Target && entry.Target->Form() == aForm)
            if (!best || entry.Name == aName) best = &entry; // shaders may still show what it was under that name
    // Adding may move the entries, so `best` is set only afterwards. Callers get the texture, not
    // the entry.
    if (!best) best = &all.emplace_back(Entry{New<RenderTexture>("temporary target", aForm), aName});
    best->Name = aName;
    best->IsTaken = true;
    best->IdleFrames = 0;
    return best->Target.Get();
}

void TargetPool::Release(RenderTexture *aTarget)
{
    for (Entry &entry : all)
        if (aTarget && entry.Target.Get() == aTarget) entry.IsTaken = false;
}

void TargetPool::EndFrame()
{
    constexpr int32_t MOST = 30;
    // Frames count only while it is free, and `Take` starts again at 0: it goes at the end of the
    // 31st idle frame.
    for (Entry &entry : all)
        if (!entry.IsTaken && ++entry.IdleFrames > MOST) DestroyNow(entry.Target);
    // Also drops entries whose target was destroyed elsewhere, even if still taken.
    std::erase_if(all, [](const Entry &aEntry) { return !aEntry.Target; });
}
}
