/*
 * Registers the filter modes under their names, so that descriptions can refer to them.
 */
#include "client/sky/passes/FilterMode.h"

#include "engine/core/Describe.h"

static const auto description = Engine::Describe<FilterMode>("FilterMode")
                                    .Members<FilterMode::Point, FilterMode::Bilinear, FilterMode::Trilinear>();
