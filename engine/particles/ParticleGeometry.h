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
    void AddQuads(const Taker &aTake);
    void AddTrails(std::vector<Quad> &aQuads);
    void AddMeshes(const Mesh &aMesh, std::vector<MeshVertex> &aVertices, std::vector<Mesh::Indices> &aParts);

private:
    void FindParts();
    /// Works out how so many look, from the given one on; all that follows is about them.
    void Look(size_t aFirst, size_t aCount);
    void Measure();
    void Paint();
    void Turn();
    size_t CountQuads(const Texture *aPicture) const;
    void WriteQuads(const Texture *aPicture, Quad *aQuads) const;
    const float *Field(ParticleCloud::EField aField) const { return mCloud[aField] + mFirst; }
    const Part &PartOf(size_t aParticle) const;
    Vector3 At(size_t aParticle) const { return {mX[aParticle], mY[aParticle], mZ[aParticle]}; }

    const ParticleSystem &mSystem;
    ParticleCloud &mCloud;
    const float mRest;
    const Matrix &mToWorld;
    const Eye &mEye;
    const float mScale;
    std::vector<Part> mParts;
    size_t mFirst = 0, mCount = 0;
    float *mX, *mY, *mZ, *mTimes, *mSizes, *mCos, *mSin;
    Pixel *mColors;
    bool mIsTurned = false;
};
}
