/*
 * Blends animations into values for bones and slots, and makes quads of them. Rest comes first;
 * for a mix, BeginMix and Announce follow for all that take part, then Add for each of them, as
 * every share depends on the weights still to come. Switch sets what can't be blended. Show places
 * the bones, lays the pictures of a skin over them in drawing order, and says whether anything
 * differs from the last time.
 */
#include "engine/skeleton/SkeletonPose.h"

#include <algorithm>
#include <cstring>

namespace Engine
{
namespace
{
template <class T>
using Keys = std::vector<SkeletonData::Key<T>>;

/// The last one up to that time, or none.
template <class T>
const SkeletonData::Key<T> *Last(const Keys<T> &aKeys, float aTime)
{
    // The keys must be in order of time. One at exactly that time has come already, and of several
    // at the same time the last one counts.
    const auto next = std::ranges::upper_bound(aKeys, aTime, {}, &SkeletonData::Key<T>::Time);
    return next == aKeys.begin() ? nullptr : &next[-1];
}

// Needs at least one key. Before the first key its value holds, and after the last key that one's.
template <class T>
T At(const Keys<T> &aKeys, float aTime)
{
    const SkeletonData::Key<T> *from = Last(aKeys, aTime);
    if (!from) return aKeys.front().Value;
    if (from == &aKeys.back() || from->Way == SkeletonData::EWay::JUMP) return from->Value;
    // Never divides by 0: the next key is later than aTime, and this one isn't.
    const float part = (aTime - from->Time) / (from[1].Time - from->Time);
    // Smoothly, a quarter of the time makes about 0.16 of the way, and half of it makes half.
    return glm::mix(from->Value, from[1].Value,
                    from->Way == SkeletonData::EWay::SMOOTH ? part * part * (3 - 2 * part) : part);
}

/// How far to go towards something of that weight, past all that has been added before it.
float Reach(float &aShare, float aWeight)
{
    // Two of weights 0.75 and 0.25 leave a share of 0 once announced. The first brings it to 0.75
    // and goes all the way; the second brings it to 1 and goes a quarter, which leaves 0.75 of the
    // first. Alone, the second would start from 0.75 and keep that much of what was there.
    aShare += aWeight;
    return aShare > aWeight ? aWeight / aShare : 1;
}
}

SkeletonPose::SkeletonPose(std::shared_ptr<const SkeletonRig> aRig) : mRig(std::move(aRig))
{
    Rest();
    Place(); // some may follow its bones before it is shown
}

void SkeletonPose::Rest()
{
    // Bones hold only what is added to their rest, or what multiplies it, so 0 and 1 change
    // nothing. Colours and pictures are whole values and start with the slot's own.
    mAngles.assign(mRig->Bones.size(), {0});
    mPositions.assign(mRig->Bones.size(), {Vector2()});
    mScales.assign(mRig->Bones.size(), {Vector2(1)});
    mColors.clear();
    mPictures.clear();
    for (const SkeletonRig::Slot &slot : mRig->Slots)
    {
        mColors.push_back({slot.Color});
        mPictures.push_back(slot.Picture);
    }
    mOrder = nullptr;
}

void SkeletonPose::BeginMix()
{
    const auto begin = [](auto &aParts)
    {
        for (auto &part : aParts) part.Share = 1;
    };
    begin(mAngles);
    begin(mPositions);
    begin(mScales);
    begin(mColors);
}

template <class T>
void SkeletonPose::Announce(const std::vector<SkeletonRig::Track<T>> &aTracks, float aWeight, Parts<T> &aParts)
{
    // Only what the animation has tracks for: elsewhere its weight is left to what is there
    // already.
    for (const auto &track : aTracks) aParts[size_t(track.Target)].Share -= aWeight;
}

void SkeletonPose::Announce(const SkeletonRig::Animation &aAnimation, float aWeight)
{
    Announce(aAnimation.Angles, aWeight, mAngles);
    Announce(aAnimation.Positions, aWeight, mPositions);
    Announce(aAnimation.Scales, aWeight, mScales);
    Announce(aAnimation.Colors, aWeight, mColors);
}

template <class T>
void SkeletonPose::Add(const std::vector<SkeletonRig::Track<T>> &aTracks, float aTime, float aWeight, Parts<T> &aParts)
{
    for (const auto &track : aTracks)
    {
        Part<T> &part = aParts[size_t(track.Target)];
        part.Value = glm::mix(part.Value, At(track.Keys, aTime), Reach(part.Share, aWeight));
    }
}

void SkeletonPose::Turn(const std::vector<SkeletonRig::Track<float>> &aTracks, float aTime, float aWeight,
                        std::vector<float> &aTurns)
{
    aTurns.resize(mAngles.size());
    for (const auto &track : aTracks)
    {
        // The short way round when it begins, and from then on the same way, however both go on to turn.
        constexpr float ALL = 0.9999f;
        Part<float> &part = mAngles[size_t(track.Target)];
        const float reach = Reach(part.Share, aWeight);
        float &last = aTurns[size_t(track.Target)], turn = At(track.Keys, aTime) - part.Value;
        // From 350 towards 10 the difference is -340, which becomes 20. If the last turn was 175
        // and the difference is now -175, it becomes 185 rather than jumping back. Where it goes
        // all the way, the last turn doesn't matter.
        turn -= 360 * std::round((turn - (reach < ALL ? last : 0)) / 360);
        last = turn;
        part.Value += turn * reach;
    }
}

void SkeletonPose::Add(const SkeletonRig::Animation &aAnimation, float aTime, float aWeight, std::vector<float> &aTurns)
{
    Turn(aAnimation.Angles, aTime, aWeight, aTurns);
    Add(aAnimation.Positions, aTime, aWeight, mPositions);
    Add(aAnimation.Scales, aTime, aWeight, mScales);
    Add(aAnimation.Colors, aTime, aWeight, mColors);
}

// The last one to be called wins; before its first key, an animation leaves things as they were.
// mOrder points into the animation, which has to stay until the next Rest.
void SkeletonPose::Switch(const SkeletonRig::Animation &aAnimation, float aTime)
{
    for (const auto &track : aAnimation.Pictures)
        if (const auto *key = Last(track.Keys, aTime)) mPictures[size_t(track.Target)] = key->Value;
    if (const auto *key = Last(aAnimation.Order, aTime)) mOrder = &key->Value;
}

void SkeletonPose::Place()
{
    mPlaces.resize(mRig->Bones.size());
    // One pass is enough because parents stand before their children, so that a parent's place is
    // ready when it is needed.
    for (size_t i = 0; i < mPlaces.size(); ++i)
    {
        const SkeletonRig::Bone &rest = mRig->Bones[i];
        const BonePlace place = BonePlace::Of(rest.Position + mPositions[i].Value, rest.Angle + mAngles[i].Value,
                                              rest.Scale * mScales[i].Value);
        mPlaces[i] = rest.Parent < 0 ? place : mPlaces[size_t(rest.Parent)] * place;
    }
}

bool SkeletonPose::Show(const SkeletonRig::Skin &aSkin)
{
    Place();
    // The last quads are kept to compare with, and the older list's memory is used again.
    mLastQuads.swap(mQuads);
    mLastRuns.swap(mRuns);
    mQuads.clear();
    mRuns.clear();
    for (size_t i = 0; i < mPictures.size(); ++i)
    {
        // The order lists slots from back to front, and must have as many as there are pictures.
        const size_t slot = mOrder ? size_t((*mOrder)[i]) : i;
        const Vector4 &color = mColors[slot].Value;
        const int32_t index = mPictures[slot] < 0 ? -1 : aSkin.Pictures[slot][size_t(mPictures[slot])];
        if (index < 0 || color.a <= 0) continue;
        const SkeletonRig::Picture &picture = mRig->Pictures[size_t(index)];
        if (!picture.Sheet) continue;
        Fill(picture, ToPixel({color.r, color.g, color.b, color.a}));
        // Only neighbours share a run, as drawing order must hold: sheets A, A, B, A make three
        // runs.
        if (mRuns.empty() || mRuns.back().Sheet != picture.Sheet) mRuns.push_back({picture.Sheet, 0});
        mRuns.back().End = mQuads.size();
    }
    // Starts from a real corner: from 0, the bounds would take in the origin even if the figure is
    // far from it.
    mMin = mMax = mQuads.empty() ? Vector2() : Vector2(mQuads.front()[0].Position);
    for (const Quad &quad : mQuads)
        for (const Vertex &corner : quad)
        {
            mMin = glm::min(mMin, Vector2(corner.Position));
            mMax = glm::max(mMax, Vector2(corner.Position));
        }
    // The sizes have to be equal before the bytes are compared, or that would read past the
    // shorter list.
    if (mRuns != mLastRuns || mQuads.size() != mLastQuads.size()) return true;
    return !mQuads.empty() && std::memcmp(mQuads.data(), mLastQuads.data(), mQuads.size() * sizeof(Quad)) != 0;
}

void SkeletonPose::Fill(const SkeletonRig::Picture &aPicture, Pixel aColor)
{
    mCorners.clear();
    const SkeletonRig::Pull *pull = aPicture.Pulls.data();
    for (const SkeletonRig::Point &point : aPicture.Points)
    {
        Vector2 place{};
        for (const auto *end = aPicture.Pulls.data() + point.Pulls; pull != end; ++pull)
            place += mPlaces[size_t(pull->Bone)] * pull->Corner * pull->Weight;
        mCorners.push_back({{place, 0}, aColor, point.Uv});
    }
    for (const std::array<uint32_t, 4> &quad : aPicture.Quads)
        mQuads.push_back({mCorners[quad[0]], mCorners[quad[1]], mCorners[quad[2]], mCorners[quad[3]]});
}
}
