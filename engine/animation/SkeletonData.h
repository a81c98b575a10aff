#pragma once

#include "engine/assets/TextAsset.h"

namespace Engine
{
/// A flat figure that moves by its bones: the files that the drawing tool made of it.
class SkeletonData : public Asset
{
public:
    /// Bones, skins and animations.
    Ref<TextAsset> Skeleton;
    /// Where the skins' parts are in their picture.
    Ref<TextAsset> Atlas;
    float Scale = 0.01f;
    /// Seconds in which one animation goes over into the next.
    float DefaultMix = 0;
};
}
