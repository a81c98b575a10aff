#pragma once

#include "engine/ui/Graphic.h"

namespace Quillmark::UI
{
/// A chart of several values, each along an axis of its own around the middle: the first one upwards, the others
/// clockwise. Their ends are the corners of a filled shape with a line along its inside.
class RadarMap : public Engine::Graphic
{
public:
    /// How many there are at first; templates set it.
    int32_t m_SideCount = 6;
    /// To the end of an axis.
    float m_Radius = 100;
    /// The value in the middle, and the one at the end of an axis. Others may go beyond.
    float m_MinValue = -0.33333f, m_MaxValue = 1;
    /// Of the middle and the first three corners, and of the others.
    Engine::Color m_FromColor{1, 0.92156863f, 0.015686275f, 1}, m_toColor{0, 0, 1, 1};
    Engine::Color sideLine_Color;
    float sideLine_Width = 2;
    /// Nothing is drawn by these.
    int32_t m_Split = 3;
    Engine::Color m_LineColor{1, 0, 0, 1};
    float m_Width = 1;

    int32_t SideCount() const { return m_SideCount; }
    /// Keeps the first values; new ones are 0.
    void SetSideCount(int32_t aCount);
    float Radius() const { return m_Radius; }
    void SetRadius(float aRadius) { Remake(m_Radius, aRadius); }

    /// At once, or in fifty steps from those that are shown.
    void SetData(const std::vector<float> &aValues, bool aUseAnmi);

    void OnCreate() override;
    void OnDisable() override;

protected:
    void Fill(Engine::UIMesh &aMesh) override;

private:
    /// At least so far from the middle.
    std::vector<Engine::Vector2> Corners(float aLeast) const;
    Engine::Routine Move(std::vector<float> aFrom);
    void Show(std::vector<float> aValues);

    std::vector<float> mValues;
    std::vector<float> mGoal; // of the movement that is going on
    int64_t mMovement = 0;
};
}
