#pragma once

#include "client/sky/uNimbInternal.h"
#include "engine/scene/SceneObject.h"

/// The base of what a sky consists of. Of several such parts one counts: the last one that was switched on. When that
/// is gone, the one before takes its place.
template <class T, class Base = Engine::Component>
class SkyPart : public Base
{
public:
    /// The part that counts, or the last that did. Parts that come with a new sky find each other here from the start.
    static inline Engine::Ref<T> instance;

    bool Counts() const { return !sActive.empty() && sActive.back() == this; }
    /// Whether it is on, but another part counts.
    bool IsCovered() const { return this->IsActive() && !Counts(); }

    void OnCreate() override
    {
        if (this->Enabled() || !instance) instance = static_cast<T *>(this);
    }
    void OnEnable() override
    {
        Base::OnEnable();
        if (!sActive.empty()) sActive.back()->End();
        sActive.push_back(this);
        Count();
    }
    void OnDisable() override
    {
        Base::OnDisable();
        const bool counted = Counts();
        std::erase(sActive, this);
        if (counted && !sActive.empty()) sActive.back()->Count();
    }

protected:
    /// Is called when this part counts from now on.
    virtual void Begin() {}
    /// Is called when another part counts from now on.
    virtual void End() {}

private:
    void Count()
    {
        instance = static_cast<T *>(this);
        Begin();
        uNimbInternal::UpdateTimelineEvent();
        uNimbInternal::UpdateLightingEvent();
        uNimbInternal::UpdateAtmosphereEvent();
    }

    static inline std::vector<SkyPart *> sActive; // in the order in which they were switched on
};
