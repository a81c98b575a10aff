#pragma once

#include "client/lua/EUILay.h"
#include "engine/scene/Component.h"

namespace Quillmark::UI
{
/// A layer of the screen: the pages that are open in it, the last on top.
class UILay : public Engine::Component
{
public:
    /// False if there can be no layer of that order.
    bool Create(int32_t aOrder, const std::string &aName);
    void Release();

    // Of pages by their ids; -1 stands for none.
    void AddLast(int32_t aPageId);
    void Remove(int32_t aPageId) { std::erase(mPages, aPageId); }
    int32_t IndexOf(int32_t aPageId) const;
    int32_t At(int32_t aIndex) const;
    int32_t GetLast() const { return mPages.empty() ? -1 : mPages.back(); }
    bool HavePage() const { return !mPages.empty(); }
    const std::vector<int32_t> &Pages() const { return mPages; }

    Engine::Transform &LayRoot() const { return Transform(); }
    /// That of the sorting layer, too.
    const std::string &LayName() const { return mName; }
    int32_t Order() const { return mOrder; }

private:
    std::string mName;
    int32_t mOrder = 0;
    std::vector<int32_t> mPages;
};

/// One of `EUILay`, the root too.
constexpr bool IsLay(int32_t aLay) { return aLay >= int32_t(EUILay::SCENE) && aLay <= int32_t(EUILay::UIROOT); }
}
