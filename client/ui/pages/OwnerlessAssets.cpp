/*
 * Holds assets that belong to no page, one entry per asset key, until the lowest page of the main
 * layer closes. Add stores the reference and marks whether it is meant for the following page.
 * GiveBackOld then returns the entries whose time is over, and GiveBackAll returns everything.
 */
#include "client/ui/pages/OwnerlessAssets.h"

#include "client/ui/pages/UILuaPage.h"
#include "client/ui/pages/UIProxy.h"
#include "engine/core/Time.h"

using namespace Engine;
using Quillmark::AssetManager::AssetReference;
using Quillmark::AssetManager::AssetReferencePtr;

namespace Quillmark::UI
{
namespace
{
struct Entry
{
    AssetReferencePtr Kept; // the latest: one is enough, however often it is loaded
    int32_t Loads = 0;
    int64_t Frame = 0;
    bool IsForNext = false;
};
std::unordered_map<std::string, Entry> entries; // by the assets' keys

bool IsLeaving(const UIPageBase &aPage) { return aPage.IsClosing || aPage.IsCloseWanted; }

void ChooseStackBottom()
{
    const UIProxy *proxy = UIProxy::Instance();
    // A page once chosen stays chosen until it is reset or ends.
    if (UILuaPage::currentStackBottomPage || !proxy || !proxy->rootMain) return;
    for (const Engine::Transform *child : proxy->rootMain->Children())
    {
        auto *page = child->Owner().Get<UILuaPage>();
        if (page && IsLeaving(*page)) continue;
        UILuaPage::currentStackBottomPage = page;
        return;
    }
}

void GiveBack(const Entry &aEntry)
{
    AssetReference::Pool->Restore(aEntry.Kept);
    // Every load was counted, though one reference was kept: after three loads of one asset, three
    // are taken off.
    UILuaPage::assetCount -= aEntry.Loads;
}
}

void OwnerlessAssets::Add(const AssetReferencePtr &aReference)
{
    if (!aReference || aReference->AssetKey().empty()) return;
    ChooseStackBottom();
    const UILuaPage *lowest = UILuaPage::currentStackBottomPage.Get();
    Entry &entry = entries[aReference->AssetKey()];
    entry = {aReference, entry.Loads + 1, Time::Frame(), lowest && IsLeaving(*lowest)};
    ++UILuaPage::assetCount;
}

void OwnerlessAssets::GiveBackOld()
{
    // Without this reset, ChooseStackBottom would keep the closing page as its choice.
    UILuaPage::currentStackBottomPage = nullptr;
    ChooseStackBottom();
    const bool hasNext = bool(UILuaPage::currentStackBottomPage);
    for (auto next = entries.begin(); next != entries.end();)
    {
        // The iterator moves on before the erase below, which invalidates only the erased entry.
        const auto entry = next++;
        const bool isNew = hasNext && entry->second.Frame == Time::Frame();
        // The exchange stands first, so that the mark is used up even for a new entry; it carries
        // an asset over one closing, not over the next.
        if (std::exchange(entry->second.IsForNext, false) || isNew) continue;
        GiveBack(entry->second);
        entries.erase(entry);
    }
    if (entries.empty()) UILuaPage::currentStackBottomPage = nullptr;
}

void OwnerlessAssets::GiveBackAll()
{
    for (const auto &[asset, entry] : std::exchange(entries, {})) GiveBack(entry);
}
}
