#pragma once

#include "tools/pack/MadePart.h"

/// Makes what the client would make of the part's templates and other JSONs: names that don't exist, values that don't
/// fit and what can't work are faults. Main thread only.
void CheckData(const Part &aPart, Faults &aFaults);
