/*
 * Describes the press and release sounds of objects, so that templates can keep a list of them on
 * a component.
 */
#include "client/ui/layers/UIBindAudio.h"

#include "engine/core/Describe.h"

using namespace Engine;

namespace Quillmark::Framework::UI
{
// An entry made from its object alone has the press sound on and the other off, with both paths
// empty.
static const auto audio = Describe<UIAudio>("Quillmark.Framework.UI.UIAudio")
                              .Members<&UIAudio::Obj, &UIAudio::playPressAudio, &UIAudio::pressAudioPath,
                                       &UIAudio::playUpAudio, &UIAudio::upAudioPath>()
                              .Constructor<SceneObject *>();
static const auto description =
    Describe<UIBindAudio, Component>("Quillmark.Framework.UI.UIBindAudio").Members<&UIBindAudio::Audios>();
}
