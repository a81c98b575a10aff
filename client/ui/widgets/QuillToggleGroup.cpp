/*
 * Keeps one tab of a row on and tells listeners its number. Choices made by index and notices from
 * toggles meet in NotifyToggleOn, which either calls the function kept for a closed tab or
 * switches the tab on, raises the event and puts the others out. Those functions are kept by
 * number, so they belong to a position in m_toggles and not to a toggle. mActiveToggle holds the
 * tab last announced, so that a repeated notice ends early.
 */
#include "client/ui/widgets/QuillToggleGroup.h"

#include "engine/core/Describe.h"

#include <algorithm>

using namespace Engine;

static const auto description =
    Describe<QuillToggleGroup, Component>("QuillToggleGroup")
        .Members<&QuillToggleGroup::m_toggles, &QuillToggleGroup::sluggishFresh,
                 &QuillToggleGroup::m_onActiveToggleChange, &QuillToggleGroup::RegisterToggle,
                 &QuillToggleGroup::RemoveToggle, &QuillToggleGroup::ClearToggles,
                 &QuillToggleGroup::GetCurrentActiveIndex, &QuillToggleGroup::NotifyToggleOn,
                 &QuillToggleGroup::SetActiveToggleIndex, &QuillToggleGroup::SetActiveToggleOff,
                 &QuillToggleGroup::RegisterActiveToggleChange, &QuillToggleGroup::ResigterToggleUnActive,
                 &QuillToggleGroup::RemoveToggleUnActive, &QuillToggleGroup::CanTogglePlaySound,
                 &QuillToggleGroup::SetSoundPath>()
        .Defaults<&QuillToggleGroup::NotifyToggleOn>({false})
        .Derived<&QuillToggleGroup::soundPath>();

void QuillToggleGroup::OnCreate()
{
    for (const Ref<QuillToggle> &toggle : m_toggles)
        if (toggle && !toggle->group()) toggle->SetGroup(this);
}

int32_t QuillToggleGroup::GetToggleIndex(const QuillToggle *aToggle) const
{
    const auto found = std::ranges::find_if(m_toggles, [&](const auto &aOne) { return aOne.Get() == aToggle; });
    // Without the test for null, a null toggle would match an empty entry of m_toggles.
    return !aToggle || found == m_toggles.end() ? -1 : int32_t(found - m_toggles.begin());
}

int32_t QuillToggleGroup::GetCurrentActiveIndex() const
{
    const auto found = std::ranges::find_if(m_toggles, [](const auto &aOne) { return aOne && aOne->isOn(); });
    return found == m_toggles.end() ? -1 : int32_t(found - m_toggles.begin());
}

void QuillToggleGroup::RegisterToggle(QuillToggle *aToggle)
{
    if (!aToggle || GetToggleIndex(aToggle) >= 0) return;
    m_toggles.push_back(aToggle);
    aToggle->SetGroup(this);
}

void QuillToggleGroup::RemoveToggle(QuillToggle *aToggle)
{
    const int32_t index = GetToggleIndex(aToggle);
    if (index >= 0) m_toggles.erase(m_toggles.begin() + index);
}

void QuillToggleGroup::NotifyToggleOn(QuillToggle *aToggle, bool aIsOn, bool)
{
    const int32_t index = GetToggleIndex(aToggle);
    if (index < 0) return;
    // The function is copied before the call, since it may remove its own entry from the map. A
    // closed tab ends here whatever aIsOn says.
    if (const auto refusal = mUnActiveToggleCB.find(index); refusal != mUnActiveToggleCB.end())
        return IndexAction(refusal->second)(index);
    if (!aIsOn || mActiveToggle == Ref(aToggle)) return;

    // Who hears of it may choose another one at once.
    aToggle->Set(true, !sluggishFresh);
    if (!aToggle->isOn()) return;
    // Set before the event: a listener that picks another tab runs this method again inside Raise,
    // and the test after it then finds that other tab here and stops.
    mActiveToggle = aToggle;
    m_onActiveToggleChange.Raise(index);
    if (mActiveToggle != Ref(aToggle)) return;
    // Goes through a copy, as whoever hears of a tab going out may add or remove tabs.
    for (const Ref<QuillToggle> &other : std::vector(m_toggles))
        if (other && other != Ref(aToggle)) other->Set(false, true);
}

void QuillToggleGroup::SetActiveToggleIndex(int32_t aIndex)
{
    // Forgetting the active tab lets the same number be announced again. A number out of range
    // does no more than this, and tabs that are on stay on.
    mActiveToggle = nullptr;
    if (aIndex >= 0 && aIndex < int32_t(m_toggles.size())) NotifyToggleOn(m_toggles[size_t(aIndex)].Get(), true);
}

void QuillToggleGroup::SetActiveToggleOff()
{
    const int32_t index = GetCurrentActiveIndex();
    if (index < 0) return;
    m_toggles[size_t(index)]->Set(false, true);
    mActiveToggle = nullptr;
}

void QuillToggleGroup::ResigterToggleUnActive(int32_t aIndex, const IndexAction &aFunction)
{
    // A function that is already there stays; to replace it, remove it first.
    mUnActiveToggleCB.try_emplace(aIndex, aFunction);
}

bool QuillToggleGroup::CanTogglePlaySound(const QuillToggle *aToggle) const
{
    const int32_t index = GetToggleIndex(aToggle);
    return index >= 0 && !mUnActiveToggleCB.contains(index);
}
