#include "engine/render/Renderer.h"
#include "engine/scene/Frame.h"
#include "engine/ui/Canvas.h"
#include "engine/video/MovieImage.h"
#include "engine/video/ffmpeg/Handles.h"
#include "support/Compare.h"
#include "tests/engine/video/Film.h"

#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <malloc.h>
#include <thread>

using namespace Engine;

namespace
{
/// All pictures of a file, with as many threads as the player gives FFmpeg.
void Decode(const std::string &aFile)
{
    AVFormatContext *opened = nullptr;
    avformat_open_input(&opened, aFile.c_str(), nullptr, nullptr);
    const FormatHandle format(opened);
    avformat_find_stream_info(opened, nullptr);
    const AVCodecParameters *about = opened->streams[0]->codecpar;
    const CodecHandle codec(avcodec_alloc_context3(nullptr));
    avcodec_parameters_to_context(codec.get(), about);
    codec->thread_count = int(std::clamp(std::thread::hardware_concurrency() / 2, 1u, 4u));
    avcodec_open2(codec.get(), avcodec_find_decoder(about->codec_id), nullptr);
    const PacketHandle packet(av_packet_alloc());
    const FrameHandle frame(av_frame_alloc());
    for (int result = 0; result != AVERROR_EOF;)
    {
        const bool isThere = av_read_frame(opened, packet.get()) >= 0;
        avcodec_send_packet(codec.get(), isThere ? packet.get() : nullptr);
        av_packet_unref(packet.get());
        while ((result = avcodec_receive_frame(codec.get(), frame.get())) >= 0) ::Keep(frame->data[0]);
    }
}
}

/// Each picture of a film is decoded, and shown in a frame of its own. The surface has only a corner of it: to fill a
/// screen takes a card in software longer than all the rest, whatever the picture.
int main()
{
    setenv("LP_NUM_THREADS", "0", 0); // and so does waking threads for that
    // What a film has used serves the next one: else such short ones would measure how the system hands out memory.
    mallopt(M_MMAP_THRESHOLD, 1 << 30);
    mallopt(M_TRIM_THRESHOLD, 1 << 30);
    mallopt(M_ARENA_MAX, 1);

    const Film film{
        .Width = 1280, .Height = 720, .Seconds = 2, .Rate = 30, .Pictures = "libx264", .Sound = "", .IsBusy = true};
    const std::filesystem::path file = std::filesystem::temp_directory_path() / "vesper-bench.mp4";
    film.Write(file);
    const auto surface = Surface::Open({.Width = 64, .Height = 64, .Kind = Surface::EKind::OFF_SCREEN});
    Renderer renderer(*surface);
    SceneObject *canvas = SceneObject::Make("Canvas");
    canvas->Add<Canvas>();
    std::vector<MoviePlayer *> players;
    for (int i = 0; i < 4; ++i)
    {
        SceneObject *object = SceneObject::Make("Film", &canvas->Transform());
        object->MakeRect().SetSizeDelta({film.Width, film.Height});
        players.push_back(object->Add<MoviePlayer>());
        object->Add<MovieImage>();
    }

    bool reached = true;
    for (const auto &[films, aim] : {std::pair(size_t(1), 1.3), {4, 1.6}})
    {
        const auto play = [&]
        {
            for (size_t i = 0; i < films; ++i) players[i]->Open(file, true);
            while (players[0]->IsPlaying())
            {
                Frame::Run(1. / film.Rate);
                surface->Present();
            }
        };
        const auto decode = [&]
        {
            std::vector<std::jthread> threads;
            for (size_t i = 0; i < films; ++i) threads.emplace_back(Decode, file);
        };
        reached &= Compare({.Work = "a picture of 1280 x 720, films at once: " + std::to_string(films),
                            .Ours = play,
                            .BoundName = "FFmpeg alone",
                            .Bound = decode,
                            .Aim = aim,
                            .Count = film.Seconds * film.Rate * double(films)});
    }
    Application::End();
    std::filesystem::remove(file);
    return reached ? 0 : 1;
}
