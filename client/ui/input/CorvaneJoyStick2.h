#pragma once

#include "client/ui/input/DynamicJoystick.h"
#include "client/ui/input/StickReport.h"

/// A `DynamicJoystick` that tells the game where it points, in every physics step.
class CorvaneJoyStick2 : public DynamicJoystick
{
public:
    void OnStart() override;
    void OnStep() override { mReport.Tell(*this, isPress); }

protected:
    void OnLetGo() override;

private:
    Quillmark::UI::StickReport mReport;
};
