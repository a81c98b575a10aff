/*
 * Keeps an on/off state and shows it by a mark, by objects and by colours. Clicks and submits go
 * through SetIsOn, which leaves the decision to the group if there is one; Set then stores the
 * state, shows it and tells listeners. The mark's alpha also works backwards: OnAnimated reads it
 * to notice that an animation wanted a change.
 */
#include "client/ui/widgets/QuillToggle.h"

#include "client/audio/AudioEventTrigger.h"
#include "client/core/Log.h"
#include "client/ui/widgets/QuillToggleGroup.h"
#include "engine/core/Describe.h"

using namespace Engine;
using Transition = QuillToggle::ToggleTransition;

static const auto transitions =
    Describe<Transition>("QuillToggle.ToggleTransition").Members<Transition::None, Transition::Fade>();
static const auto description =
    Describe<QuillToggle, Selectable>("QuillToggle")
        .Members<&QuillToggle::graphic, &QuillToggle::toggleTransition, &QuillToggle::onValueChanged,
                 &QuillToggle::controlSceneObjects, &QuillToggle::hideSceneObjects, &QuillToggle::activeColor,
                 &QuillToggle::unActiveColor, &QuillToggle::changeColorGraphic, &QuillToggle::isPlayTweenScale,
                 &QuillToggle::mSoundStr>()
        .Members<&QuillToggle::Set, &QuillToggle::AttachSceneObject, &QuillToggle::RemoveControlObj,
                 &QuillToggle::SetSoundStr, &QuillToggle::OnPointerClick, &QuillToggle::OnSubmit,
                 &QuillToggle::OnPointerDown, &QuillToggle::OnPointerUp>()
        .Defaults<&QuillToggle::Set>({true})
        .Property<&QuillToggle::group, &QuillToggle::SetGroup>()
        .Property<&QuillToggle::isOn, &QuillToggle::SetIsOn>()
        .Derived<&QuillToggle::soundStr>();

void QuillToggle::SetIsOn(bool aIsOn)
{
    // A template asks no group, and Set merely stores its value, without showing or telling
    // anything.
    QuillToggleGroup *tabs = Owner().IsTemplate() ? nullptr : group();
    if (tabs) tabs->NotifyToggleOn(this, aIsOn);
    else Set(aIsOn, true);
}

void QuillToggle::Set(bool aValue, bool aSendCallback)
{
    if (!Store(mIsOn, aValue)) return;
    if (Owner().IsTemplate()) return;
    ShowMark();
    if (aSendCallback) onValueChanged.Raise(mIsOn);
    // Comes after the callback and reads the state anew, so if a listener switches the toggle
    // back, the objects follow the final state.
    ShowObjects();
}

QuillToggleGroup *QuillToggle::group() const
{
    if (mGroup) return mGroup.Get();
    auto *above = Owner().GetAbove<QuillToggleGroup>(); // a group tells its tabs only as it is first shown
    // A group above counts only if it lists this toggle, so one that merely lies beneath it stays
    // on its own.
    return above && above->GetToggleIndex(this) >= 0 ? above : nullptr;
}

void QuillToggle::SetGroup(QuillToggleGroup *aGroup)
{
    mGroup = aGroup;
    ShowMark();
}

void QuillToggle::ShowMark()
{
    if (!graphic) return;
    // The object stays active and only the alpha of its tint hides the mark, which is what
    // OnAnimated looks at.
    graphic->Owner().SetActive(true);
    graphic->SetTint({1, 1, 1, mIsOn ? 1.f : 0.f});
}

void QuillToggle::ShowObjects()
{
    const auto activate = [](const auto &aObjects, bool aActive)
    {
        // Goes through a copy, since switching an object may run code that attaches or removes
        // others.
        for (const Ref<SceneObject> &object : std::vector(aObjects))
            if (object) object->SetActive(aActive);
    };
    activate(controlSceneObjects, mIsOn);
    // Comes second, so an object in both lists ends up as this one says.
    activate(hideSceneObjects, !mIsOn);
    for (const Ref<Graphic> &colored : changeColorGraphic)
        if (colored) colored->SetColor(mIsOn ? activeColor : unActiveColor);
}

void QuillToggle::AttachSceneObject(SceneObject *aObject)
{
    if (!aObject) return;
    // Not checked for duplicates: an object attached twice must be removed twice.
    controlSceneObjects.push_back(aObject);
    ShowObjects();
}

void QuillToggle::RemoveControlObj(SceneObject *aObject)
{
    // Takes out the first match only and leaves the object shown or hidden as it is.
    const auto found = std::ranges::find(controlSceneObjects, Ref(aObject));
    if (found != controlSceneObjects.end()) controlSceneObjects.erase(found);
}

void QuillToggle::OnPointerClick(PointerEvent &aEvent)
{
    if (aEvent.IsMain()) OnSubmit();
}

void QuillToggle::OnSubmit()
{
    if (!IsActive() || !CanInteract()) return;
    if (mGroup && mGroup->GetToggleIndex(this) < 0)
        Quillmark::Framework::Log::Warn(ToText() + " does nothing: it is not among the m_toggles of its group");
    SetIsOn(!mIsOn);
}

bool QuillToggle::CanPress(const PointerEvent &aEvent) const { return aEvent.IsMain() && IsActive() && CanInteract(); }

void QuillToggle::OnPointerDown(PointerEvent &aEvent)
{
    if (!CanPress(aEvent)) return;
    auto *trigger = Owner().Get<AudioEventTrigger>();
    // Only a group that was set outright may forbid the sound; one found above is not asked.
    if (trigger && (!mGroup || mGroup->CanTogglePlaySound(this))) trigger->PlayAudio(0);
    if (isPlayTweenScale) mPressScale.Begin(Owner());
}

void QuillToggle::OnPointerUp(PointerEvent &aEvent)
{
    // Whether it can still be pressed does not matter here, so the tween also ends if the toggle
    // was blocked meanwhile.
    if (aEvent.IsMain()) mPressScale.End();
}

void QuillToggle::OnEnable()
{
    Selectable::OnEnable();
    ShowMark();
}

void QuillToggle::OnDisable()
{
    Selectable::OnDisable();
    mPressScale.End();
}

void QuillToggle::OnStart()
{
    ShowMark();
    // Brings the objects into line with the stored state at the start, as Set does so only on a
    // change.
    ShowObjects();
}

void QuillToggle::OnAnimated()
{
    const bool isShown = graphic && graphic->Tint().a > 1e-5f;
    if (!graphic || isShown == mIsOn) return;
    // Takes the animated state for a moment, so that Set sees a difference. If the toggle is on
    // and its mark fades to 0, it becomes off here and Set turns it on again, which restores the
    // mark and raises onValueChanged with true.
    mIsOn = isShown;
    Set(!isShown, true); // the state holds, and the attempt is told
}
