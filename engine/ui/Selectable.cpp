/*
 * Works out one state from whether interaction is allowed, the press and hover flags and the event
 * system's selection, and shows it as a tint, a sprite or an animator trigger. Pointer events and
 * changes of interactability alter their part of this and then call ShowState, which reckons the
 * state afresh, so none is stored. Enabling starts from cleared flags, and disabling gives up the
 * selection and takes back the tint or the replaced sprite.
 */
#include "engine/ui/Selectable.h"

#include "engine/animation/Animator.h"
#include "engine/core/Describe.h"
#include "engine/ui/EventSystem.h"

namespace Engine
{
using EState = Selectable::EState;
using ETransition = Selectable::ETransition;

static const auto states =
    Describe<EState>("Engine.Selectable.EState")
        .Members<EState::NORMAL, EState::HIGHLIGHTED, EState::PRESSED, EState::SELECTED, EState::DISABLED>();
static const auto transitions =
    Describe<ETransition>("Engine.Selectable.ETransition")
        .Members<ETransition::NONE, ETransition::TINT, ETransition::SPRITE, ETransition::ANIMATION>();
static const auto tints =
    Describe<Selectable::TintSet>("Engine.Selectable.TintSet")
        .Members<&Selectable::TintSet::Normal, &Selectable::TintSet::Highlighted, &Selectable::TintSet::Pressed,
                 &Selectable::TintSet::Selected, &Selectable::TintSet::Disabled, &Selectable::TintSet::FadeTime>();
static const auto sprites = Describe<Selectable::SpriteSet>("Engine.Selectable.SpriteSet")
                                .Members<&Selectable::SpriteSet::Highlighted, &Selectable::SpriteSet::Pressed,
                                         &Selectable::SpriteSet::Selected, &Selectable::SpriteSet::Disabled>();
static const auto triggers = Describe<Selectable::TriggerSet>("Engine.Selectable.TriggerSet")
                                 .Members<&Selectable::TriggerSet::Normal, &Selectable::TriggerSet::Highlighted,
                                          &Selectable::TriggerSet::Pressed, &Selectable::TriggerSet::Selected,
                                          &Selectable::TriggerSet::Disabled>();
static const auto description = Describe<Selectable, UIPart>("Engine.Selectable")
                                    .Members<&Selectable::Transition, &Selectable::Target, &Selectable::Tints,
                                             &Selectable::Sprites, &Selectable::Triggers, &Selectable::ShowState>()
                                    .Defaults<&Selectable::ShowState>({false})
                                    .Property<&Selectable::IsInteractable, &Selectable::SetInteractable>()
                                    .Derived<&Selectable::State>();

namespace
{
// Null for no graphic and for one that isn't an image; the cast is only valid after the class
// check.
Image *ToImage(Graphic *aGraphic)
{
    return aGraphic && aGraphic->Is(ClassOf<Image>()) ? static_cast<Image *>(aGraphic) : nullptr;
}
}

void Selectable::SetInteractable(bool aInteractable)
{
    if (Store(mIsInteractable, aInteractable)) ShowState();
}

bool Selectable::CanInteract() const { return mIsInteractable && CanvasGroup::AllowInteraction(Owner()); }

EState Selectable::State() const
{
    // The order of these checks decides which state wins: a pressed object that may not interact
    // shows DISABLED, and a selected one under the pointer shows SELECTED, not HIGHLIGHTED.
    if (!CanInteract()) return EState::DISABLED;
    if (mIsPressed) return EState::PRESSED;
    if (EventSystem::Selected() == &Owner()) return EState::SELECTED;
    return mIsOver ? EState::HIGHLIGHTED : EState::NORMAL;
}

void Selectable::ShowState(bool aAtOnce)
{
    // While inactive, changes such as a new interactability are only stored; OnEnable shows them
    // later.
    if (IsActive()) Show(State(), aAtOnce);
}

// May be null when neither a target nor a graphic of its own is there, so callers have to check.
Graphic *Selectable::Shown() const { return Target ? Target.Get() : Owner().Get<Graphic>(); }

void Selectable::Show(EState aState, bool aAtOnce)
{
    // The sets list their parts in the order of the states.
    const auto state = size_t(aState);
    Graphic *graphic = Shown();
    if (Transition == ETransition::TINT && graphic)
    {
        const Color *colors[] = {&Tints.Normal, &Tints.Highlighted, &Tints.Pressed, &Tints.Selected, &Tints.Disabled};
        graphic->FadeTint(*colors[state], aAtOnce ? 0 : Tints.FadeTime);
    }
    else if (Transition == ETransition::SPRITE)
    {
        // NORMAL has no sprite in the set: null goes to ShowInstead, just as when the object is
        // disabled.
        const Ref<Sprite> none;
        const Ref<Sprite> *all[] = {&none, &Sprites.Highlighted, &Sprites.Pressed, &Sprites.Selected,
                                    &Sprites.Disabled};
        if (Image *image = ToImage(graphic)) image->ShowInstead(all[state]->Get());
    }
    else if (Transition == ETransition::ANIMATION)
    {
        const std::string *names[] = {&Triggers.Normal, &Triggers.Highlighted, &Triggers.Pressed, &Triggers.Selected,
                                      &Triggers.Disabled};
        // An animator that is switched on later gets the trigger then, and none of an earlier state.
        auto *animator = Owner().Get<Animator>();
        if (!animator) return;
        // The wanted trigger is reset too, so at most one of the five is left waiting, however
        // quickly the states follow each other.
        for (const std::string *name : names) animator->ResetTrigger(*name);
        if (!animator->IsOver(*names[state])) animator->OfferTrigger(*names[state]);
    }
}

void Selectable::OnPointerDown(PointerEvent &aEvent)
{
    if (!aEvent.IsMain()) return;
    if (CanInteract()) EventSystem::Select(&Owner());
    // Kept even if interaction is barred. State checks that first, so PRESSED appears only if
    // interaction is allowed again while the press lasts.
    mIsPressed = true;
    ShowState();
}

void Selectable::OnPointerUp(PointerEvent &aEvent)
{
    if (!aEvent.IsMain()) return;
    mIsPressed = false;
    ShowState();
}

void Selectable::OnPointerEnter(PointerEvent &)
{
    mIsOver = true;
    ShowState();
}

void Selectable::OnPointerExit(PointerEvent &)
{
    mIsOver = false;
    ShowState();
}

void Selectable::OnEnable()
{
    UIPart::OnEnable();
    // A release or exit may not have arrived while it was disabled, and an old flag would leave it
    // looking pressed or highlighted.
    mIsPressed = mIsOver = false;
    ShowState(true);
}

void Selectable::OnDisable()
{
    UIPart::OnDisable();
    mIsPressed = mIsOver = false;
    // Only its own selection is given up; without the check, disabling this object would deselect
    // another.
    if (EventSystem::Selected() == &Owner()) EventSystem::Select(nullptr);
    Graphic *graphic = Shown();
    if (Transition == ETransition::TINT && graphic) graphic->SetTint({});
    if (Image *image = ToImage(graphic); image && Transition == ETransition::SPRITE) image->ShowInstead(nullptr);
}
}
