#pragma once

#include "engine/physics/FlatContact.h"
#include "engine/render/MeshRenderer.h"
#include "engine/scene/IReused.h"

namespace Quillmark::UI
{
/// Marks a flat body for a game of balls that scripts play, and tells them what it meets: of the other one its mark, or
/// none, and what has touched. Where one of the two is a trigger, both hear of it as such.
class ReboundBallCompnent : public Engine::Component, public Engine::IFlatListener, public Engine::IReused
{
public:
    using Function = std::shared_ptr<const Engine::Callable>;

    /// What they mean is for scripts to say.
    int32_t targetType = 0, targetId = 0;
    Engine::Ref<Engine::MeshRenderer> clothRender, clothRingRender;

    // Each in place of the one before. These get the `FlatContact`,
    void SetColliderEnter2DLuaback(const Function &aFunction) { mCollisionEnter = aFunction; }
    void SetColliderExit2DLuaback(const Function &aFunction) { mCollisionExit = aFunction; }
    // and these the other `FlatCollider`.
    void SetTriggerEnter2DLuaback(const Function &aFunction) { mTriggerEnter = aFunction; }
    void SetTriggerExit2DLuaback(const Function &aFunction) { mTriggerExit = aFunction; }
    void ForgetListeners() override { mCollisionEnter = mCollisionExit = mTriggerEnter = mTriggerExit = nullptr; }

    void OnTouch(const Engine::FlatContact &aContact) override { Tell(aContact, mCollisionEnter, mTriggerEnter); }
    void OnPart(const Engine::FlatContact &aContact) override { Tell(aContact, mCollisionExit, mTriggerExit); }

private:
    static void Tell(const Engine::FlatContact &aContact, const Function &aCollision, const Function &aTrigger);

    Function mCollisionEnter, mCollisionExit, mTriggerEnter, mTriggerExit;
};
}
