/*
 * Moves and turns a figure relative to the main camera. Move and Attack just store what is wanted;
 * OnLateUpdate carries it out.
 */
#include "client/fight/ThirdPersonSolution.h"

#include "engine/core/Describe.h"
#include "engine/core/Time.h"

#include <algorithm>

using namespace Engine;

namespace FightDemo
{
using Figure = ThirdPersonSolution;

static const auto description =
    Describe<Figure, Component>("FightDemo.ThirdPersonSolution")
        .Members<&Figure::camController, &Figure::rotationSpeed, &Figure::moveSpeed, &Figure::moveInertia,
                 &Figure::characterController, &Figure::fire, &Figure::mMoveDelta, &Figure::mAttacking, &Figure::Move,
                 &Figure::LookAround, &Figure::Attack>();

void Figure::OnStart() { characterController = Owner().Get<CharacterController>(); }

void Figure::Move(float x, float y)
{
    // Goes part of the way to the input: with a share of 0.2, from 0 towards 1, it reaches 0.2,
    // then 0.36. The limit of 1 prevents overshooting in long frames.
    mMoveDelta += (Vector2(x, y) - mMoveDelta) * std::clamp(moveInertia * Time::Delta(), 0.0f, 1.0f);
}

void Figure::LookAround(float x, float y)
{
    if (camController) camController->InputRotation(x, y);
}

void Figure::Attack(float rt)
{
    mAttacking = rt > 0.5f;
    if (fire) fire->Emits = mAttacking;
}

void Figure::OnLateUpdate()
{
    const Camera *camera = Camera::Main();
    // The height is taken out, so a camera that looks down doesn't push the figure into the
    // ground.
    const Vector3 view = (camera ? camera->Forward() : Vector3(0, 0, 1)) * Vector3(1, 0, 1);
    const Vector3 way = LookAlong(view) * Vector3(mMoveDelta.x, 0, mMoveDelta.y);
    if (characterController) characterController->Move(way * (moveSpeed * Time::Delta()));

    const Vector3 facing = mAttacking ? view : way;
    if (glm::length(facing) < 1e-3f) return; // one that stands goes on looking where it did
    const Quaternion from = Transform().Rotation(), to = LookAlong(facing);
    const float part = std::clamp(rotationSpeed * Time::Delta(), 0.0f, 1.0f);
    // A quaternion and its negative are the same rotation; the sign picks the shorter way. The
    // blend has to be brought back to length 1.
    Transform().SetRotation(glm::normalize(from * (1 - part) + to * (glm::dot(from, to) < 0 ? -part : part)));
}
}
