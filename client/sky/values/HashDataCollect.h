/*
 * Gives client code C++ members for the texts under which shaders and scenes know their values,
 * switches and layers, so that a mistyped member fails to compile instead of silently naming
 * something else. A property turns into the engine's name on conversion and keeps the result, a
 * layer asks the scene system on every conversion, and the remaining members are plain texts and
 * numbers. Static constexpr members are inline, so the whole program shares one object for each
 * property and with it the kept name. ViewInfo.cpp, for one, uses such members directly as keys
 * into the global shader values.
 */
#pragma once

#include "engine/render/PropertyMap.h"
#include "engine/scene/SceneObject.h"

#include <optional>

/// The name of a shader's property, looked up when it is first used.
class SharedProperty
{
public:
    // Stores the pointer and nothing more, which lets the members below be constants that exist
    // before any code runs. Static initialisers in other files can therefore refer to them
    // whatever the order in which files are initialised.
    constexpr SharedProperty(const char *aText) : mText(aText) {}
    // The first conversion fills the cache and the later ones copy from it. C++ applies only one
    // such conversion implicitly, so a function has to take a PropertyName itself and not
    // something built from one. With auto a caller gets a copy of this object, not the name, and
    // that copy keeps a cache of its own from then on.
    operator Engine::PropertyName() const { return mName ? *mName : mName.emplace(mText); }

private:
    // The text isn't copied, so it has to live as long as the object does. String literals, as
    // used below, live until the program ends.
    const char *mText;
    // Mutable because the constexpr members are const and still have to remember their name. The
    // optional marks "not looked up yet" apart from the name, so no value of PropertyName has to
    // be set aside for that.
    mutable std::optional<Engine::PropertyName> mName;
};

/// A layer as it is numbered now: a game may name its layers at any time. -1 if it has none of that name.
struct SharedLayer
{
    // Not copied either, so this needs a literal or another text that outlives the layer.
    const char *Name;
    // Nothing is kept here, unlike in SharedProperty. Storing the result in an int32_t freezes the
    // number of that moment, while keeping the SharedLayer itself follows later changes. Whoever
    // makes a mask as 1 << layer has to rule out -1 first, as C++ leaves a shift by a negative
    // count undefined.
    operator int32_t() const { return Engine::SceneObject::LayerOf(Name); }
};

/// The names that the client shares with the shaders and scenes of a game, in one place.
class HashDataCollect
{
public:
    using Property = SharedProperty;
    using Layer = SharedLayer;
    using Text = const char *;

    // Pictures, and what works on a finished one
    static constexpr Property Color{"_Color"};
    static constexpr Property MainTex{"_MainTex"};
    // A name of its own beside `_MainTex`, with a second underscore that the member leaves out.
    static constexpr Property MainTexST{"_MainTex_ST"};
    // From here to RenderViewportScaleFactor the member is the text without its leading
    // underscore, so either can be found by searching for the other. A new name in this group
    // should keep to that.
    static constexpr Property CustomDepthTex{"_CustomDepthTex"};
    static constexpr Property ComputedMV{"_ComputedMV"};
    static constexpr Property ComputedMV_IT{"_ComputedMV_IT"};
    static constexpr Property UpSize{"_UpSize"};
    static constexpr Property ChromaticAberration_Amount{"_ChromaticAberration_Amount"};
    static constexpr Property BloomTex{"_BloomTex"};
    static constexpr Property SampleScale{"_SampleScale"};
    static constexpr Property Threshold{"_Threshold"};
    static constexpr Property ColorIntensity{"_ColorIntensity"};
    static constexpr Property Bloom_DirtTex{"_Bloom_DirtTex"};
    static constexpr Property Bloom_Settings{"_Bloom_Settings"};
    static constexpr Property Bloom_Color{"_Bloom_Color"};
    static constexpr Property Bloom_DirtTileOffset{"_Bloom_DirtTileOffset"};
    static constexpr Property Vignette_Color{"_Vignette_Color"};
    static constexpr Property Vignette_Center{"_Vignette_Center"};
    static constexpr Property Vignette_Settings{"_Vignette_Settings"};
    static constexpr Property Vignette_Mask{"_Vignette_Mask"};
    static constexpr Property Vignette_Opacity{"_Vignette_Opacity"};
    static constexpr Property Vignette_Mode{"_Vignette_Mode"};
    static constexpr Property UserLut2D{"_UserLut2D"};
    static constexpr Property Lut2D{"_Lut2D"};
    // Goes with Lut2D, while the parameters of UserLut2D are in UserLut_Params, without the "2D".
    // The two pairs are separate properties, so setting one leaves the other as it was.
    static constexpr Property Lut2D_Params{"_Lut2D_Params"};
    static constexpr Property PostExposure{"_PostExposure"};
    static constexpr Property ColorBalance{"_ColorBalance"};
    static constexpr Property UserLut_Params{"_UserLut_Params"};
    static constexpr Property ColorFilter{"_ColorFilter"};
    static constexpr Property HueSatCon{"_HueSatCon"};
    static constexpr Property Brightness{"_Brightness"};
    static constexpr Property ChannelMixerRed{"_ChannelMixerRed"};
    static constexpr Property ChannelMixerGreen{"_ChannelMixerGreen"};
    static constexpr Property ChannelMixerBlue{"_ChannelMixerBlue"};
    static constexpr Property Lift{"_Lift"};
    static constexpr Property InvGamma{"_InvGamma"};
    static constexpr Property Gain{"_Gain"};
    static constexpr Property Curves{"_Curves"};
    static constexpr Property CustomToneCurve{"_CustomToneCurve"};
    // Three segments with an A and a B each make six separate properties. Code that changes a
    // segment has to write both of its halves, or the shader mixes new values with old ones.
    static constexpr Property ToeSegmentA{"_ToeSegmentA"};
    static constexpr Property ToeSegmentB{"_ToeSegmentB"};
    static constexpr Property MidSegmentA{"_MidSegmentA"};
    static constexpr Property MidSegmentB{"_MidSegmentB"};
    static constexpr Property ShoSegmentA{"_ShoSegmentA"};
    static constexpr Property ShoSegmentB{"_ShoSegmentB"};
    static constexpr Property UVTransform{"_UVTransform"};
    static constexpr Property SampleDist{"_SampleDist"};
    static constexpr Property SampleStrength{"_SampleStrength"};
    static constexpr Property BlurTex{"_BlurTex"};
    static constexpr Property GreySaturation{"_GreySaturation"};
    static constexpr Property GreyContrast{"_GreyContrast"};
    static constexpr Property GreyBrightness{"_GreyBrightness"};
    static constexpr Property DepthOfFieldTemp{"_DepthOfFieldTemp"};
    static constexpr Property DepthOfFieldTex{"_DepthOfFieldTex"};
    static constexpr Property Distance{"_Distance"};
    static constexpr Property LensCoeff{"_LensCoeff"};
    static constexpr Property MaxCoC{"_MaxCoC"};
    static constexpr Property RcpMaxCoC{"_RcpMaxCoC"};
    static constexpr Property RcpAspect{"_RcpAspect"};
    static constexpr Property CoCTex{"_CoCTex"};
    static constexpr Property RenderViewportScaleFactor{"_RenderViewportScaleFactor"};

    // The light of characters
    static constexpr Property CharacterMainSceneLightColor{"_characterMainSceneLightColor"};
    // The texts of this group mostly begin with a small letter after the underscore, while the
    // members begin with a capital. Names are found by their exact text, so `_CharacterLightColor`
    // would be another property than `_characterLightColor`.
    static constexpr Property CharacterMainSceneAmbientColor{"_characterMainSceneAmbientColor"};
    static constexpr Property CharacterLightColor{"_characterLightColor"};
    static constexpr Property CharacterAmbientLightColor{"_characterAmbientLightColor"};
    static constexpr Property CharacterMainSceneLightIntensity{"_characterMainSceneLightIntensity"};
    static constexpr Property CharacterLightIntensity{"_characterLightIntensity"};
    static constexpr Property CharacterDayNightFactor{"_characterDayNightFactor"};
    static constexpr Property CharacterShadowIntensity{"_characterShadowIntensity"};
    static constexpr Property CharacterMainSceneShadowIntensity{"_characterMainSceneShadowIntensity"};
    static constexpr Property ScenePlaneShadowLightColor{"_ScenePlaneShadowLightColor"};
    // Here the text has a capital C, unlike most of its neighbours, and it has to stay that way to
    // match the shader.
    static constexpr Property CharacterShadowColor{"_CharacterShadowColor"};
    static constexpr Property CharacterShadowOutline{"_characterShadowOutline"};
    static constexpr Property CharacterScaleFactor{"_characterScaleFactor"};
    static constexpr Property CharacterFOVFactor{"_characterFOVFactor"};
    static constexpr Property CharacterReplacementDepthOutlineFactor{"_characterReplacementDepthOutlineFactor"};
    // This and CharacterShadowMatrix are apart from ShadowTexture and ShadowMatrix further down,
    // whose texts lack the `character` part. Values written to one pair don't show up in the
    // other.
    static constexpr Property CharacterShadowMap{"_characterShadowMap"};
    static constexpr Property CharacterShadowMatrix{"_characterShadowMatrix"};

    // The sky
    static constexpr Property UNimbLightColor{"_uNimbLightColor"};
    static constexpr Property UNimbExposure_MieG_MieScale{"_uNimbExposure_MieG_MieScale"};
    // The prefix of the member is missing from the text here, as it is for most of this group.
    // Only the light colour, the exposure and the night parameters carry `uNimb` in the text as
    // well, so search the shaders for the text and not for the member.
    static constexpr Property UNimbSunDirSize{"_SunDirSize"};
    static constexpr Property UNimbMoonDirSize{"_MoonDirSize"};
    static constexpr Property UNimbMoonShadow{"_MoonShadow"};
    static constexpr Property UNimbMoonShadowRotation{"_MoonShadowRotation"};
    static constexpr Property UNimbMoonBrightness{"_MoonBrightness"};
    static constexpr Property UNimbNightParams{"_uNimbNightParams"};
    static constexpr Property UNimbDayZenithColor{"_DayZenithColor"};
    static constexpr Property UNimbDayHorizonColor{"_DayHorizonColor"};
    static constexpr Property UNimbNightZenithColor{"_NightZenithColor"};
    static constexpr Property UNimbNightHorizonColor{"_NightHorizonColor"};
    static constexpr Property UNimbMoonInnerCorona{"_MoonInnerCorona"};
    static constexpr Property UNimbMoonOuterCorona{"_MoonOuterCorona"};
    static constexpr Property UNimbStarIntensity{"_StarIntensity"};
    // A second night horizon colour, separate from `_NightHorizonColor`. Code that changes one and
    // wants both to agree has to write both.
    static constexpr Property UNimbNightHorizonColorDeferred{"_NightHorizonColorDeferred"};
    static constexpr Property UNimbStarRotationMatrix{"_StarRotationMatrix"};
    static constexpr Property UNimbSpaceRotationMatrix{"_SpaceRotationMatrix"};
    static constexpr Property UNimbTransmittance{"_Transmittance"};
    static constexpr Property UNimbInscatter{"_Inscatter"};
    static constexpr Property UNimbInscatterH{"_InscatterH"};
    static constexpr Property UNimbInscatterL{"_InscatterL"};
    static constexpr Property UNimbMieShiness{"_MieShiness"};
    static constexpr Property UNimbReyShiness{"_ReyShiness"};
    // The member ends without the "t" that the text has. Shaders see only the text, so the member
    // could be renamed freely, but the text could not.
    static constexpr Property UNimbZenithAngleHeigh{"_ZenithAngleHeight"};
    static constexpr Property UNimbZenithAngleColor{"_ZenithAngleColor"};
    static constexpr Property UNimbSunColor{"_SunColor"};
    static constexpr Property UNimbMoonSampler{"_MoonSampler"};
    static constexpr Property SunLight4Flare{"_SunLight4Flare"};

    // Clouds
    static constexpr Property UCloudMapping{"_Mapping"};
    // As with the sky, the prefix is often left out of the text. What remains can be as general as
    // `_Mask`, `_Bright` or `_Mapping`, so a value set for all shaders under such a name reaches
    // whichever of them reads it, clouds or not.
    static constexpr Property UCloudSampler{"_CloudSampler"};
    static constexpr Property UCloudAttenuation{"_Attenuation"};
    static constexpr Property UCloudStepSize{"_StepSize"};
    static constexpr Property UCloudAlphaSaturation{"_AlphaSaturation"};
    static constexpr Property UCloudLightColorMultiplier{"_LightColorMultiplier"};
    static constexpr Property UCloudSkyColorMultiplier{"_SkyColorMultiplier"};
    static constexpr Property UCloudMask{"_Mask"};
    static constexpr Property UCloudHeightOffset{"_HeightOffset"};
    static constexpr Property UCloudHorizonTransparent{"_HorizonTransparent"};
    static constexpr Property UCloudDarkness{"_Darkness"};
    static constexpr Property UCloudBright{"_Bright"};
    static constexpr Property UCloudColor{"_CloudColor"};
    static constexpr Property UCloudMaskTexture{"_CloudMaskTexture"};
    // The spelling is the same in the text, and the text is what a shader is asked for. Correcting
    // it here alone would name a different property.
    static constexpr Property UCloudCovarage{"_Covarage"};
    static constexpr Property UCloudLightStrength{"_CloudLightStrength"};
    // Easily confused with the two below: LightStrengthRange belongs to LightStrength, and
    // LightRangeStrengthRange to LightRangeStrength. The texts differ by one word in the middle,
    // and a mix-up still compiles.
    static constexpr Property UCloudLightStrengthRange{"_CloudLightStrengthRange"};
    static constexpr Property UCloudLightRangeStrength{"_CloudLightRangeStrength"};
    static constexpr Property UCloudLightRangeStrengthRange{"_CloudLightRangeStrengthRange"};
    static constexpr Property UCloudDarkStrength{"_CloudDarkStrength"};
    static constexpr Property UCloudDarkStrengthRange{"_CloudDarkStrengthRange"};
    static constexpr Property UCloudGrowLightStrength{"_CloudGrowLightStrength"};
    // The text has no `Cloud` in it, while that of UCloudLightColor just below does. The two can't
    // be derived from each other by swapping Dark and Light.
    static constexpr Property UCloudDarkColor{"_DarkColor"};
    static constexpr Property UCloudLightColor{"_CloudLightColor"};
    static constexpr Property UCloudSequenceX{"_SequenceX"};
    static constexpr Property UCloudSequenceY{"_SequenceY"};
    static constexpr Property UCloudSerialNumber{"_SerialNumber"};
    static constexpr Property UCloudTexture{"_CloudTexture"};
    static constexpr Property UCloudSpeed{"_CloudSpeed"};
    static constexpr Property UCloudDirection{"_CloudDirection"};
    static constexpr Property UCloudColorCorrection{"_ColorCorrection"};
    // The text says ShadowShiftColor where the member says ShadowColor.
    static constexpr Property UCloudShadowColor{"_CloudShadowShiftColor"};

    // The sea, and what is laid over it
    static constexpr Property OceanTileSize{"_Ocean_TileSize"};
    // In this group `Ocean` becomes `_Ocean_` and `Overlay` becomes `_Overlay_`, with the rest of
    // the member unchanged: OceanAmplitude gives `_Ocean_Amplitude`. The two displacement normals
    // are the exception.
    static constexpr Property OceanAmplitude{"_Ocean_Amplitude"};
    static constexpr Property OceanNormalScale{"_Ocean_NormalScale"};
    static constexpr Property OceanGradientDistance{"_Ocean_GradientDistance"};
    static constexpr Property OceanWaterColor{"_Ocean_WaterColor"};
    static constexpr Property OceanSSSData{"_Ocean_SSSData"};
    static constexpr Property OceanSSSColor{"_Ocean_SSSColor"};
    static constexpr Property OceanSpecularData{"_Ocean_SpecularData"};
    static constexpr Property OceanSpecularSunDirFactor{"_Ocean_SpecularSunDirFactor"};
    static constexpr Property OceanFakeSpecularData{"_Ocean_FakeSpecularData"};
    static constexpr Property OceanUnderSeaLightIntensity{"_Ocean_UnderSeaLightIntensity"};
    static constexpr Property OceanSpecularDayNightFactor{"_Ocean_SpecularDayNightFactor"};
    static constexpr Property OceanRefractData{"_Ocean_RefractData"};
    static constexpr Property OceanFresnelData{"_Ocean_FresnelData"};
    static constexpr Property OceanSkyColorMultiplier{"_Ocean_SkyColorMultiplier"};
    static constexpr Property OceanFixedFogColor{"_Ocean_FixedFogColor"};
    static constexpr Property OceanFogIntensity{"_Ocean_FogIntensity"};
    static constexpr Property OceanUnderwaterWaveColor{"_Ocean_UnderwaterWaveColor"};
    static constexpr Property OceanUnderwaterFogTopColor{"_Ocean_UnderwaterFogTopColor"};
    static constexpr Property OceanUnderwaterFogBottomColor{"_Ocean_UnderwaterFogBottomColor"};
    static constexpr Property OceanUnderwaterFogData{"_Ocean_UnderwaterFogData"};
    static constexpr Property OceanCamProjInv{"_Ocean_CamProjInv"};
    static constexpr Property OceanCamProj{"_Ocean_CamProj"};
    static constexpr Property OceanViewInv{"_Ocean_ViewInv"};
    static constexpr Property OceanViewCorners{"_Ocean_ViewCorners"};
    static constexpr Property OceanGlobalDisplacementMap1{"_Ocean_GlobalDisplacementMap1"};
    static constexpr Property OceanGlobalDisplacementMap2{"_Ocean_GlobalDisplacementMap2"};
    static constexpr Property OceanGlobalDisplacementMap3{"_Ocean_GlobalDisplacementMap3"};
    // The members count 1 and 2, but the texts end in 12 and 34. The three displacement maps above
    // are numbered singly, so a number can't be carried over from a map to a normal.
    static constexpr Property OceanGlobalDisplacementNormal1{"_Ocean_GlobalDisplacementNormal12"};
    static constexpr Property OceanGlobalDisplacementNormal2{"_Ocean_GlobalDisplacementNormal34"};
    static constexpr Property OceanCameraRect{"_Ocean_CameraRect"};
    static constexpr Property OverlayProjectorVP{"_Overlay_ProjectorVP"};
    static constexpr Property OverlayFoamTex{"_Overlay_FoamTex"};
    static constexpr Property OverlayFoamMap{"_Overlay_FoamMap"};
    static constexpr Property OverlayFoamMapAdd{"_Overlay_FoamMapAdd"};
    static constexpr Property OverlayFoamMapAddSoft{"_Overlay_FoamMapAddSoft"};
    static constexpr Property OverlayHeightMap{"_Overlay_HeightMap"};

    // Fog, smooth edges, bombs, blushing faces, surroundings and shadows
    static constexpr Property FogMask{"_FogTex"};
    // Like FogMask, whose text is `_FogTex`, this has a text without the word Mask: `_FogFixPos`.
    static constexpr Property FogMaskPos{"_FogFixPos"};
    static constexpr Property SMAA_Flip{"_SMAA_Flip"};
    static constexpr Property SMAA_Flop{"_SMAA_Flop"};
    static constexpr Property BombLightIntensity{"_BombLightIntensity"};
    // The text is just `_Fade`, a word that other shaders may well use for something else. It is
    // better set on the material of a face than for all shaders at once.
    static constexpr Property FacialShyIntensity{"_Fade"};
    // The members say FaceFlush here and in the toggle, but only the toggle has that in its text
    // as well.
    static constexpr Property FaceFlushMaskTex{"_FlushMask"};
    static constexpr Property FaceFlushToggle{"_FaceFlushToggle"};
    static constexpr Property FlushRange{"_FlushRange"};
    static constexpr Property FlushIntensity{"_FlushIntensity"};
    static constexpr Property RedFlushColor{"_RedFlushColor"};
    static constexpr Property BlackFlushColor{"_BlackFlushColor"};
    static constexpr Property FlushBColor{"_FlushBColor"};
    static constexpr Property FlushAColor{"_FlushAColor"};
    static constexpr Property RedFlushAllColor{"_RedFlushAllColor"};
    // ReflectionInfo::UpdateProjectionBox writes this and the two below together, as vectors whose
    // fourth part is 0. The box and the position describe one probe, so a writer should set all
    // three in the same step.
    static constexpr Property SceneReflectionBBoxMin{"_SceneReflectionBBoxMin"};
    static constexpr Property SceneReflectionBBoxMax{"_SceneReflectionBBoxMax"};
    static constexpr Property SceneReflectionEnviCubeMapPos{"_SceneReflectionEnviCubeMapPos"};
    static constexpr Property SceneOutline{"_SceneOutline"};
    // Spelled like this in the text too. The member and the text may differ, but the text and the
    // shader may not.
    static constexpr Property SceneAlphaInstensity{"_SceneAlphaInstensity"};
    static constexpr Property ShadowMatrix{"_ShadowMatrix"};
    static constexpr Property ShadowTexture{"_ShadowTexture"};
    static constexpr Property ShadowBlur{"_ShadowBlur"};
    static constexpr Property ShadowOpacity{"_ShadowOpacity"};

    // Parts of shaders to be switched on, and what else goes by a text
    static constexpr Text Keyword_OceanOverlayAlphaBlend = "OCEAN_OVERLAY_ALPHABLEND";
    // These are bare pointers, so == between two of them compares addresses and not letters.
    // Compare them as strings where the text may come from elsewhere.
    static constexpr Text Keyword_OceanOverlayAdd = "OCEAN_OVERLAY_ADD";
    static constexpr Text Keyword_OceanOverlayHeight = "OCEAN_OVERLAY_HEIGHT";
    static constexpr Text Keyword_OceanOverlayAddSoft = "OCEAN_OVERLAY_ADD_SOFT";
    static constexpr Text Keyword_OceanFakeSpecular = "OCEAN_FAKESPECULAR";
    static constexpr Text Keyword_OceanSSS = "OCEAN_SSS";
    static constexpr Text Keyword_OceanRefraction = "OCEAN_REFRACTION";
    static constexpr Text Keyword_OceanUnderwater = "OCEAN_UNDERWATER";
    static constexpr Text Keyword_OceanReflectionFog = "OCEAN_REFLECTIONFOG";
    static constexpr Text Keyword_OceanBattleShadow = "OCEAN_BATTLESHADOW";
    // Neither this text nor those of InstanceClose and SceneAlpha follow from their members: they
    // are CHARACTER_SHADOWS, INSTANCING_CLOSE and USE_INTERACTION.
    static constexpr Text Keyword_CharacterSelfShadow = "CHARACTER_SHADOWS";
    static constexpr Text Keyword_CharacterUI3DModelFeature = "CHARACTER_UI3DMODEL_FEATURE";
    static constexpr Text Keyword_OpenBombLighting = "OPEN_BOMBLIGHTING";
    static constexpr Text Keyword_InstanceClose = "INSTANCING_CLOSE";
    static constexpr Text Keyword_RGBAHalfClose = "RGBAHALF_CLOSE";
    // From here to RadLowerRight the texts begin with an underscore, as those of the properties
    // do, although the members are called keywords. Being plain texts, they have no cache: making
    // a PropertyName from one looks it up again each time.
    static constexpr Text Keyword_Stencil = "_Stencil";
    static constexpr Text Keyword_StencilComp = "_StencilComp";
    static constexpr Text Keyword_StencilOp = "_StencilOp";
    static constexpr Text Keyword_SepUpperLeft = "_SepUpperLeft";
    static constexpr Text Keyword_RadUpperLeft = "_RadUpperLeft";
    static constexpr Text Keyword_SepLowerRight = "_SepLowerRight";
    static constexpr Text Keyword_RadLowerRight = "_RadLowerRight";
    static constexpr Text Keyword_USEFACEFLUSH = "USE_FACE_FLUSH";
    static constexpr Text Keyword_AR_HIDE = "AR_HIDE";
    static constexpr Text Keyword_SceneAlpha = "USE_INTERACTION";
    static constexpr Text Keyword_CLOUD_LIGHT = "CLOUD_LIGHT";

    // Layers
    static constexpr Layer Layer_Water{"Water"};
    // These are numbers only once converted, and that conversion isn't constexpr. They can't be
    // case labels, array sizes or template arguments, so compare them with if instead.
    static constexpr Layer Layer_UI{"UI"};
    static constexpr Layer Layer_BattleRenderUI{"BattleRenderUI"};
    static constexpr Layer Layer_BattleSearchUI{"BattleSearchUI"};
    // Some layers have `Layer` at the end of their text and others, such as Water and Sky, don't.
    // A text that the scene doesn't know gives -1 and no error at compile time.
    static constexpr Layer Layer_Ship{"ShipLayer"};
    static constexpr Layer Layer_Plane{"PlaneLayer"};
    static constexpr Layer Layer_Torpedo{"TorpedoLayer"};
    static constexpr Layer Layer_RedBall{"RedBallLayer"};
    static constexpr Layer Layer_FleetWarning{"FleetWarningLayer"};
    static constexpr Layer Layer_Effect{"EffectLayer"};
    static constexpr Layer Layer_BattleAnim{"BattleAnimLayer"};
    static constexpr Layer Layer_Explore{"ExploreLayer"};
    static constexpr Layer Layer_Sky{"Sky"};
    static constexpr Layer Layer_SceneInteractive{"Scene_Interactive"};
    static constexpr Layer Layer_HZWalkLayer{"HZWalkLayer"};
    // A layer of scene objects, looked up like the rest. It has nothing to do with the
    // NavMeshLayer numbers below, which are constants.
    static constexpr Layer Layer_NavMesh{"NavMesh"};
    static constexpr Layer Layer_FogMask{"FogMask"};
    // Unlike the layers above, this is a constant that no lookup can change, so it never turns
    // into -1 and may be used where the compiler needs a number. As a mask it is 1 << 6, which is
    // 64.
    static constexpr int32_t Layer_HideUI = 6; // whatever its name

    // Areas for walkers, which this engine doesn't have
    static constexpr int32_t NavMeshLayer_Walkable = -1, NavMeshLayer_Drag = -1;
};
