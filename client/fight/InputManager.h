#pragma once

#include "client/fight/ThirdPersonSolution.h"

namespace FightDemo
{
/// Which figure the player steers; for sticks and buttons on the screen, too.
class InputBufferProcess : public Engine::Component
{
public:
    /// The figure's object.
    Engine::Ref<Engine::Transform> character;
    Engine::Ref<ThirdPersonSolution> mCharacterController;
    /// For tools.
    int32_t mBufferLength = 0;
    std::vector<Engine::Vector2> mMoveDirectionQueue;

    virtual void JoyStickLS(float x, float y);
    virtual void JoyStickRS(float x, float y);
    virtual void JoyStickRT(float rt);
    virtual void JoyStickX() {}

    void OnStart() override;
};

/// Reads the player's keys, or the game pad, for the figure of the `InputBufferProcess` on its object: W, A, S and D
/// steer it, and U attacks.
class InputManager : public Engine::Component
{
public:
    enum class InputDeviceType : int32_t
    {
        KeyBoard,
        JoyStick,
        Mobile, // scenes have buttons of their own for that
    };

    InputDeviceType UseKeyboard = InputDeviceType::KeyBoard;
    Engine::Ref<InputBufferProcess> mInputBufferProcess;

    void OnStart() override;
    void OnUpdate() override;
};
}
