#pragma once

namespace Engine
{
/// How much of the world a camera sees.
struct Lens
{
    /// From bottom to top, in units, where it has no perspective. The width follows from the shape of what it draws on.
    float Height = 10;
    /// With perspective, the angle that it sees from bottom to top; 0 is none.
    float FieldOfView = 0;
    /// It sees things between these distances; without perspective, all from its own place on.
    float Near = 0.1f;
    float Far = 1000;
};
}
