/*
 * Keeps what a drawn thing looks like and separates changes by cost: MarkMesh has the triangles
 * made anew, while tint, material and scroll set mIsLookOld and leave the triangles alone. Tint
 * and scroll live in a Guise that is allocated at the first write that needs it, so reads go
 * through GuiseNow and writes through OwnGuise. A fade is a routine that steps the shown tint,
 * while NextTint holds the colour where it ends.
 */
#include "engine/ui/Graphic.h"

#include "engine/core/Describe.h"
#include "engine/core/Time.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/MeshEffect.h"

namespace Engine
{
static const auto description =
    Describe<Graphic, UIPart>("Engine.Graphic")
        .Property<&Graphic::Color, &Graphic::SetColor>()
        .Property<&Graphic::Material, &Graphic::SetMaterial>()
        .Members<&Graphic::IsTarget, &Graphic::IsMaskable, &Graphic::VeiledUpTo, &Graphic::FadeTint>()
        .Derived<&Graphic::Tint, &Graphic::SetTint>()
        .Derived<&Graphic::Canvas>();

void Graphic::SetMaterial(Engine::Material *aMaterial)
{
    mMaterial = aMaterial;
    mIsLookOld = true;
}

const Graphic::Guise &Graphic::GuiseNow() const
{
    static const Guise PLAIN;
    return mGuise ? *mGuise : PLAIN;
}

Graphic::Guise &Graphic::OwnGuise()
{
    if (!mGuise) mGuise = std::make_unique<Guise>();
    return *mGuise;
}

void Graphic::SetTint(const Engine::Color &aColor)
{
    // The fade is stopped first, or its next step would paint over this colour.
    Stop(GuiseNow().Fade);
    ShowTint(aColor);
    // Without a guise the plain tint is what was asked for, and no fade has an end to correct.
    if (mGuise) mGuise->NextTint = aColor;
}

void Graphic::ShowTint(const Engine::Color &aColor)
{
    if (Tint() == aColor) return;
    OwnGuise().Tint = aColor;
    mIsLookOld = true;
}

void Graphic::SetScroll(const std::optional<Vector2> &aWay)
{
    if (Scroll() == aWay) return;
    OwnGuise().Scroll = aWay;
    mIsLookOld = true;
}

void Graphic::FadeTint(const Engine::Color &aColor, float aSeconds)
{
    const bool canFade = IsActive() && Owner().IsActiveInScene(); // not while the object is being switched off
    if (!canFade || aSeconds <= 0) SetTint(aColor);
    else
    {
        Stop(GuiseNow().Fade);
        OwnGuise().NextTint = aColor;
        OwnGuise().Fade = Start(Fade(aColor, aSeconds));
    }
}

Routine Graphic::Fade(Engine::Color aTo, float aSeconds)
{
    const Engine::Color from = Tint();
    // Unscaled time lets a fade go on while the game's time stands still. For 0.1 seconds at 0.04
    // a frame the shares are 0, 0.4 and 0.8, and the line after the loop sets the exact end.
    for (float time = 0; time < aSeconds; time += Time::UnscaledDelta())
    {
        ShowTint(from + (aTo - from) * (time / aSeconds));
        co_await NextFrame();
    }
    ShowTint(aTo);
}

Canvas *Graphic::Canvas() const
{
    for (const Engine::Transform *above = &Transform(); above; above = above->Parent())
        if (auto *canvas = above->Owner().Get<Engine::Canvas>(); canvas && canvas->IsActive()) return canvas;
    return nullptr;
}

void Graphic::OnEnable()
{
    Transform().TreeChanged(); // the canvas gathers its graphics anew
    MarkMesh();
    UIPart::OnEnable();
}

void Graphic::OnDisable()
{
    // Jumps to where the fade was heading, so that it isn't stuck halfway when switched on again.
    if (mGuise) SetTint(mGuise->NextTint); // a fade has ended with it
    Transform().TreeChanged();
    UIPart::OnDisable();
}

void Graphic::OnParentChanged()
{
    UIPart::OnParentChanged();
    if (HasLetters()) MarkMesh(); // pixels may have another size there
}

void Graphic::MakeMesh()
{
    // Cleared first, so that a MarkMesh during the filling still counts for the next time.
    mIsMeshOld = false;
    mMesh.Clear();
    const bool done = Guard([this] { return CallName("Fill"); },
                            [&]
                            {
                                Fill(mMesh);
                                // A copy, as an effect that adds a component would otherwise
                                // change the list under the loop.
                                const std::vector<Component *> components = Owner().Components();
                                for (Component *component : components)
                                    if (component->IsActive() && component->Is(ClassOf<MeshEffect>()))
                                        static_cast<MeshEffect *>(component)->Change(mMesh, HasDistances());
                                mMesh.Finish();
                                for (Layer &layer : Layers()) layer.Mesh.Finish();
                            });
    if (!done) mMesh.Clear();
}
}
