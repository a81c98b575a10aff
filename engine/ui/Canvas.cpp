/*
 * Fits canvases to the screen or a camera's view, brings their contents up to date before drawing,
 * and finds the graphics under a point. Enabled canvases stand in one shared list, which fitting,
 * refreshing and hit testing go through. Before drawing, listeners are told first; then outermost
 * canvases are fitted, marked layouts arranged, canvases renumbered if the order of objects
 * changed, and contents refreshed. A nested canvas follows the mode, camera and scale of its
 * outermost one.
 */
#include "engine/ui/Canvas.h"

#include "engine/core/Describe.h"
#include "engine/render/FrameCost.h"
#include "engine/render/Raycaster.h"
#include "engine/render/Screen.h"
#include "engine/scene/Frame.h"
#include "engine/scene/Scene.h"
#include "engine/text/Font.h"
#include "engine/ui/CanvasScaler.h"
#include "engine/ui/Layout.h"

#include <algorithm>

namespace Engine
{
static const auto modes = Describe<Canvas::EMode>("Engine.Canvas.EMode")
                              .Members<Canvas::EMode::SCREEN, Canvas::EMode::CAMERA, Canvas::EMode::WORLD>();
static const auto description =
    Describe<Canvas, Drawable>("Engine.Canvas")
        .Members<&Canvas::Mode, &Canvas::Camera, &Canvas::Distance, &Canvas::BeforeDraw, &Canvas::Update>()
        .Property<&Canvas::IsSortedAlone, &Canvas::SetSortedAlone>()
        .Derived<&Canvas::PixelsPerUnit>()
        .Derived<&Canvas::Above>()
        .Derived<&Canvas::Outermost>()
        .Derived<&Canvas::SeenBy>();

static const auto raycasters = Describe<GraphicRaycaster, Component>("Engine.GraphicRaycaster");

Delegate<void()> Canvas::BeforeDraw;

namespace
{
std::vector<Canvas *> all;

/// Where a canvas is to be in the world. Writes only what is new, so that all that follows from it can stay.
void Put(RectTransform &aRect, const Vector3 &aMiddle, const Quaternion &aTurn, float aScale)
{
    const Matrix wanted = Placement(aMiddle, aTurn, Vector3(aScale)), &present = aRect.ToWorld();
    const auto isNear = [&](int aColumn, float aRounding)
    { return glm::distance(wanted[aColumn], present[aColumn]) <= aRounding; };
    const float rounding = aScale * 1e-5f;
    // The allowance for the place grows with the distance from the origin, as float rounding does:
    // at scale 1 and a middle of (960, 540, 0) it is about 0.001 + 0.0011.
    if (isNear(0, rounding) && isNear(1, rounding) && isNear(2, rounding) &&
        isNear(3, aScale * 1e-3f + glm::length(aMiddle) * 1e-6f))
        return;
    const Vector3 above = aRect.Parent() ? aRect.Parent()->Scale() : Vector3(1);
    aRect.SetRotation(aTurn);
    // The parent's scale is divided out: 0.5 wanted under a parent of 2 gives 0.25. Axes where the
    // parent has 0 are divided by 1 instead.
    aRect.SetLocalScale(Vector3(aScale) / glm::mix(above, Vector3(1), glm::equal(above, Vector3(0))));
    aRect.SetPosition(aMiddle);
}

void PrepareDrawing()
{
    Canvas::BeforeDraw.Each([](auto &&aCall) { Guard("a listener of the canvases", aCall); });
    Canvas::Update();
}

// The comma gives the registration a value, so that it runs while statics are initialised.
const bool registered = (Frame::On(EPhase::BEFORE_DRAW, &PrepareDrawing), true);
}

void Canvas::FitAll()
{
    for (Canvas *canvas : std::vector(all))
        if (canvas->IsActive() && !canvas->Above()) canvas->Fit();
}

void Canvas::Update()
{
    FitAll();
    // Comes after the fitting, as layouts go by the sizes set there, and before the check below,
    // so that a nested call still settles them.
    Layout::ArrangeMarked();
    static bool isAtWork = false; // a graphic's own code, which makes its triangles, may call this again
    if (isAtWork) return;
    // Clears the flag on every way out, exceptions included; if it stayed set, later calls would
    // refresh nothing.
    struct Work
    {
        Work() { isAtWork = true; }
        ~Work() { isAtWork = false; }
    };
    const Work work;
    const FrameTimer timer(FrameCost::Now.Meshes);

    static uint32_t orderVersion = 0;
    if (std::exchange(orderVersion, Transform::OrderVersion()) != Transform::OrderVersion()) NumberAll();
    const std::vector<Canvas *> canvases = all;
    // A full sheet of letters is emptied by whoever needs one more, and then all others make theirs anew.
    constexpr int MOST_ROUNDS = 3;
    int32_t version = -1;
    // If round one begins at version 5 and a refresh raises it to 6, round two makes all contents
    // again; if it stays 6, the loop ends. The limit stops texts that together overfill the sheet
    // from going on forever.
    for (int round = 0; round < MOST_ROUNDS && version != Font::SheetVersion(); ++round)
    {
        version = Font::SheetVersion();
        for (Canvas *canvas : canvases)
            if (canvas->IsActive()) canvas->mContent.Refresh(*canvas);
    }
}

// Counts from 1 through all loaded scenes, a parent before its children: A with a child B,
// followed by C, gives 1, 2, 3. `Kind` hands the number on to the sorting.
void Canvas::NumberAll()
{
    int32_t place = 0;
    const auto number = [&](auto &&aNumber, const Engine::Transform &aTop) -> void
    {
        // Skips the whole subtree, which is why `OnEnable` calls `KeepOrder` for a canvas.
        if (!aTop.HasOrder()) return;
        for (Component *component : aTop.Owner().Components())
            if (component->Is(ClassOf<Canvas>())) static_cast<Canvas *>(component)->mPlace = ++place;
        for (const Engine::Transform *child : aTop.Children()) aNumber(aNumber, *child);
    };
    for (const Scene *scene : Scene::Loaded())
        for (const Engine::Transform *root : scene->Roots()) number(number, *root);
}

void Canvas::GatherAnew(const SceneObject &aObject)
{
    aObject.Transform().TreeChanged();
    for (const Canvas *canvas : aObject.GetAllBelow<Canvas>(true)) canvas->Transform().TreeChanged();
}

Canvas *Canvas::Above() const
{
    // Begins at the parent, so that a canvas doesn't find itself.
    const Engine::Transform *parent = Transform().Parent();
    return parent ? parent->Owner().GetAbove<Canvas>() : nullptr;
}

const Canvas &Canvas::Outermost() const
{
    const Canvas *outermost = this;
    while (const Canvas *above = outermost->Above()) outermost = above;
    return *outermost;
}

float Canvas::PixelsPerUnitAt(const SceneObject &aObject)
{
    const auto *canvas = aObject.GetAbove<Canvas>();
    return canvas ? canvas->PixelsPerUnit() : 1;
}

Camera *Canvas::CameraAt(const SceneObject &aObject)
{
    const auto *canvas = aObject.GetAbove<Canvas>();
    return canvas ? canvas->SeenBy() : nullptr;
}

// None has two meanings: the canvas lies over the screen, or it is in the world and there is no
// main camera either. `IsSeen` tells them apart by the mode.
Camera *Canvas::SeenBy() const
{
    const Canvas &outermost = Outermost();
    if (outermost.Mode == EMode::WORLD) return outermost.Camera ? outermost.Camera.Get() : Engine::Camera::Main();
    return outermost.IsOnScreen() ? nullptr : outermost.Camera.Get();
}

bool Canvas::TakesPointers() const
{
    const auto *raycaster = Owner().Get<GraphicRaycaster>();
    return raycaster && raycaster->IsActive();
}

void Canvas::SetSortedAlone(bool aAlone)
{
    if (std::exchange(mIsSortedAlone, aAlone) != aAlone) GatherAnew(Owner());
}

// Ends at the outermost canvas at the latest, since one with nothing above it counts as drawn
// alone.
const Canvas &Canvas::DrawnOn() const
{
    const Canvas *canvas = this;
    while (!canvas->IsDrawnAlone()) canvas = canvas->Above();
    return *canvas;
}

std::vector<Graphic *> Canvas::Hits(const Vector2 &aPoint)
{
    Update();
    std::vector<std::pair<Layering, std::vector<Graphic *>>> found; // on each canvas, from back to front
    for (const Canvas *canvas : std::vector(all))                   // a game's own filter may switch some off
    {
        if (!canvas->IsActive() || !canvas->IsSeen()) continue;
        std::vector<Graphic *> hits;
        canvas->mContent.Hit(*canvas, aPoint, hits);
        if (!hits.empty()) found.emplace_back(Layering::Of(*canvas, canvas->SeenBy()), std::move(hits));
    }
    std::ranges::sort(found, std::ranges::greater(), [](const auto &aFound) { return aFound.first; });
    std::vector<Graphic *> sorted;
    // Canvases now run from front to back, but hits within one still run from back to front, so
    // these are reversed: c, d on the front canvas and a, b behind give d, c, b, a.
    for (const auto &[place, hits] : found) sorted.insert(sorted.end(), hits.rbegin(), hits.rend());
    return sorted;
}

bool Canvas::IsSeen() const
{
    const Vector3 place = Transform().Position();
    // One drawn in another's picture is not asked by itself, and a place that is no finite number
    // can't be hit.
    if (!IsDrawnAlone() || glm::any(glm::isnan(place)) || glm::any(glm::isinf(place))) return false;
    const Engine::Camera *camera = SeenBy();
    if (!camera) return Outermost().Mode != EMode::WORLD;
    // The shift comes before the `&`: with `Layers` 5, layer 2 gives 1 and is seen, layer 1 gives
    // 2 & 1 = 0 and is not.
    return camera->IsActive() && !camera->Target && (camera->Layers >> Owner().Layer() & 1);
}

void Canvas::Fit()
{
    if (Mode == EMode::WORLD)
    {
        mPixelsPerUnit = 1;
        return;
    }
    const Engine::Camera *camera = IsOnScreen() ? nullptr : Camera.Get();
    const Vector2 screen = camera ? camera->PictureSize() : Screen::Size();
    if (screen.x < 1 || screen.y < 1) return; // a minimised window has none: all stays as it is
    const auto *scaler = Owner().Get<CanvasScaler>();
    // The limit stands first because `std::max` returns its first argument when a comparison with
    // NaN fails. The result must not be 0, as sizes are divided by it.
    mPixelsPerUnit = scaler && scaler->Enabled() ? std::max(0.001f, scaler->ScaleFor(screen)) : 1; // also if it is NaN

    RectTransform &rect = Owner().MakeRect();
    // If the view is 108 high at that distance and 1080 pixels tall, a pixel is 0.1. With 2 pixels
    // per unit the rect is 540 units high at scale 0.2, which fills the 108 again.
    const float pixel = camera ? camera->HeightAt(Distance) / screen.y : 1; // its size in the world
    const Vector3 middle =
        camera ? camera->Transform().Position() + camera->Transform().Forward() * Distance : Vector3(screen / 2.0f, 0);
    // The middle is set as the position, so the pivot has to be the centre.
    if (rect.Pivot() != Vector2(0.5f)) rect.SetPivot(Vector2(0.5f));
    if (rect.Size() != screen / mPixelsPerUnit) rect.SetSize(screen / mPixelsPerUnit);
    Put(rect, middle, camera ? camera->Transform().Rotation() : Quaternion(1, 0, 0, 0), pixel * mPixelsPerUnit);
}

Bounds Canvas::Bounds() const
{
    // The second value is half the extent, so this reaches far enough around the canvas that
    // bounds hardly ever rule it out.
    if (Outermost().Mode != EMode::WORLD) return {Transform().Position(), Vector3(1e9f)};
    // Starting from its own place, a canvas without triangles gets a point there.
    Vector3 min(Transform().Position()), max = min;
    mContent.Mesh().Widen(Transform().ToWorld(), min, max);
    return {(min + max) * 0.5f, (max - min) * 0.5f};
}

// No camera stands for drawing over the screen: world canvases take any camera but not that,
// screen ones take just that, and the others their own camera.
bool Canvas::IsFor(const Engine::Camera *aCamera) const
{
    if (!IsDrawnAlone()) return false;
    const Canvas &outermost = Outermost();
    if (outermost.Mode == EMode::WORLD) return aCamera != nullptr;
    return outermost.IsOnScreen() ? !aCamera : aCamera == outermost.Camera.Get();
}

void Canvas::Draw(Painter &aPainter) { mContent.Mesh().Draw(aPainter, Transform().ToWorld()); }

void Canvas::OnCreate() { Owner().MakeRect(); }

void Canvas::OnEnable()
{
    Drawable::OnEnable();
    all.push_back(this);
    Transform().KeepOrder();
    GatherAnew(Owner());
    if (!Above()) Fit(); // scripts put things on it at once, which go by its size
}

void Canvas::OnDisable()
{
    Drawable::OnDisable();
    // The list holds bare pointers, so the canvas has to leave it here. Graphics below may now
    // fall to a canvas further up, hence the gathering.
    std::erase(all, this);
    GatherAnew(Owner());
}
}
