#pragma once

#include "engine/core/Maths.h"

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
    int32_t Layer = 0;
    bool IsShadowed = true;
    int32_t Lightmap = -1;
    Vector4 LightmapPlace{0};
    const ReflectionProbe *Probe = nullptr;

    bool operator==(const Reception &) const = default;
};

/// Where the sun's shadows are: see `ShadowMap`.
struct ShadowPlace
{
    const Light *Sun = nullptr; // none: there are no shadows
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

    /// From now on it is that of another camera; none is the screen itself, which shows all as it is.
    void Begin(const Camera *aCamera, const Matrix &aToView);
    /// The strongest directional light with shadows that shines on what the camera sees, or none.
    const Light *Sun() const { return mSun; }
    void SetShadows(const ShadowPlace &aShadows) { mShadows = aShadows; }

    /// Without what makes no difference here, so that more things are alike.
    Reception Simplify(Reception aReception) const;
    /// The next things are drawn with it, by programs of the form that this gives.
    uint32_t Use(const Reception &aReception);

private:
    struct Lamp;
    struct Block;

    void FindLamps(const Camera &aCamera, const Matrix &aToView);
    Block Describe(const Reception &aReception) const;

    /// A light that may be seen, and how much it counts there.
    struct Candidate
    {
        float Weight;
        const Light *What;
    };

    const Camera *mCamera = nullptr;
    std::vector<Candidate> mCandidates; // the strongest first
    uint32_t mSkipped = 0;              // layers on which some of them don't shine
    uint32_t mForm = 0;                 // of programs, for all that the camera sees
    const Light *mSun = nullptr;
    ShadowPlace mShadows;
    Reception mLast;
    bool mIsOld = true;
    uint32_t mBuffer = 0;
};
}
