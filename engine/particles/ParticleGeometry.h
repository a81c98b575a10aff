#pragma once

#include "engine/particles/ParticleSystem.h"
#include "engine/particles/Ribbon.h"

#include <functional>

namespace Engine
{
/// How a system's particles look at one moment, from one side.
class ParticleGeometry
{
public:
    /// So many seconds after the last step; the matrix leads from the particles' space to the world, where they are
    /// larger by that scale.
    ParticleGeometry(const ParticleSystem &aSystem, ParticleCloud &aCloud, float aRest, const Matrix &aToWorld,
                     float aScale, const Eye &aEye);

    /// What they show: parts of pictures.
    struct Part
    {
        Texture *Picture;
        Vector2 From, To;
        /// Width by height.
        float Shape;
    };

    /// Adds those that live, some at a time: the function gives room for so many that show that picture.
    using Taker = std::function<std::span<Quad>(size_t aCount, const Part &aPart)>;
    void AddQuads(const Taker &aTake) const;
    void AddTrails(std::vector<Quad> &aQuads) const;
    void AddMeshes(const Mesh &aMesh, std::vector<MeshVertex> &aVertices, std::vector<Mesh::Indices> &aParts) const;

private:
    void FindParts();
    void Measure(float aRest);
    void Paint();
    void Turn(float aRest);
    size_t CountQuads(const Texture *aPicture, size_t aFrom, size_t aTo) const;
    void WriteQuads(const Texture *aPicture, size_t aFrom, size_t aTo, Quad *aQuads) const;
    const Part &PartOf(size_t aParticle) const;
    Vector3 At(size_t aParticle) const { return {mX[aParticle], mY[aParticle], mZ[aParticle]}; }

    const ParticleSystem &mSystem;
    ParticleCloud &mCloud;
    const float mRest;
    const Matrix &mToWorld;
    const Eye &mEye;
    const size_t mCount;
    const float mScale;
    std::vector<Part> mParts;
    float *mX, *mY, *mZ, *mTimes, *mSizes, *mCos, *mSin;
    Pixel *mColors;
    bool mIsTurned = false;
};
}
