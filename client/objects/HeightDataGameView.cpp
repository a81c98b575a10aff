/*
 * Describes HeightDataGameView to the engine as a component, with its point list and InitPoint.
 */
#include "client/objects/HeightDataGameView.h"

#include "engine/core/Describe.h"

static const auto description = Engine::Describe<HeightDataGameView, Engine::Component>("HeightDataGameView")
                                    .Members<&HeightDataGameView::mPointList, &HeightDataGameView::InitPoint>();
