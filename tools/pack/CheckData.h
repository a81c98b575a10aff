#pragma once

#include "tools/pack/MadePart.h"

/// Makes what the client would make of the part's templates, sound banks and other JSONs: names that don't exist and
/// values that don't fit are faults. Main thread only.
void CheckData(const Part &aPart, Faults &aFaults);
