/*
 * Copies the page ids of each registered layer, so that they can be compared or printed after the
 * layers have changed.
 */
#include "client/ui/pages/UILayoutSnapshot.h"

#include "client/ui/pages/UIItemManager.h"
#include "engine/core/Describe.h"

namespace Quillmark::UI
{
static const auto description = Engine::Describe<UILayoutSnapshot>("Quillmark.UI.UILayoutSnapshot")
                                    .Members<&UILayoutSnapshot::LayoutData, &UILayoutSnapshot::Update,
                                             &UILayoutSnapshot::Recycle, &UILayoutSnapshot::PrintSnapshot>();

void UILayoutSnapshot::Update(const UIItemManager &aManager)
{
    LayoutData.clear();
    // A registered layer without pages gets an empty list, one that isn't registered gets no
    // entry.
    for (int32_t order = int32_t(EUILay::SCENE); IsLay(order); ++order)
        if (const UILay *lay = aManager.GetUILay(order)) LayoutData[order] = lay->Pages();
}

std::string UILayoutSnapshot::PrintSnapshot() const
{
    std::string text;
    for (const auto &[order, pages] : LayoutData)
    {
        text += std::to_string(order) + "\n";
        for (const int32_t id : pages) text += "\t" + std::to_string(id) + "\n";
    }
    return text;
}
}
