/*
 * Draws the surroundings of a probe into a cube texture and picks the probe that a thing mirrors.
 * Enabled probes stand in one list, which For searches, and register Draw for the PROBES phase.
 * mNext carries a round of six sides through one or several calls: Draw starts it when the picture
 * is missing or old, Prepare sets up texture and camera, and the picture is handed over after the
 * sixth side.
 */
#include "engine/render/ReflectionProbe.h"

#include "engine/core/Describe.h"
#include "engine/render/Camera.h"
#include "engine/render/Drawable.h"
#include "engine/scene/Frame.h"

namespace Engine
{
static const auto slicings =
    Describe<ReflectionProbe::ESlicing>("Engine.ReflectionProbe.ESlicing")
        .Members<ReflectionProbe::ESlicing::ALL_AT_ONCE, ReflectionProbe::ESlicing::SIDE_BY_SIDE>();
static const auto description =
    Describe<ReflectionProbe, Component>("Engine.ReflectionProbe")
        .Members<&ReflectionProbe::BoxCenter, &ReflectionProbe::BoxSize, &ReflectionProbe::IsHdr,
                 &ReflectionProbe::Size, &ReflectionProbe::Slicing, &ReflectionProbe::Layers, &ReflectionProbe::Near,
                 &ReflectionProbe::Far, &ReflectionProbe::Background, &ReflectionProbe::Render>()
        .Derived<&ReflectionProbe::Picture, &ReflectionProbe::SetPicture>()
        .Property<&ReflectionProbe::GivenPicture, &ReflectionProbe::SetPicture>();

namespace
{
constexpr int32_t SIDES = 6;
std::vector<ReflectionProbe *> active;
}

ReflectionProbe *ReflectionProbe::For(const Drawable &aThing)
{
    if (active.empty()) return nullptr;
    const Vector3 place = aThing.Bounds().Center;
    ReflectionProbe *best = nullptr;
    float least = 0;
    for (ReflectionProbe *probe : active)
    {
        const Bounds box = probe->Box();
        // Half extents give an eighth of the volume, which ranks boxes just as well. Of two
        // equally small ones, the one enabled first stays. Probes whose picture is missing or no
        // cube are passed over, so a larger box can win.
        const float size = box.Extents.x * box.Extents.y * box.Extents.z;
        const bool isInside = glm::all(glm::lessThanEqual(glm::abs(place - box.Center), box.Extents));
        if (!isInside || !probe->Picture() || !probe->Picture()->IsCube() || (best && size >= least)) continue;
        best = probe;
        least = size;
    }
    return best;
}

void ReflectionProbe::OnEnable()
{
    active.push_back(this);
    Frame::On(EPhase::PROBES, Bind(this, &ReflectionProbe::Draw));
}

void ReflectionProbe::OnDisable()
{
    std::erase(active, this);
    Frame::Off(EPhase::PROBES, Bind(this, &ReflectionProbe::Draw));
}

void ReflectionProbe::OnEnd()
{
    Component::OnEnd();
    DestroyNow(mOwn);
    DestroyNow(mEye);
}

void ReflectionProbe::Prepare()
{
    using EFormat = TargetForm::EFormat;
    const int32_t size = std::clamp(Size, 4, 2048);
    const EFormat format = IsHdr && TargetForm::IsSupported(EFormat::HALF) ? EFormat::HALF : EFormat::USUAL;
    if (!mOwn || mOwn->Width() != size || mOwn->Form().Format != format)
    {
        DestroyNow(mOwn);
        mOwn = New<RenderTexture>(
            Name(), TargetForm{.Width = size, .Height = size, .Format = format, .IsCube = true, .HasMipmaps = true});
    }
    if (!mEye)
    {
        mEye = SceneObject::MakeTemplate(Name());
        mEye->Add<Camera>();
    }
    Camera &camera = *mEye->Get<Camera>();
    camera.Near = Near;
    camera.Far = Far;
    camera.Layers = Layers;
    camera.Background = Background;
    camera.Transform().SetPosition(Transform().Position());
}

void ReflectionProbe::Draw()
{
    mIsOld |= !mPicture;
    // A round that has begun comes to its end, also where somebody wants a new one in every frame.
    if (mNext == SIDES && std::exchange(mIsOld, false)) mNext = 0;
    if (mNext == SIDES) return;
    // Only at the start, so that all six sides share one position, size and background.
    if (mNext == 0) Prepare();
    const int32_t end = Slicing == ESlicing::ALL_AT_ONCE ? SIDES : mNext + 1;
    while (mNext < end) mEye->Get<Camera>()->DrawOnSide(mOwn.Get(), mNext++);
    // Until then, a first round shows nothing. This also replaces a picture from SetPicture if
    // Render was called.
    if (mNext == SIDES) mPicture = mOwn;
}
}
