/*
 * Blends an object's animation over to a clip given by name, using the animation found when the
 * component was created.
 */
#include "client/app/Avatar.h"

#include "engine/core/Describe.h"
#include "engine/scene/SceneObject.h"

using namespace Engine;

namespace Quillmark::Vesper
{
static const auto description = Describe<Avatar, Component>("Quillmark.Vesper.Avatar").Members<&Avatar::PlayClip>();

void Avatar::OnCreate() { _animation = Owner().Get<Animation>(); }

void Avatar::PlayClip(const std::string &clip)
{
    constexpr float FADE = 0.3f; // seconds
    // Without an animation the call does nothing.
    if (_animation) _animation->CrossFade(clip, FADE);
}
}
