/*
 * Describes the types that make up a particle system's settings: a name for each, the ways to
 * construct it and the members that belong to it. The objects are static, so this happens while
 * the program's static variables are set up, and nothing here reads them afterwards. The lists are
 * written by hand: a member or enumerator that is added to a type becomes part of its description
 * only when it is added here, too.
 */
#include "engine/particles/ParticleSettings.h"

#include "engine/core/Describe.h"

namespace Engine
{
static const auto kind =
    Describe<ParticleShape::EKind>("Engine.EParticleShape")
        .Members<ParticleShape::EKind::POINT, ParticleShape::EKind::SPHERE, ParticleShape::EKind::CONE,
                 ParticleShape::EKind::BOX, ParticleShape::EKind::EDGE>();
static const auto shape = Describe<ParticleShape>("Engine.ParticleShape")
                              .Constructor<>()
                              .Members<&ParticleShape::Kind, &ParticleShape::Radius, &ParticleShape::Angle,
                                       &ParticleShape::Size, &ParticleShape::Hollow>();
// `ParticleEmitter` adds `Every` to `Time` once for each further round: a `Time` of 0.5 with 3
// `Rounds` and an `Every` of 0.2 gives bursts at 0.5, 0.7 and 0.9.
static const auto burst =
    Describe<ParticleBurst>("Engine.ParticleBurst")
        .Constructor<>()
        .Members<&ParticleBurst::Time, &ParticleBurst::Count, &ParticleBurst::Rounds, &ParticleBurst::Every>();
static const auto color = Describe<ParticleColor>("Engine.ParticleColor")
                              .Constructor<>()
                              .Constructor<Color, Color>()
                              .Constructor<Color>()
                              .Members<&ParticleColor::From, &ParticleColor::To>();
static const auto limit = Describe<ParticleLimit>("Engine.ParticleLimit")
                              .Constructor<>()
                              .Members<&ParticleLimit::Speed, &ParticleLimit::X, &ParticleLimit::Y, &ParticleLimit::Z,
                                       &ParticleLimit::Damping>();
static const auto speeds = Describe<ParticleSpeeds>("Engine.ParticleSpeeds")
                               .Constructor<>()
                               .Constructor<float, float>()
                               .Members<&ParticleSpeeds::From, &ParticleSpeeds::To>();
// Without keys in `Colors`, `ParticleGeometry` leaves the speeds unread and the colors as they
// are.
static const auto colorBySpeed = Describe<ParticleColorBySpeed>("Engine.ParticleColorBySpeed")
                                     .Constructor<>()
                                     .Members<&ParticleColorBySpeed::Colors, &ParticleColorBySpeed::Speeds>();
static const auto rangeBySpeed = Describe<ParticleRangeBySpeed>("Engine.ParticleRangeBySpeed")
                                     .Constructor<>()
                                     .Members<&ParticleRangeBySpeed::Value, &ParticleRangeBySpeed::Speeds>();
// Values below 1 or above 256 for `Columns` and `Rows` may be written here; they are brought into
// that range when the picture is cut. With `Rounds` at 0 or less, a particle's chance picks its
// part instead of its time.
static const auto sheet = Describe<ParticleSheet>("Engine.ParticleSheet")
                              .Constructor<>()
                              .Members<&ParticleSheet::Columns, &ParticleSheet::Rows, &ParticleSheet::Rounds>();
// `Width` is multiplied by the particle's size, and its curve runs from the particle to the end of
// the trail.
static const auto trails =
    Describe<ParticleTrails>("Engine.ParticleTrails")
        .Constructor<>()
        .Members<&ParticleTrails::Enabled, &ParticleTrails::Time, &ParticleTrails::Width, &ParticleTrails::Colors>();
static const auto space = Describe<ParticleSettings::ESpace>("Engine.EParticleSpace")
                              .Members<ParticleSettings::ESpace::LOCAL, ParticleSettings::ESpace::WORLD>();
static const auto scaling = Describe<ParticleSettings::EScaling>("Engine.EParticleScaling")
                                .Members<ParticleSettings::EScaling::ALL, ParticleSettings::EScaling::SHAPE>();
}
