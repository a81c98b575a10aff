/*
 * Once a frame, turns each enabled billboard that has a camera and tells its sprite asset from
 * which side it is seen. OnEnable and OnDisable keep the list that TurnAll walks, so neither may
 * run during that walk. Turn does its work only if the camera's place, the figure's transform or a
 * setting has changed.
 */
#include "client/world/sprites/SpriteBillboard.h"

#include "client/core/Log.h"
#include "engine/core/Describe.h"
#include "engine/scene/Frame.h"

#include <cmath>

using namespace Engine;

namespace Quillmark::Framework::SpriteAsset
{
static const auto description = Describe<SpriteBillboard, Component>("Quillmark.Framework.SpriteAsset.SpriteBillboard")
                                    .Members<&SpriteBillboard::AxisZ, &SpriteBillboard::SetDirection>()
                                    .Property<&SpriteBillboard::LookAtCamera, &SpriteBillboard::SetLookAtCamera>();

static std::vector<SpriteBillboard *> active;

const bool SpriteBillboard::REGISTERED = (Frame::On(EPhase::FOLLOWERS, &SpriteBillboard::TurnAll), true);

void SpriteBillboard::TurnAll()
{
    const Camera *camera = nullptr; // most figures look at the same one
    Vector3 place{};
    for (SpriteBillboard *billboard : active)
    {
        const Camera *own = billboard->LookAtCamera();
        if (!own) continue;
        // The place is asked for again only when the camera differs from that of the billboard
        // before.
        if (own != camera) place = own->Place();
        camera = own;
        billboard->Turn(place);
    }
}

void SpriteBillboard::Turn(const Vector3 &aCamera)
{
    // An empty mSeenFrom equals no place, so the setters force a new turn by resetting it.
    if (mSeenFrom == aCamera && mVersion == Transform().Version()) return;
    mSeenFrom = aCamera;
    const Vector3 way = aCamera - Transform().Position();
    // A camera straight above or below gives no way along the ground, so the rotation stays.
    if (way.x != 0 || way.z != 0) Transform().SetRotation(LookAlong({way.x, 0, way.z}));
    // Read after the rotation, so that its own turn doesn't count as a change in the next frame.
    mVersion = Transform().Version();

    // From the camera's way to the figure's own.
    const Vector2 from(way.x, way.z), to = mForward == Vector2(0) ? AxisZ : mForward;
    // Facing the camera gives an angle of 0 and so {0, -1}, straight down, which is section 0.
    // Facing away gives 180 degrees and so {0, 1}.
    const float angle = std::atan2(from.x * to.y - from.y * to.x, glm::dot(from, to));
    if (mSpriteAsset) mSpriteAsset->SetDirection({-std::sin(angle), -std::cos(angle)});
}

void SpriteBillboard::SetLookAtCamera(Camera *aCamera)
{
    mLookAtCamera = aCamera;
    mSeenFrom.reset();
}

void SpriteBillboard::SetDirection(const Vector2 &aForward)
{
    mForward = aForward;
    mSeenFrom.reset();
}

void SpriteBillboard::OnCreate()
{
    mSpriteAsset = Owner().Get<SpriteAssetBase>();
    if (!mSpriteAsset) Log::Warn("Can't find SpriteRenderRenderer in Object " + Name() + "!");
}

void SpriteBillboard::OnEnable()
{
    if (mSpriteAsset) active.push_back(this);
}

void SpriteBillboard::OnDisable() { std::erase(active, this); }
}
