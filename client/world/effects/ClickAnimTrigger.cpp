/*
 * Answers a main press with a routine that fades to "Click", waits animTimeLength seconds and
 * fades to "Sailing".
 */
#include "client/world/effects/ClickAnimTrigger.h"

#include "client/core/Log.h"
#include "engine/core/Describe.h"

using namespace Engine;

static const auto description = Describe<ClickAnimTrigger, Component>("ClickAnimTrigger")
                                    .Members<&ClickAnimTrigger::anim, &ClickAnimTrigger::animTimeLength>();

void ClickAnimTrigger::OnPointerDown(PointerEvent &aEvent)
{
    if (aEvent.IsMain()) Start(Play());
}

Routine ClickAnimTrigger::Play()
{
    GoOverTo("Click");
    co_await Seconds(double(animTimeLength));
    GoOverTo("Sailing");
}

void ClickAnimTrigger::GoOverTo(const char *aClip)
{
    constexpr float SECONDS = 0.2f;
    Animation *animation = anim ? anim.Get() : Owner().Get<Animation>();
    // A missing Animation ends in the same warning as a clip that CrossFade turns down.
    if (!animation || !animation->CrossFade(aClip, SECONDS))
        Quillmark::Framework::Log::Warn(CallName(aClip) + ": there is no such clip");
}
