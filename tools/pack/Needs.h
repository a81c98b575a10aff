#pragma once

#include "tools/pack/MadePart.h"

/// What files count on, and nobody has, is among the faults.
void CheckNeeds(const std::vector<Part> &aParts, const std::vector<MadePart> &aMade, Faults &aFaults);
