/*
 * Turns an animation of a glTF file into a MadeClip. Each channel is first read and checked as a
 * curve of times and rows of numbers, and smooth curves are replaced by short straight ways. Only
 * when all are read is the earliest time known, which is then taken off every curve before its
 * rows become keys. Those are mirrored where needed and thinned, and end up in the motion of their
 * object or in curves of blend shapes.
 */
#include "tools/models/ClipMaker.h"

#include "tools/models/Mirror.h"

#include <algorithm>
#include <cmath>

using namespace Engine;
using Motion = AnimationClip::Motion;
template <class T>
using Keys = std::vector<AnimationClip::Key<T>>;

namespace
{
float Apart(float aOne, float aOther) { return std::abs(aOne - aOther); }
float Apart(const Vector3 &aOne, const Vector3 &aOther) { return glm::distance(aOne, aOther); }
float Apart(const Quaternion &aOne, const Quaternion &aOther)
{
    // A quaternion and its negative are the same rotation, so the nearer of the two counts.
    return std::min(glm::length(aOne - aOther), glm::length(aOne + aOther));
}
float Between(float aFrom, float aTo, float aPart) { return std::lerp(aFrom, aTo, aPart); }
Vector3 Between(const Vector3 &aFrom, const Vector3 &aTo, float aPart) { return glm::mix(aFrom, aTo, aPart); }
Quaternion Between(const Quaternion &aFrom, const Quaternion &aTo, float aPart)
{
    return glm::slerp(aFrom, aTo, aPart);
}

/// Leaves out what lies on the way from one key to another, but for so much.
template <class T>
Keys<T> Thinned(const Keys<T> &aKeys, float aTolerance)
{
    constexpr size_t FARTHEST = 100; // keys left out in a row: to check more takes too long
    // Measures each key in between against the straight way from one to the other, at its own
    // time.
    const auto isOnWay = [&](size_t aFrom, size_t aTo)
    {
        const float span = aKeys[aTo].Time - aKeys[aFrom].Time;
        for (size_t i = aFrom + 1; i < aTo; ++i)
            if (Apart(aKeys[i].Value, Between(aKeys[aFrom].Value, aKeys[aTo].Value,
                                              (aKeys[i].Time - aKeys[aFrom].Time) / span)) > aTolerance)
                return false;
        return true;
    };
    Keys<T> thinned;
    // Goes as far as it can from each kept key, then keeps the key it has reached. With the values
    // 0, 1, 2, 5 at the times 0 to 3 and a small tolerance, the keys at 0, 2 and 3 stay: 1 lies on
    // the way to 2, but not on the way to 5. The last key is kept in any case.
    for (size_t last = 0; last < aKeys.size();)
    {
        thinned.push_back(aKeys[last]);
        size_t next = last + 1;
        while (next + 1 < aKeys.size() && next - last < FARTHEST && isOnWay(last, next + 1)) ++next;
        last = next;
    }
    // A value that stays the same needs only one key.
    if (thinned.size() == 2 && Apart(thinned[0].Value, thinned[1].Value) <= aTolerance) thinned.pop_back();
    return thinned;
}

/// Straight from key to key.
std::vector<MadeClip::CurveKey> ToCurve(const Keys<float> &aKeys, bool aJumps)
{
    constexpr float AT_ONCE = 1e-4f;
    std::vector<MadeClip::CurveKey> curve;
    const auto add = [&](float aTime, float aValue)
    {
        float slope = 0;
        // The slope is written twice, as the way out of the key before and the way into this one.
        // From 0 at 0 s to 10 at 2 s both are 5. The first key arrives and the last one leaves
        // with 0.
        if (!curve.empty()) slope = curve.back()[3] = (aValue - curve.back()[1]) / (aTime - curve.back()[0]);
        curve.push_back({aTime, aValue, slope, 0});
    };
    for (size_t i = 0; i < aKeys.size(); ++i)
    {
        // A jump becomes a very steep way: from 0 to 50 at 1 s, a key at 0.9999 s still holds 0.
        // If the key before is nearer than that, the extra one is left out, as times must not run
        // backwards.
        if (aJumps && i > 0 && aKeys[i].Time - AT_ONCE > aKeys[i - 1].Time)
            add(aKeys[i].Time - AT_ONCE, aKeys[i - 1].Value);
        add(aKeys[i].Time, aKeys[i].Value);
    }
    return curve;
}

// Good for one clip only, as Make moves the result out. It keeps references to what it is given,
// which must outlive it.
class Maker
{
public:
    Maker(const Gltf &aFile, const tinygltf::Animation &aClip, const std::vector<std::string> &aPaths)
        : mFile(aFile), mSource(aClip), mPaths(aPaths)
    {
    }

    MadeClip Make()
    {
        std::vector<Curve> curves;
        double begin = std::numeric_limits<double>::infinity(), end = 0;
        for (const tinygltf::AnimationChannel &channel : mSource.channels)
        {
            // The test for a negative node has to come first, since At throws for such an index.
            // An empty path means an object that the model doesn't have.
            if (channel.target_node < 0 || Gltf::At(mPaths, channel.target_node, "an object").empty()) continue;
            const Curve &curve = curves.emplace_back(Read(channel));
            begin = std::min(begin, curve.Times.front());
            end = std::max(end, curve.Times.back());
        }
        for (Curve &curve : curves)
        {
            // All curves move by the same time and so stay in step: from 0.5 to 2 s and from 1 to
            // 3 s become 0 to 1.5 s and 0.5 to 2.5 s, and the length is 2.5.
            for (double &time : curve.Times) time -= begin; // Blender's frames are counted from 1
            Add(curve);
        }
        // Without curves the beginning is still infinite.
        mClip.Length = curves.empty() ? 0 : float(end - begin);
        return std::move(mClip);
    }

private:
    struct Curve
    {
        const tinygltf::AnimationChannel *Channel;
        bool Jumps = false;
        // Numbers in one value. For weights it is the number of blend shapes.
        size_t Width = 0;
        std::vector<double> Times{}, Rows{};
    };

    Curve Read(const tinygltf::AnimationChannel &aChannel) const
    {
        const tinygltf::AnimationSampler &sampler = Gltf::At(mSource.samplers, aChannel.sampler, "a curve");
        const bool isShape = aChannel.target_path == "weights", isSmooth = sampler.interpolation == "CUBICSPLINE";
        // Weights come as single numbers with no word on how many shapes there are. That is found
        // below: 40 numbers for 10 keys make 4 shapes.
        const int width = isShape ? 1 : aChannel.target_path == "rotation" ? 4 : 3;
        Curve curve{&aChannel, sampler.interpolation == "STEP"};
        curve.Times = mFile.Numbers(sampler.input, 1);
        curve.Rows = mFile.Numbers(sampler.output, width);
        const size_t count = curve.Times.size() * (isSmooth ? 3 : 1);
        // Times must rise strictly, because later steps divide by the span between two keys. The
        // count is tested before it divides.
        const bool isSound = count && curve.Rows.size() % count == 0 && std::isfinite(curve.Times.back()) &&
                             std::ranges::adjacent_find(curve.Times, std::greater_equal()) == curve.Times.end();
        curve.Width = isSound ? curve.Rows.size() / count : 0;
        if (!curve.Width || (!isShape && curve.Width != size_t(width)))
            throw std::runtime_error("the keys of the clip \"" + mSource.name + "\" make no sense");
        return isSmooth ? Sampled(curve) : curve;
    }

    /// Straight ways in place of a curve that has a slope before and after each key.
    static Curve Sampled(const Curve &aCurve)
    {
        constexpr double RATE = 30, MOST = 1000;
        const size_t width = aCurve.Width;
        Curve curve{aCurve.Channel, false, width};
        const auto add = [&](size_t aKey, double aPart, double aSpan)
        {
            // A smooth key has three rows: the slope before it, its value and the slope after it.
            // For a part of 0 the next key isn't needed, so nothing is read beyond the last one.
            const double *from = &aCurve.Rows[aKey * 3 * width], *to = from + (aPart > 0 ? 3 * width : 0);
            const double t = aPart, t2 = t * t, t3 = t2 * t;
            curve.Times.push_back(aCurve.Times[aKey] + aPart * aSpan);
            // The cubic Hermite formula. Slopes are per second, hence the factor of the span.
            for (size_t i = 0; i < width; ++i)
                curve.Rows.push_back((2 * t3 - 3 * t2 + 1) * from[width + i] +
                                     (t3 - 2 * t2 + t) * aSpan * from[2 * width + i] +
                                     (3 * t2 - 2 * t3) * to[width + i] + (t3 - t2) * aSpan * to[i]);
        };
        for (size_t key = 0; key + 1 < aCurve.Times.size(); ++key)
        {
            // A span of 0.5 s gets 15 steps, and a very short one still gets 1.
            const double span = aCurve.Times[key + 1] - aCurve.Times[key],
                         steps = std::clamp(std::ceil(span * RATE), 1.0, MOST);
            for (double step = 0; step < steps; ++step) add(key, step / steps, span);
        }
        // Each stretch stops short of its end, where the next one begins, so the last key has to
        // be added by itself.
        add(aCurve.Times.size() - 1, 0, 0);
        return curve;
    }

    void Add(const Curve &aCurve)
    {
        // The distance of two near quaternions is about half the angle between them, so 0.0003
        // allows some 0.0006 radians.
        constexpr float NEAR = 1e-4f, TURNED = 3e-4f, PERCENT = 0.2f; // units, and some 0.03 degrees
        const std::string &target = aCurve.Channel->target_path;
        if (target == "weights")
        {
            for (size_t shape = 0; shape < aCurve.Width; ++shape)
                mClip.Shapes.push_back(
                    {aCurve.Channel->target_node, shape,
                     ToCurve(
                         KeysOf<float>(aCurve, PERCENT, [&](const double *aRow) { return float(aRow[shape] * 100); }),
                         aCurve.Jumps)});
            return;
        }
        // Asked for only after the weights have returned, or they would leave a motion without
        // keys.
        Motion &motion = MotionOf(aCurve);
        // Scales aren't mirrored, since a size along an axis is the same in a mirror. Rotations
        // are normalized, as those sampled from a smooth curve don't have the length 1.
        if (target == "translation")
            motion.Positions =
                KeysOf<Vector3>(aCurve, NEAR, [](const double *aRow) { return Mirrored(ToVector3(aRow)); });
        else if (target == "rotation")
            motion.Rotations = KeysOf<Quaternion>(
                aCurve, TURNED, [](const double *aRow) { return glm::normalize(Mirrored(ToQuaternion(aRow))); });
        else if (target == "scale") motion.Scales = KeysOf<Vector3>(aCurve, NEAR, &ToVector3);
    }

    template <class T, class F>
    static Keys<T> KeysOf(const Curve &aCurve, float aTolerance, F &&aRead)
    {
        Keys<T> keys;
        for (size_t i = 0; i < aCurve.Times.size(); ++i)
            keys.push_back({float(aCurve.Times[i]), aRead(&aCurve.Rows[i * aCurve.Width])});
        // Thinning assumes straight ways between keys, which a curve that jumps doesn't have.
        return aCurve.Jumps ? keys : Thinned(keys, aTolerance);
    }

    /// Of that object, and alike in whether it jumps.
    Motion &MotionOf(const Curve &aCurve)
    {
        const int node = aCurve.Channel->target_node;
        // Remembers places and not references, as the list may move when it grows. An object with
        // some curves that jump and some that don't gets two motions with the same path.
        const auto [place, isNew] = mPlaces.try_emplace({node, aCurve.Jumps}, mClip.Motions.size());
        if (isNew) mClip.Motions.push_back({mPaths[size_t(node)], {}, {}, {}, aCurve.Jumps});
        return mClip.Motions[place->second];
    }

    const Gltf &mFile;
    const tinygltf::Animation &mSource;
    const std::vector<std::string> &mPaths;
    MadeClip mClip;
    std::map<std::pair<int, bool>, size_t> mPlaces;
};
}

MadeClip MakeClip(const Gltf &aFile, const tinygltf::Animation &aClip, const std::vector<std::string> &aPaths)
{
    return Maker(aFile, aClip, aPaths).Make();
}
