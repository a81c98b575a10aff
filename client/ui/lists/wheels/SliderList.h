#pragma once

#include "client/lua/Callbacks.h"
#include "client/ui/lists/rows/Filling.h"
#include "client/ui/lists/wheels/Grip.h"
#include "engine/animation/Animator.h"

#include <algorithm>

namespace Quillmark::Framework::UI
{
/// A wheel to choose one of several elements: the selected slot, and some before and behind it. An animator beside it
/// moves the slots by one element, up or down; this shows as much of that as the player has dragged, and goes on to the
/// nearest element when the player lets go. The pointer area is a `UIButtonExtension` on the same object.
class SliderList : public Engine::Component, public Quillmark::UI::Grip, public Engine::IDrag
{
public:
    /// How high the slots are; the selected one is the slot itself.
    Engine::Ref<Engine::RectTransform> NormalRectTrans, SelectRectTrans;
    /// From the top down.
    std::vector<Engine::Ref<Engine::SceneObject>> FrontItemArr, BackItemArr;
    /// The part of a step from which on the next element is selected.
    float DoSelectRate = 0.5f;
    /// The animator's states, for a step up, a step down, and at rest.
    std::string Anim_Up = "Anim_Up", Anim_Down = "Anim_Down", Default = "Default";
    /// How fast those go on by themselves.
    float AutoPlaySpeed = 1;
    /// The part that is shown of a step.
    float PlayProgress = 0;

    /// How many there are, and the last one on which the wheel may rest: it goes back there by itself.
    void SetElementInfo(int32_t aMaxEleNum, int32_t aAllowSelectMaxIndex);
    void SetUpdateFunction(const LuaIntegration::UpdateItemFunction &aFunc);
    /// Fills all slots.
    void SetDefaultSelectIndex(int32_t aDefaultIndex);
    /// The element that a slot shows, or -1.
    int32_t FindIndex(const Engine::SceneObject *aItemObject) const;

    /// Being there, it keeps drags from clicking a slot, and from moving a list around the wheel.
    void OnDrag(Engine::PointerEvent & /*aEvent*/) override {}
    void OnStart() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnUpdate() override;

private:
    /// With the element that it shows, if there is one of that number.
    using Slot = std::pair<Engine::Ref<Engine::SceneObject>, int64_t>;

    bool SetUp();
    void OnHeld(const Engine::Vector2 &aPoint) override;
    void OnPulled(const Engine::Vector2 &aPoint) override;
    void OnLetGo() override;
    void OnTurned(int32_t aSteps) override;

    int32_t Last() const { return std::max(mMaxEleNum - 1, 0); }
    /// The element that counts as selected between two.
    int32_t Selected() const;
    /// Turns the wheel to that place, in elements, and fills the slots anew where they show others then.
    void TurnTo(double aPlace);
    void Turn(double aPlace);
    std::vector<Slot> Slots() const;
    void Fill();
    /// In seconds; 0 if there is no such clip.
    float LengthOf(const std::string &aState) const;
    /// In units, from below.
    double HeightOf(const Engine::Vector2 &aPoint) const;

    Quillmark::UI::Filling mFilling{*this};
    Engine::Ref<Engine::Animator> mAnimator;
    Engine::Ref<UIButtonExtension> mInputButton;
    LuaIntegration::UpdateItemFunction mUpdateItemFunction;
    int32_t mMaxEleNum = 6, mAllowSelectMaxIndex = 3;
    double mLen = 0; // units of a step; 0 until all is set up

    double mPlace = 0;   // between two elements while it turns
    int32_t mShown = 0;  // the element in the selected slot
    int32_t mOrigin = 0; // beyond it, the slots step up; before it, they step down
    int32_t mTarget = 0; // where it comes to rest
    bool mIsFilled = false;

    double mHeldPlace = 0, mHeldHeight = 0; // of the wheel and of the pointer, when it took hold
    double mHeight = 0;                     // of the pointer now
};
}
