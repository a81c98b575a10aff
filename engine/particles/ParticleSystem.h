#pragma once

#include "engine/particles/Ground.h"
#include "engine/particles/ParticleCloud.h"
#include "engine/particles/ParticleEmitter.h"
#include "engine/particles/SoftDot.h"
#include "engine/render/Drawable.h"
#include "engine/render/Mesh.h"

namespace Engine
{
class Camera;
class Eye;

/// Many small things that are born, move, change and vanish: smoke, sparks, rain. Works only as far as somebody looks.
///
///   { "type": "Engine.ParticleSystem", "Rate": 40, "StartColor": ["#ffd080", "#ff8040"], "Gravity": -1 }
class ParticleSystem : public Drawable, public ParticleSettings
{
public:
    bool PlaysAtStart = true;
    /// How fast its time goes by: 0 stands still.
    float Speed = 1;
    /// With the same one, particles are always the same. 0: other ones than those of other systems.
    int32_t Seed = 0;

    enum class ELook : int32_t
    {
        FACING,    // turned towards the camera
        STRETCHED, // along the way that it takes
        FLAT,      // lying on the ground
        MESH,
    };
    ELook Look = ELook::FACING;
    /// Of stretched ones: how much longer they are for each unit of speed.
    float Stretch = 0.1f;
    Kept<Engine::Mesh> Mesh;
    enum class EAlignment : int32_t
    {
        LOCAL, // as the object
        WORLD, // not at all
        VIEW,  // towards the camera
    };
    /// How meshes are turned before their own angle counts.
    EAlignment Alignment = EAlignment::LOCAL;
    /// What meshes turn about; without a length, each has an axis of its own.
    Vector3 Axis{0, 1, 0};
    /// Without one that says how they look, trails are as soft as the dots.
    Kept<Engine::Material> TrailMaterial;
    /// Whether cameras show it. It lives on without, for what shows it in another way.
    bool Visible = true;
    /// What particles move with. Those that were left behind on another ground vanish.
    void SetGround(const Ground &aGround);

    // Each also for the systems below its object, unless told otherwise.
    /// Begins anew if nothing is being born any more. Those that are there stay.
    void Play(bool aBelowToo);
    /// No more are born; the others live to their end.
    void Stop(bool aBelowToo);
    /// All are gone.
    void Clear(bool aBelowToo);
    /// Some are there, or may still be born.
    bool IsAlive(bool aBelowToo);

    int32_t Count();
    /// In seconds, since it began or since that of the round.
    float Time() const;
    void SetTime(float aTime);

    /// Makes a mesh of the particles, or of their trails, as that camera sees them; without one, as seen from the
    /// front. Its points are in the world, or in the object's space if the particles are; if aTurned, those are turned
    /// and scaled as the object is, but not moved to where it is.
    void Bake(Engine::Mesh *aMesh, Engine::Camera *aCamera, bool aTurned);
    void BakeTrails(Engine::Mesh *aMesh, Engine::Camera *aCamera, bool aTurned);
    /// What the particles show.
    Texture *Picture() const;

    Engine::Bounds Bounds() const override;
    bool IsFor(const Engine::Camera *aCamera) const override { return aCamera && Visible && mPlace != NOWHERE; }
    int32_t Kind() const override;
    int32_t UsualQueue() const override
    {
        return Look == ELook::MESH ? Engine::Material::SOLID_QUEUE : Engine::Material::CLEAR_QUEUE;
    }
    void Draw(Painter &aPainter) override;

    void OnEnable() override;
    void OnDisable() override;

protected:
    void OnEnd() override;

private:
    static constexpr size_t NOWHERE = SIZE_MAX;

    /// In every frame, whether or not somebody looks.
    static void FollowAll();
    static const bool REGISTERED;
    void Wake();
    void Sleep();
    /// Hears that time goes by. False if it is over.
    bool Follow(double aSeconds);
    /// Lets happen what should have happened meanwhile.
    void Advance();
    void Step(double aSeconds, double aLeft, double aAll);
    /// How the object places what is born.
    struct Source
    {
        Matrix Way;
        Quaternion Turn;
        float Scale;
        Vector3 Down;
    };
    Source FindSource() const;
    /// How much larger particles are in the world than their settings say.
    float OwnScale() const;
    void Bear(const ParticleEmitter::Birth &aBirth, uint32_t aNumber, const Source &aSource);

    Texture &Dot() const;
    bool IsLocal() const { return Space == ESpace::LOCAL; }
    /// From the particles' space to the world.
    Matrix FromSpace() const;
    /// How much larger particles are in the world than there.
    float SpaceScale() const { return IsLocal() ? OwnScale() : mGround.Unit(); }
    float LongestLife() const;
    template <class F>
    void Each(bool aBelowToo, F &&aCall);
    uint32_t OwnSeed() const { return uint32_t(Seed ? Seed : InstanceId()); }
    /// From the world to where a baked mesh has its points.
    Matrix ToMesh(bool aTurned) const;

    ParticleEmitter mEmitter;
    ParticleCloud mCloud;
    double mRest = 0;  // seconds since the last step
    double mQuiet = 0; // since the last one may have been born
    uint32_t mSteps = 0;
    size_t mPlace = NOWHERE; // among those that are awake
    Ground mGround;
    Vector3 mBefore{}; // where the object was at the last step, on the ground

    // Where it has been, on the ground, while those were born that may still be there.
    struct Path
    {
        Vector3 Min{}, Max{};
    };
    Path mPath, mOlderPath;
    double mPathAge = 0;
    uint32_t mVersion = 0;

    Ref<Engine::Mesh> mShown;
    mutable std::optional<SoftDot> mDot;
};
}
