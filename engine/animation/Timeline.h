#pragma once

#include "engine/animation/AnimationClip.h"

namespace Engine
{
/// What happens to several objects in the course of a scene. A `Director` plays it, and knows which objects they are.
///
///   { "type": "Engine.Timeline",
///     "Tracks": [
///       { "Name": "Hero", "Clips": [{ "Animation": "Assets/Crew/walk.anim", "Length": 4 },
///                                   { "Start": 3.5, "Animation": "Assets/Crew/wave.anim" }] },
///       { "Name": "Flag", "Kind": "ACTIVATION", "Clips": [{ "Start": 2, "Length": 1.5 }] }] }
class Timeline : public Asset
{
public:
    enum class EKind : int32_t
    {
        ANIMATION,  // clips move the object, which then stays as they leave it
        ACTIVATION, // the object is active during the clips, and at no other time
    };
    struct Clip
    {
        /// In seconds. Where one begins before the last has ended, they fade over.
        float Start = 0;
        /// Without one of its own, as long as the animation.
        float Length = 0;
        Ref<AnimationClip> Animation;

        float End() const { return Start + (Length > 0 || !Animation ? Length : Animation->Length()); }
    };
    struct Track
    {
        std::string Name;
        EKind Kind = EKind::ANIMATION;
        std::vector<std::shared_ptr<Clip>> Clips;
    };

    std::vector<Track> Tracks;
};
}
