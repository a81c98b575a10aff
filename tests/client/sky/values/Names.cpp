/*
 * Checks that the constants of HashDataCollect carry the expected texts, and that a layer constant
 * follows the layer names of the scene. Each entry of GROUPS holds the spelled list of some
 * members next to their values, both made by the macro NAMES from the same arguments. The first
 * test walks the two in step, works out the expected name from the spelling of the member, and
 * lets an entry of OTHERS overrule that result. Plain constants are compared pair by pair from
 * TEXTS. The second test reads one layer before and after its name is given out.
 */
#include "client/sky/values/HashDataCollect.h"

#include "engine/core/Maths.h"

#include <gtest/gtest.h>
#include <map>

using namespace Engine;

namespace
{
/// Members as they are written, and what they stand for.
using Listed = std::pair<std::string_view, std::vector<PropertyName>>;
// The arguments are used twice: once turned into text, once as values, so the two lists cannot
// differ in order or length. The preprocessor turns the white space between two arguments, line
// breaks included, into one space, which gives "Color, MainTex, MainTexST". The test that reads
// this text skips two characters after each member, so a comma without a space behind it would
// cost the next member its first letter.
#define NAMES(...) Listed(#__VA_ARGS__, {__VA_ARGS__})

/// The names of most begin otherwise, and are the same from there on.
struct Group
{
    // If a member starts with Begin, that part is replaced by NameBegin; otherwise NameBegin goes
    // in front of the whole member. With "Ocean" and "_Ocean_", OceanTileSize becomes
    // _Ocean_TileSize.
    std::string_view Begin, NameBegin;
    Listed Members;
};

// Derives from HashDataCollect so that the initialisers of its static members, which are looked up
// in the scope of the class, can name the constants without a qualifier. NAMES needs that: with a
// qualifier in front, the text of a member would no longer match Begin or the keys of OTHERS.
struct Known : HashDataCollect
{
    static const std::vector<Group> GROUPS;
    static const std::vector<std::pair<std::string_view, std::string_view>> TEXTS;
};

// A new property belongs in the group whose rule gives its name, and the total that the test
// expects has to grow with it. If no rule fits, the member still goes into one of these lists, and
// its full name into OTHERS; an entry in OTHERS alone is not checked, since the test starts from
// the groups.
const std::vector<Group> Known::GROUPS{
    {"", "_",
     NAMES(Color, MainTex, MainTexST, CustomDepthTex, ComputedMV, ComputedMV_IT, UpSize, ChromaticAberration_Amount,
           BloomTex, SampleScale, Threshold, ColorIntensity, Bloom_DirtTex, Bloom_Settings, Bloom_Color,
           Bloom_DirtTileOffset, Vignette_Color, Vignette_Center, Vignette_Settings, Vignette_Mask, Vignette_Opacity,
           Vignette_Mode, UserLut2D, Lut2D, Lut2D_Params, PostExposure, ColorBalance, UserLut_Params, ColorFilter,
           HueSatCon, Brightness, ChannelMixerRed, ChannelMixerGreen, ChannelMixerBlue, Lift, InvGamma, Gain, Curves,
           CustomToneCurve, ToeSegmentA, ToeSegmentB, MidSegmentA, MidSegmentB, ShoSegmentA, ShoSegmentB, UVTransform,
           SampleDist, SampleStrength, BlurTex, GreySaturation, GreyContrast, GreyBrightness, DepthOfFieldTemp,
           DepthOfFieldTex, Distance, LensCoeff, MaxCoC, RcpMaxCoC, RcpAspect, CoCTex, RenderViewportScaleFactor)},
    {"Character", "_character",
     NAMES(CharacterMainSceneLightColor, CharacterMainSceneAmbientColor, CharacterLightColor,
           CharacterAmbientLightColor, CharacterMainSceneLightIntensity, CharacterLightIntensity,
           CharacterDayNightFactor, CharacterShadowIntensity, CharacterMainSceneShadowIntensity,
           ScenePlaneShadowLightColor, CharacterShadowColor, CharacterShadowOutline, CharacterScaleFactor,
           CharacterFOVFactor, CharacterReplacementDepthOutlineFactor, CharacterShadowMap, CharacterShadowMatrix)},
    {"UNimb", "_",
     NAMES(UNimbLightColor, UNimbExposure_MieG_MieScale, UNimbSunDirSize, UNimbMoonDirSize, UNimbMoonShadow,
           UNimbMoonShadowRotation, UNimbMoonBrightness, UNimbNightParams, UNimbDayZenithColor, UNimbDayHorizonColor,
           UNimbNightZenithColor, UNimbNightHorizonColor, UNimbMoonInnerCorona, UNimbMoonOuterCorona,
           UNimbStarIntensity, UNimbNightHorizonColorDeferred, UNimbStarRotationMatrix, UNimbSpaceRotationMatrix,
           UNimbTransmittance, UNimbInscatter, UNimbInscatterH, UNimbInscatterL, UNimbMieShiness, UNimbReyShiness,
           UNimbZenithAngleHeigh, UNimbZenithAngleColor, UNimbSunColor, UNimbMoonSampler, SunLight4Flare)},
    {"UCloud", "_",
     NAMES(UCloudMapping, UCloudSampler, UCloudAttenuation, UCloudStepSize, UCloudAlphaSaturation,
           UCloudLightColorMultiplier, UCloudSkyColorMultiplier, UCloudMask, UCloudHeightOffset,
           UCloudHorizonTransparent, UCloudDarkness, UCloudBright, UCloudColor, UCloudMaskTexture, UCloudCovarage,
           UCloudLightStrength, UCloudLightStrengthRange, UCloudLightRangeStrength, UCloudLightRangeStrengthRange,
           UCloudDarkStrength, UCloudDarkStrengthRange, UCloudGrowLightStrength, UCloudDarkColor, UCloudLightColor,
           UCloudSequenceX, UCloudSequenceY, UCloudSerialNumber, UCloudTexture, UCloudSpeed, UCloudDirection,
           UCloudColorCorrection, UCloudShadowColor)},
    {"Ocean", "_Ocean_",
     NAMES(OceanTileSize, OceanAmplitude, OceanNormalScale, OceanGradientDistance, OceanWaterColor, OceanSSSData,
           OceanSSSColor, OceanSpecularData, OceanSpecularSunDirFactor, OceanFakeSpecularData,
           OceanUnderSeaLightIntensity, OceanSpecularDayNightFactor, OceanRefractData, OceanFresnelData,
           OceanSkyColorMultiplier, OceanFixedFogColor, OceanFogIntensity, OceanUnderwaterWaveColor,
           OceanUnderwaterFogTopColor, OceanUnderwaterFogBottomColor, OceanUnderwaterFogData, OceanCamProjInv,
           OceanCamProj, OceanViewInv, OceanViewCorners, OceanGlobalDisplacementMap1, OceanGlobalDisplacementMap2,
           OceanGlobalDisplacementMap3, OceanGlobalDisplacementNormal1, OceanGlobalDisplacementNormal2,
           OceanCameraRect)},
    {"Overlay", "_Overlay_",
     NAMES(OverlayProjectorVP, OverlayFoamTex, OverlayFoamMap, OverlayFoamMapAdd, OverlayFoamMapAddSoft,
           OverlayHeightMap)},
    {"", "_",
     NAMES(FogMask, FogMaskPos, SMAA_Flip, SMAA_Flop, BombLightIntensity, FacialShyIntensity, FaceFlushMaskTex,
           FaceFlushToggle, FlushRange, FlushIntensity, RedFlushColor, BlackFlushColor, FlushBColor, FlushAColor,
           RedFlushAllColor, SceneReflectionBBoxMin, SceneReflectionBBoxMax, SceneReflectionEnviCubeMapPos,
           SceneOutline, SceneAlphaInstensity, ShadowMatrix, ShadowTexture, ShadowBlur, ShadowOpacity)},
};

// Full names by member, which win over the rule of the group. CharacterShadowColor would become
// _characterShadowColor by its group, but its name has a capital C; ScenePlaneShadowLightColor
// would get _character in front, as it stands in that group without starting with Character. The
// keys must be spelled exactly as in NAMES, or the lookup misses them and the rule applies.
const std::map<std::string_view, std::string_view> OTHERS{
    {"MainTexST", "_MainTex_ST"},
    {"ScenePlaneShadowLightColor", "_ScenePlaneShadowLightColor"},
    {"CharacterShadowColor", "_CharacterShadowColor"},
    {"UNimbLightColor", "_uNimbLightColor"},
    {"UNimbExposure_MieG_MieScale", "_uNimbExposure_MieG_MieScale"},
    {"UNimbNightParams", "_uNimbNightParams"},
    {"UNimbZenithAngleHeigh", "_ZenithAngleHeight"},
    {"SunLight4Flare", "_SunLight4Flare"},
    {"UCloudSampler", "_CloudSampler"},
    {"UCloudColor", "_CloudColor"},
    {"UCloudMaskTexture", "_CloudMaskTexture"},
    {"UCloudLightStrength", "_CloudLightStrength"},
    {"UCloudLightStrengthRange", "_CloudLightStrengthRange"},
    {"UCloudLightRangeStrength", "_CloudLightRangeStrength"},
    {"UCloudLightRangeStrengthRange", "_CloudLightRangeStrengthRange"},
    {"UCloudDarkStrength", "_CloudDarkStrength"},
    {"UCloudDarkStrengthRange", "_CloudDarkStrengthRange"},
    {"UCloudGrowLightStrength", "_CloudGrowLightStrength"},
    {"UCloudLightColor", "_CloudLightColor"},
    {"UCloudTexture", "_CloudTexture"},
    {"UCloudSpeed", "_CloudSpeed"},
    {"UCloudDirection", "_CloudDirection"},
    {"UCloudShadowColor", "_CloudShadowShiftColor"},
    {"OceanGlobalDisplacementNormal1", "_Ocean_GlobalDisplacementNormal12"},
    {"OceanGlobalDisplacementNormal2", "_Ocean_GlobalDisplacementNormal34"},
    {"FogMask", "_FogTex"},
    {"FogMaskPos", "_FogFixPos"},
    {"FacialShyIntensity", "_Fade"},
    {"FaceFlushMaskTex", "_FlushMask"},
};

// Each pair has the constant first and the text it must equal second. The views own no characters,
// so they rely on the constants and literals living as long as the tests run.
const std::vector<std::pair<std::string_view, std::string_view>> Known::TEXTS{
    {Keyword_OceanOverlayAlphaBlend, "OCEAN_OVERLAY_ALPHABLEND"},
    {Keyword_OceanOverlayAdd, "OCEAN_OVERLAY_ADD"},
    {Keyword_OceanOverlayHeight, "OCEAN_OVERLAY_HEIGHT"},
    {Keyword_OceanOverlayAddSoft, "OCEAN_OVERLAY_ADD_SOFT"},
    {Keyword_OceanFakeSpecular, "OCEAN_FAKESPECULAR"},
    {Keyword_OceanSSS, "OCEAN_SSS"},
    {Keyword_OceanRefraction, "OCEAN_REFRACTION"},
    {Keyword_OceanUnderwater, "OCEAN_UNDERWATER"},
    {Keyword_OceanReflectionFog, "OCEAN_REFLECTIONFOG"},
    {Keyword_OceanBattleShadow, "OCEAN_BATTLESHADOW"},
    {Keyword_CharacterSelfShadow, "CHARACTER_SHADOWS"},
    {Keyword_CharacterUI3DModelFeature, "CHARACTER_UI3DMODEL_FEATURE"},
    {Keyword_OpenBombLighting, "OPEN_BOMBLIGHTING"},
    {Keyword_InstanceClose, "INSTANCING_CLOSE"},
    {Keyword_RGBAHalfClose, "RGBAHALF_CLOSE"},
    {Keyword_Stencil, "_Stencil"},
    {Keyword_StencilComp, "_StencilComp"},
    {Keyword_StencilOp, "_StencilOp"},
    {Keyword_SepUpperLeft, "_SepUpperLeft"},
    {Keyword_RadUpperLeft, "_RadUpperLeft"},
    {Keyword_SepLowerRight, "_SepLowerRight"},
    {Keyword_RadLowerRight, "_RadLowerRight"},
    {Keyword_USEFACEFLUSH, "USE_FACE_FLUSH"},
    {Keyword_AR_HIDE, "AR_HIDE"},
    {Keyword_SceneAlpha, "USE_INTERACTION"},
    {Keyword_CLOUD_LIGHT, "CLOUD_LIGHT"},
    {Layer_Water.Name, "Water"},
    {Layer_UI.Name, "UI"},
    {Layer_BattleRenderUI.Name, "BattleRenderUI"},
    {Layer_BattleSearchUI.Name, "BattleSearchUI"},
    {Layer_Ship.Name, "ShipLayer"},
    {Layer_Plane.Name, "PlaneLayer"},
    {Layer_Torpedo.Name, "TorpedoLayer"},
    {Layer_RedBall.Name, "RedBallLayer"},
    {Layer_FleetWarning.Name, "FleetWarningLayer"},
    {Layer_Effect.Name, "EffectLayer"},
    {Layer_BattleAnim.Name, "BattleAnimLayer"},
    {Layer_Explore.Name, "ExploreLayer"},
    {Layer_Sky.Name, "Sky"},
    {Layer_SceneInteractive.Name, "Scene_Interactive"},
    {Layer_HZWalkLayer.Name, "HZWalkLayer"},
    {Layer_NavMesh.Name, "NavMesh"},
    {Layer_FogMask.Name, "FogMask"},
};
}

TEST(HashDataCollect, HasTheNamesThatShadersAndScenesGoBy)
{
    size_t count = 0;
    for (const auto &[begin, nameBegin, members] : Known::GROUPS)
    {
        // What is left of the spelled list. It loses one member per turn of the loop, in step with
        // the values, so the member at its front is the one that name came from.
        std::string_view rest = members.first;
        for (const PropertyName &name : members.second)
        {
            // The last member has no comma after it; find then gives npos, and substr takes
            // everything to the end.
            const std::string_view member = rest.substr(0, rest.find(','));
            // Drops the member with its comma and space. After the last member there are fewer
            // than two characters left, and remove_prefix must not be asked for more than there
            // are, hence the limit.
            rest.remove_prefix(std::min(member.size() + 2, rest.size()));
            // A group may hold members that begin differently, and these are kept whole.
            // CharacterFOVFactor loses the 9 letters of Character and becomes _characterFOVFactor.
            // An empty begin matches any member and cuts nothing.
            const size_t cut = member.starts_with(begin) ? begin.size() : 0;
            const auto other = OTHERS.find(member);
            // Both branches build a std::string because the conditional needs one common type, and
            // the joined name has to be stored somewhere.
            EXPECT_EQ(name.Text(), other != OTHERS.end() ? std::string(other->second)
                                                         : std::string(nameBegin).append(member.substr(cut)));
            ++count;
        }
    }
    // Makes sure that the loops really went through everything: the groups hold 61, 17, 29, 32,
    // 31, 6 and 24 members, which is 200. Without this, a list that lost members would still pass.
    EXPECT_EQ(count, 200u);
    for (const auto &[text, expected] : Known::TEXTS) EXPECT_EQ(text, expected);
}

TEST(HashDataCollect, FollowsTheLayersOfAGame)
{
    // A reference, not a copied number: the same constant first compares equal to -1, while no
    // layer has its name, and then to 20 once layer 20 is called TorpedoLayer. A copy taken here
    // as an int would stay at -1.
    const auto &layer = HashDataCollect::Layer_Torpedo;
    EXPECT_EQ(layer, -1);
    SceneObject::NameLayer(20, "TorpedoLayer");
    EXPECT_EQ(layer, 20);
    SceneObject::NameLayer(20, "");
    EXPECT_EQ(HashDataCollect::Layer_HideUI, 6);
}
