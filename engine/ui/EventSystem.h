#pragma once

#include "engine/input/Input.h"
#include "engine/render/Raycaster.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/PointerEvent.h"

namespace Engine
{
/// Turns what fingers, mouse and keys do into events of the objects that they meet, on canvases and where a `Raycaster`
/// finds them. Without one in the scene, nothing reacts; switched off, nothing does either, what was pressed or dragged
/// is let go, and what was being written ends.
class EventSystem : public Component
{
public:
    /// The first active one, or none: so it is while nobody can press anything.
    static EventSystem *Current();

    /// Asked whenever it matters: whether nobody can press anything now, as while pages come and go. What is selected
    /// stays, and letters still reach it.
    static inline bool (*IsHeld)() = [] { return false; };
    /// For scripts, not while it is held either.
    bool Enabled() const { return Component::Enabled() && !IsHeld(); }

    /// A second switch, for a whole game. It reacts if both let it.
    void SetLocked(bool aLocked);
    bool IsLocked() const { return mIsLocked; }

    /// Pixels that a pressed pointer moves before that is a drag.
    float DragThreshold = 10;

    /// Keys are for that one, whoever has selected it and when.
    static SceneObject *Selected() { return sSelected.Get(); }
    static void Select(SceneObject *aObject);
    /// Whether something is selected, by that pointer or by a script.
    static bool IsSelectionOf(int32_t aPointer) { return sSelected && (sSelector == aPointer || sSelector == NOBODY); }

    /// Switches an object off, such as a list's row, that may show something else in the same frame. Presses and drags
    /// that it has had don't go on then.
    static void PutAway(SceneObject &aObject);
    /// Lets go of what is pressed or selected on the object, which stays on but shows something else from now on.
    static void Free(const SceneObject &aObject);
    /// What drags the one object drags the other from now on.
    void PassDrags(const SceneObject &aFrom, SceneObject &aTo);

    /// That pointer moves something, such as a map, that is no `IDrag`: what it has pressed isn't clicked once it
    /// moves.
    void LoosenPress(int32_t aPointer);
    /// That pointer moves something out of a list, which is to stay as it is until the pointer is released.
    void Take(int32_t aPointer);
    static bool IsTaken(int32_t aPointer);

    /// Whether that pointer is over something on a screen; by default the mouse or first finger.
    bool IsOverUI(int32_t aPointer) const;

    /// What is drawn at that point of the screen and meets pointers, from front to back.
    static std::vector<Graphic *> Hits(const Vector2 &aPoint);

    /// The nearest object, from the given one upwards, with an active component that has the hook, and says yes if that
    /// is a question.
    template <auto Hook>
    static SceneObject *FindAbove(SceneObject *aObject)
    {
        using Handler = std::remove_pointer_t<decltype(HookOwner(Hook))>;
        const auto fits = [](const Handler &aHandler)
        {
            if constexpr (std::predicate<decltype(Hook), const Handler &>) return (aHandler.*Hook)();
            else return true;
        };
        for (Engine::Transform *above = aObject ? &aObject->Transform() : nullptr; above; above = above->Parent())
            for (Component *component : above->Owner().Components())
            {
                const auto *handler = component->IsActive() ? dynamic_cast<Handler *>(component) : nullptr;
                if (handler && fits(*handler)) return &above->Owner();
            }
        return nullptr;
    }
    /// Tells the event to that object, and gives it; or none.
    template <auto Hook, class... Args>
    static SceneObject *TellAbove(SceneObject *aObject, Args &...aArgs)
    {
        SceneObject *object = FindAbove<Hook>(aObject);
        if (object) object->Tell<Hook>(aArgs...);
        return object;
    }

    void OnCreate() override { mFirstThreshold = DragThreshold; }
    void OnEnable() override;
    void OnDisable() override;

    /// For the next game.
    void Reset() { DragThreshold = mFirstThreshold.value_or(DragThreshold); }

private:
    static constexpr int32_t NOBODY = INT32_MIN;

    struct Pointer
    {
        PointerEvent Event;
        Ref<Graphic> OnScreen;                 // under it, whatever solid things lie in front
        std::vector<Ref<SceneObject>> Entered; // the hit object and all above it, from there up
        bool IsLeaving = false;                // is being released: listeners hear of that
        bool IsLoose = false;                  // see `LoosenPress`
        bool IsTaken = false;                  // see `Take`
    };

    /// Also while it is held.
    static EventSystem *First();
    /// Neither switched off nor held meanwhile, by whatever has heard an event.
    bool IsAtWork() const { return Current() == this; }
    void LetGo();
    void Process();
    void FollowPointers();
    std::shared_ptr<Pointer> PointerOf(int32_t aNumber);
    /// What lies on top there: one of those graphics, the upper ones first, or what a raycaster finds.
    static Raycaster::Hit FindTop(const Vector2 &aPoint, std::span<Graphic *const> aGraphics);
    /// Finds what the pointer is over.
    void Aim(Pointer &aPointer, const Vector2 &aPosition);
    void Enter(Pointer &aPointer, SceneObject *aObject);
    void Press(Pointer &aPointer);
    void Drag(Pointer &aPointer);
    void Release(Pointer &aPointer, bool aMayClick);

    std::vector<std::shared_ptr<Pointer>> mPointers; // shared, as a listener may empty the list
    std::optional<float> mFirstThreshold;            // none if it was never switched on
    bool mIsLocked = false;

    static inline Ref<SceneObject> sSelected;
    static inline int32_t sActing = NOBODY;   // the pointer whose events are told now
    static inline int32_t sSelector = NOBODY; // the one that has selected
};
}
