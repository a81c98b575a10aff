#pragma once

#include "client/sky/uNimbInternal.h"
#include "engine/scene/SceneObject.h"

/// The base of what a sky consists of. Of several such parts one counts: the last one that was switched on. When that
/// is gone, another takes its place.
template <class T>
class SkyPart : public Engine::Component
{
public:
    /// The last one that counted.
    static inline Engine::Ref<T> instance;

    void OnCreate() override { instance = static_cast<T *>(this); }
    void OnEnable() override { Count(); }

protected:
    bool Counts() const { return instance.Get() == this; }
    /// The same, for every frame: by this, it takes the place of one that is gone.
    bool TakesPart()
    {
        if (!instance || !instance->IsActive()) Count();
        return Counts();
    }
    /// It counts from now on.
    virtual void Begin() {}

private:
    void Count()
    {
        instance = static_cast<T *>(this);
        Begin();
        uNimbInternal::UpdateTimelineEvent();
        uNimbInternal::UpdateLightingEvent();
        uNimbInternal::UpdateAtmosphereEvent();
    }
};
