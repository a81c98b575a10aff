/*
 * Passes the contacts of a ball on to script functions. OnTouch and OnPart each hand Tell a pair
 * of them, of which it calls the one for solid contacts or the one for triggers.
 */
#include "client/ui/widgets/ReboundBallCompnent.h"

#include "engine/core/Describe.h"
#include "engine/physics/FlatBody.h"
#include "engine/physics/FlatCollider.h"
#include "engine/scene/SceneObject.h"

using namespace Engine;

namespace Quillmark::UI
{
using Ball = ReboundBallCompnent;

static const auto description =
    Describe<Ball, Component>("Quillmark.UI.ReboundBallCompnent")
        .Members<&Ball::targetType, &Ball::targetId, &Ball::clothRender, &Ball::clothRingRender,
                 &Ball::SetColliderEnter2DLuaback, &Ball::SetColliderExit2DLuaback, &Ball::SetTriggerEnter2DLuaback,
                 &Ball::SetTriggerExit2DLuaback>();

void Ball::Tell(const FlatContact &aContact, const Function &aCollision, const Function &aTrigger)
{
    const Function &function = aContact.IsSolid ? aCollision : aTrigger;
    if (!function || function->IsGone()) return; // the ball may outlive the game's scripts
    FlatCollider *other = aContact.Other.Get();
    const auto *body = other ? other->Owner().GetAbove<FlatBody>() : nullptr;
    Ball *mark = other ? other->Owner().Get<Ball>() : nullptr;
    // The other collider may belong to an object below its body, so the mark is looked for on the
    // collider's own object first and then on the body's. Without either, the script gets null.
    if (!mark && body) mark = body->Owner().Get<Ball>();
    if (aContact.IsSolid) Delegate<void(Ball *, const FlatContact &)>{function}(mark, aContact);
    else Delegate<void(Ball *, FlatCollider *)>{function}(mark, other);
}
}
