/*
 * Makes the skeleton data's fields known under its type name during static initialisation.
 */
#include "engine/animation/SkeletonData.h"
#include "engine/core/Describe.h"

namespace Engine
{
static const auto description =
    Describe<SkeletonData, Asset>("Engine.SkeletonData")
        .Members<&SkeletonData::Skeleton, &SkeletonData::Atlas, &SkeletonData::Scale, &SkeletonData::DefaultMix>();
}
