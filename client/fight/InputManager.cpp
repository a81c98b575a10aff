/*
 * Passes the player's input on to a ThirdPersonSolution. InputBufferProcess finds that figure
 * through its character when it starts, and offers calls for sticks on the screen; InputManager
 * reads the chosen device in each update and calls the figure directly. Until both references are
 * set, input goes nowhere.
 */
#include "client/fight/InputManager.h"

#include "engine/core/Describe.h"
#include "engine/input/Input.h"

using namespace Engine;

namespace FightDemo
{
using Device = InputManager::InputDeviceType;

static const auto buffer = Describe<InputBufferProcess, Component>("FightDemo.InputBufferProcess")
                               .Members<&InputBufferProcess::character, &InputBufferProcess::mCharacterController,
                                        &InputBufferProcess::mBufferLength, &InputBufferProcess::mMoveDirectionQueue,
                                        &InputBufferProcess::JoyStickLS, &InputBufferProcess::JoyStickRS,
                                        &InputBufferProcess::JoyStickRT, &InputBufferProcess::JoyStickX>();
static const auto devices = Describe<Device>("FightDemo.InputManager.InputDeviceType")
                                .Members<Device::KeyBoard, Device::JoyStick, Device::Mobile>();
static const auto manager = Describe<InputManager, Component>("FightDemo.InputManager")
                                .Members<&InputManager::UseKeyboard, &InputManager::mInputBufferProcess>();

void InputBufferProcess::OnStart()
{
    // Without a character, a controller that was set beforehand stays in use.
    if (character) mCharacterController = character->Owner().Get<ThirdPersonSolution>();
}

void InputBufferProcess::JoyStickLS(float x, float y)
{
    if (mCharacterController) mCharacterController->Move(x, y);
}

void InputBufferProcess::JoyStickRS(float x, float y)
{
    if (mCharacterController) mCharacterController->LookAround(x, y);
}

void InputBufferProcess::JoyStickRT(float rt)
{
    if (mCharacterController) mCharacterController->Attack(rt);
}

void InputManager::OnStart() { mInputBufferProcess = Owner().Get<InputBufferProcess>(); }

void InputManager::OnUpdate()
{
    if (Input::WentKeyDown(EKey::JOYSTICK_A)) Console::Info("JoyStick A");
    // Asked for anew in each update, so a figure that is found or exchanged later is steered from
    // then on.
    ThirdPersonSolution *figure = mInputBufferProcess ? mInputBufferProcess->mCharacterController.Get() : nullptr;
    if (!figure) return;
    // Mobile matches neither branch: there the figure moves by the JoyStick calls of
    // InputBufferProcess alone.
    if (UseKeyboard == Device::JoyStick)
    {
        figure->Attack(Input::Axis("JoyStick RT"));
        figure->Move(Input::Axis("JoyStick LS_h"), Input::Axis("JoyStick LS_v"));
        figure->LookAround(Input::Axis("JoyStick RS_h"), Input::Axis("JoyStick RS_v"));
    }
    else if (UseKeyboard == Device::KeyBoard)
    {
        // The first key wins when both are held: D with A gives 1. For S and W the value is
        // negative, so S gives -1 and W gives 1.
        const auto steer = [](char aFirst, float aThere, char aSecond) {
            return Input::IsKeyDown(EKey(aFirst)) ? aThere : Input::IsKeyDown(EKey(aSecond)) ? -aThere : 0;
        };
        figure->Attack(float(Input::IsKeyDown(EKey('U'))));
        // Also called with zeros when no key is held, for Move nears its goal bit by bit, and the
        // figure would otherwise keep its last speed.
        figure->Move(steer('D', 1, 'A'), steer('S', -1, 'W'));
    }
}
}
