#include "engine/ui/Canvas.h"

#include "engine/core/Describe.h"
#include "engine/core/Time.h"
#include "engine/render/FrameCost.h"
#include "engine/render/Screen.h"
#include "engine/scene/Frame.h"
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
        .Derived<&Canvas::Outermost>();

static const auto raycasters = Describe<GraphicRaycaster, Component>("Engine.GraphicRaycaster");

Delegate<void()> Canvas::BeforeDraw;

namespace
{
std::vector<Canvas *> all;

/// Whether the one object comes before the other when a scene is gone through from its top.
bool StandsBefore(const Transform &aLeft, const Transform &aRight)
{
    const auto pathOf = [](const Transform &aTransform)
    {
        std::vector<const Transform *> path;
        for (const Transform *above = &aTransform; above; above = above->Parent()) path.push_back(above);
        return path;
    };
    const auto left = pathOf(aLeft), right = pathOf(aRight);
    const auto [first, second] = std::mismatch(left.rbegin(), left.rend(), right.rbegin(), right.rend());
    if (first == left.rend() || second == right.rend()) return left.size() < right.size();
    return (*first)->SiblingIndex() < (*second)->SiblingIndex();
}

/// Writes only what is new, so that all that follows from it can stay.
template <auto Get, auto Set>
void Want(RectTransform &aRect, const auto &aValue)
{
    if ((aRect.*Get)() != aValue) (aRect.*Set)(aValue);
}

void PrepareDrawing()
{
    Canvas::BeforeDraw.Each([](auto &&aCall) { Guard("a listener of the canvases", aCall); });
    Canvas::Update();
}

const bool registered = (Frame::On(EPhase::BEFORE_DRAW, &PrepareDrawing), true);
}

const std::vector<Canvas *> &Canvas::All() { return all; }

void Canvas::FitAll()
{
    for (Canvas *canvas : std::vector(all))
        if (!canvas->Above()) canvas->Fit();
}

void Canvas::Update()
{
    FitAll();
    Layout::ArrangeMarked();
    const double start = Time::Real();

    std::vector<Canvas *> canvases = all;
    std::ranges::sort(canvases, [](const Canvas *aLeft, const Canvas *aRight)
                      { return StandsBefore(aLeft->Transform(), aRight->Transform()); });
    int32_t place = 0;
    for (Canvas *canvas : canvases) canvas->mPlace = ++place;
    // A full sheet of letters is emptied by whoever needs one more, and then all others make theirs anew.
    constexpr int MOST_ROUNDS = 3;
    int32_t version = -1;
    for (int round = 0; round < MOST_ROUNDS && version != Font::SheetVersion(); ++round)
    {
        version = Font::SheetVersion();
        for (Canvas *canvas : canvases)
            if (canvas->IsActive()) canvas->mContent.Refresh(*canvas);
    }
    FrameCost::Now.Meshes += Time::Real() - start;
}

void Canvas::GatherAnew(const SceneObject &aObject)
{
    aObject.Transform().TreeChanged();
    for (const Canvas *canvas : aObject.GetAllBelow<Canvas>(true)) canvas->Transform().TreeChanged();
}

Canvas *Canvas::Above() const
{
    const Engine::Transform *parent = Transform().Parent();
    return parent ? parent->Owner().GetAbove<Canvas>() : nullptr;
}

const Canvas &Canvas::Outermost() const
{
    const Canvas *outermost = this;
    while (const Canvas *above = outermost->Above()) outermost = above;
    return *outermost;
}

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

std::vector<Canvas *> Canvas::Sorted()
{
    std::vector<Canvas *> sorted;
    std::ranges::copy_if(all, std::back_inserter(sorted), &Canvas::IsDrawnAlone);
    std::ranges::sort(sorted, {},
                      [](const Canvas *aCanvas)
                      {
                          const Canvas &outermost = aCanvas->Outermost();
                          const bool isOnScreen = outermost.IsOnScreen();
                          const int32_t camera = isOnScreen || !outermost.Camera ? 0 : outermost.Camera->Order;
                          return std::tuple(isOnScreen, camera, aCanvas->Rank(), aCanvas->mPlace);
                      });
    return sorted;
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
    const auto *scaler = Owner().Get<CanvasScaler>();
    mPixelsPerUnit = scaler && scaler->Enabled() ? std::max(scaler->ScaleFor(screen), 0.001f) : 1;

    RectTransform &rect = Owner().MakeRect();
    const float pixel = camera ? camera->HeightAt(Distance) / screen.y : 1; // in the world
    const Vector3 middle = camera ? camera->Transform().PointToWorld({0, 0, Distance}) : Vector3(screen / 2.0f, 0);
    Want<&RectTransform::Pivot, &RectTransform::SetPivot>(rect, Vector2(0.5f));
    Want<&RectTransform::Size, &RectTransform::SetSize>(rect, screen / mPixelsPerUnit);
    Want<&Transform::Position, &Transform::SetPosition>(rect, middle);
    Want<&Transform::LocalRotation, &Transform::SetLocalRotation>(rect, camera ? camera->Transform().Rotation()
                                                                               : Quaternion(1, 0, 0, 0));
    Want<&Transform::LocalScale, &Transform::SetLocalScale>(rect, Vector3(pixel * mPixelsPerUnit));
}

Bounds Canvas::Bounds() const
{
    if (Outermost().Mode != EMode::WORLD) return {Transform().Position(), Vector3(1e9f)};
    const Vector2 min = mContent.Min(), max = mContent.Max();
    return Engine::Bounds{{(min + max) * 0.5f, 0}, {(max - min) * 0.5f, 0}}.Through(Transform().ToWorld());
}

bool Canvas::IsFor(const Engine::Camera *aCamera) const
{
    if (!IsDrawnAlone()) return false;
    const Canvas &outermost = Outermost();
    if (outermost.Mode == EMode::WORLD) return aCamera != nullptr;
    return outermost.IsOnScreen() ? !aCamera : aCamera == outermost.Camera.Get();
}

void Canvas::Draw(Painter &aPainter) { mContent.Draw(aPainter, Transform().ToWorld()); }

void Canvas::OnCreate() { Owner().MakeRect(); }

void Canvas::OnEnable()
{
    Drawable::OnEnable();
    all.push_back(this);
    GatherAnew(Owner());
    if (!Above()) Fit(); // what is made right after it measures itself by it
}

void Canvas::OnDisable()
{
    Drawable::OnDisable();
    std::erase(all, this);
    GatherAnew(Owner());
}
}
