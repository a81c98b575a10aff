#pragma once

#include <cstdint>

namespace Engine
{
/// What a frame took, to see where time goes.
struct FrameCost
{
    int32_t DrawCalls = 0;
    int32_t Triangles = 0;
    int32_t Vertices = 0;
    /// Vertices that were sent to the graphics card.
    int32_t Uploaded = 0;
    int32_t ShadowCasters = 0;

    // In seconds. What the card itself takes comes on top, when the frame is presented.
    double Layout = 0;
    /// Making the triangles of texts, pictures and whole canvases.
    double Meshes = 0;
    /// Choosing what cameras see, and handing it over.
    double Submission = 0;

    /// Of the frame in hand.
    static FrameCost Now;
    /// Of the last whole frame.
    static FrameCost Last;
};
}
