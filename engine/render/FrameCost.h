#pragma once

#include "engine/core/Time.h"

#include <utility>

namespace Engine
{
/// What a frame took, to see where time goes.
struct FrameCost
{
    struct Load
    {
        int32_t Count = 0;
        int64_t Bytes = 0;

        void Add(uint64_t aBytes)
        {
            ++Count;
            Bytes += int64_t(aBytes);
        }
    };

    int32_t DrawCalls = 0;
    /// Those of them that drew what lies in a buffer of its own, such as a mesh or a whole canvas.
    int32_t KeptCalls = 0;
    /// Those that drew several things at once, which were put together for this frame.
    int32_t JoinedCalls = 0;
    /// How often a call had another material or pass of a shader than the one before.
    int32_t MaterialSwitches = 0;
    int32_t Triangles = 0;
    int32_t Vertices = 0;
    /// Vertices that were sent to the graphics card.
    int32_t Uploaded = 0;
    /// What was sent for triangles: their corners, and which of them belong together.
    Load VertexUploads, IndexUploads;
    /// How often something else was drawn on.
    int32_t TargetSwitches = 0;

    int32_t ShadowCasters = 0;

    // What the graphics card keeps, from whatever frame.
    Load Buffers;
    Load Textures;
    /// What can be drawn on; these are no part of the others.
    Load RenderTextures;

    // In seconds, while somebody asks for times. What the card itself takes comes on top, when the frame is presented.
    double Layout = 0;
    /// Making the triangles of texts, pictures and whole canvases.
    double Meshes = 0;
    /// Choosing what cameras see, and handing it over.
    double Submission = 0;
    /// Bending characters as their bones are: a part of the submission.
    double Skinning = 0;
    /// The whole frame, from input to submission.
    double Work = 0;
    /// Until card and screen were ready for the next one.
    double Presentation = 0;

    /// The frame in hand is over.
    static void Finish()
    {
        Last = std::exchange(Now, {});
        Now.Buffers = Last.Buffers;
        Now.Textures = Last.Textures;
        Now.RenderTextures = Last.RenderTextures;
    }

    /// Of the frame in hand.
    static FrameCost Now;
    /// Of the last whole frame.
    static FrameCost Last;

    /// Whether somebody asks for times.
    static bool IsTimed;
};

/// Adds the time that it lives to one of those figures.
class FrameTimer
{
public:
    explicit FrameTimer(double &aTime) : mTime(FrameCost::IsTimed ? &aTime : nullptr), mStart(mTime ? Time::Real() : 0)
    {
    }
    ~FrameTimer()
    {
        if (mTime) *mTime += Time::Real() - mStart;
    }
    FrameTimer(const FrameTimer &) = delete;

private:
    double *mTime;
    double mStart;
};
}
