#pragma once

#include "engine/scene/Event.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"
#include "engine/ui/PointerEvent.h"

namespace Engine
{
/// The base of all controls: reacts to pointers, and shows in which state it is.
class Selectable : public UIPart,
                   public IPointerDown,
                   public IPointerUp,
                   public IPointerEnter,
                   public IPointerExit,
                   public ISelect,
                   public IDeselect,
                   public IGroupListener
{
public:
    enum class EState : int32_t
    {
        NORMAL,
        HIGHLIGHTED,
        PRESSED,
        SELECTED,
        DISABLED,
    };
    /// How it shows its state.
    enum class ETransition : int32_t
    {
        NONE,
        TINT,
        SPRITE,
        ANIMATION, // an animator on its object gets the state's name as a trigger
    };
    struct TintSet
    {
        Color Normal, Highlighted, Pressed{0.78f, 0.78f, 0.78f}, Selected, Disabled{0.78f, 0.78f, 0.78f, 0.5f};
        float FadeTime = 0.1f;
    };
    /// Where none is given, the graphic keeps its own.
    struct SpriteSet
    {
        Ref<Sprite> Highlighted, Pressed, Selected, Disabled;
    };
    struct TriggerSet
    {
        std::string Normal = "Normal", Highlighted = "Highlighted", Pressed = "Pressed", Selected = "Selected",
                    Disabled = "Disabled";
    };

    ETransition Transition = ETransition::TINT;
    /// What shows it; none is the graphic on its object.
    Ref<Graphic> Target;
    TintSet Tints;
    SpriteSet Sprites;
    TriggerSet Triggers;

    bool IsInteractable() const { return mIsInteractable; }
    void SetInteractable(bool aInteractable);
    /// It is interactable, and so are all groups above it.
    bool CanInteract() const;

    EState State() const;
    /// Shows the state that it is in, at once or as the transition has it.
    void ShowState(bool aAtOnce = false);

    void OnPointerDown(PointerEvent &aEvent) override;
    void OnPointerUp(PointerEvent &aEvent) override;
    void OnPointerEnter(PointerEvent &aEvent) override;
    void OnPointerExit(PointerEvent &aEvent) override;
    void OnSelect() override { ShowState(); }
    void OnDeselect() override { ShowState(); }
    void OnGroupChanged() override { ShowState(); }

    void OnEnable() override;
    void OnDisable() override;

protected:
    virtual void Show(EState aState, bool aAtOnce);
    /// Tells of a change. Templates and copies are filled with their values in silence.
    template <class... Args>
    void Announce(const Event<Args...> &aEvent, const std::type_identity_t<Args> &...aArgs) const
    {
        if (!Owner().IsTemplate()) aEvent.Raise(aArgs...);
    }

private:
    Graphic *Shown() const;

    bool mIsInteractable = true;
    bool mIsPressed = false, mIsOver = false;
};
}
