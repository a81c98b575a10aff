#include "engine/render/Renderer.h"
#include "engine/scene/Frame.h"
#include "engine/ui/Canvas.h"
#include "engine/video/Film.h"
#include "engine/video/MovieImage.h"
#include "engine/video/ffmpeg/Handles.h"
#include "support/Compare.h"

#include <algorithm>
#include <filesystem>
#include <thread>

using namespace Engine;

namespace
{
/// The pictures of a file, or only the first, with as many threads as the player gives FFmpeg.
void Decode(const std::string &aFile, bool aOnlyFirst = false)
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
        while ((result = avcodec_receive_frame(codec.get(), frame.get())) >= 0)
        {
            Keep(frame->data[0]);
            if (aOnlyFirst) return;
        }
    }
}
}

/// Each picture of a film is decoded, and shown in a frame of its own. The surface has only a corner of it: to fill a
/// screen takes a card in software longer than all the rest, whatever the picture.
int main()
{
    const Film film{
        .Width = 1280, .Height = 720, .Seconds = 2, .Rate = 30, .Pictures = "libx264", .Sound = "", .IsBusy = true};
    const std::filesystem::path file = std::filesystem::temp_directory_path() / "vesper-bench.mp4";
    film.Write(file);
    const auto surface = Surface::Open({.Width = 64, .Height = 64, .Kind = Surface::EKind::OFF_SCREEN});
    Renderer renderer(*surface);
    SceneObject *canvas = SceneObject::Make("Canvas");
    canvas->Add<Canvas>();
    const auto show = [&]
    {
        Frame::Run(1. / film.Rate);
        surface->Present();
    };
    std::vector<MoviePlayer *> players;
    for (int i = 0; i < 4; ++i)
    {
        SceneObject *object = SceneObject::Make("Film", &canvas->Transform());
        object->MakeRect().SetSizeDelta({film.Width, film.Height});
        players.push_back(object->Add<MoviePlayer>());
        players.back()->Loops = true;
        object->Add<MovieImage>();
    }

    const double pictures = film.Seconds * film.Rate;
    const auto playRound = [&]
    {
        for (int i = 0; i < pictures; ++i) show();
    };
    bool reached = Compare({.Work = "a film's first picture",
                            .Ours =
                                [&]
                            {
                                players[0]->Open(file, false);
                                show();
                                players[0]->Stop();
                            },
                            .BoundName = "FFmpeg alone",
                            .Bound = [&] { Decode(file, true); },
                            .Aim = 2});
    players[0]->Open(file, true);
    reached &= Compare({.Work = "a film's picture of 1280 x 720",
                        .Ours = playRound,
                        .BoundName = "FFmpeg alone",
                        .Bound = [&] { Decode(file); },
                        .Aim = 1.3,
                        .Count = pictures});
    for (MoviePlayer *player : players) player->Open(file, true);
    reached &= Compare({.Work = "a picture of each of 4 such films",
                        .Ours = playRound,
                        .BoundName = "FFmpeg one by one",
                        .Bound =
                            [&]
                        {
                            for (size_t i = 0; i < players.size(); ++i) Decode(file);
                        },
                        .Aim = 1.3,
                        .Count = pictures});
    Application::End();
    std::filesystem::remove(file);
    return reached ? 0 : 1;
}
