/*
 * Redraws a reflection probe late in the frame, at most once per frame. The probe event and the
 * quality setters merely raise m_bNeedUpdateProbe, and OnLateUpdate lowers it and renders. Without
 * a probe the component switches itself off on start.
 */
#include "client/sky/uNimbReflectionProbeUpdater.h"

#include "client/sky/uNimbInternal.h"
#include "client/sky/uNimbPro.h"
#include "engine/core/Describe.h"

using namespace Engine;
using Updater = uNimbReflectionProbeUpdater;

static const auto description =
    Describe<Updater, Component>("uNimbReflectionProbeUpdater")
        .Members<&Updater::instance, &Updater::RuntimeTimeSlicing, &Updater::TheProbe, &Updater::m_bNeedUpdateProbe,
                 &Updater::RenderReflectionProbe, &Updater::SetHighQualityLv, &Updater::SetMediumQualityLv,
                 &Updater::SetLowQualityLv>();

void Updater::SetHdr(bool aIsHdr)
{
    if (TheProbe) TheProbe->IsHdr = aIsHdr;
    RenderReflectionProbe();
}

void Updater::OnEnable()
{
    TheProbe = Owner().Get<ReflectionProbe>();
    // Takes over a quality chosen before this was enabled; Low alone goes without HDR.
    if (TheProbe) TheProbe->IsHdr = uNimbPro::QualityLv != uNimbPro::UNimbQuality::Low;
    uNimbInternal::UpdateProbeEvent += Bind(this, &Updater::RenderReflectionProbe);
    SkyPart::OnEnable();
}

void Updater::OnDisable()
{
    uNimbInternal::UpdateProbeEvent -= Bind(this, &Updater::RenderReflectionProbe);
    SkyPart::OnDisable();
}

void Updater::OnStart()
{
    if (TheProbe) TheProbe->Slicing = RuntimeTimeSlicing;
    else SetEnabled(false);
}

void Updater::OnLateUpdate()
{
    // Lowered before rendering, so a request made during Render stands for the next frame.
    if (std::exchange(m_bNeedUpdateProbe, false) && TheProbe) TheProbe->Render();
}
