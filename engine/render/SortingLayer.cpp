/*
 * Keeps one program-wide list of layer names, lowest first, and turns a name into its index there,
 * which is the rank.
 */
#include "engine/render/SortingLayer.h"

#include "engine/core/Describe.h"

#include <algorithm>

namespace Engine
{
static const auto description = Describe<SortingLayer>("Engine.SortingLayer").Members<&SortingLayer::SetNames>();

static std::vector<std::string> &Names()
{
    static std::vector<std::string> names{"Default"};
    return names;
}

void SortingLayer::SetNames(std::vector<std::string> aNames)
{
    aNames.insert(aNames.begin(), "Default");
    Names() = std::move(aNames);
}

SortingLayer::SortingLayer(const std::string &aName)
{
    const auto name = std::ranges::find(Names(), aName);
    if (name == Names().end()) throw std::invalid_argument("there is no sorting layer \"" + aName + "\"");
    mRank = int32_t(name - Names().begin());
}

// A rank may outlast a change of the names, so it is cut to the list: rank 5 among 3 names gives
// index 2. "Default" is put into each new list, so size minus one can't wrap.
const std::string &SortingLayer::Name() const { return Names()[std::min(size_t(mRank), Names().size() - 1)]; }
}
