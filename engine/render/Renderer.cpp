#include "engine/render/Renderer.h"

#include "engine/core/Time.h"
#include "engine/render/Camera.h"
#include "engine/render/Drawable.h"
#include "engine/render/FrameCost.h"
#include "engine/render/MeshRenderer.h"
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
    const bool isElsewhere = aTarget && aTarget != mTarget.Get();
    if (isElsewhere || mIsElsewhere)
    {
        // The camera's own target keeps its depth and masks meanwhile.
        const Engine::Painter::Layers before = mPainter.Exchange(isElsewhere ? Engine::Painter::Layers() : mLayers);
        if (!mIsElsewhere) mLayers = before;
        mIsElsewhere = isElsewhere;
    }
    if (RenderTexture *target = aTarget ? aTarget : mTarget.Get()) target->Target();
    else mSurface.Target();
}

void Renderer::Begin()
{
    mPainter.Flush();
    mIsElsewhere = false;
    mPainter.Exchange({});
    SetTarget(nullptr);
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
    Begin();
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
    if (!aCamera) return DrawSeen(mSeen);

    mTarget = aCamera->Target;
    Begin();
    Clear(aCamera->Background);
    mPainter.Replace(aCamera->Replacement.Get());

    RenderPasses passes;
    Features.Each([](auto &&aCall) { Guard("a feature of the renderer", aCall); }, *aCamera, passes);
    std::ranges::stable_sort(passes, {}, &RenderPass::Moment);
    auto next = passes.cbegin();
    const auto drawPassesBefore = [&](int32_t aMoment)
    {
        for (; next != passes.cend() && (*next)->Moment < aMoment; ++next)
            Guard("a pass of the renderer", [&] { (*next)->Draw(*this, *aCamera); });
    };
    const auto clear = std::ranges::partition_point(mSeen, &Drawable::IsSolid, &Seen::Rank);
    drawPassesBefore(RenderPass::AFTER_SOLID);
    DrawSeen({mSeen.begin(), clear});
    drawPassesBefore(RenderPass::AFTER_TRANSPARENT);
    DrawSeen({clear, mSeen.end()});
    drawPassesBefore(INT32_MAX);
    mPainter.Flush();
    mPainter.Replace(nullptr);
}

void Renderer::DrawSeen(std::span<const Seen> aSeen)
{
    for (const Seen &seen : aSeen)
        Guard([&] { return seen.What->CallName("Draw"); }, [&] { seen.What->Draw(mPainter); });
    mPainter.Flush();
}

void Renderer::Gather(const Camera *aCamera, const Matrix &aToView)
{
    const View view(aToView);
    const Vector3 forward = aCamera ? aCamera->Transform().Forward() : Vector3(0);

    const Shader *replacement = aCamera ? aCamera->Replacement.Get() : nullptr;
    const std::string &tag = aCamera ? aCamera->ReplacementTag : "";

    mSeen.clear();
    mHearing.clear();
    mFound.clear();
    if (aCamera) MeshRenderer::Find(view, mFound);
    const auto add = [&](Drawable &aDrawable)
    {
        const SceneObject &owner = aDrawable.Owner();
        if (aCamera && owner.HearsCameras()) mHearing.push_back(&owner);
        const uint64_t rank = aDrawable.Rank();
        const float distance = glm::dot(forward, aDrawable.Place());
        const int32_t kind = aDrawable.Kind();
        const bool isSolid = Drawable::IsSolid(rank);
        mSeen.push_back(
            {rank, isSolid ? kind : 0, isSolid ? distance : -distance, kind, aDrawable.InstanceId(), &aDrawable});
    };
    const auto isFor = [&](const Drawable &aDrawable)
    {
        if (aCamera && !(aCamera->Layers >> aDrawable.Owner().Layer() & 1)) return false;
        if (!aDrawable.IsFor(aCamera)) return false;
        return !replacement || tag.empty() ||
               (aDrawable.Material() && aDrawable.Material()->Shader && !replacement->Tag(tag).empty() &&
                aDrawable.Material()->Shader->Tag(tag) == replacement->Tag(tag));
    };
    for (Drawable *drawable : mFound)
        if (isFor(*drawable)) add(*drawable);
    for (Drawable *drawable : Drawable::Active())
        if (isFor(*drawable) && view.Sees(drawable->Bounds())) add(*drawable);

    const auto key = [](const Seen &aSeen)
    { return std::tuple(aSeen.Rank, aSeen.Group, aSeen.Distance, aSeen.Kind, aSeen.Id); };
    if (!std::ranges::is_sorted(mSeen, {}, key)) std::ranges::sort(mSeen, {}, key);
}
}
