#include "client/sky/CloudLayer.h"

#include "client/sky/uNimbDomeData.h"
#include "client/sky/uNimbPro.h"
#include "engine/core/Describe.h"
#include "engine/scene/Frame.h"

using namespace Engine;

static const auto description = Describe<CloudLayer, Component>("CloudLayer")
                                    .Members<&CloudLayer::CloudShader, &CloudLayer::CloudTexture,
                                             &CloudLayer::m_SkyDome, &CloudLayer::GetMaterial>();

void CloudLayer::OnCreate()
{
    if (!CloudShader) return SetEnabled(false);
    mMaterial = Keep(Material::Of(CloudShader.Get()));
    TakeDome();
}

/// The usual one, unless it has another.
void CloudLayer::TakeDome()
{
    if (!m_SkyDome) m_SkyDome = Keep(uNimbDomeData::MakeMesh());
}

// From the frame on in which they are made: an update would come only in the next one.
void CloudLayer::OnEnable() { Frame::On(EPhase::BEFORE_DRAW, Bind(this, &CloudLayer::Show)); }
void CloudLayer::OnDisable() { Frame::Off(EPhase::BEFORE_DRAW, Bind(this, &CloudLayer::Show)); }

void CloudLayer::Show()
{
    const auto *sky = Owner().GetAbove<uNimbPro>();
    if (!mMaterial || (sky && sky->IsCovered())) return;
    TakeDome();
    Prepare();
    mSky.Show(m_SkyDome.Get(), mMaterial.Get());
}
