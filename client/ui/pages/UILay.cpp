/*
 * Looks up and changes the list of page ids that makes up one screen layer, and lets scripts read
 * it. An id is in the list at most once, and its position is its depth.
 */
#include "client/ui/pages/UILay.h"

#include "engine/core/Describe.h"

#include <algorithm>

using namespace Engine;

namespace Quillmark::UI
{
/// Scripts read the pages as `lay[0]`; another name that it hasn't is nothing.
static Value Item(const UILay &aLay, const Value &aKey)
{
    int32_t index = 0;
    // A key that can't be read as an integer gives an empty value, while an integer outside the
    // list gives -1.
    return aKey.To(TypeOf<int32_t>(), &index) ? Value(aLay.At(index)) : Value();
}

static const auto description = Describe<UILay, Component>("Quillmark.UI.UILay")
                                    .Members<&UILay::Create, &UILay::Release, &UILay::HavePage, &UILay::IndexOf>()
                                    .Method<&UILay::Order>("EOrder")
                                    .Method<&Item>("__index")
                                    .Derived<&UILay::Pages>()
                                    .Derived<&UILay::LayRoot>()
                                    .Derived<&UILay::LayName>("Name")
                                    .Derived<&UILay::Order>();

bool UILay::Create(int32_t aOrder, const std::string &aName)
{
    // Checked before anything is set, so a refused order leaves the layer as it was.
    if (!IsLay(aOrder)) return false;
    mOrder = aOrder;
    mName = aName;
    mPages.clear();
    return true;
}

void UILay::Release()
{
    mPages.clear();
    mOrder = 0;
    mName.clear();
}

void UILay::AddLast(int32_t aPageId)
{
    // A page that is listed already keeps its place and doesn't move to the top.
    if (IndexOf(aPageId) < 0) mPages.push_back(aPageId);
}

int32_t UILay::IndexOf(int32_t aPageId) const
{
    const auto found = std::ranges::find(mPages, aPageId);
    return found == mPages.end() ? -1 : int32_t(found - mPages.begin());
}

int32_t UILay::At(int32_t aIndex) const
{
    return aIndex >= 0 && aIndex < int32_t(mPages.size()) ? mPages[size_t(aIndex)] : -1;
}
}
