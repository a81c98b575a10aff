#pragma once

#include "tools/pack/MadePart.h"

#include <set>

/// Which bundles each bundle needs, directly or by way of others, as indices of the parts. References that lead to
/// nothing, or in a ring, and assets that a list can't tell apart are among the faults.
std::vector<std::set<size_t>> FindDependencies(const std::vector<Part> &aParts, const std::vector<MadePart> &aMade,
                                               Faults &aFaults);
