#include "client/sky/CloudLayer.h"

#include "client/sky/uNimbDomeData.h"
#include "engine/core/Describe.h"

using namespace Engine;

static const auto description = Describe<CloudLayer, Component>("CloudLayer")
                                    .Members<&CloudLayer::CloudShader, &CloudLayer::CloudTexture,
                                             &CloudLayer::m_SkyDome, &CloudLayer::GetMaterial>();

void CloudLayer::OnCreate()
{
    if (!CloudShader) return SetEnabled(false);
    mMaterial = Material::Of(CloudShader.Get());
    if (!m_SkyDome) m_SkyDome = mOwnDome = uNimbDomeData::MakeMesh();
}

void CloudLayer::OnDestroy()
{
    DestroyNow(mOwnDome);
    DestroyNow(mMaterial);
}
