#pragma once

#include "client/ui/widgets/QuillToggle.h"

#include <unordered_map>

/// Makes tabs of toggles: one is on. Tabs can be closed to the player, who then only hears why.
class QuillToggleGroup : public Engine::Component
{
public:
    using IndexAction = Engine::Delegate<void(int32_t aIndex)>;

    /// The tabs, numbered from 0. Those that the template names need no `group` of their own.
    std::vector<Engine::Ref<QuillToggle>> m_toggles;
    /// A tab that comes on doesn't tell so itself.
    bool sluggishFresh = false;
    /// Told which tab has come on.
    Engine::Event<int32_t> m_onActiveToggleChange;

    void RegisterToggle(QuillToggle *aToggle);
    void RemoveToggle(QuillToggle *aToggle);
    void ClearToggles() { m_toggles.clear(); }
    /// -1 if it is none of them, or if none is on.
    int32_t GetToggleIndex(const QuillToggle *aToggle) const;
    int32_t GetCurrentActiveIndex() const;

    /// The player, or a script, wants another tab.
    void NotifyToggleOn(QuillToggle *aToggle, bool aIsOn, bool aPlaySound = false);
    void SetActiveToggleIndex(int32_t aIndex);
    void SetActiveToggleOff();
    void RegisterActiveToggleChange(const IndexAction &aFunction) { m_onActiveToggleChange.Add(aFunction); }

    /// Whoever wants that tab gets this function called in its place.
    void ResigterToggleUnActive(int32_t aIndex, const IndexAction &aFunction);
    void RemoveToggleUnActive(int32_t aIndex) { mUnActiveToggleCB.erase(aIndex); }
    void RemoveAllUnActive() { mUnActiveToggleCB.clear(); }
    bool CanTogglePlaySound(const QuillToggle *aToggle) const;

    /// Nobody plays it.
    const std::string &soundPath() const { return mSoundPath; }
    void SetSoundPath(const std::string &aPath) { mSoundPath = aPath; }

    void OnCreate() override;

private:
    Engine::Ref<QuillToggle> mActiveToggle;
    std::unordered_map<int32_t, IndexAction> mUnActiveToggleCB;
    std::string mSoundPath;
};
