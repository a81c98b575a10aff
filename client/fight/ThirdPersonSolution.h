#pragma once

#include "client/fight/CameraController.h"

#include "engine/particles/ParticleSystem.h"
#include "engine/physics/CharacterController.h"

namespace FightDemo
{
/// A figure that goes where the player steers it, as the camera sees that.
class ThirdPersonSolution : public Engine::Component
{
public:
    Engine::Ref<CameraController> camController;
    /// How quickly it turns, in parts of the way each second.
    float rotationSpeed = 5;
    /// The speed in units a second.
    float moveSpeed = 3;
    /// How quickly it follows the player's hand: more is quicker.
    float moveInertia = 1;
    /// The one on its object.
    Engine::Ref<Engine::CharacterController> characterController;
    /// What its attack looks like.
    Engine::Ref<Engine::ParticleSystem> fire;
    /// How far the figure is steered to the right and forward.
    Engine::Vector2 mMoveDelta{};
    bool mAttacking = false;

    /// To be called in every frame, with where it is steered, from -1 to 1.
    void Move(float x, float y);
    void LookAround(float x, float y);
    /// How far the trigger is pulled: it attacks beyond the middle.
    void Attack(float rt);

    void OnStart() override;
    void OnLateUpdate() override;
};
}
