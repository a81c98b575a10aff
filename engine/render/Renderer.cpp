#include "engine/render/Renderer.h"

#include "engine/core/Time.h"
#include "engine/render/Camera.h"
#include "engine/render/Drawable.h"
#include "engine/render/FrameCost.h"
#include "engine/render/Screen.h"
#include "engine/scene/Frame.h"

#include <GLES3/gl3.h>
#include <algorithm>
#include <tuple>

namespace Engine
{
Delegate<void(Camera &, RenderPasses &)> Renderer::Features;

namespace
{
/// Pixels of the screen as a world of their own.
Matrix FromPixels()
{
    const Vector2 size = Screen::Size();
    return {Vector4(2 / size.x, 0, 0, 0), Vector4(0, 2 / size.y, 0, 0), Vector4(0), Vector4(-1, -1, 0, 1)};
}

/// Those of the last frame: cards that draw tile by tile need not fetch them. The painter clears them where it needs
/// some, for that takes others a good part of a simple frame.
void DropMasks()
{
    GLint frame = 0;
    glGetIntegerv(GL_FRAMEBUFFER_BINDING, &frame);
    constexpr GLenum OWN[] = {GL_DEPTH_ATTACHMENT, GL_STENCIL_ATTACHMENT}, WINDOW[] = {GL_DEPTH, GL_STENCIL};
    glInvalidateFramebuffer(GL_FRAMEBUFFER, 2, frame ? OWN : WINDOW);
}
}

Renderer::Renderer(const Surface &aSurface) : mSurface(aSurface)
{
    Frame::On(EPhase::DRAW, Bind(this, &Renderer::DrawFrame));
}

Renderer::~Renderer() { Frame::Off(EPhase::DRAW, Bind(this, &Renderer::DrawFrame)); }

void Renderer::SetTarget(RenderTexture *aTarget)
{
    mPainter.Flush();
    mPainter.ForgetMasks();
    if (RenderTexture *target = aTarget ? aTarget : mTarget.Get()) target->Target();
    else mSurface.Target();
}

void Renderer::Clear(const Color &aBackground)
{
    const bool isFirst = std::ranges::find(mCleared, mTarget) == mCleared.end();
    if (isFirst) mCleared.push_back(mTarget);
    if (!isFirst && aBackground.a <= 0) return;

    const Color color = aBackground.a > 0 ? aBackground : Color{0, 0, 0, 0};
    const float alpha = mTarget ? color.a : 1; // players can't look through the surface
    glColorMask(true, true, true, true);
    glClearColor(color.r * alpha, color.g * alpha, color.b * alpha, alpha);
    glClear(GL_COLOR_BUFFER_BIT);
    if (isFirst) DropMasks();
}

void Renderer::DrawFrame()
{
    const double start = Time::Real();
    const auto time = float(Time::Now());
    ShaderValues::Global.Vectors["_Time"] = Vector4(time / 20, time, time * 2, time * 3);

    mCleared.clear();
    const std::vector<Camera *> cameras = Camera::Active(); // hooks may end some
    for (Camera *camera : cameras)
    {
        if (camera->IsActive()) camera->Owner().Tell<&Component::OnCull>();
        if (camera->IsActive()) DrawView(camera);
    }
    mTarget = nullptr;
    SetTarget(nullptr);
    Clear({0, 0, 0, 0});
    DrawView(nullptr);
    mAudience.TellOfView();

    FrameCost::Now.Submission = Time::Real() - start;
    FrameCost::Last = std::exchange(FrameCost::Now, {});
}

void Renderer::DrawView(Camera *aCamera)
{
    if (aCamera && aCamera->Target != Ref<RenderTexture>() && !aCamera->Target) return; // what it drew on has ended
    const Vector2 size = aCamera ? aCamera->PictureSize() : Screen::Size();
    const Matrix toView = aCamera ? aCamera->ToView(size.x / size.y) : FromPixels();
    Gather(aCamera, toView);
    if (!mHearing.empty() && mAudience.TellOfDrawing(mHearing, *aCamera))
    {
        if (!aCamera->IsActive()) return;
        Gather(aCamera, toView); // as hooks left it
    }
    mPainter.SetView(toView, aCamera ? size.y / aCamera->HeightAt(1) : 1);
    if (!aCamera) return DrawSeen();

    mTarget = aCamera->Target;
    SetTarget(nullptr);
    Clear(aCamera->Background);

    RenderPasses passes;
    Features.Each([](auto &&aCall) { Guard("a feature of the renderer", aCall); }, *aCamera, passes);
    std::ranges::stable_sort(passes, {}, &RenderPass::Moment);
    const auto drawPass = [&](const std::shared_ptr<RenderPass> &aPass)
    { Guard("a pass of the renderer", [&] { aPass->Draw(*this, *aCamera); }); };
    const auto after = std::ranges::lower_bound(passes, RenderPass::AFTER_TRANSPARENT, {}, &RenderPass::Moment);
    std::for_each(passes.begin(), after, drawPass);
    DrawSeen();
    std::for_each(after, passes.end(), drawPass);
    mPainter.Flush();
}

void Renderer::DrawSeen()
{
    const auto before = [](const Seen &aLeft, const Seen &aRight)
    {
        const auto key = [](const Seen &aSeen)
        { return std::tuple(aSeen.Rank, -aSeen.Distance, aSeen.Kind, aSeen.Id); };
        return key(aLeft) < key(aRight);
    };
    if (!std::is_sorted(mSeen.begin(), mSeen.end(), before)) std::sort(mSeen.begin(), mSeen.end(), before);
    for (const Seen &seen : mSeen)
        Guard([&] { return seen.What->CallName("Draw"); }, [&] { seen.What->Draw(mPainter); });
    mPainter.Flush();
}

void Renderer::Gather(const Camera *aCamera, const Matrix &aToView)
{
    const auto row = [&](int aRow)
    { return Vector4(aToView[0][aRow], aToView[1][aRow], aToView[2][aRow], aToView[3][aRow]); };
    const Vector4 x = row(0), y = row(1), depth = row(2), w = row(3);
    const View view{w + x, w - x, w + y, w - y, w + depth, w - depth};
    // Written so that a place which is no number is never seen: it could not be sorted.
    const auto sees = [&](const Bounds &aBounds)
    {
        const auto reach = [&](const Vector4 &aPlane) {
            return glm::dot(Vector3(aPlane), aBounds.Center) + aPlane.w +
                   glm::dot(glm::abs(Vector3(aPlane)), aBounds.Extents);
        };
        return reach(view[0]) > 0 && reach(view[1]) > 0 && reach(view[2]) > 0 && reach(view[3]) > 0 &&
               reach(view[4]) >= 0 && reach(view[5]) >= 0;
    };
    const Vector3 forward = aCamera ? aCamera->Transform().Forward() : Vector3(0);

    mSeen.clear();
    mHearing.clear();
    for (Drawable *drawable : Drawable::Active())
    {
        const SceneObject &owner = drawable->Owner();
        if (aCamera && !(aCamera->Layers >> owner.Layer() & 1)) continue;
        if (!drawable->IsFor(aCamera) || !sees(drawable->Bounds())) continue;
        if (aCamera && owner.HearsCameras()) mHearing.push_back(&owner);
        mSeen.push_back({drawable->Rank(), glm::dot(forward, drawable->Place()), drawable->Kind(),
                         drawable->InstanceId(), drawable});
    }
}
}
