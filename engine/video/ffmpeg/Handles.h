/*
 * Gives FFmpeg's objects single owners, so that leaving a scope, even by an exception, frees them.
 */
#pragma once

// FFmpeg's headers don't ask for C linkage themselves, and without it nothing would link.
extern "C"
{
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
#include <libswresample/swresample.h>
#include <libswscale/swscale.h>
}

#include <memory>

namespace Engine
{
/// Frees what FFmpeg made, by its own function for that.
template <auto Free>
struct Freed
{
    template <class T>
    void operator()(T *aThing) const
    {
        // av_frame_free wants the pointer's address, to null it, but sws_freeContext the pointer
        // itself: whichever call compiles is made.
        if constexpr (requires { Free(&aThing); }) Free(&aThing);
        else Free(aThing);
    }
};

using PacketHandle = std::unique_ptr<AVPacket, Freed<av_packet_free>>;
using FrameHandle = std::unique_ptr<AVFrame, Freed<av_frame_free>>;
using CodecHandle = std::unique_ptr<AVCodecContext, Freed<avcodec_free_context>>;
using FormatHandle = std::unique_ptr<AVFormatContext, Freed<avformat_close_input>>;
using ScalerHandle = std::unique_ptr<SwsContext, Freed<sws_freeContext>>;
using ResamplerHandle = std::unique_ptr<SwrContext, Freed<swr_free>>;
}
