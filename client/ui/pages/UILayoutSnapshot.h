#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <vector>

namespace Quillmark::UI
{
class UIItemManager;

/// Which pages are open in which layer, as it was at one moment.
class UILayoutSnapshot
{
public:
    void Update(const UIItemManager &aManager);
    void Recycle() { LayoutData.clear(); }
    /// A line for each layer, and below it one for each of its pages.
    std::string PrintSnapshot() const;

    /// The pages' ids, the topmost last, by the layers' order.
    std::map<int32_t, std::vector<int32_t>> LayoutData;
};
}
