/*
 * Once per frame, draws what the active cameras see: things in view are gathered and sorted, solid
 * ones are drawn first, then the sky, then the others, with passes in between. DrawFrame leads
 * through DrawAll, DrawCamera and DrawView, and a last round without a camera draws what lies over
 * everything. They share mWork, which names the target in use and keeps the painter's layers for
 * each target. A change of target has to flush the painter and swap those layers, as SetTarget
 * does. DrawOnce puts mWork aside so that one camera can draw amid another.
 */
#include "engine/render/Renderer.h"

#include "engine/core/Time.h"
#include "engine/render/Camera.h"
#include "engine/render/Drawable.h"
#include "engine/render/FrameCost.h"
#include "engine/render/MeshRenderer.h"
#include "engine/render/RenderTexture.h"
#include "engine/render/SceneLight.h"
#include "engine/render/Screen.h"
#include "engine/render/ShaderTime.h"
#include "engine/render/TargetPool.h"
#include "engine/scene/Frame.h"

#include <GLES3/gl3.h>
#include <algorithm>
#include <ranges>

namespace Engine
{
Delegate<void(Camera &)> Renderer::Begins;
Delegate<void(Camera &, RenderPasses &)> Renderer::Features;

static Renderer *current = nullptr;

Renderer *Renderer::Current() { return current; }

/// What is in no scene, and for which frame.
static std::pair<std::vector<Ref<Drawable>>, int64_t> guests;

void Renderer::Show(Drawable &aThing)
{
    // The first thing shown in a frame throws out those of earlier frames. If none comes, the old
    // ones stay listed, and Gather passes over them by the frame's number.
    if (std::exchange(guests.second, Time::Frame()) != Time::Frame()) guests.first.clear();
    guests.first.push_back(&aThing);
}

namespace
{
/// Pixels of the screen as a world of their own.
Matrix FromPixels()
{
    const Vector2 size = Screen::Size();
    // These are columns. On a screen of 800 by 600, pixel (0, 0) becomes (-1, -1), (400, 300)
    // becomes (0, 0) and (800, 600) becomes (1, 1); depth is always 0.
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

/// The vertices and the texture that OpenGL draws with next, as they are now.
class PaintersBindings
{
public:
    PaintersBindings()
    {
        glGetIntegerv(GL_VERTEX_ARRAY_BINDING, &mVertices);
        glGetIntegerv(GL_ACTIVE_TEXTURE, &mPlace);
        glGetIntegerv(GL_TEXTURE_BINDING_2D, &mTexture);
    }
    ~PaintersBindings()
    {
        glBindVertexArray(GLuint(mVertices));
        // The place has to be active again before the texture is bound, or the texture would land
        // in whichever place was used last.
        glActiveTexture(GLenum(mPlace));
        glBindTexture(GL_TEXTURE_2D, GLuint(mTexture));
    }
    PaintersBindings(const PaintersBindings &) = delete;

private:
    GLint mVertices = 0, mPlace = 0, mTexture = 0;
};
}

/// Scripts read it too, from the first frame of a game on.
static void TellTime()
{
    const float time = ShaderTime();
    ShaderValues::Global.Vectors["_Time"] = Vector4(time / 20, time, time * 2, time * 3);
}

Renderer::Renderer(const Surface &aSurface) : mSurface(aSurface)
{
    current = this;
    ShaderValues::Tell(&TellTime);
    Frame::On(EPhase::DRAW, Bind(this, &Renderer::DrawFrame));
}

Renderer::~Renderer()
{
    Frame::Off(EPhase::DRAW, Bind(this, &Renderer::DrawFrame));
    current = nullptr;
    if (mSeveral) glDeleteFramebuffers(1, &mSeveral);
}

// Adds empty layers for a target it hasn't met. The reference holds only until the next call,
// which may grow the list and move its entries.
Painter::Layers &Renderer::LayersOf(const Ref<RenderTexture> &aTarget)
{
    for (auto &[target, layers] : mWork.Layers)
        if (target == aTarget) return layers;
    return mWork.Layers.emplace_back(aTarget, Engine::Painter::Layers()).second;
}

void Renderer::Aim()
{
    if (RenderTexture *target = mWork.Target.Get()) target->Target();
    else
    {
        mSurface.Target();
        ++FrameCost::Now.TargetSwitches;
    }
}

void Renderer::SetTarget(RenderTexture *aTarget)
{
    // Checked before anything changes: if it throws, the painter and the target are as they were.
    if (aTarget) aTarget->CheckTarget();
    // What the painter still holds back belongs to the old target and must go there first.
    mPainter.Flush();
    const Ref<RenderTexture> target = aTarget ? aTarget : mWork.Own;
    if (target != mWork.Target)
    {
        // The old target's layers are put away and the new one's fetched, so that coming back
        // later goes on from where the target was left.
        LayersOf(mWork.Target) = mPainter.Exchange({});
        mPainter.Exchange(LayersOf(target));
        mWork.Target = target;
    }
    Aim();
}

void Renderer::Begin(bool aAnew)
{
    mPainter.Flush();
    if (aAnew)
    {
        mWork.Layers.clear();
        mPainter.Exchange({});
        mWork.Target = mWork.Own;
    }
    SetTarget(nullptr);
}

void Renderer::Clear(RenderTexture *aTarget, const Color &aColor)
{
    const Ref<RenderTexture> before = mWork.Target;
    SetTarget(aTarget);
    mPainter.Exchange({});
    const RenderTexture *target = mWork.Target.Get();
    const float alpha = target ? aColor.a : 1; // players can't look through the surface
    glColorMask(true, true, true, true);
    // Colours are stored multiplied by alpha: on a texture (1, 0.5, 0, 0.5) becomes (0.5, 0.25, 0,
    // 0.5). On the surface alpha counts as 1, and the colours stay whole.
    glClearColor(aColor.r * alpha, aColor.g * alpha, aColor.b * alpha, alpha);
    glClear(GL_COLOR_BUFFER_BIT);
    if (target && target->Form().Format == TargetForm::EFormat::DEPTH)
    {
        glDepthMask(true);
        glClear(GL_DEPTH_BUFFER_BIT);
        mPainter.Exchange({.HasDepth = true});
    }
    if (before != mWork.Target) SetTarget(before.Get());
}

// mCleared tells whether the target has had a camera in this frame. Without aClears a texture
// keeps its picture, but the surface is still filled for its first camera. With aClears, a
// background above alpha 0 fills every time, and one of alpha 0 just the first time, so a second
// such camera draws over the first one's picture.
bool Renderer::ClearFor(const Color &aBackground, bool aClears)
{
    const bool isFirst = std::ranges::find(mCleared, mWork.Own) == mCleared.end();
    if (isFirst) mCleared.push_back(mWork.Own);
    if (!aClears && (mWork.Own || !isFirst)) return false;
    if (!isFirst && aBackground.a <= 0) return false;
    Clear(nullptr, aBackground.a > 0 ? aBackground : Color{0, 0, 0, 0});
    if (isFirst) DropMasks();
    return aBackground.a > 0;
}

void Renderer::Fill(RenderTexture *aTarget, Texture *aPicture, Material *aMaterial, uint8_t aPass)
{
    const Ref<RenderTexture> before = mWork.Target;
    SetTarget(aTarget);
    RenderTexture *copy = nullptr;
    if (aPicture && aPicture == mWork.Target.Get()) // nothing can be read while it is drawn on
    {
        copy = TargetPool::Take(mWork.Target->Form(), "");
        copy->Take(*mWork.Target);
        aPicture = copy;
    }
    mPainter.Fill({.Material = aMaterial, .Picture = aPicture, .IsSolid = true, .Pass = aPass});
    TargetPool::Release(copy);
    SetTarget(before.Get());
}

void Renderer::Fill(std::span<const Ref<RenderTexture>> aTargets, Texture *aPicture, Material *aMaterial, uint8_t aPass)
{
    std::vector<RenderTexture *> targets;
    for (const Ref<RenderTexture> &target : aTargets) targets.push_back(&*target);
    if (targets.empty()) return;
    mPainter.Flush();
    RenderTexture::TargetAll(targets, mSeveral);
    mPainter.Fill({.Material = aMaterial, .Picture = aPicture, .IsSolid = true, .Pass = aPass});
    Aim();
}

void Renderer::CopyTo(RenderTexture &aTexture)
{
    mPainter.Flush();
    RenderTexture *own = mWork.Own.Get();
    if (own) aTexture.Take(*own);
    else aTexture.Take(mSurface);
    RenderTexture *target = mWork.Target.Get();
    if (target == own || target == &aTexture) return;
    const PaintersBindings bindings; // the painter may be about to draw with that texture
    SetTarget(&aTexture);
    mPainter.Fill({.Picture = target});
    SetTarget(target);
}

void Renderer::DrawFrame()
{
    DrawAll();
    FrameCost::Finish();
    TargetPool::EndFrame();
}

void Renderer::DrawAll()
{
    const FrameTimer timer(FrameCost::Now.Submission);
    TellTime();

    mCleared.clear();
    mWork.Layers.clear();
    mPainter.Exchange({});
    const std::vector<Camera *> cameras = Camera::Active(); // hooks may end some
    for (Camera *camera : cameras)
    {
        if (!camera->IsActive()) continue;
        if (camera->Target && camera->Target->IsCube()) Guard("a camera on a cube", [&] { camera->DrawOn(nullptr); });
        else DrawCamera(*camera);
    }
    // Its background has alpha 0, so it leaves the surface as the cameras made it; if none drew
    // there, ClearFor makes it black.
    DrawView(nullptr);
    mAudience.TellOfView();
}

void Renderer::DrawCamera(Camera &aCamera)
{
    mDrawing.push_back({&aCamera, aCamera.IsActive()});
    Begins.Each([](auto &&aCall) { Guard("a listener to cameras", aCall); }, aCamera);
    if (IsStillWanted()) aCamera.Owner().Tell<&Component::OnCull>();
    if (IsStillWanted()) Guard("what a camera draws", [&] { DrawView(&aCamera); });
    mDrawing.pop_back();
}

bool Renderer::IsStillWanted() const
{
    const auto &[camera, wasActive] = mDrawing.back();
    // Compared with how it began, not with being active: DrawOnce may draw a camera that is
    // switched off, and that alone must not stop it.
    return !camera->IsEnding() && camera->IsActive() == wasActive;
}

void Renderer::DrawOnce(Camera &aCamera, RenderTexture &aTarget)
{
    if (std::ranges::count(mDrawing, &aCamera, [](const auto &aDrawing) { return aDrawing.first; }))
        throw std::logic_error(aCamera.ToText() + " is drawing already");
    mPainter.Flush();
    LayersOf(mWork.Target) = mPainter.Exchange({});
    // The outer layers were just filed in this Work and go aside with it. Moving a vector keeps
    // its elements in place, so an outer loop over Seen can go on afterwards.
    Work outer = std::exchange(mWork, {});
    std::vector<Ref<RenderTexture>> cleared = std::exchange(mCleared, {});
    const Ref<Camera> camera = &aCamera;
    const Ref<RenderTexture> target = std::exchange(aCamera.Target, &aTarget);

    DrawCamera(aCamera);
    if (camera) aCamera.Target = target;
    mWork = std::move(outer);
    mCleared = std::move(cleared);
    mPainter.Exchange(LayersOf(mWork.Target));
    Aim();
    // The inner camera left its own view and lighting in the painter.
    Look();
}

void Renderer::Look()
{
    const Camera *camera = mWork.Eye.Get();
    const Vector2 size = camera ? camera->PictureSize() : Screen::Size();
    const Matrix toView = camera ? camera->ToView(size.x / size.y) : FromPixels();
    mPainter.Replace(camera ? camera->Replacement.Get() : nullptr);
    Lighting &lighting = mPainter.Lighting();
    const Light *sun = lighting.Begin(camera, toView);
    // Solid ranks come first in the sorted list, so its front tells whether there are any; without
    // them no shadows are drawn.
    const bool hasSolid = !mWork.Seen.empty() && Drawable::IsSolid(mWork.Seen.front().Rank);
    if (sun && hasSolid && !camera->Replacement)
    {
        const Engine::Painter::Layers layers = mPainter.Exchange({});
        lighting.SetShadows(mShadows.Draw(mPainter, *camera, *sun));
        mPainter.Exchange(layers);
        Aim();
    }
    // Pixels to a unit at distance 1: with a height of 600 pixels and a HeightAt(1) of 2, that is
    // 300. Without a camera a unit is a pixel.
    mPainter.SetView(toView, camera ? size.y / camera->HeightAt(1) : 1, camera && camera->IsMirrored());
}

void Renderer::DrawView(Camera *aCamera)
{
    // A Ref whose object is gone is false, yet differs from one that was never set. Only the
    // latter means the surface.
    if (aCamera && aCamera->Target != Ref<RenderTexture>() && !aCamera->Target) return; // what it drew on has ended
    mWork.Eye = aCamera;
    const auto toView = [&] { return aCamera ? aCamera->ToView(aCamera->Shape()) : FromPixels(); };
    Gather(toView());
    // Without a camera Hearing stays empty, so neither *aCamera nor IsStillWanted, which needs an
    // entry in mDrawing, is reached.
    if (!mWork.Hearing.empty() && mAudience.TellOfDrawing(mWork.Hearing, *aCamera))
    {
        if (!IsStillWanted()) return;
        Gather(toView()); // the hooks may have moved things
    }
    // Has to follow Gather, for it looks into mWork.Seen to decide about shadows.
    Look();
    mWork.Own = aCamera ? aCamera->Target : nullptr;
    Begin(!aCamera || aCamera->Clears);
    const bool hasSky = ClearFor(aCamera ? aCamera->Background : Color{0, 0, 0, 0}, !aCamera || aCamera->Clears);
    if (!aCamera) return DrawSeen(mWork.Seen);

    RenderPasses passes;
    Features.Each([](auto &&aCall) { Guard("a feature of the renderer", aCall); }, *aCamera, passes);
    if (!aCamera->PostProcessing)
        std::erase_if(passes, [](const auto &aPass) { return aPass->Moment > RenderPass::AFTER_TRANSPARENT; });
    std::ranges::stable_sort(passes, {}, &RenderPass::Moment);
    auto next = passes.cbegin();
    // One mark runs through the sorted passes, so none is drawn twice. A pass of moment
    // AFTER_SOLID isn't below it and waits for the next call, after the solid things.
    const auto drawPassesBefore = [&](int32_t aMoment)
    {
        for (; next != passes.cend() && (*next)->Moment < aMoment; ++next)
            Guard("a pass of the renderer", [&] { (*next)->Draw(*this, *aCamera); });
    };
    const auto clear = std::ranges::partition_point(mWork.Seen, &Drawable::IsSolid, &Seen::Rank);
    const auto solid = size_t(clear - mWork.Seen.begin());
    drawPassesBefore(RenderPass::AFTER_SOLID);
    DrawSeen(std::span(mWork.Seen).first(solid));
    drawPassesBefore(RenderPass::AFTER_SKY);
    if (hasSky) DrawSky(*aCamera);
    drawPassesBefore(RenderPass::AFTER_TRANSPARENT);
    DrawSeen(std::span(mWork.Seen).subspan(solid));
    drawPassesBefore(INT32_MAX);
    mPainter.Flush();
    for (const std::shared_ptr<RenderPass> &pass : passes)
        Guard("the end of a pass of the renderer", [&] { pass->Clean(*this, *aCamera); });
}

void Renderer::DrawSeen(std::span<const Seen> aSeen)
{
    for (const Seen &seen : aSeen)
    {
        mPainter.Receive(seen.What->Reception());
        Guard([&] { return seen.What->CallName("Draw"); }, [&] { seen.What->Draw(mPainter); });
    }
    // Flushed while the last thing's reception still holds, for the painter may not have drawn it
    // yet.
    mPainter.Flush();
    mPainter.Receive({});
}

void Renderer::DrawSky(const Camera &aCamera)
{
    Material *sky = SceneLight::Values().Skybox.Get();
    if (!sky || aCamera.Replacement) return;
    const Matrix fromPicture = glm::inverse(aCamera.Projection());
    // Only the camera's turning counts, so the sky doesn't shift as the camera moves.
    const glm::mat3 toWorld = glm::inverse(glm::mat3(aCamera.ToCamera()));
    const auto way = [&](float aX, float aY)
    {
        const Vector4 seen = fromPicture * Vector4(aX, aY, 1, 1);
        return toWorld * (aCamera.HasPerspective() ? Vector3(seen) / seen.w : Vector3(0, 0, 1));
    };
    const Vector3 middle = way(0, 0);
    // The first columns hold how the direction changes along x and y, the third the middle: (1, 0)
    // gives way(1, 0) again. Without perspective the first two are 0, and the whole sky shows one
    // direction.
    mPainter.FillBehind({.Material = sky}, Matrix(Vector4(way(1, 0) - middle, 0), Vector4(way(0, 1) - middle, 0),
                                                  Vector4(middle, 0), Vector4(0, 0, 0, 1)));
}

void Renderer::Gather(const Matrix &aToView)
{
    const Camera *camera = mWork.Eye.Get();
    const View view(aToView);
    const Vector3 forward = camera ? camera->Forward() : Vector3(0);

    const Shader *replacement = camera ? camera->Replacement.Get() : nullptr;
    const std::string &tag = camera ? camera->ReplacementTag : "";

    mWork.Seen.clear();
    mWork.Hearing.clear();
    mFound.clear();
    if (camera) MeshRenderer::Find(view, mFound);
    const auto add = [&](Drawable &aDrawable)
    {
        if (camera && aDrawable.Transform().HearsCameras()) mWork.Hearing.push_back(&aDrawable.Owner());
        const uint64_t rank = aDrawable.Rank();
        // Measured from the world's origin, not from the camera: that shifts all distances alike
        // and keeps their order.
        const float distance = glm::dot(forward, aDrawable.Place());
        const int32_t kind = aDrawable.Kind();
        const bool isSolid = Drawable::IsSolid(rank);
        // Within a rank and kind, solid things at 3 and 8 go near first, so hidden pixels can be
        // skipped. Others get -8 and -3 and go far first, to blend over what is behind; their kind
        // counts only at equal distance.
        mWork.Seen.push_back(
            {rank, isSolid ? kind : 0, isSolid ? distance : -distance, kind, aDrawable.InstanceId(), &aDrawable});
    };
    const auto isFor = [&](const Drawable &aDrawable)
    {
        // With Layers 5, binary 101, layers 0 and 2 pass and layer 1 doesn't.
        if (camera && !(camera->Layers >> aDrawable.Transform().Layer() & 1)) return false;
        if (!aDrawable.IsFor(camera)) return false;
        // Both shaders must give the tag the same value, and not an empty one; a thing without
        // material or shader drops out. An empty tag name lets all through.
        return !replacement || tag.empty() ||
               (aDrawable.Material() && aDrawable.Material()->Shader && !replacement->Tag(tag).empty() &&
                aDrawable.Material()->Shader->Tag(tag) == replacement->Tag(tag));
    };
    // From the last to the first: those are still near the processor when they are drawn.
    if (guests.second == Time::Frame())
        for (const Ref<Drawable> &guest : std::views::reverse(guests.first))
            if (guest && isFor(*guest) && view.Sees(guest->Bounds())) add(*guest);
    for (const bool forScreens : {true, false})
        if (camera || forScreens)
            for (Drawable *drawable : std::views::reverse(Drawable::Active(forScreens)))
                if (isFor(*drawable) && view.Sees(drawable->Bounds())) add(*drawable);
    for (Drawable *drawable : std::views::reverse(mFound))
        if (isFor(*drawable)) add(*drawable);

    std::ranges::reverse(mWork.Seen);
    if (!std::ranges::is_sorted(mWork.Seen)) std::ranges::sort(mWork.Seen);
}
}
