#pragma once

#include "engine/render/Vertex.h"
#include "engine/skeleton/SkeletonRig.h"

namespace Engine
{
/// A figure as it stands. Animations are mixed into it, and then it gives the triangles that show it.
class SkeletonPose
{
public:
    /// What is drawn from one picture, up to that one of the quads.
    struct Run
    {
        Ref<Texture> Sheet;
        size_t End;

        bool operator==(const Run &) const = default;
    };

    /// At rest.
    explicit SkeletonPose(std::shared_ptr<const SkeletonRig> aRig);

    /// As it is at rest. All that is mixed in comes after it, the undermost first.
    void Rest();
    /// What is added until the next call shares a weight of 1; where that leaves some, the pose goes on to count.
    void BeginMix();
    /// Takes its share from all that the animation moves. First of all that are to be mixed, then they are added.
    void Announce(const SkeletonRig::Animation &aAnimation, float aWeight);
    /// Turns remember for each bone which way round it is going.
    void Add(const SkeletonRig::Animation &aAnimation, float aTime, float aWeight, std::vector<float> &aTurns);
    /// Pictures and their order don't mix.
    void Switch(const SkeletonRig::Animation &aAnimation, float aTime);

    /// Puts all in its place. False if it looks as before.
    bool Show(const SkeletonRig::Skin &aSkin);

    const SkeletonRig &Rig() const { return *mRig; }
    /// In the figure's space.
    const BonePlace &PlaceOf(int32_t aBone) const { return mPlaces[size_t(aBone)]; }
    /// From back to front, in the figure's space.
    const std::vector<Quad> &Quads() const { return mQuads; }
    const std::vector<Run> &Runs() const { return mRuns; }
    /// Around all of them.
    Engine::Bounds Bounds() const { return {{(mMin + mMax) * 0.5f, 0}, {(mMax - mMin) * 0.5f, 0}}; }

private:
    template <class T>
    struct Part
    {
        T Value;
        float Share = 1; // of the mix under way, that nothing has taken yet
    };
    template <class T>
    using Parts = std::vector<Part<T>>;

    template <class T>
    static void Announce(const std::vector<SkeletonRig::Track<T>> &aTracks, float aWeight, Parts<T> &aParts);
    template <class T>
    static void Add(const std::vector<SkeletonRig::Track<T>> &aTracks, float aTime, float aWeight, Parts<T> &aParts);
    void Turn(const std::vector<SkeletonRig::Track<float>> &aTracks, float aTime, float aWeight,
              std::vector<float> &aTurns);
    void Place();
    void Fill(const SkeletonRig::Picture &aPicture, Pixel aColor);

    std::shared_ptr<const SkeletonRig> mRig;
    // Of the bones, from how they are at rest.
    Parts<float> mAngles;
    Parts<Vector2> mPositions, mScales;
    // Of the slots.
    Parts<Vector4> mColors;
    std::vector<int32_t> mPictures;
    const std::vector<int32_t> *mOrder = nullptr; // none is that of the file
    std::vector<BonePlace> mPlaces;
    std::vector<Quad> mQuads, mLastQuads;
    std::vector<Run> mRuns, mLastRuns;
    std::vector<Vertex> mCorners; // of one picture
    Vector2 mMin{}, mMax{};
};
}
