#pragma once

#include "tools/pack/MadePart.h"

/// Makes what the client would make of the part's templates and other JSONs: names that don't exist, values that don't
/// fit and what can't work are faults. Main thread only.
void CheckData(const Part &aPart, MadePart &aMade, Faults &aFaults);
/// Has the shaders of these parts compiled as the client would: what a graphics card can't use is a fault. Where
/// there is no card, not even one of software, they are packed and checked anew each time. Main thread only.
void CheckShaders(const std::vector<std::pair<const Part *, MadePart *>> &aParts, Faults &aFaults);
