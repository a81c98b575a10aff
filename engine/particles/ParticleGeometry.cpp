/*
 * Turns the particles of a cloud into quads, trail ribbons or copies of a mesh, all in world
 * space. The `Add` methods rely on `Look`, which moves a portion of the particles on by the rest
 * since the last step and fills shared buffers with their places, times, sizes, colors and turns.
 * Indices count from the start of that portion, in the buffers as well as in `Field`. Dead
 * particles keep their place in the buffers and are passed over when the output is written.
 */
#include "engine/particles/ParticleGeometry.h"

#include "engine/core/AsPart.h"
#include "engine/particles/ParticleChance.h"
#include "engine/scene/Transform.h"

#include <algorithm>
#include <cmath>

namespace Engine
{
namespace
{
/// A sine of so many turns, exact to a thousandth.
float Sine(float aTurns)
{
    constexpr float ROUND = 12582912; // a float this large has no fraction: what is added to it gets rounded
    // Leaves -0.5 to 0.5 of a turn. The sums have to be done in the order written: a compiler that
    // may rearrange them would cancel the rounding out.
    const float part = aTurns - ((aTurns + ROUND) - ROUND);
    // A parabola through the zeros and peaks of the sine, which the next line bends closer to it:
    // a twelfth of a turn gives 0.556 here and 0.5 after that.
    const float curve = 8 * part - 16 * part * std::abs(part);
    return curve + 0.225f * (curve * std::abs(curve) - curve);
}

/// A gradient in steps so small that reading it for many particles costs little.
class ColorTable
{
public:
    // Filling the table takes 66 readings, so for fewer than 64 the gradient is read directly each
    // time. It is kept by reference and has to outlive the table.
    ColorTable(const Gradient &aGradient, size_t aCount) : mGradient(aGradient), mIsShort(aCount < STEPS)
    {
        if (!mIsShort)
            for (size_t i = 0; i < mValues.size(); ++i) mValues[i] = Read(float(i) / STEPS);
    }

    Vector4 At(float aTime) const
    {
        if (mIsShort) return Read(aTime);
        // A time of 1 leads to place 64, whose right neighbour is 65: hence the two values beyond
        // `STEPS`. Times have to be from 0 to 1 to stay within the array.
        const float place = aTime * STEPS;
        const auto left = size_t(place);
        return mValues[left] + (mValues[left + 1] - mValues[left]) * (place - float(left));
    }

private:
    static constexpr size_t STEPS = 64;

    Vector4 Read(float aTime) const
    {
        const Color color = mGradient.Evaluate(aTime);
        return {color.r, color.g, color.b, color.a};
    }

    const Gradient &mGradient;
    const bool mIsShort;
    std::array<Vector4, STEPS + 2> mValues;
};

Pixel ToPixel(const Vector4 &aColor)
{
    // The added half rounds to the nearest number, as the conversion alone cuts off the fraction:
    // 127.6 becomes 128 and not 127.
    const auto part = [](float aPart) { return uint8_t(int32_t(AsPart(aPart) * 255 + 0.5f)); };
    return {part(aColor.r), part(aColor.g), part(aColor.b), part(aColor.a)};
}

/// Kept from one system to the next.
struct Scratch
{
    std::array<std::vector<float>, 7> Floats;
    std::vector<Pixel> Colors;
};
// Shared by all geometries: what one has worked out lasts until another one calls `Look`. The
// buffers grow but never shrink, so a pointer into them holds until its buffer has to grow.
Scratch scratch;

float *Room(size_t aNumber, size_t aCount)
{
    std::vector<float> &values = scratch.Floats[aNumber];
    if (values.size() < aCount) values.resize(aCount);
    return values.data();
}
}

// The system, the cloud, the matrix and the eye are kept as references and have to outlive the
// geometry.
ParticleGeometry::ParticleGeometry(const ParticleSystem &aSystem, ParticleCloud &aCloud, float aRest,
                                   const Matrix &aToWorld, float aScale, const Eye &aEye)
    : mSystem(aSystem), mCloud(aCloud), mRest(aRest), mToWorld(aToWorld), mEye(aEye), mScale(aScale)
{
    FindParts();
}

void ParticleGeometry::Look(size_t aFirst, size_t aCount)
{
    // Asking for the same portion again costs nothing, which helps when several pictures are drawn
    // from a small cloud.
    if (mFirst == aFirst && mCount == aCount) return;
    mFirst = aFirst;
    mCount = aCount;
    size_t number = 0;
    for (float **values : {&mX, &mY, &mZ, &mTimes, &mSizes, &mCos, &mSin}) *values = Room(number++, mCount);
    if (scratch.Colors.size() < mCount) scratch.Colors.resize(mCount);
    mColors = scratch.Colors.data();
    // Has to come before `Paint`, which reads the times worked out here.
    Measure();
    Paint();
    Turn();
}

void ParticleGeometry::FindParts()
{
    // At least 1, as the size of a part is divided by them.
    const int32_t columns = std::clamp(mSystem.Sheet.Columns, 1, 256), rows = std::clamp(mSystem.Sheet.Rows, 1, 256);
    const auto cut = [&](Texture &aPicture, const Rect &aRect)
    {
        const Vector2 whole(aPicture.Width(), aPicture.Height()), size = aRect.Size / Vector2(columns, rows);
        // From the highest row down: a sheet of 2 by 2 gives column and row (0, 1), (1, 1), (0, 0)
        // and (1, 0), and that is the order in which particles run through the parts.
        for (int32_t row = rows - 1; row >= 0; --row)
            for (int32_t column = 0; column < columns; ++column)
            {
                const Vector2 from = aRect.Position + size * Vector2(column, row);
                mParts.push_back({&aPicture, from / whole, (from + size) / whole, size.y > 0 ? size.x / size.y : 1});
            }
    };
    for (const Ref<Sprite> &sprite : mSystem.Sprites)
        if (sprite && sprite->Texture) cut(*sprite->Texture, sprite->Rect);
    if (!mParts.empty()) return;
    Texture &picture = *mSystem.Picture();
    cut(picture, {{}, {picture.Width(), picture.Height()}});
}

const ParticleGeometry::Part &ParticleGeometry::PartOf(size_t aParticle) const
{
    if (mParts.size() == 1) return mParts.front();
    const float rounds = mSystem.Sheet.Rounds, count = float(mParts.size());
    const float place =
        rounds > 0 ? mTimes[aParticle] * std::min(rounds, 1e4f) : Field(ParticleCloud::CHANCE)[aParticle];
    // With 4 parts, 1 round and a time of 0.6 the place is 2.4, so it is part 2. The remainder
    // catches a fraction just below 1 whose product gets rounded up to the count.
    return mParts[size_t((place - std::floor(place)) * count) % mParts.size()];
}

/// Where they are, how old and how large.
void ParticleGeometry::Measure()
{
    using enum ParticleCloud::EField;
    const float *x = Field(X), *y = Field(Y), *z = Field(Z);
    const float *wayX = Field(WAY_X), *wayY = Field(WAY_Y), *wayZ = Field(WAY_Z);
    const Matrix &way = mToWorld;
    // One axis at a time, so that the inner loop runs over plain arrays with the same four
    // factors. Each place is first moved on along its way by the rest, then taken to the world.
    for (int axis = 0; axis < 3; ++axis)
    {
        float *to = axis == 0 ? mX : axis == 1 ? mY : mZ;
        const float a = way[0][axis], b = way[1][axis], c = way[2][axis], d = way[3][axis];
        for (size_t i = 0; i < mCount; ++i)
            to[i] = a * (x[i] + wayX[i] * mRest) + b * (y[i] + wayY[i] * mRest) + c * (z[i] + wayZ[i] * mRest) + d;
    }
    const float *life = Field(LIFE), *pace = Field(PACE), *size = Field(SIZE);
    // The rest may carry a particle past its end, and the color tables take no times above 1.
    for (size_t i = 0; i < mCount; ++i) mTimes[i] = std::min(1.0f, life[i] + pace[i] * mRest);
    for (size_t i = 0; i < mCount; ++i) mSizes[i] = size[i] * mScale;
    const auto resize = [&](ParticleCloud::EChange aChange, const ParticleRange &aRange, const float *aTimes)
    {
        if (aRange.Is(1)) return;
        const std::span<float> values = ParticleScratch(0, mCount);
        mCloud.Read(aChange, aRange, aTimes, values, mFirst);
        for (size_t i = 0; i < mCount; ++i) mSizes[i] *= values[i];
    };
    resize(ParticleCloud::SIZING, mSystem.SizeOverLife, mTimes);
    if (mSystem.SizeBySpeed.Value.Is(1)) return;
    // Room 1, because `resize` puts its values into room 0 while it still reads these speeds.
    const std::span<float> speeds = ParticleScratch(1, mCount);
    mCloud.ReadSpeeds(mSystem.SizeBySpeed.Speeds, speeds, mFirst);
    resize(ParticleCloud::SIZING_BY_SPEED, mSystem.SizeBySpeed.Value, speeds.data());
}

void ParticleGeometry::Paint()
{
    using enum ParticleCloud::EField;
    const float *red = Field(RED), *green = Field(GREEN), *blue = Field(BLUE), *alpha = Field(ALPHA);
    const ColorTable overLife(mSystem.ColorOverLife, mCount);
    const auto color = [&](size_t aParticle)
    {
        return Vector4(red[aParticle], green[aParticle], blue[aParticle], alpha[aParticle]) *
               overLife.At(mTimes[aParticle]);
    };
    if (mSystem.ColorBySpeed.Colors.Keys().empty())
    {
        // Colors are multiplied as floats and become bytes only at the end, so that rounding
        // happens once.
        for (size_t i = 0; i < mCount; ++i) mColors[i] = ToPixel(color(i));
        return;
    }
    const ColorTable bySpeed(mSystem.ColorBySpeed.Colors, mCount);
    const std::span<float> speeds = ParticleScratch(0, mCount);
    mCloud.ReadSpeeds(mSystem.ColorBySpeed.Speeds, speeds, mFirst);
    for (size_t i = 0; i < mCount; ++i) mColors[i] = ToPixel(color(i) * bySpeed.At(speeds[i]));
}

void ParticleGeometry::Turn()
{
    using enum ParticleCloud::EField;
    const float *angle = Field(ANGLE), *spin = Field(SPIN);
    // Stays set once a portion has needed it. While no particle is turned, the sines are left out
    // and `WriteQuads` doesn't read them.
    for (size_t i = 0; i < mCount; ++i) mIsTurned |= angle[i] != 0 || spin[i] != 0;
    if (!mIsTurned) return;
    for (size_t i = 0; i < mCount; ++i)
    {
        const float turns = (angle[i] + spin[i] * mRest) / 360;
        // The cosine is the sine a quarter of a turn further on.
        mCos[i] = Sine(turns + 0.25f);
        mSin[i] = Sine(turns);
    }
}

void ParticleGeometry::AddQuads(const Taker &aTake)
{
    constexpr size_t PORTION = 1000; // what is worked out for them stays near the processor until they are written
    const Texture *last = nullptr;
    for (const Part &part : mParts)
    {
        // Parts of the same picture that follow one another are handled in one pass, so a sheet of
        // 16 parts doesn't lead to 16 passes.
        if (std::exchange(last, part.Picture) == part.Picture) continue;
        for (size_t first = 0; first < mCloud.Count(); first += PORTION)
        {
            Look(first, std::min(PORTION, mCloud.Count() - first));
            // Counted first, as the taker has to give room for the exact number before anything is
            // written.
            if (const size_t count = CountQuads(part.Picture)) WriteQuads(part.Picture, aTake(count, part).data());
        }
    }
}

size_t ParticleGeometry::CountQuads(const Texture *aPicture) const
{
    // `WriteQuads` has to pick particles by the same conditions, since it writes without checking
    // the room. It is the life at the last step that decides, not the time with the rest added.
    const float *life = Field(ParticleCloud::LIFE);
    size_t count = 0;
    for (size_t i = 0; i < mCount; ++i) count += life[i] < 1 && PartOf(i).Picture == aPicture;
    return count;
}

void ParticleGeometry::WriteQuads(const Texture *aPicture, Quad *aQuads) const
{
    using enum ParticleCloud::EField;
    const float *life = Field(LIFE);
    const bool isStretched = mSystem.Look == ParticleSystem::ELook::STRETCHED;
    const bool isFlat = mSystem.Look == ParticleSystem::ELook::FLAT;
    const Vector3 ownRight = isFlat ? Vector3(1, 0, 0) : mEye.Right, ownUp = isFlat ? Vector3(0, 0, 1) : mEye.Up;
    const glm::mat3 turn(mToWorld);
    for (size_t i = 0; i < mCount; ++i)
    {
        const Part &part = PartOf(i);
        if (!(life[i] < 1) || part.Picture != aPicture) continue;
        const float half = mSizes[i] / 2;
        Vector3 right = ownRight * half, up = ownUp * half;
        if (isStretched)
        {
            const Vector3 way = turn * Vector3(Field(WAY_X)[i], Field(WAY_Y)[i], Field(WAY_Z)[i]);
            // Across both the way and the line to the eye, so the quad shows its broad side. It is
            // zero for a particle that stands still or flies straight along that line; then the
            // quad stays as it was, facing the eye.
            const Vector3 across = Unit(glm::cross(way, mEye.Toward(At(i))));
            if (across != Vector3(0))
            {
                right = across * half;
                // With a size of 1, a speed of 4 and a stretch of 0.5 this is 0.5 + 1, so the quad
                // is 3 long from end to end.
                up = Unit(way) * (half + glm::length(way) * mSystem.Stretch / 2);
            }
        }
        else if (mIsTurned)
        {
            // Both new directions need the old `right`. At 90 degrees `right` becomes minus `up`,
            // and `up` becomes the old `right`: it turns clockwise.
            const Vector3 before = right;
            right = right * mCos[i] - up * mSin[i];
            up = up * mCos[i] + before * mSin[i];
        }
        // After the turn, so that the width belongs to the picture's own side. The height remains
        // the particle's size.
        right *= part.Shape;
        const Vector3 middle = At(i), low = middle - up, high = middle + up;
        const Pixel color = mColors[i];
        *aQuads++ = {Vertex{low - right, color, part.From}, Vertex{high - right, color, {part.From.x, part.To.y}},
                     Vertex{high + right, color, part.To}, Vertex{low + right, color, {part.To.x, part.From.y}}};
    }
}

void ParticleGeometry::AddTrails(std::vector<Quad> &aQuads)
{
    using enum ParticleCloud::EField;
    const ParticleTrails &trails = mSystem.Trails;
    const auto &pasts = mCloud.Pasts();
    if (pasts.empty()) return;
    Look(0, mCloud.Count());
    // A trail reads the colors at many points, so the table pays off with far fewer particles than
    // elsewhere.
    const ColorTable colors(trails.Colors, mCount * 16);
    CurveTable widths;
    widths.Follow(trails.Width.Curve.Keys().empty() ? AnimationCurve::Constant(1) : trails.Width.Curve);
    const float reach = std::max(1e-6f, trails.Time);
    const bool isPlain = IsSoft(mSystem.TrailMaterial.Get()); // the soft dot's middle then serves for the whole trail
    const std::span<float> scales = ParticleScratch(0, mCount);
    ParticleRange scale = trails.Width;
    // The curve of the width runs along the trail and is read for each point below. Left in here,
    // it would be read over the particle's life as well.
    scale.Curve = {};
    mCloud.Read(ParticleCloud::TRAIL, scale, mTimes, scales);

    static std::vector<RibbonPoint> points;
    for (size_t i = 0; i < mCount; ++i)
    {
        if (!(Field(LIFE)[i] < 1)) continue;
        const Pixel pixel = mColors[i];
        const auto add = [&](const Vector3 &aPoint, float aAge)
        {
            const float along = std::min(1.0f, aAge / reach);
            const Vector4 color = Vector4(pixel) / 255.0f * colors.At(along);
            points.push_back(
                {aPoint, mSizes[i] * scales[i] * widths.At(along), ToPixel(color), isPlain ? 0.5f : along});
        };
        points.clear();
        Vector3 before = At(i);
        float ageBefore = 0;
        add(before, 0);
        for (size_t j = 0; j < pasts.size() && ageBefore < reach; ++j)
        {
            const auto &[x, y, z] = pasts[j].Points;
            Vector3 past(mToWorld * Vector4(x[i], y[i], z[i], 1));
            if (past == before) break; // older places are all that of its birth
            float age = mCloud.PastAge() + mRest + float(j) * mCloud.PastsApart();
            if (age > reach) // the end moves on evenly, not from one to the next
            {
                // With a reach of 0.1, a last point of age 0.08 and the next of 0.13, the trail
                // ends 0.4 of the way between them.
                past = glm::mix(before, past, (reach - ageBefore) / (age - ageBefore));
                age = reach;
            }
            add(past, age);
            before = past;
            ageBefore = age;
        }
        AddRibbon(points, mEye, aQuads);
    }
}

void ParticleGeometry::AddMeshes(const Mesh &aMesh, std::vector<MeshVertex> &aVertices,
                                 std::vector<Mesh::Indices> &aParts)
{
    using enum ParticleCloud::EField;
    using enum ParticleSystem::EAlignment;
    Look(0, mCloud.Count());
    glm::mat3 align(1);
    // The columns are the axes that the mesh is laid along. With neither of these two alignments
    // they remain those of the world.
    if (mSystem.Alignment == LOCAL)
        for (int axis = 0; axis < 3; ++axis) align[axis] = Unit(mSystem.Transform().ToWorld()[axis]);
    if (mSystem.Alignment == VIEW) align = glm::mat3(mEye.Right, mEye.Up, mEye.Ahead);

    // What is there already is kept and added to. From here on there are as many lists as the mesh
    // has parts, which the loop over the indices needs.
    aParts.resize(aMesh.Parts().size());
    for (size_t i = 0; i < mCount; ++i)
    {
        if (!(Field(LIFE)[i] < 1)) continue;
        Vector3 axis = Unit(mSystem.Axis);
        if (axis == Vector3(0))
        {
            // Seeded with the particle's own chance, so that it gets the same axis each time it is
            // drawn as long as that number stays. Without an axis of its own it would flicker.
            ParticleChance chance(uint32_t(Field(CHANCE)[i] * 0x1p24f));
            axis = Unit(Vector3(chance.Next(), chance.Next(), chance.Next()) - 0.5f);
        }
        const float angle = glm::radians(Field(ANGLE)[i] + Field(SPIN)[i] * mRest);
        const glm::mat3 turn = align * glm::mat3_cast(glm::angleAxis(angle, axis));
        const Vector4 color = Vector4(mColors[i]) / 255.0f;
        // Taken before the vertices are added, as the mesh counts its indices from 0: if 4
        // vertices are there already, index 2 becomes 6.
        const auto first = uint32_t(aVertices.size());
        for (MeshVertex vertex : aMesh.Vertices())
        {
            vertex.Position = turn * vertex.Position * mSizes[i] + At(i);
            vertex.Normal = turn * vertex.Normal;
            // Only the direction is turned; the fourth number is no part of it and is carried
            // over.
            vertex.Tangent = Vector4(turn * Vector3(vertex.Tangent), vertex.Tangent.w);
            vertex.Color *= color;
            aVertices.push_back(vertex);
        }
        for (size_t part = 0; part < aParts.size(); ++part)
            for (const uint32_t index : aMesh.Parts()[part]) aParts[part].push_back(first + index);
    }
}
}
