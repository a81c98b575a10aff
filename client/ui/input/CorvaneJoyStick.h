#pragma once

#include "client/ui/input/DynamicJoystick.h"
#include "client/ui/input/FloatingJoystick.h"
#include "client/ui/input/StickReport.h"

/// A stick that tells the game where it points, in every physics step.
template <class Stick>
class ReportingStick : public Stick
{
public:
    void OnStart() override
    {
        Stick::OnStart();
        this->startAlpha = 0.8f;
    }
    void OnStep() override { mReport.Tell(*this, this->isPress); }

protected:
    void OnLetGo() override
    {
        Stick::OnLetGo();
        mReport.Tell(*this, this->isPress); // no further step may come: its page is hidden
    }

private:
    Quillmark::UI::StickReport mReport;
};

class CorvaneJoyStick : public ReportingStick<FloatingJoystick>
{
};

class CorvaneJoyStick2 : public ReportingStick<DynamicJoystick>
{
};
