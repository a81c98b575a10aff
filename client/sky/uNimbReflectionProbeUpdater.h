#pragma once

#include "client/sky/SkyPart.h"
#include "engine/render/ReflectionProbe.h"

/// Beside a reflection probe, has it mirror the sky as that looks now.
class uNimbReflectionProbeUpdater : public SkyPart<uNimbReflectionProbeUpdater>
{
public:
    Engine::ReflectionProbe::ESlicing RuntimeTimeSlicing = Engine::ReflectionProbe::ESlicing::ALL_AT_ONCE;
    Engine::Ref<Engine::ReflectionProbe> TheProbe;
    bool m_bNeedUpdateProbe = true;

    /// Has the probe drawn once, at the end of this frame, however often it is called.
    void RenderReflectionProbe() { m_bNeedUpdateProbe = true; }

    void SetHighQualityLv() { SetHdr(true); }
    void SetMediumQualityLv() { SetHdr(true); }
    void SetLowQualityLv() { SetHdr(false); }

    void OnEnable() override;
    void OnDisable() override;
    void OnStart() override;
    void OnLateUpdate() override;

private:
    void SetHdr(bool aIsHdr);
};
