#pragma once

#include "engine/scene/Component.h"

namespace Engine
{
/// Holds for all graphics and controls on its object and below.
class CanvasGroup : public Component
{
public:
    /// They are so much more transparent.
    float Alpha = 1;
    /// Otherwise pointers go through them.
    bool BlocksPointers = true;
    /// Otherwise controls don't react, and look so.
    bool IsInteractable() const { return mIsInteractable; }
    void SetInteractable(bool aInteractable);
    /// Groups above don't count.
    bool IgnoresGroupsAbove = false;

    /// Whether the groups on and above an object let controls react.
    static bool AllowInteraction(const SceneObject &aObject);

    void OnEnable() override;
    void OnDisable() override;

private:
    void TellControls() const;

    bool mIsInteractable = true;
};

/// Wants to know when a group above has changed its mind about controls.
class IGroupListener
{
public:
    virtual void OnGroupChanged() = 0;

protected:
    ~IGroupListener() = default;
};
}
