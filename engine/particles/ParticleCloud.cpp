/*
 * Keeps particles as one list for each field, where the same index is the same particle in all
 * fields and remembered places. Add puts in a particle that may already have some age; Step takes
 * all of them forward. Each has a speed of its own that lasts, in SPEED, and the way it really
 * moves, in WAY: that speed plus the wind, worked out anew in each step. Step moves by the ways of
 * the step before, then ages, removes the dead and prepares the next ways. Working memory is
 * static and shared by all clouds, so they must take turns on one thread.
 */
#include "engine/particles/ParticleCloud.h"

#include "engine/core/AsPart.h"

#include <algorithm>
#include <cmath>

namespace Engine
{
namespace
{
/// Speeds are those between two steps: so the way is exact.
constexpr float HALF_A_STEP = 1.0f / 120;

/// Of one chance, another for each thing that it decides.
float Other(float aChance, size_t aChange)
{
    // Takes the fraction of a large multiple: a chance of 0.5 gives 50.65, so 0.65, for change 0,
    // and 69.15, so 0.15, for change 1. As the chance stays, a particle gets the same number in
    // each step.
    const float spread = aChance * (float(aChange) * 37.0f + 101.3f);
    return spread - float(int32_t(spread));
}

/// Keeps angles where their fractions are exact enough.
float Wrap(float aDegrees)
{
    constexpr float ROUND = 12582912; // a float this large has no fraction: what is added to it gets rounded
    // Takes away the nearest whole turns: 450 degrees become 90, and 270 become -90. A compiler
    // that is allowed to reorder float sums would cancel ROUND and break this.
    const float turns = aDegrees / 360;
    return aDegrees - 360 * ((turns + ROUND) - ROUND);
}
}

std::span<float> ParticleScratch(size_t aNumber, size_t aCount)
{
    // Lists grow but never shrink, and hold leftovers until written. Asking again for the same
    // number hands out the same memory, so a caller must be done with it by then.
    static std::array<std::vector<float>, 12> scratch;
    std::vector<float> &values = scratch[aNumber];
    if (values.size() < aCount) values.resize(aCount);
    return std::span(values).first(aCount);
}

size_t ParticleCloud::CountLiving() const
{
    size_t count = 0;
    for (const float life : mFields[LIFE]) count += life < 1;
    return count;
}

void ParticleCloud::Clear()
{
    for (std::vector<float> &field : mFields) field.clear();
    mPasts.clear();
}

void ParticleCloud::Read(EChange aChange, const ParticleRange &aRange, const float *aTimes, std::span<float> aValues,
                         size_t aFirst)
{
    const size_t count = aValues.size();
    // The chance picks between From and To, and the curve scales that over time: from 2 to 4, a
    // number of 0.25 gives 2.5. Without keys the times aren't read. Each change has a table of its
    // own, so that two curves don't keep replacing each other's steps.
    const float from = aRange.From * aRange.Factor;
    const float more = aRange.From == aRange.To ? 0 : (aRange.To - aRange.From) * aRange.Factor;
    const float *chance = Field(CHANCE) + aFirst;
    if (more == 0) std::ranges::fill(aValues, from);
    else
        for (size_t i = 0; i < count; ++i) aValues[i] = from + more * Other(chance[i], aChange);
    if (aRange.Curve.Keys().empty()) return;
    CurveTable &table = mTables[aChange];
    table.Follow(aRange.Curve);
    for (size_t i = 0; i < count; ++i) aValues[i] *= table.At(aTimes[i]);
}

void ParticleCloud::ReadSpeeds(const ParticleSpeeds &aSpeeds, std::span<float> aTimes, size_t aFirst) const
{
    const float *x = (*this)[WAY_X] + aFirst, *y = (*this)[WAY_Y] + aFirst, *z = (*this)[WAY_Z] + aFirst;
    // Places the speed between From and To: from 2 to 6, a speed of 3 is 0.25. The tiny minimum
    // avoids dividing by 0 where both are equal.
    const float from = aSpeeds.From, scale = 1 / std::max(1e-9f, aSpeeds.To - from);
    for (size_t i = 0; i < aTimes.size(); ++i)
        aTimes[i] = AsPart((std::sqrt(x[i] * x[i] + y[i] * y[i] + z[i] * z[i]) - from) * scale);
}

void ParticleCloud::Add(const ParticleSettings &aSettings, const std::array<float, FIELDS> &aParticle,
                        const Vector3 &aDown, float aAge)
{
    std::array<float, FIELDS> particle = aParticle;
    const auto read = [&](EChange aChange, const ParticleRange &aRange)
    {
        const float time = std::min(particle[PACE] * (aAge + HALF_A_STEP), 1.0f);
        return aRange.Is(0) ? 0 : aRange.At(Other(particle[CHANCE], aChange), time);
    };
    const ParticleVector &velocity = aSettings.Velocity;
    const Vector3 wind(read(VELOCITY_X, velocity.X), read(VELOCITY_Y, velocity.Y), read(VELOCITY_Z, velocity.Z));
    const Vector3 fall = aDown * read(GRAVITY, aSettings.Gravity);
    for (size_t axis = 0; axis < 3; ++axis)
    {
        float &speed = particle[SPEED_X + axis];
        const float pull = fall[int(axis)];
        // The exact way under a steady pull. With speed 5, pull -10 and age 0.1 it is 0.45. The
        // speed is then taken half a step further, to 3.917, because the next Step moves by it.
        particle[X + axis] += (speed + wind[int(axis)] + pull * aAge / 2) * aAge;
        speed += pull * (aAge + HALF_A_STEP);
        particle[WAY_X + axis] = speed + wind[int(axis)];
    }
    particle[LIFE] = particle[PACE] * aAge;
    // Written as a negation so that a pace that is not a number is turned away too.
    if (!(particle[LIFE] < 1 && particle[PACE] >= 0)) return;
    for (size_t i = 0; i < FIELDS; ++i) mFields[i].push_back(particle[i]);
    // Remembered places must stay as long as the fields, so a new particle counts as having been
    // here all along.
    for (Past &past : mPasts)
        for (size_t axis = 0; axis < 3; ++axis) past.Points[axis].push_back(particle[X + axis]);
}

/// Adds to a field what so many seconds make of it.
void ParticleCloud::Push(EChange aChange, const ParticleRange &aRange, const float *aTimes, EField aField,
                         float aFactor)
{
    if (aFactor == 0 || aRange.Is(0)) return;
    // Uses scratch 0, so aTimes must not lie there.
    const std::span<float> values = ParticleScratch(0, Count());
    float *field = Field(aField);
    Read(aChange, aRange, aTimes, values);
    for (size_t i = 0, count = Count(); i < count; ++i) field[i] += values[i] * aFactor;
}

void ParticleCloud::Step(const ParticleSettings &aSettings, const Vector3 &aDown, float aSeconds)
{
    if (Count() == 0) return;
    // Before the move, so that it keeps where the particles were.
    if (aSettings.Trails.Enabled) Remember(aSettings.Trails, aSeconds);
    else mPasts.clear();

    const size_t count = Count();
    const auto move = [&](EField aField, EField aSpeed)
    {
        float *field = Field(aField);
        const float *speed = Field(aSpeed);
        for (size_t i = 0; i < count; ++i) field[i] += speed[i] * aSeconds;
    };
    move(X, WAY_X);
    move(Y, WAY_Y);
    move(Z, WAY_Z);
    float *life = Field(LIFE);
    const float *pace = Field(PACE);
    // Stops at 1, the end of the curve tables.
    for (size_t i = 0; i < count; ++i) life[i] = std::min(1.0f, life[i] + pace[i] * aSeconds);
    // May shorten the fields, so the count from above no longer holds. The pointers do, as
    // shrinking a vector leaves its memory in place.
    RemoveDead();

    // All axes use the same change and so the same number: the pull keeps the direction of aDown.
    for (const int axis : {0, 1, 2})
        Push(GRAVITY, aSettings.Gravity, life, EField(SPEED_X + axis), aDown[axis] * aSeconds);
    Push(FORCE_X, aSettings.Force.X, life, SPEED_X, aSeconds);
    Push(FORCE_Y, aSettings.Force.Y, life, SPEED_Y, aSeconds);
    Push(FORCE_Z, aSettings.Force.Z, life, SPEED_Z, aSeconds);
    // Starts again from the own speed, or the wind added below would pile up.
    for (const size_t axis : {0, 1, 2}) mFields[WAY_X + axis] = mFields[SPEED_X + axis];
    float *next = ParticleScratch(1, Count()).data();
    // The ways hold for the middle of the coming step, so the wind is read half a step ahead.
    // Without wind the times stay unfilled, as Push returns before it reads them.
    if (!aSettings.Velocity.Is(0))
        for (size_t i = 0; i < Count(); ++i) next[i] = std::min(1.0f, life[i] + pace[i] * HALF_A_STEP);
    Push(VELOCITY_X, aSettings.Velocity.X, next, WAY_X, 1);
    Push(VELOCITY_Y, aSettings.Velocity.Y, next, WAY_Y, 1);
    Push(VELOCITY_Z, aSettings.Velocity.Z, next, WAY_Z, 1);
    Slow(aSettings.Limit, aSeconds);

    const ParticleRangeBySpeed &bySpeed = aSettings.SpinBySpeed;
    if (aSettings.Spin.Is(0) && bySpeed.Value.Is(0)) return;
    Read(SPINNING, aSettings.Spin, Field(LIFE), mFields[SPIN]);
    if (!bySpeed.Value.Is(0))
    {
        // Scratch 1 held the times for the wind, which are no longer needed.
        const std::span<float> times = ParticleScratch(0, Count()), values = ParticleScratch(1, Count());
        float *spin = Field(SPIN);
        ReadSpeeds(bySpeed.Speeds, times);
        Read(SPINNING_BY_SPEED, bySpeed.Value, times.data(), values);
        for (size_t i = 0; i < Count(); ++i) spin[i] += values[i];
    }
    float *angle = Field(ANGLE);
    const float *spin = Field(SPIN);
    for (size_t i = 0; i < Count(); ++i) angle[i] = Wrap(angle[i] + spin[i] * aSeconds);
}

void ParticleCloud::Slow(const ParticleLimit &aLimit, float aSeconds)
{
    // The share of the excess that is left after the step. Being exponential, two half steps slow
    // as much as a whole one.
    const float kept = std::exp(-std::max(0.0f, aLimit.Damping) * aSeconds);
    const size_t count = Count();
    const std::span<float> most = ParticleScratch(0, count);
    const auto isNone = [&](const ParticleRange &aRange)
    { return aRange.From >= ParticleLimit::UNLIMITED && aRange.Curve.Keys().empty(); };
    if (!isNone(aLimit.Speed))
    {
        Read(LIMIT, aLimit.Speed, Field(LIFE), most);
        float *x = Field(WAY_X), *y = Field(WAY_Y), *z = Field(WAY_Z);
        float *ownX = Field(SPEED_X), *ownY = Field(SPEED_Y), *ownZ = Field(SPEED_Z);
        for (size_t i = 0; i < count; ++i)
        {
            // With speed 10, limit 4 and half kept, the excess of 6 becomes 3: less is -0.3 and
            // the speed 7. The own speed loses the same amount, or the next step would bring it
            // back. The tiny addend avoids dividing by 0 at rest.
            const float speed = std::sqrt(x[i] * x[i] + y[i] * y[i] + z[i] * z[i]) + 1e-20f;
            const float much = std::max(speed - std::max(most[i], 0.0f), 0.0f);
            const float less = much * (kept - 1) / speed;
            ownX[i] += x[i] * less;
            ownY[i] += y[i] * less;
            ownZ[i] += z[i] * less;
            x[i] += x[i] * less;
            y[i] += y[i] * less;
            z[i] += z[i] * less;
        }
    }
    const auto slow = [&](EChange aChange, const ParticleRange &aRange, EField aOwn, EField aWay)
    {
        if (isNone(aRange)) return;
        Read(aChange, aRange, Field(LIFE), most);
        float *own = Field(aOwn), *way = Field(aWay);
        for (size_t i = 0; i < count; ++i)
        {
            const float limit = std::max(most[i], 0.0f);
            // The part outside -limit to limit shrinks, whichever its sign: -10 with limit 4 and
            // half kept becomes -7.
            const float less = (way[i] - std::min(std::max(way[i], -limit), limit)) * (kept - 1);
            own[i] += less;
            way[i] += less;
        }
    };
    slow(LIMIT_X, aLimit.X, SPEED_X, WAY_X);
    slow(LIMIT_Y, aLimit.Y, SPEED_Y, WAY_Y);
    slow(LIMIT_Z, aLimit.Z, SPEED_Z, WAY_Z);
}

void ParticleCloud::Remember(const ParticleTrails &aTrails, float aSeconds)
{
    constexpr size_t MOST = 16;
    // The upper bound keeps an endless time from making infinity divided by infinity below.
    const float reach = std::min(std::max(0.0f, aTrails.Time), 1e6f);
    // A time of 1.5 seconds gives places 0.1 apart, but they are never closer than one step.
    mPastsApart = std::max(reach / (MOST - 1), aSeconds);
    // Half a step of tolerance keeps rounding from putting a place off by a whole step.
    if (mPasts.empty() || mPastAge + aSeconds / 2 >= mPastsApart)
    {
        // Grows to 17 at most; after that the rotation brings the oldest to the front to be
        // overwritten, which reuses its memory.
        if (mPasts.size() <= size_t(reach / mPastsApart) + 1 && mPasts.size() < MOST + 1) mPasts.emplace_back();
        std::ranges::rotate(mPasts, mPasts.end() - 1);
        for (size_t axis = 0; axis < 3; ++axis) mPasts.front().Points[axis] = mFields[X + axis];
        mPastAge = 0;
    }
    mPastAge += aSeconds;
}

/// The others stay in their order, or what is drawn over what would change.
void ParticleCloud::RemoveDead()
{
    const float *life = Field(LIFE);
    const size_t count = Count();
    constexpr size_t SHARE = 8; // until then they are only not seen: moving all others takes a while
    // Of 80 particles, 10 dead ones stay and 11 are removed.
    if ((count - CountLiving()) * SHARE <= count) return;

    static std::vector<uint32_t> living;
    living.clear();
    // The list is complete before anything moves, since LIFE itself gets packed too.
    for (size_t i = 0; i < count; ++i)
        if (life[i] < 1) living.push_back(uint32_t(i));
    const auto keep = [&](std::vector<float> &aField)
    {
        // The indices rise, so a value comes from its own place or a later one and none is
        // overwritten before it is read.
        for (size_t i = 0; i < living.size(); ++i) aField[i] = aField[living[i]];
        aField.resize(living.size());
    };
    for (std::vector<float> &field : mFields) keep(field);
    for (Past &past : mPasts)
        for (std::vector<float> &points : past.Points) keep(points);
}
}
