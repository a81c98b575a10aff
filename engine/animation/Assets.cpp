/*
 * Makes the controller, its states and the skeleton data known by type name and fields, as a side
 * effect of initialising statics; nothing here has to be called.
 */
#include "engine/animation/AnimatorController.h"
#include "engine/animation/SkeletonData.h"
#include "engine/core/Describe.h"

namespace Engine
{
// Described without a base, while the other two name `Asset`: a state is part of a controller's
// data.
static const auto state = Describe<AnimatorController::State>("Engine.AnimatorState")
                              .Members<&AnimatorController::State::Name, &AnimatorController::State::Clip,
                                       &AnimatorController::State::Speed>();
static const auto controller = Describe<AnimatorController, Asset>("Engine.AnimatorController")
                                   .Members<&AnimatorController::States, &AnimatorController::Parameters>();
static const auto skeleton =
    Describe<SkeletonData, Asset>("Engine.SkeletonData")
        .Members<&SkeletonData::Skeleton, &SkeletonData::Atlas, &SkeletonData::Scale, &SkeletonData::DefaultMix>();
}
