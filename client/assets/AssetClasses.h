#pragma once

// What scripts load by a path, for those that only hand it on.
namespace Engine
{
class AnimatorController;
class Font;
class Material;
class Shader;
class SkeletonData;
class Sprite;
class SpriteAtlas;
class TextAsset;
class Texture;
}

namespace Quillmark::UIAnimationCurve
{
class AnimationCurveData;
}
