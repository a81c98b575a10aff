#pragma once

#include "client/ui/input/FloatingJoystick.h"
#include "client/ui/input/StickReport.h"

/// A `FloatingJoystick` that tells the game where it points, in every physics step.
class CorvaneJoyStick : public FloatingJoystick
{
public:
    void OnStart() override;
    void OnStep() override { mReport.Tell(*this, isPress); }

protected:
    void OnLetGo() override;

private:
    Quillmark::UI::StickReport mReport;
};
