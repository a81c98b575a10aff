/*
 * Describes the timeline asset and the types nested in it, each under its own name, during static
 * initialisation.
 */
#include "engine/animation/Timeline.h"

#include "engine/core/Describe.h"

namespace Engine
{
static const auto kinds = Describe<Timeline::EKind>("Engine.Timeline.EKind")
                              .Members<Timeline::EKind::ANIMATION, Timeline::EKind::ACTIVATION>();
// Only the stored values are listed; a clip's end is worked out from them.
static const auto clips = Describe<Timeline::Clip>("Engine.Timeline.Clip")
                              .Members<&Timeline::Clip::Start, &Timeline::Clip::Length, &Timeline::Clip::Animation>();
static const auto tracks = Describe<Timeline::Track>("Engine.Timeline.Track")
                               .Members<&Timeline::Track::Name, &Timeline::Track::Kind, &Timeline::Track::Clips>();
// Tracks hold no scene objects here: the director's own track type adds the binding.
static const auto description = Describe<Timeline, Asset>("Engine.Timeline").Members<&Timeline::Tracks>();
}
