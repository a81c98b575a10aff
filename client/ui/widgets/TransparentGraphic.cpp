#include "client/ui/widgets/TransparentGraphic.h"

#include "engine/core/Describe.h"

using namespace Engine;

static const auto description = Describe<TransparentGraphic, Graphic>("TransparentGraphic");
