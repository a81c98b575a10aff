/*
 * Lets time pile up cheaply and lives through it when somebody asks. Follow adds each frame's
 * seconds to mRest of a system that is awake; drawing, baking, counting and the like call Advance,
 * which turns them into steps of a sixtieth of a second. A step moves the cloud, then asks the
 * emitter what is born, and Bear fills in each newcomer. What remains in mRest goes to the
 * geometry along with the cloud. Asleep, a system has no particles and Advance does nothing; Play
 * wakes it.
 */
#include "engine/particles/ParticleSystem.h"

#include "engine/core/Describe.h"
#include "engine/core/Time.h"
#include "engine/particles/ParticleChance.h"
#include "engine/particles/ParticleGeometry.h"
#include "engine/particles/QuadMesh.h"
#include "engine/render/Camera.h"
#include "engine/render/Painter.h"
#include "engine/scene/Frame.h"
#include "engine/scene/SceneObject.h"

#include <algorithm>
#include <cmath>

namespace Engine
{
static const auto look = Describe<ParticleSystem::ELook>("Engine.EParticleLook")
                             .Members<ParticleSystem::ELook::FACING, ParticleSystem::ELook::STRETCHED,
                                      ParticleSystem::ELook::FLAT, ParticleSystem::ELook::MESH>();
static const auto alignment = Describe<ParticleSystem::EAlignment>("Engine.EParticleAlignment")
                                  .Members<ParticleSystem::EAlignment::LOCAL, ParticleSystem::EAlignment::WORLD,
                                           ParticleSystem::EAlignment::VIEW>();
static const auto description =
    Describe<ParticleSystem, Drawable>("Engine.ParticleSystem")
        .Members<&ParticleSystem::Duration, &ParticleSystem::Loops, &ParticleSystem::Prewarmed, &ParticleSystem::Emits,
                 &ParticleSystem::Rate, &ParticleSystem::Bursts, &ParticleSystem::MaxCount, &ParticleSystem::Shape,
                 &ParticleSystem::Space, &ParticleSystem::Scaling, &ParticleSystem::Lifetime,
                 &ParticleSystem::StartSpeed, &ParticleSystem::StartSize, &ParticleSystem::StartAngle,
                 &ParticleSystem::StartColor, &ParticleSystem::Gravity, &ParticleSystem::Velocity,
                 &ParticleSystem::Force, &ParticleSystem::Limit, &ParticleSystem::Spin, &ParticleSystem::SpinBySpeed,
                 &ParticleSystem::ColorOverLife, &ParticleSystem::ColorBySpeed, &ParticleSystem::SizeOverLife,
                 &ParticleSystem::SizeBySpeed, &ParticleSystem::Sprites, &ParticleSystem::Sheet,
                 &ParticleSystem::Trails>()
        .Members<&ParticleSystem::PlaysAtStart, &ParticleSystem::Speed, &ParticleSystem::Seed, &ParticleSystem::Look,
                 &ParticleSystem::Stretch, &ParticleSystem::Mesh, &ParticleSystem::Alignment, &ParticleSystem::Axis,
                 &ParticleSystem::TrailMaterial, &ParticleSystem::Visible, &ParticleSystem::Play, &ParticleSystem::Stop,
                 &ParticleSystem::Clear, &ParticleSystem::IsAlive, &ParticleSystem::Bake, &ParticleSystem::BakeTrails>()
        .Derived<&ParticleSystem::Count>()
        .Derived<&ParticleSystem::Time, &ParticleSystem::SetTime>()
        .Derived<&ParticleSystem::Picture>()
        .Defaults<&ParticleSystem::Play>({true})
        .Defaults<&ParticleSystem::Stop>({true})
        .Defaults<&ParticleSystem::Clear>({true})
        .Defaults<&ParticleSystem::IsAlive>({true})
        .Defaults<&ParticleSystem::Bake>({nullptr, false})
        .Defaults<&ParticleSystem::BakeTrails>({nullptr, false});

namespace
{
constexpr double STEP = 1.0 / 60;
constexpr float FAR = 1e9f;

// The systems whose time goes by. Each keeps its own index here as mPlace, so whatever moves an
// entry must set that too.
std::vector<ParticleSystem *> awake;

// Picks a point in the shape's own space and sets aDirection to a unit vector. How many numbers it
// draws from aChance depends on the kind, so another shape also changes what a particle draws
// afterwards.
Vector3 Inside(const ParticleShape &aShape, ParticleChance &aChance, Vector3 &aDirection)
{
    using enum ParticleShape::EKind;
    const auto part = [&] { return aChance.Next() * 2 - 1; };
    const auto anyWay = [&]
    {
        // Slices of a ball with equal height have equal surface, so an even z spreads directions
        // evenly, without crowding at the poles. A z of 0.6 leaves a circle of radius 0.8.
        const float z = part(), angle = aChance.Next() * glm::two_pi<float>(), radius = std::sqrt(1 - z * z);
        return Vector3(radius * std::cos(angle), radius * std::sin(angle), z);
    };
    const float hollow = std::clamp(aShape.Hollow, 0.0f, 1.0f);
    aDirection = {0, 1, 0};
    switch (aShape.Kind)
    {
    case POINT: aDirection = anyWay(); return {};
    case SPHERE:
        aDirection = anyWay();
        // Volume grows with the cube of the radius, so chance picks between cubes. With Hollow 0.5
        // that is from 0.125 to 1, and the root from 0.5 to 1.
        return aDirection * aShape.Radius * std::cbrt(glm::mix(hollow * hollow * hollow, 1.0f, aChance.Next()));
    case CONE:
    {
        const float angle = aChance.Next() * glm::two_pi<float>();
        // The same for a disc, whose area grows with the square: Hollow 0.6 gives 0.36 to 1, and
        // so 0.6 to 1.
        const float out = std::sqrt(glm::mix(hollow * hollow, 1.0f, aChance.Next()));
        const Vector3 outwards(std::cos(angle), 0, std::sin(angle));
        // Straight up in the middle, the full angle at the rim: of 25 degrees, a point halfway out
        // gets 12.5.
        const float lean = glm::radians(aShape.Angle) * out;
        aDirection = outwards * std::sin(lean) + Vector3(0, std::cos(lean), 0);
        return outwards * (aShape.Radius * out);
    }
    case BOX: return Vector3(part(), part(), part()) * aShape.Size * 0.5f;
    case EDGE: return {part() * aShape.Size.x / 2, 0, 0};
    }
    return {};
}

// How far from the middle a point of Inside can be, before the object's scale. A box of size 1
// gives half its diagonal, about 0.87; an edge is measured like a box, which is never too little.
float Reach(const ParticleShape &aShape)
{
    using enum ParticleShape::EKind;
    if (aShape.Kind == BOX || aShape.Kind == EDGE) return glm::length(aShape.Size) / 2;
    return aShape.Kind == POINT ? 0 : std::abs(aShape.Radius);
}
}

const bool ParticleSystem::REGISTERED = (Frame::On(EPhase::PARTICLES, &ParticleSystem::FollowAll), true);

void ParticleSystem::FollowAll()
{
    const double seconds = Engine::Time::Delta();
    // Sleep moves the last system into the freed place, so i stays there; counting on would skip
    // that one for a frame.
    for (size_t i = 0; i < awake.size();)
        if (awake[i]->Follow(seconds)) ++i;
        else awake[i]->Sleep();
}

// Does nothing if awake already, so that none is listed twice. The paths start again from here, as
// the cloud is still empty.
void ParticleSystem::Wake()
{
    if (mPlace != NOWHERE || !IsActive()) return;
    mPlace = awake.size();
    awake.push_back(this);
    mBefore = mGround.PlaceOf(Transform());
    mPath = mOlderPath = {mBefore, mBefore};
}

void ParticleSystem::SetGround(const Ground &aGround)
{
    if (mGround == aGround) return;
    mGround = aGround;
    // Particles in the world are kept in the old ground's coordinates, which mean nothing on the
    // new one. Local ones ride with the object and stay.
    if (!IsLocal()) mCloud.Clear();
    mBefore = mGround.PlaceOf(Transform());
    mPath = mOlderPath = {mBefore, mBefore};
}

void ParticleSystem::Sleep()
{
    if (mPlace == NOWHERE) return;
    // The last one fills the gap. If that is this one, it is put onto itself, so mPlace may become
    // NOWHERE only after the swap.
    awake[mPlace] = awake.back();
    awake[mPlace]->mPlace = mPlace;
    awake.pop_back();
    mPlace = NOWHERE;
    mCloud.Clear();
    mRest = mQuiet = 0;
}

void ParticleSystem::OnEnable()
{
    Drawable::OnEnable();
    if (PlaysAtStart) Play(false);
}

void ParticleSystem::OnDisable()
{
    Sleep();
    mEmitter.End();
    Drawable::OnDisable();
}

void ParticleSystem::OnEnd()
{
    Drawable::OnEnd();
    DestroyNow(mShown);
    mDot.reset();
}

template <class F>
void ParticleSystem::Each(bool aBelowToo, F &&aCall)
{
    aCall(*this);
    if (!aBelowToo) return;
    for (ParticleSystem *system : Owner().GetAllBelow<ParticleSystem>())
        if (system != this) aCall(*system);
}

void ParticleSystem::Play(bool aBelowToo)
{
    Each(aBelowToo,
         [](ParticleSystem &aSystem)
         {
             const bool isAwake = aSystem.mPlace != NOWHERE; // one that sleeps may have ended long ago
             if (!aSystem.IsActive() || (isAwake && aSystem.mEmitter.IsOn(aSystem))) return;
             // Time still owed must pass before the emitter begins anew, or it would count for the
             // new beginning.
             aSystem.Advance();
             aSystem.Wake();
             aSystem.mEmitter.Begin(0, aSystem.OwnSeed());
             aSystem.mQuiet = 0;
             // Owes it a longest life at once, which the next Advance makes up for: with lifetimes
             // up to 4 seconds, 240 steps.
             if (aSystem.Prewarmed && aSystem.Loops) aSystem.mRest += double(aSystem.LongestLife());
         });
}

void ParticleSystem::Stop(bool aBelowToo)
{
    Each(aBelowToo,
         [](ParticleSystem &aSystem)
         {
             aSystem.Advance(); // with those that were still to be born
             aSystem.mEmitter.End();
         });
}

void ParticleSystem::Clear(bool aBelowToo)
{
    Each(aBelowToo,
         [](ParticleSystem &aSystem)
         {
             // Without this, the time still owed would bear particles right after the cloud was
             // emptied.
             aSystem.Advance();
             aSystem.mCloud.Clear();
         });
}

bool ParticleSystem::IsAlive(bool aBelowToo)
{
    bool isAlive = false;
    Each(aBelowToo, [&](ParticleSystem &aSystem)
         { isAlive |= aSystem.mPlace != NOWHERE && (aSystem.mEmitter.IsOn(aSystem) || aSystem.Count() > 0); });
    return isAlive;
}

int32_t ParticleSystem::Count()
{
    Advance();
    return int32_t(mCloud.CountLiving());
}

// The emitter's time stands at the last step; adding the rest here answers without taking another.
float ParticleSystem::Time() const { return float(mEmitter.Time(*this) + (mEmitter.IsOn(*this) ? mRest : 0)); }

void ParticleSystem::SetTime(float aTime)
{
    if (!mEmitter.IsOn(*this)) return;
    Advance();
    mEmitter.Begin(aTime, OwnSeed());
}

float ParticleSystem::LongestLife() const { return std::min(Lifetime.Most(), FAR); }

bool ParticleSystem::Follow(double aSeconds)
{
    // A Speed of 0 or less stands still. Then mQuiet doesn't grow either, so a paused system stays
    // awake.
    const double seconds = Speed > 0 ? aSeconds * double(std::min(Speed, FAR)) : 0;
    mRest += seconds;
    const double life = LongestLife();
    if (!IsLocal() && Transform().Version() != mVersion)
    {
        mVersion = Transform().Version();
        const Vector3 place = mGround.PlaceOf(Transform());
        mPath = {glm::min(mPath.Min, place), glm::max(mPath.Max, place)};
    }
    // Once the newer box is older than a life, it becomes the older one and a new one starts. With
    // lives of 4 seconds, both together cover at least the last 4 and about 8 at most, without a
    // list of places.
    if ((mPathAge += seconds) > life)
    {
        const Vector3 place = mGround.PlaceOf(Transform());
        mOlderPath = std::exchange(mPath, {place, place});
        mPathAge = 0;
    }
    // Grows once the emitter is done, owed time included. After a longest life and one more step,
    // FollowAll puts the system to sleep without asking the cloud.
    mQuiet = mEmitter.IsOn(*this, mRest) ? 0 : mQuiet + seconds;
    return mQuiet <= life + STEP;
}

void ParticleSystem::Advance()
{
    if (mPlace == NOWHERE) return;
    constexpr double MOST = 600; // of longer times, the steps are longer too
    // The tolerance helps a sum that rounding left just short of a step: 0.05 seconds are 3 steps,
    // not 2. It may take slightly more than there is, hence the limit of 0 for mRest below.
    double steps = std::floor((mRest + Engine::Time::TOLERANCE) / STEP);
    const Vector3 place = mGround.PlaceOf(Transform());
    // Less than a step waits, except at a fresh start: there Step(0) lets the first ones be born
    // at once.
    if (steps < 1 && !mEmitter.IsFresh()) return;
    if (mEmitter.IsFresh()) mBefore = place; // scripts make things first, and then put them where they belong
    // `all` is taken before anything is skipped, since the object needed all that time to get here
    // from mBefore.
    const double all = std::max(mRest, STEP), lasting = std::ceil(double(LongestLife()) / STEP) + 1;
    if (steps > lasting && steps > MOST) // what was born earlier is gone by now
    {
        mCloud.Clear();
        // After an hour 216000 steps are owed. With lives of 4 seconds, `lasting` is 241, so the
        // emitter leaps over 215759 and the rest are lived through from an empty cloud.
        mEmitter.Skip(*this, (steps - lasting) * STEP);
        mRest -= (steps - lasting) * STEP;
        // Converting a double that is too large for uint32_t is undefined, so it is wrapped first,
        // as counting one by one would have done.
        mSteps += uint32_t(std::fmod(steps - lasting, 0x1p32));
        steps = lasting;
    }
    if (steps < 1) Step(0, mRest, all);
    // Up to 600 steps keep their length; 1500 become 500 that are three times as long.
    const double stride = std::max(std::ceil(steps / MOST), 1.0);
    for (double left = steps; left > 0; left -= stride)
    {
        const double taken = std::min(left, stride);
        // Lowered before the step, which must know how much time comes after it.
        mRest = std::max(mRest - taken * STEP, 0.0);
        mSteps += uint32_t(taken);
        Step(taken * STEP, mRest, all);
    }
    // Moves on by the part of the way that was lived through: if one step of 0.025 seconds is
    // done, by two thirds.
    mBefore = glm::mix(mBefore, place, float(1 - mRest / all));
}

float ParticleSystem::OwnScale() const { return Scaling == EScaling::ALL ? SizeAt(&Transform()) : mGround.Unit(); }

// In the world, births get the object's place, turn and scale now. Local ones get them from
// FromSpace when shown, so here they are at most stretched.
ParticleSystem::Source ParticleSystem::FindSource() const
{
    const Quaternion turn = mGround.TurnOf(Transform());
    const float unit = mGround.Unit(), scale = OwnScale() / unit;
    if (!IsLocal()) return {mGround.FromWorld() * Transform().ToWorld(), turn, scale, {0, -1, 0}};
    const Vector3 stretch = Scaling == EScaling::SHAPE ? Transform().Scale() / unit : Vector3(1);
    // Down must be down in the world, so it is turned back and divided by the scale that is
    // applied later: at scale 2 it is half as long. The lower limit avoids dividing by 0.
    return {glm::scale(Matrix(1), stretch),
            {1, 0, 0, 0},
            1,
            glm::inverse(turn) * Vector3(0, -1 / std::max(1e-6f, scale), 0)};
}

/// With so much still to come, of all that is to happen now.
void ParticleSystem::Step(double aSeconds, double aLeft, double aAll)
{
    Source source = FindSource();
    // The living move before new ones come, as those weren't there for the whole step and bring an
    // Age of their own.
    if (aSeconds > 0) mCloud.Step(*this, source.Down, float(aSeconds));
    // Shared by all systems to save allocations, so nothing in the loop below may lead to another
    // Step.
    static std::vector<ParticleEmitter::Birth> births;
    births.clear();
    const size_t count = mCloud.CountLiving(), most = size_t(std::clamp(MaxCount, 0, 1'000'000));
    mEmitter.Advance(*this, aSeconds, most > count ? most - count : 0, births);
    const Vector3 place = mGround.PlaceOf(Transform());
    for (size_t i = 0; i < births.size(); ++i)
    {
        // 0 is now, 1 is when the object was at mBefore. Of 0.05 seconds, with 0.03 still to come
        // and an Age of 0.01, it is 0.8 of the way back. So a fast object leaves a track instead
        // of heaps.
        const auto ago = float((aLeft + double(births[i].Age)) / aAll);
        if (!IsLocal()) source.Way[3] = Vector4(glm::mix(place, mBefore, std::clamp(ago, 0.0f, 1.0f)), 1);
        Bear(births[i], uint32_t(i), source);
    }
}

void ParticleSystem::Bear(const ParticleEmitter::Birth &aBirth, uint32_t aNumber, const Source &aSource)
{
    using enum ParticleCloud::EField;
    // Made from seed, step and number, so that the same seed repeats the same particles. The draws
    // below depend on their order: one more in between changes those after it.
    ParticleChance chance(OwnSeed(), mSteps, aNumber);
    const auto read = [&](const ParticleRange &aRange) { return aRange.At(chance.Next(), aBirth.Moment); };
    std::array<float, ParticleCloud::FIELDS> particle{};
    Vector3 direction;
    const Vector3 point(aSource.Way * Vector4(Inside(Shape, chance, direction), 1));
    // The part of its life that passes in a second: 0.25 for 4 seconds.
    particle[PACE] = 1 / read(Lifetime);
    const Vector3 speed = aSource.Turn * direction * (read(StartSpeed) * aSource.Scale);
    for (const int axis : {0, 1, 2})
    {
        particle[X + size_t(axis)] = point[axis];
        particle[SPEED_X + size_t(axis)] = speed[axis];
    }
    particle[SIZE] = read(StartSize) * aSource.Scale;
    particle[ANGLE] = read(StartAngle);
    particle[CHANCE] = chance.Next();
    // One chance for all four channels keeps the colour on the line between the two.
    const float mix = chance.Next();
    const Color color = StartColor.From * (1 - mix) + StartColor.To * mix;
    particle[RED] = color.r;
    particle[GREEN] = color.g;
    particle[BLUE] = color.b;
    particle[ALPHA] = color.a;
    mCloud.Add(*this, particle, aSource.Down, aBirth.Age);
}

// With SHAPE the object's scale is left out, because FindSource has already stretched the points
// by it.
Matrix ParticleSystem::FromSpace() const
{
    if (!IsLocal()) return mGround.ToWorld();
    if (Scaling == EScaling::ALL) return Transform().ToWorld();
    return Placement(Transform().Position(), Transform().Rotation(), Vector3(mGround.Unit()));
}

Bounds ParticleSystem::Bounds() const
{
    const Vector3 scales = glm::abs(Transform().Scale());
    const float scale = std::max({scales.x, scales.y, scales.z}), life = LongestLife();
    // Its own speed grows with the object; on the ground, what else drives it doesn't.
    const float unit = mGround.Unit(), own = Scaling == EScaling::ALL ? scale : unit;
    const float drift = IsLocal() ? own : std::max(own, unit);
    // Speed times time, plus half the acceleration times time squared: at scale 1, 4 seconds with
    // a speed of 1 and a gravity of 1 make 4 * (1 + 1 * 4 / 2) = 12.
    const float way = life * (StartSpeed.Most() * own + Velocity.Most() * drift +
                              (Force.Most() * drift + Gravity.Most() * unit) * life / 2);
    const float size = StartSize.Most() * SizeOverLife.Most() * SizeBySpeed.Value.Most() * own;
    float reach = Reach(Shape) * scale + way + size;
    if (Look == ELook::STRETCHED) reach += way * std::abs(Stretch);
    if (const Engine::Mesh *mesh = Mesh.Get(); mesh && Look == ELook::MESH)
        reach += size * (glm::length(mesh->Bounds().Center) + glm::length(mesh->Bounds().Extents));
    // Infinity and NaN both become FAR; min alone would let NaN through.
    reach = std::isfinite(reach) ? std::min(reach, FAR) : FAR;
    if (IsLocal()) return {Transform().Position(), Vector3(reach)};
    const Vector3 place = mGround.PlaceOf(Transform());
    // Those left behind may be anywhere along the way, so both paths count, and the place now,
    // which may be newer than the last Follow.
    const Vector3 min = glm::min(glm::min(mPath.Min, mOlderPath.Min), place);
    const Vector3 max = glm::max(glm::max(mPath.Max, mOlderPath.Max), place);
    Engine::Bounds bounds = Engine::Bounds{(min + max) * 0.5f, (max - min) * 0.5f}.Through(mGround.ToWorld());
    bounds.Extents += reach;
    return bounds;
}

Texture *ParticleSystem::Picture() const
{
    for (const Ref<Sprite> &sprite : Sprites)
        if (sprite && sprite->Texture) return sprite->Texture.Get();
    Texture *picture = PictureOf(Material());
    return picture ? picture : &Dot();
}

Texture &ParticleSystem::Dot() const
{
    if (!mDot) mDot.emplace();
    return mDot->Get();
}

int32_t ParticleSystem::Kind() const { return Material() ? Material()->Kind() : Picture()->InstanceId(); }

void ParticleSystem::Draw(Painter &aPainter)
{
    Advance();
    if (mCloud.Count() == 0) return;
    const Eye eye(aPainter.ToView());
    const Matrix toWorld = FromSpace();
    ParticleGeometry geometry(*this, mCloud, float(mRest), toWorld, SpaceScale(), eye);
    if (Trails.Enabled)
    {
        static std::vector<Quad> trails;
        trails.clear();
        geometry.AddTrails(trails);
        const Paint paint{.Material = TrailMaterial.Get(),
                          .Picture = IsSoft(TrailMaterial.Get()) ? &Dot() : PictureOf(TrailMaterial.Get()),
                          .IsFlat = false};
        std::ranges::copy(trails, aPainter.Add(trails.size(), paint).begin());
    }
    if (Look == ELook::MESH)
    {
        if (!Mesh) return;
        std::vector<MeshVertex> vertices;
        std::vector<Engine::Mesh::Indices> parts;
        geometry.AddMeshes(*Mesh, vertices, parts);
        if (!mShown) mShown = New<Engine::Mesh>(Mesh->Name());
        mShown->Set(std::move(vertices), std::move(parts));
        // The points are in the world already, so no matrix is left to apply.
        for (size_t part = 0; part < mShown->Parts().size(); ++part) aPainter.Add(*mShown, part, Material(), Matrix(1));
        return;
    }
    const float size = StartSize.Most() * SizeOverLife.Most() * OwnScale();
    const float pixels = aPainter.PixelsPerUnit(Transform().Position()) * size;
    constexpr float FINE = 20;
    Paint paint{.Material = Material(), .IsFine = pixels < FINE};
    geometry.AddQuads(
        [&](size_t aCount, const ParticleGeometry::Part &aPart)
        {
            paint.Picture = aPart.Picture;
            // A picture 256 high, cut into 4 rows, has frames of 64, so mipmaps are wanted below
            // 44.8 pixels.
            paint.NeedsMipmaps = pixels < (aPart.To.y - aPart.From.y) * float(aPart.Picture->Height()) * 0.7f;
            return aPainter.Add(aCount, paint);
        });
}

// If turned, only the object's place is taken away, and its turn and scale stay in the points;
// otherwise the inverse takes away all three.
Matrix ParticleSystem::ToMesh(bool aTurned) const
{
    if (!IsLocal()) return Matrix(1);
    return aTurned ? glm::translate(Matrix(1), -Transform().Position()) : Transform().FromWorld();
}

void ParticleSystem::Bake(Engine::Mesh *aMesh, Engine::Camera *aCamera, bool aTurned)
{
    if (!aMesh) return;
    Advance();
    const Eye eye = Eye::Of(aCamera);
    const Matrix toWorld = FromSpace(), toMesh = ToMesh(aTurned);
    ParticleGeometry geometry(*this, mCloud, float(mRest), toWorld, SpaceScale(), eye);
    if (Look == ELook::MESH)
    {
        std::vector<MeshVertex> vertices;
        std::vector<Engine::Mesh::Indices> parts;
        // Without a Mesh both lists stay empty, and so aMesh is emptied.
        if (Mesh) geometry.AddMeshes(*Mesh, vertices, parts);
        for (MeshVertex &vertex : vertices)
        {
            vertex.Position = Vector3(toMesh * Vector4(vertex.Position, 1));
            vertex.Normal = Unit(glm::mat3(toMesh) * vertex.Normal);
        }
        aMesh->Set(std::move(vertices), std::move(parts));
        return;
    }
    std::vector<Quad> quads;
    geometry.AddQuads(
        [&](size_t aCount, const ParticleGeometry::Part &)
        {
            // Growing may move the quads, so a span holds until the next call and must be filled
            // before that.
            quads.resize(quads.size() + aCount);
            return std::span(quads).last(aCount);
        });
    SetQuads(*aMesh, quads, toMesh);
}

void ParticleSystem::BakeTrails(Engine::Mesh *aMesh, Engine::Camera *aCamera, bool aTurned)
{
    if (!aMesh) return;
    Advance();
    const Eye eye = Eye::Of(aCamera);
    const Matrix toWorld = FromSpace();
    std::vector<Quad> quads;
    // With trails off, the mesh is emptied, not left as it was.
    if (Trails.Enabled) ParticleGeometry(*this, mCloud, float(mRest), toWorld, SpaceScale(), eye).AddTrails(quads);
    SetQuads(*aMesh, quads, ToMesh(aTurned));
}
}
