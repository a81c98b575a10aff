#pragma once

#include "engine/core/Maths.h"
#include "engine/core/Object.h"

#include <string_view>
#include <vector>

namespace Engine
{
class Camera;
class Light;
class ReflectionProbe;

/// How light falls on a thing.
struct Reception
{
    /// In place of its layer, where that makes no difference: all lamps shine there, or none does.
    static constexpr int32_t ANY = -1, FROM_CAMERA = -2;

    int32_t Layer = 0;
    bool IsShadowed = true;
    int32_t Lightmap = -1;
    Vector4 LightmapPlace{0};
    Ref<ReflectionProbe> Probe{};

    bool operator==(const Reception &) const = default;
};

/// Where the sun's shadows are: see `ShadowMap`.
struct ShadowPlace
{
    int32_t Layers = 0; // whose things get shadows; 0: there are none
    float Strength = 1;
    uint32_t Texture = 0;
    float Size = 1;   // in texels each way
    float Radius = 1; // in the world
    Matrix FromWorld{1};
};

/// Tells shaders of the light where a camera looks. Those that don't ask for it cost nothing.
class Lighting
{
public:
    Lighting() = default;
    ~Lighting();
    Lighting(const Lighting &) = delete;

    /// What `Lit` and `Fogged` are: for the fragment part of shaders that need one.
    static const char *const TEXT;
    /// `Mirrored`, to stand behind it.
    static const char *const MIRROR_TEXT;
    /// The card's place for one of the textures that `TEXT` names, or none.
    static std::optional<int32_t> PlaceOf(std::string_view aTexture);

    /// From now on it is that of another camera; none is the screen itself, which shows all as it is. Gives the light
    /// whose shadows are to be drawn, if there is one.
    const Light *Begin(const Camera *aCamera, const Matrix &aToView);
    void SetShadows(const ShadowPlace &aShadows) { mShadows = aShadows; }

    /// Without what makes no difference here, so that more things are alike.
    Reception Simplify(Reception aReception) const;
    /// The next things are drawn with it, by programs of the form that this gives.
    uint32_t Use(const Reception &aReception);

private:
    /// A light as shaders have it.
    struct Lamp
    {
        Vector4 Place, Color, Ahead;
    };
    struct Block;
    /// A light that may be seen, and how much it counts there.
    struct Candidate
    {
        bool IsDirectional;
        float Weight;
        int32_t Layers;
        Lighting::Lamp Lamp;
    };

    const Light *FindLamps(const Camera &aCamera, const Matrix &aToView);
    static Lamp Describe(const Light &aLight);
    Block Describe(const Reception &aReception) const;

    bool mHasCamera = false;
    Vector4 mEye{0}; // w: 1 with perspective
    Vector3 mForward{0};
    std::vector<Candidate> mCandidates; // the strongest first
    uint32_t mSkipped = 0;              // layers on which some of them don't shine
    uint32_t mLit = 0;                  // layers on which anything does, be it out of view
    uint32_t mForm = 0;                 // of programs, for all that the camera sees
    ShadowPlace mShadows;
    Reception mLast;
    bool mIsOld = true;
    uint32_t mBuffer = 0;
};
}
