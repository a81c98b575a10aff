/*
 * Works out what light falls on things before a camera and hands it to shaders as one uniform
 * block, along with the GLSL that reads it. `Begin` starts a camera: it gathers the lights that
 * count in its view and gives the one that casts shadows, whose map comes back through
 * `SetShadows`. Then `Simplify` reduces a thing's reception to what matters, and `Use` fills the
 * block and gives the form of program to draw with. `Begin` drops the former lamps and shadows,
 * and `Simplify` asks which layers have shadows, so this order has to be kept for each camera.
 */
#include "engine/render/Lighting.h"

#include "engine/render/Camera.h"
#include "engine/render/Light.h"
#include "engine/render/Programs.h"
#include "engine/render/ReflectionProbe.h"
#include "engine/render/SceneLight.h"
#include "engine/render/View.h"
#include "engine/scene/Transform.h"

#include <GLES3/gl3.h>
#include <algorithm>

namespace Engine
{
namespace
{
constexpr size_t MOST = 8; // lamps at a time, as in `TEXT`
// Counted down from the last of the 16 texture units that OpenGL ES 3 promises to fragment
// shaders, which leaves 0 to 12 to others. `PlaceOf` and `Use` have to agree on them.
constexpr int32_t SHADOW_PLACE = 15, LIGHTMAP_PLACE = 14, MIRROR_PLACE = 13;

/// Light adds up in squares of colours: so do lamps in the world.
Vector4 Square(const Color &aColor) { return {aColor.r * aColor.r, aColor.g * aColor.g, aColor.b * aColor.b, 1}; }
}

// The shader around it has to declare `place`, `normal` and, for lightmaps, `extra`. The root of
// the summed light multiplies the colour, so a quarter of the light halves it. A lamp's `reach` is
// the squared distance over the squared range: at half the range it is 0.25, which leaves 0.75 *
// 0.75 / 3 = 0.1875 of its power, and at the full range nothing is left. In `SunReaches`, `low`
// and `high` add up to 4 each way, hence the division by 16. Shadows fade out over the outermost
// tenth of their map.
const char *const Lighting::TEXT = R"(
struct LightLamp
{
    highp vec4 Place; // w: 1 / the square of its range; 0 stands for a direction
    highp vec4 Color; // w: how fast it ends beside the axis
    highp vec4 Ahead; // w: where that begins
};
layout(std140) uniform LightSettings
{
    highp mat4 ToShadow;
    highp vec4 Shadow; // texels, the size of one in the world, how dark
    highp vec4 Eye;    // w: 1 with perspective
    highp vec4 Ahead;  // w: how many lamps
    highp vec4 Sun;    // the way there
    highp vec4 SunColor;
    highp vec4 Sky, Sides, Ground;
    highp vec4 Fog;
    highp vec4 FogReach; // by distance: x and y linear, z exponential
    highp vec4 LightmapPlace;
    highp vec4 Probe; // its place; w: 1 if there is one
    highp vec4 ProbeLow, ProbeHigh; // corners of its box
    LightLamp Lamps[8];
} lighting;

#ifdef LIGHT_HAS_SHADOWS
uniform highp sampler2DShadow shadowTexture;
/// How much of the sun's light gets there: an average of nine texels, softened between them by the card.
highp float SunReaches(highp vec3 upright)
{
    highp float size = lighting.Shadow.x;
    highp vec3 from = place + upright * lighting.Shadow.y;
    highp vec3 at = vec3(lighting.ToShadow * vec4(from, 1));
    highp vec3 edge = abs(at * 2.0 - 1.0);
    highp float far = clamp(10.0 - 10.0 * max(edge.x, max(edge.y, edge.z)), 0.0, 1.0);
    highp vec2 texel = at.xy * size + 0.5;
    highp vec2 whole = floor(texel), part = texel - whole;
    highp vec2 low = 3.0 - 2.0 * part, high = 1.0 + 2.0 * part;
    highp vec2 first = (whole - 1.5 + (2.0 - part) / low) / size, second = (whole + 0.5 + part / high) / size;
    highp float lit = low.x * low.y * texture(shadowTexture, vec3(first, at.z)) +
                      high.x * low.y * texture(shadowTexture, vec3(second.x, first.y, at.z)) +
                      low.x * high.y * texture(shadowTexture, vec3(first.x, second.y, at.z)) +
                      high.x * high.y * texture(shadowTexture, vec3(second, at.z));
    return 1.0 - (1.0 - lit / 16.0) * far * lighting.Shadow.z;
}
#endif
#ifdef LIGHT_HAS_MAP
uniform sampler2D lightmapTexture;
#endif

/// The light that comes from that way without any lamp.
highp vec3 LightFrom(highp vec3 way)
{
    return mix(lighting.Sides.rgb, way.y > 0.0 ? lighting.Sky.rgb : lighting.Ground.rgb, way.y * way.y);
}
highp vec3 LightNormal(highp vec3 facing)
{
    highp vec3 upright = normalize(facing);
#ifdef SOLID
    if (!gl_FrontFacing) upright = -upright;
#endif
    return upright;
}

/// The colour in the light that falls on a surface that looks that way.
vec4 Lit(vec4 color, highp vec3 facing)
{
#ifdef LIGHT_IS_WHITE
    return color;
#else
    highp vec3 upright = LightNormal(facing);
#ifdef LIGHT_HAS_MAP
    highp vec3 light = texture(lightmapTexture, extra * lighting.LightmapPlace.xy + lighting.LightmapPlace.zw).rgb;
    light *= light;
#else
    highp vec3 light = LightFrom(upright);
#endif
    highp float sunshine = max(dot(upright, lighting.Sun.xyz), 0.0);
#ifdef LIGHT_HAS_SHADOWS
    sunshine *= SunReaches(upright);
#endif
    light += lighting.SunColor.rgb * sunshine;
#ifdef LIGHT_HAS_LAMPS
    for (int i = 0; i < int(lighting.Ahead.w); ++i)
    {
        LightLamp lamp = lighting.Lamps[i];
        highp vec3 way = lamp.Place.w > 0.0 ? lamp.Place.xyz - place : lamp.Place.xyz;
        highp float square = dot(way, way), reach = square * lamp.Place.w;
        way *= inversesqrt(max(square, 1e-6));
        highp float end = max(1.0 - reach, 0.0);
        highp float strength = max(dot(upright, way), 0.0) * end * end / (1.0 + 8.0 * reach) *
                               clamp(lamp.Ahead.w - dot(lamp.Ahead.xyz, way) * lamp.Color.w, 0.0, 1.0);
        light += lamp.Color.rgb * strength;
    }
#endif
    return vec4(color.rgb * sqrt(light), color.a);
#endif
}
vec4 Lit(vec4 color) { return Lit(color, normal); }

/// Which way the eye looks there: 1 long.
highp vec3 Sight()
{
    return normalize(lighting.Eye.w > 0.0 ? place - lighting.Eye.xyz : lighting.Ahead.xyz);
}

/// The colour as it is seen through the air before it.
vec4 Fogged(vec4 color)
{
#ifdef LIGHT_HAS_FOG
    highp vec3 way = place - lighting.Eye.xyz;
    highp float far = lighting.Eye.w > 0.0 ? length(way) : dot(way, lighting.Ahead.xyz);
    highp float clear = clamp(1.0 - far * lighting.FogReach.x - lighting.FogReach.y, 0.0, 1.0) *
                        exp(-far * lighting.FogReach.z);
    color.rgb = mix(lighting.Fog.rgb * color.a, color.rgb, clear);
#endif
    return color;
}
)";

// Follows the mirrored ray from the surface to the wall of the probe's box and looks up the point
// it hits, as seen from the probe. The blur picks a mipmap level: a cube 256 texels wide has 8
// steps, so 0.5 reads level 4. Without a probe, the ambient light from that way is shown.
const char *const Lighting::MIRROR_TEXT = R"(
uniform mediump samplerCube mirrorTexture;
/// What a surface that looks that way shows of its surroundings: from 0, as a mirror does, to 1, all blurred.
vec4 Mirrored(highp vec3 facing, float blur)
{
#ifdef LIGHT_IS_WHITE
    return vec4(0);
#else
    highp vec3 way = reflect(Sight(), LightNormal(facing));
    if (lighting.Probe.w == 0.0) return vec4(sqrt(LightFrom(way)), 1);
    // The surroundings are as far away as the box is.
    highp vec3 ends = (mix(lighting.ProbeLow.xyz, lighting.ProbeHigh.xyz, step(0.0, way)) - place) / way;
    highp float end = max(min(ends.x, min(ends.y, ends.z)), 0.0);
    float levels = log2(float(textureSize(mirrorTexture, 0).x));
    return textureLod(mirrorTexture, place + way * end - lighting.Probe.xyz, blur * levels);
#endif
}
vec4 Mirrored(float blur) { return Mirrored(normal, blur); }
)";

// Goes to the card byte for byte, so its members have to keep the order and sizes of
// `LightSettings` in `TEXT`. They are all made of whole vectors of four, which std140 packs
// without gaps: 64 + 14 * 16 + 8 * 48 = 672 bytes.
struct Lighting::Block
{
    Matrix ToShadow{1};
    Vector4 Shadow{0}, Eye{0}, Ahead{0}, Sun{0}, SunColor{0};
    // Ambient light of 1 without sun or lamps leaves colours as they are, since `Lit` multiplies
    // them by the root of 1. This is what is used without a camera.
    Vector4 Sky{1}, Sides{1}, Ground{1};
    Vector4 Fog{0}, FogReach{0}, LightmapPlace{0}, Probe{0}, ProbeLow{0}, ProbeHigh{0};
    std::array<Lamp, MOST> Lamps{};
};

std::optional<int32_t> Lighting::PlaceOf(std::string_view aTexture)
{
    if (aTexture == "shadowTexture") return SHADOW_PLACE;
    if (aTexture == "lightmapTexture") return LIGHTMAP_PLACE;
    if (aTexture == "mirrorTexture") return MIRROR_PLACE;
    return {};
}

Lighting::~Lighting()
{
    if (mBuffer) glDeleteBuffers(1, &mBuffer);
}

const Light *Lighting::Begin(const Camera *aCamera, const Matrix &aToView)
{
    mHasCamera = aCamera;
    // The block depends on the camera too, so a reception equal to the last one still has to be
    // sent again.
    mIsOld = true;
    mShadows = {};
    mSkipped = 0;
    mCandidates.clear();
    mForm = mLit = 0;
    if (!aCamera) return nullptr;
    mEye = Vector4(aCamera->Place(), aCamera->HasPerspective());
    mForward = aCamera->Forward();
    const std::vector<Light *> &lights = Light::Active();
    // Wherever they are: no program shall be missing when the first comes into view.
    const bool hasLamps = lights.size() > 1 || (lights.size() == 1 && lights[0]->Kind != Light::EKind::DIRECTIONAL);
    // Ambient light other than the usual reaches all layers. Lights count here even when out of
    // view; otherwise things would switch between light from the camera and real light as lamps
    // come into view.
    mLit = SceneLight::Values().HasUsualAmbient() ? 0 : ~0u;
    for (const Light *light : lights) mLit |= uint32_t(light->Layers);
    mForm = uint32_t(hasLamps) * Programs::LAMPLIT | uint32_t(SceneLight::Values().HasFog) * Programs::FOGGED;
    return lights.empty() ? nullptr : FindLamps(*aCamera, aToView);
}

const Light *Lighting::FindLamps(const Camera &aCamera, const Matrix &aToView)
{
    const View view(aToView);
    const Light *sun = nullptr;
    float strongest = 0;
    for (const Light *light : Light::Active())
    {
        const Vector3 power = light->Power();
        float weight = power.r + power.g + power.b;
        if (!(weight > 0) || !(light->Layers & aCamera.Layers)) continue;
        const bool isDirectional = light->Kind == Light::EKind::DIRECTIONAL;
        if (!isDirectional)
        {
            const Vector3 place = light->Transform().Position();
            const float range = light->Range;
            // Written this way round, it leaves out a range that is NaN too. `Describe` divides by
            // the square of the range later.
            if (!(range > 0) || !view.Sees({place, Vector3(range)})) continue;
            const Vector3 way = place - Vector3(mEye);
            // Lamps count less the further they are from the camera: with a range of 10, one that
            // is 10 away counts half, one that is 20 away a fifth.
            weight *= range * range / (range * range + glm::dot(way, way));
        }
        else if (weight > strongest)
        {
            // Of equally strong ones the first stays, as it does in the stable sort below. So the
            // light whose shadows are drawn is also the first candidate, which `Describe` makes
            // the sun.
            sun = light;
            strongest = weight;
        }
        mSkipped |= ~uint32_t(light->Layers);
        mCandidates.push_back({isDirectional, weight, light->Layers, Describe(*light)});
    }
    // What shines on all comes first, and the sun above all.
    std::ranges::stable_sort(mCandidates, std::greater(),
                             [](const Candidate &aOne) { return std::pair(aOne.IsDirectional, aOne.Weight); });
    return sun && sun->Shadow > 0 && sun->ShadowDistance > 0 ? sun : nullptr;
}

Lighting::Lamp Lighting::Describe(const Light &aLight)
{
    const Vector3 ahead = aLight.Transform().Forward();
    // The way to a directional light is against its axis, and a w of 0 marks it as a direction.
    // With `Ahead` at (0, 0, 0, 1) the shader's factor for the cone is 1 everywhere, so only spots
    // are narrowed.
    Lamp lamp{Vector4(-ahead, 0), Vector4(aLight.Power(), 0), Vector4(0, 0, 0, 1)};
    if (aLight.Kind == Light::EKind::DIRECTIONAL) return lamp;
    lamp.Place = Vector4(aLight.Transform().Position(), 1 / (aLight.Range * aLight.Range));
    if (aLight.Kind == Light::EKind::POINT) return lamp;
    // Full up to four fifths of the angle.
    const float half = glm::radians(std::clamp(aLight.Angle, 1.0f, 179.0f) / 2);
    // An angle of 60 degrees ends 30 degrees off the axis and is full up to 24, with cosines of
    // about 0.866 and 0.9135. That makes a slope of about 21 and an offset of about -18.2: the
    // shader's cosine times the one plus the other is 0 at 30 degrees and 1 at 24. The clamped
    // angle keeps the two cosines apart, so nothing is divided by 0.
    const float end = std::cos(half), begin = std::cos(half * 0.8f);
    lamp.Color.w = 1 / (begin - end);
    lamp.Ahead = Vector4(ahead, -end / (begin - end));
    return lamp;
}

static Texture *LightmapAt(int32_t aPlace)
{
    const auto &all = SceneLight::Values().Lightmaps;
    const bool isThere = aPlace >= 0 && size_t(aPlace) < all.size() && all[size_t(aPlace)];
    return isThere ? all[size_t(aPlace)]->Color.Get() : nullptr;
}

// Things whose receptions become equal can follow each other without a new block. The layer has to
// be a real one, from 0 to 31, so a result must not be put in again.
Reception Lighting::Simplify(Reception aReception) const
{
    // This comes first, so that a thing whose map isn't there is treated below as one without any.
    if (aReception.Lightmap >= 0 && !LightmapAt(aReception.Lightmap))
    {
        aReception.Lightmap = -1;
        aReception.LightmapPlace = Vector4(0);
    }
    // Has to happen before the layer is replaced, as a shift by `ANY` or `FROM_CAMERA` would be
    // undefined.
    aReception.IsShadowed &= mShadows.Layers >> aReception.Layer & 1;
    // A lightmap is light of its own, so things that have one are never lit from the camera.
    if (aReception.Lightmap < 0 && !(mLit >> aReception.Layer & 1)) aReception.Layer = Reception::FROM_CAMERA;
    else if (!(mSkipped >> aReception.Layer & 1)) aReception.Layer = Reception::ANY;
    return aReception;
}

Lighting::Block Lighting::Describe(const Reception &aReception) const
{
    Block block;
    if (!mHasCamera) return block;

    const SceneLightValues &scene = SceneLight::Values();
    block.Eye = mEye;
    const bool isFlat = scene.Ambient == SceneLight::EAmbient::FLAT;
    block.Sky = Square(scene.Sky);
    block.Sides = isFlat ? block.Sky : Square(scene.Sides);
    block.Ground = isFlat ? block.Sky : Square(scene.Ground);
    block.LightmapPlace = aReception.LightmapPlace;

    if (const ReflectionProbe *probe = aReception.Probe.Get())
    {
        const Bounds box = probe->Box();
        block.Probe = Vector4(probe->Transform().Position(), 1);
        block.ProbeLow = Vector4(box.Center - box.Extents, 0);
        block.ProbeHigh = Vector4(box.Center + box.Extents, 0);
    }
    if (scene.HasFog)
    {
        block.Fog = Vector4(scene.FogColor.r, scene.FogColor.g, scene.FogColor.b, 0);
        // Fog from 10 to 60 gives 1 / 50 = 0.02 and -0.2: at a distance of 35, 1 - 0.7 + 0.2 = 0.5
        // of the colour stays. If the end isn't behind the start, the fog closes within 0.001
        // instead of dividing by 0.
        const float length = std::max(0.001f, scene.FogEnd - scene.FogStart);
        if (scene.Fog == SceneLight::EFog::LINEAR) block.FogReach = {1 / length, -scene.FogStart / length, 0, 0};
        else block.FogReach.z = std::max(0.0f, scene.FogDensity);
    }

    size_t count = 0;
    if (aReception.Layer == Reception::FROM_CAMERA)
    {
        constexpr float ABOVE = 0.6f, ASIDE = 0.4f, BELOW = 0.25f;
        block.Sky = Vector4(ABOVE);
        block.Sides = Vector4(ASIDE);
        block.Ground = Vector4(BELOW);
        // What faces the camera is shown as it is.
        const float there = glm::mix(ASIDE, mForward.y < 0 ? ABOVE : BELOW, mForward.y * mForward.y);
        // This sun shines along the view and adds what the ambient light lacks on a surface that
        // faces the camera: 0.4 + 0.6 when looking level, 0.6 + 0.4 when looking straight down.
        block.Sun = Vector4(-mForward, 0);
        block.SunColor = Vector4(1 - there);
    }
    else
        for (const Candidate &candidate : mCandidates)
        {
            // The candidates are sorted, so those left out are the last in order. Lights that
            // don't shine on the layer take up no place.
            if (count == MOST) break;
            if (aReception.Layer >= 0 && !(candidate.Layers >> aReception.Layer & 1)) continue;
            // Only the first candidate can be the sun, because the shadows are its own. Other
            // directional lights go among the lamps, even where the first doesn't shine; there the
            // sun stays black, and its shadows darken nothing.
            if (&candidate != &mCandidates.front() || !candidate.IsDirectional) block.Lamps[count++] = candidate.Lamp;
            else
            {
                block.Sun = candidate.Lamp.Place;
                block.SunColor = candidate.Lamp.Color;
            }
        }
    block.Ahead = Vector4(mForward, count);

    if (aReception.IsShadowed)
    {
        // With a radius of 20 and 2000 texels, one is 0.02 wide in the world. The shader moves its
        // sample two of them, 0.04, along the normal, so that surfaces don't shade themselves. A
        // strength above 1 would make the sun's light negative.
        const float texel = 2 * mShadows.Radius / mShadows.Size;
        block.ToShadow = mShadows.FromWorld;
        block.Shadow = {mShadows.Size, texel * 2, std::min(mShadows.Strength, 1.0f), 0};
    }
    return block;
}

uint32_t Lighting::Use(const Reception &aReception)
{
    const bool hasLightmap = aReception.Lightmap >= 0;
    const uint32_t form =
        mForm | uint32_t(aReception.IsShadowed) * Programs::SHADOWED | uint32_t(hasLightmap) * Programs::LIGHTMAPPED;
    // What was bound for an equal reception is used again, so nothing else may take uniform
    // binding 0 or these texture units in between. The exchange stands first because the flag has
    // to be cleared either way.
    if (!std::exchange(mIsOld, false) && aReception == mLast) return form;
    mLast = aReception;
    if (!mBuffer) glGenBuffers(1, &mBuffer);
    const Block block = Describe(aReception);
    glBindBufferBase(GL_UNIFORM_BUFFER, 0, mBuffer);
    // New storage each time spares the driver from waiting for draws that still read the former
    // values.
    glBufferData(GL_UNIFORM_BUFFER, sizeof block, &block, GL_STREAM_DRAW);
    if (Texture *map = LightmapAt(aReception.Lightmap)) map->Use(true, LIGHTMAP_PLACE);
    if (const ReflectionProbe *probe = aReception.Probe.Get(); probe && probe->Picture())
        probe->Picture()->Use(true, MIRROR_PLACE);
    if (aReception.IsShadowed)
    {
        glActiveTexture(GL_TEXTURE0 + SHADOW_PLACE);
        glBindTexture(GL_TEXTURE_2D, mShadows.Texture);
    }
    return form;
}
}
