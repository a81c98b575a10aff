/*
 * Draws a shadow map from the light's side and publishes it as global shader values.
 * RenderShadowMap first checks that there is something to draw with, then aims its camera through
 * UpdateFocus, draws, softens the result in PostRender and only then sets matrix, texture, opacity
 * and keyword. The texture and the global values are shared by all instances, so the one that
 * renders last decides what shaders see.
 */
#include "client/sky/shadows/ShadowMapRenderer.h"

#include "client/sky/shadows/RTUtility.h"
#include "client/sky/values/HashDataCollect.h"
#include "engine/core/Describe.h"
#include "engine/render/TargetPool.h"
#include "engine/scene/GameEnd.h"

#include <numeric>

using namespace Engine;
using Names = HashDataCollect;
using PScrObjData::PScrObjDataManager;
using EFormat = TargetForm::EFormat;

static const auto dimensions = Describe<ShadowMapRenderer::Dimension>("ShadowMapRenderer.Dimension")
                                   .Members<ShadowMapRenderer::Dimension::x256, ShadowMapRenderer::Dimension::x512,
                                            ShadowMapRenderer::Dimension::x1024, ShadowMapRenderer::Dimension::x2048>();
static const auto description =
    Describe<ShadowMapRenderer, Component>("ShadowMapRenderer")
        .Members<&ShadowMapRenderer::shadowLV, &ShadowMapRenderer::textureSize, &ShadowMapRenderer::supportR8,
                 &ShadowMapRenderer::castShadowLayers, &ShadowMapRenderer::shadowDistance,
                 &ShadowMapRenderer::m_fDistanceLimit, &ShadowMapRenderer::nearPlaneOffset,
                 &ShadowMapRenderer::shadowOpacity, &ShadowMapRenderer::softShadow, &ShadowMapRenderer::blurSize,
                 &ShadowMapRenderer::showDebug, &ShadowMapRenderer::lightTransform>()
        .Members<&ShadowMapRenderer::RenderShadowMap, &ShadowMapRenderer::PostRender,
                 &ShadowMapRenderer::InitShadowCameraConfig, &ShadowMapRenderer::ResetCameraDepth,
                 &ShadowMapRenderer::EnableCamera>();
static const bool registered =
    (GameEnd::Restore<&ShadowMapRenderer::shadowLV, &ShadowMapRenderer::textureSize>(), true);

void ShadowMapRenderer::OnCreate()
{
    supportR8 = TargetForm::IsSupported(EFormat::ONE);
    mView = Owner().Get<Camera>();
    // From here on, a null mCamera means that this component makes no shadows. The other methods
    // test for that.
    if (shadowLV == 0 || !mView) return;
    // Level 2 forces soft edges, while level 1 leaves the component's own choice as it is.
    softShadow |= shadowLV == 2;
    mShaders = PScrObjDataManager::Instance(); // later scenes may bring and take away others
    AllocateTexture();
    mCamera = SceneObject::Make("_Shadow Camera", &Transform())->Add<Camera>();
    mCamera->IsOverlay = true; // draws only when it is asked
    mCamera->PostProcessing = false;
    mCamera->Target = mTexture;
    ResetCameraDepth();
}

// Also serves RenderShadowMap as the way to withdraw shadows when it can't draw any.
void ShadowMapRenderer::OnDisable()
{
    ShaderValues::Global.SetKeyword(Names::Keyword_OceanBattleShadow, false);
    ShaderValues::Global.Floats.Erase(Names::ShadowOpacity);
}

void ShadowMapRenderer::OnDestroy()
{
    if (mCamera) DestroyNow(&mCamera->Owner());
    DestroyNow(mEdgeFade);
    mTexture = nullptr;
}

void ShadowMapRenderer::AllocateTexture()
{
    // An existing texture is used as it is, so a changed textureSize has no effect while one is
    // there.
    mTexture = sTexture;
    if (mTexture) return;
    RTSettings &settings = *RTSettings::instance;
    // The settings object is shared, so whatever its last user left in it has to go first.
    settings.Reset();
    settings.name = "Shadow Map Final";
    settings.width = settings.height = int32_t(textureSize);
    settings.depth = 24;
    settings.format = EFormat::TWO;
    settings.fallbackFormats = {EFormat::USUAL};
    sTexture = mTexture = Keep(RTUtility::Create(RTSettings::instance));
}

void ShadowMapRenderer::InitShadowCameraConfig(Engine::Transform *parentCam, float distance, float nearOffset,
                                               float distanceLimit)
{
    shadowDistance = distance;
    nearPlaneOffset = nearOffset;
    m_fDistanceLimit = distanceLimit;
    if (mCamera) mCamera->Transform().SetParent(parentCam);
}

// The order is worked out from the view's at the time of the call, so a later change of that needs
// another one.
void ShadowMapRenderer::ResetCameraDepth()
{
    if (mCamera) mCamera->Order = mView->Order - 2;
}

void ShadowMapRenderer::EnableCamera(bool enable)
{
    if (mCamera) mCamera->SetEnabled(enable);
}

ShadowMapRenderer::Corners ShadowMapRenderer::BuildFrustrumCorners() const
{
    // A level camera at height 10 with a field of view of 30 and shadowDistance 8 reaches 10 + 15
    // + 8 = 33. At 15 degrees the last part doubles, which gives 41. Looking straight down, the
    // first part is 0, which leaves 23.
    const float reach = (1 - std::abs(mView->Forward().y)) * 10 + std::abs(mView->Place().y) * 1.5f +
                        30 / mView->FieldOfView * shadowDistance;
    // A field of view of 0 makes the reach infinite, or NaN if shadowDistance is 0 too. std::min
    // returns its first argument unless the second is smaller, so the limit wins in both cases.
    const float far = std::min(m_fDistanceLimit, reach); // in this order also without perspective
    const float near = far * nearPlaneOffset;
    return {
        {{0, 1, near}, {1, 1, near}, {1, 0, near}, {0, 0, near}, {0, 1, far}, {1, 1, far}, {1, 0, far}, {0, 0, far}}};
}

// Also sets focusDiameter, which UpdateFocus needs, so it has to be called before that is read.
Vector3 ShadowMapRenderer::FindFrustrumCenter()
{
    Corners corners = BuildFrustrumCorners();
    for (Vector3 &corner : corners) corner = mView->ViewportToWorld(corner);
    // Corner 0 is near, top left, and corner 6 is far, bottom right: the diagonal through the
    // whole visible part.
    focusDiameter = glm::distance(corners[0], corners[6]);
    return std::accumulate(corners.begin(), corners.end(), Vector3(0)) / float(corners.size());
}

void ShadowMapRenderer::UpdateFocus()
{
    const Vector3 center = FindFrustrumCenter();
    Vector3 way = lightTransform->Forward();
    // The factor falls from 8 for level light to 1 at about 0.54, and stays 1 above that. A y of
    // -0.1 is multiplied by 6.7 and becomes -0.67, while -0.6 is kept. The vector is no longer of
    // length 1 afterwards, hence the next step.
    way.y *= std::max(1.0f, glm::mix(8.0f, -5.0f, std::abs(way.y)));
    way = glm::normalize(way);
    // The camera stands one diameter before the centre and sees 1.5 diameters far, so a ball of
    // that diameter lies between 0.5 and 1.5 and fits in.
    mCamera->Transform().SetPosition(center - way * focusDiameter);
    mCamera->Transform().SetRotation(LookAlong(way));
    mCamera->Height = focusDiameter;
    mCamera->Far = focusDiameter * 1.5f;
}

void ShadowMapRenderer::RenderShadowMap()
{
    if (!mCamera) return;
    // This is how EnableCamera(false) takes effect: the next call finds the camera inactive and
    // withdraws the shadows.
    if (!mCamera->IsActive()) return OnDisable();
    // mKnowsLight remembers the last call's answer, so the error comes once for each loss of the
    // light, and again if it returns and is lost anew.
    if (const bool knewLight = std::exchange(mKnowsLight, bool(lightTransform)); !mKnowsLight)
    {
        if (!knewLight) return; // told once. Others may have shadows
        Console::Error("Light is Null!");
        return OnDisable();
    }
    if (!mShaders) mShaders = PScrObjDataManager::Instance();
    mCamera->Replacement = mShaders ? mShaders->ReplacementShadowShader() : nullptr;
    // Written as a negation so that a NaN opacity is refused as well.
    if (!mCamera->Replacement || !(shadowOpacity > 0)) return OnDisable(); // nobody would see shadows
    // One without the tag draws all that is on those layers.
    mCamera->ReplacementTag = mCamera->Replacement->Tag("ShadowType").empty() ? "" : "ShadowType";
    mCamera->Layers = castShadowLayers;
    UpdateFocus();
    mCamera->DrawOn(nullptr);
    PostRender();
    // Maps the range -1 to 1 onto 0 to 1 on each axis: -1 becomes 0, 0 becomes 0.5 and 1 stays 1.
    const Matrix toTexture = glm::scale(glm::translate(Matrix(1), Vector3(0.5f)), Vector3(0.5f));
    ShaderValues::Global.Matrices[Names::ShadowMatrix] = toTexture * mCamera->ToView(1);
    ShaderValues::Global.Textures[Names::ShadowTexture] = mTexture;
    ShaderValues::Global.Floats[Names::ShadowOpacity] = shadowOpacity;
    ShaderValues::Global.SetKeyword(Names::Keyword_OceanBattleShadow, true);
}

// Goes through a second texture and back, since a texture can't be read while it is being drawn
// on: pass 0 fills the narrow one, 1024 by 2048 for a map of 2048, and pass 1 writes the result
// into the map. Without the shader for it, edges stay hard.
void ShadowMapRenderer::PostRender()
{
    if (!softShadow || !mTexture || !mShaders || !mShaders->ProcessShadowShader()) return;
    if (!mEdgeFade) mEdgeFade = Material::Of(nullptr);
    mEdgeFade->Shader = mShaders->ProcessShadowShader();
    mEdgeFade->Floats[Names::ShadowBlur] = blurSize;
    RenderTexture *half = TargetPool::Take({.Width = mTexture->Width() / 2, // half as wide: it is soft by then
                                            .Height = mTexture->Height(),
                                            .Format = supportR8 ? EFormat::ONE : EFormat::USUAL,
                                            .HasDepth = false},
                                           "");
    half->Fill(mTexture.Get(), mEdgeFade.Get(), 0);
    mTexture->Fill(half, mEdgeFade.Get(), 1);
    TargetPool::Release(half);
}
