#include "engine/ui/Graphic.h"

#include "engine/core/Describe.h"
#include "engine/core/Time.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/MeshEffect.h"

namespace Engine
{
static const auto description = Describe<Graphic, UIPart>("Engine.Graphic")
                                    .Property<&Graphic::Color, &Graphic::SetColor>()
                                    .Property<&Graphic::Material, &Graphic::SetMaterial>()
                                    .Members<&Graphic::IsTarget, &Graphic::IsMaskable, &Graphic::FadeTint>()
                                    .Derived<&Graphic::Tint, &Graphic::SetTint>()
                                    .Derived<&Graphic::Canvas>();

void Graphic::SetMaterial(Engine::Material *aMaterial)
{
    mMaterial = aMaterial;
    mIsLookOld = true;
}

void Graphic::SetTint(const Engine::Color &aColor)
{
    Stop(mFade);
    ShowTint(aColor);
}

void Graphic::ShowTint(const Engine::Color &aColor)
{
    if (Store(mTint, aColor)) mIsLookOld = true;
}

void Graphic::SetScroll(const std::optional<Vector2> &aWay)
{
    if (Store(mScroll, aWay)) mIsLookOld = true;
}

void Graphic::FadeTint(const Engine::Color &aColor, float aSeconds)
{
    const bool canFade = IsActive() && Owner().IsActiveInScene(); // and not about to be switched off
    if (!canFade || aSeconds <= 0) SetTint(aColor);
    else
    {
        Stop(mFade);
        mFade = Start(Fade(aColor, aSeconds));
    }
}

Routine Graphic::Fade(Engine::Color aTo, float aSeconds)
{
    const Engine::Color from = mTint;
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
    mIsMeshOld = false;
    mMesh.Clear();
    const bool done = Guard([this] { return CallName("Fill"); },
                            [&]
                            {
                                Fill(mMesh);
                                const std::vector<Component *> components = Owner().Components();
                                for (Component *component : components)
                                    if (component->IsActive() && component->Is(ClassOf<MeshEffect>()))
                                        static_cast<MeshEffect *>(component)->Change(mMesh, HasDistances());
                                mMesh.Check();
                            });
    if (!done) mMesh.Clear();
}
}
