/*
 * Encodes small films with FFmpeg and reads a picture's number back from the screen. Film::Write
 * makes a Track for each stream that has a codec name, writes the header, then paints frame after
 * frame and hands each to its Track, with the sound next to the picture it belongs to. The tracks
 * share one AVFormatContext, so they must exist before the header and be drained before the
 * trailer. Paint and NumberAt must agree on the layout, DIGITS and BASE.
 */
#include "Film.h"

extern "C"
{
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
}

#include <cmath>
#include <functional>
#include <memory>
#include <random>

using Engine::Pixel;

namespace
{
// Numbers run up to 12 * 12 * 12 - 1 = 1727, which lasts for 69 seconds at 25 pictures a second.
constexpr int DIGITS = 3, BASE = 12; // greys

void Check(int aResult)
{
    if (aResult < 0) throw std::runtime_error("FFmpeg can't make the film: " + std::to_string(aResult));
}

/// One of a film's streams, on its way into the file.
class Track
{
public:
    Track(AVFormatContext &aFile, const std::string &aCodec, const std::function<void(AVCodecContext &)> &aSet)
        : mFile(aFile), mStream(avformat_new_stream(&aFile, nullptr))
    {
        const AVCodec *codec = avcodec_find_encoder_by_name(aCodec.c_str());
        mCodec = avcodec_alloc_context3(codec);
        aSet(*mCodec);
        // MP4, for one, keeps the codec's headers apart from the packets. avcodec_open2 makes
        // them, so the flag has to be set before it.
        if (aFile.oformat->flags & AVFMT_GLOBALHEADER) mCodec->flags |= AV_CODEC_FLAG_GLOBAL_HEADER;
        Check(avcodec_open2(mCodec, codec, nullptr));
        Check(avcodec_parameters_from_context(mStream->codecpar, mCodec));
        mStream->time_base = mCodec->time_base;
    }
    ~Track()
    {
        avcodec_free_context(&mCodec);
        av_frame_free(&mFrame);
    }
    Track(const Track &) = delete;

    const AVCodecContext &Codec() const { return *mCodec; }
    AVFrame &Frame()
    {
        // An encoder may still hold the last buffer, as for B pictures, so each frame gets a new
        // one. av_frame_get_buffer goes by width and height where they are set, otherwise by
        // nb_samples.
        av_frame_unref(mFrame);
        mFrame->format = mCodec->codec_type == AVMEDIA_TYPE_VIDEO ? int(mCodec->pix_fmt) : int(mCodec->sample_fmt);
        mFrame->width = mCodec->width;
        mFrame->height = mCodec->height;
        mFrame->nb_samples = mCodec->frame_size;
        mFrame->sample_rate = mCodec->sample_rate;
        av_channel_layout_copy(&mFrame->ch_layout, &mCodec->ch_layout);
        Check(av_frame_get_buffer(mFrame, 0));
        return *mFrame;
    }
    /// None is the end.
    void Write(AVFrame *aFrame)
    {
        Check(avcodec_send_frame(mCodec, aFrame));
        AVPacket *packet = av_packet_alloc();
        // One frame may give no packet or several, so this takes them until the result is
        // negative: more input is needed, or the end is reached. av_interleaved_write_frame takes
        // the packet's content and leaves it blank for the next.
        while (avcodec_receive_packet(mCodec, packet) >= 0)
        {
            // avformat_write_header may have changed the stream's time base. With 1/1000, a
            // picture at 25 a second lasts 40.
            av_packet_rescale_ts(packet, mCodec->time_base, mStream->time_base);
            packet->stream_index = mStream->index;
            if (mCodec->codec_type == AVMEDIA_TYPE_VIDEO)
                packet->duration = av_rescale_q(1, mCodec->time_base, mStream->time_base);
            Check(av_interleaved_write_frame(&mFile, packet));
        }
        av_packet_free(&packet);
    }

private:
    AVFormatContext &mFile;
    AVStream *mStream;
    AVCodecContext *mCodec;
    AVFrame *mFrame = av_frame_alloc();
};

void Paint(AVFrame &aFrame, int32_t aNumber)
{
    // As televisions have them: small ones other than large ones.
    constexpr uint8_t RED[2][3] = {{81, 90, 240}, {63, 102, 240}}, BLUE[2][3] = {{41, 240, 110}, {32, 240, 118}};
    const bool isLarge = aFrame.height >= 720;
    const int32_t digits[DIGITS] = {aNumber / BASE / BASE, aNumber / BASE % BASE, aNumber % BASE};
    for (int plane = 0; plane < 3; ++plane)
    {
        // Colour planes have half the size, rounded up: 61 columns need 31.
        const int part = plane ? 2 : 1, width = (aFrame.width + part - 1) / part,
                  height = (aFrame.height + part - 1) / part;
        for (int y = 0; y < height; ++y)
            for (int x = 0; x < width; ++x)
            {
                const int column = x * (DIGITS + 1) / width;
                uint8_t &value = aFrame.data[plane][y * aFrame.linesize[plane] + x];
                // Each grey lies in the middle of its step, so that small coding errors don't
                // reach the next digit: 5 becomes 16 + 219 * 11 / 24 = 116, which is about 116 on
                // the screen too, and 116 * 12 / 256 is 5 again in NumberAt.
                if (column == DIGITS) value = (y < height / 2 ? RED : BLUE)[isLarge][plane];
                else value = uint8_t(plane ? 128 : 16 + 219 * (digits[column] * 2 + 1) / (BASE * 2));
            }
    }
}

void PaintWaves(AVFrame &aFrame, int32_t aNumber)
{
    static std::minstd_rand grain;
    for (int plane = 0; plane < 3; ++plane)
        for (int y = 0; y < aFrame.height / (plane ? 2 : 1); ++y)
            for (int x = 0; x < aFrame.width / (plane ? 2 : 1); ++x)
            {
                // The wave stays within 1.4 either way, so values lie between 26 and 229 and fit a
                // byte.
                const double wave = std::sin((x + aNumber * 3) * 0.02) * std::cos((y - aNumber * 2) * 0.03) +
                                    0.4 * std::sin(x * y * 0.0005 + aNumber * 0.1);
                aFrame.data[plane][y * aFrame.linesize[plane] + x] = uint8_t(124 + 70 * wave + double(grain() % 8));
            }
}
}

void Film::Write(const std::filesystem::path &aFile) const
{
    av_log_set_level(AV_LOG_ERROR);
    AVFormatContext *file = nullptr;
    Check(avformat_alloc_output_context2(&file, nullptr, nullptr, aFile.c_str()));
    std::unique_ptr<Track> pictures, sound;
    if (!Pictures.empty())
        pictures = std::make_unique<Track>(*file, Pictures,
                                           [&](AVCodecContext &aCodec)
                                           {
                                               aCodec.width = Width;
                                               aCodec.height = Height;
                                               aCodec.pix_fmt = AV_PIX_FMT_YUV420P;
                                               aCodec.time_base = {1, Rate};
                                               aCodec.framerate = {Rate, 1};
                                               aCodec.gop_size = Rate;
                                               aCodec.max_b_frames = 2;
                                               aCodec.flags |= AV_CODEC_FLAG_QSCALE;
                                               aCodec.global_quality = FF_QP2LAMBDA * 2;
                                           });
    if (!Sound.empty())
        sound = std::make_unique<Track>(*file, Sound,
                                        [&](AVCodecContext &aCodec)
                                        {
                                            // The loop below writes floats for FLTP and 16 bits
                                            // for anything else, so the encoder's first format has
                                            // to be one of these.
                                            aCodec.sample_fmt =
                                                avcodec_find_encoder_by_name(Sound.c_str())->sample_fmts[0];
                                            aCodec.sample_rate = SoundRate;
                                            aCodec.time_base = {1, SoundRate};
                                            aCodec.bit_rate = 96'000;
                                            av_channel_layout_default(&aCodec.ch_layout, 1);
                                        });
    Check(avio_open(&file->pb, aFile.c_str(), AVIO_FLAG_WRITE));
    Check(avformat_write_header(file, nullptr));

    // A negative Rest ends the sound before the pictures; the loop goes on until both are done.
    const auto last = int64_t(std::lround(Seconds * Rate)), all = int64_t(std::lround((Seconds + Rest) * SoundRate));
    int64_t heard = 0; // samples
    for (int64_t i = 0; i < last || (sound && heard < all); ++i)
    {
        if (pictures && i < last)
        {
            AVFrame &frame = pictures->Frame();
            (IsBusy ? PaintWaves : Paint)(frame, int32_t(i));
            frame.pts = i;
            pictures->Write(&frame);
        }
        // Sound up to the end of this picture: at 44100 and 25 that is 1764 samples, so the first
        // picture brings two AAC frames of 1024.
        while (sound && heard < std::min((i + 1) * SoundRate / Rate, all))
        {
            AVFrame &frame = sound->Frame();
            frame.nb_samples = int(std::min<int64_t>(frame.nb_samples, all - heard));
            for (int s = 0; s < frame.nb_samples; ++s)
            {
                const double time = double(heard + s) / SoundRate;
                const bool beeps = std::fmod(time, 1) < BEEP;
                const double value = beeps ? 0.5 * std::sin(time * 2 * M_PI * 1000) : 0;
                if (frame.format == AV_SAMPLE_FMT_FLTP) reinterpret_cast<float *>(frame.data[0])[s] = float(value);
                else reinterpret_cast<int16_t *>(frame.data[0])[s] = int16_t(value * 32767);
            }
            frame.pts = heard;
            heard += frame.nb_samples;
            sound->Write(&frame);
        }
    }
    // The encoders may still hold back pictures and sound, which have to come out before the
    // trailer.
    for (Track *track : {pictures.get(), sound.get()})
        if (track) track->Write(nullptr);
    Check(av_write_trailer(file));
    pictures = nullptr;
    sound = nullptr;
    avio_closep(&file->pb);
    avformat_free_context(file);
}

int32_t Film::NumberAt(const Engine::Picture &aScreen, glm::ivec2 aFrom, glm::ivec2 aTo)
{
    const auto at = [&](int aColumn, int aRow)
    {
        // Takes the middle of a field. Rows count upwards here, so red is in row 1; on 64 by 48
        // the points are at x = 8, 24, 40, 56 and y = 12, 36.
        const glm::ivec2 size = aTo - aFrom;
        return aScreen.At(aFrom.x + size.x * (aColumn * 2 + 1) / (DIGITS + 1) / 2,
                          aFrom.y + size.y * (aRow * 2 + 1) / 4);
    };
    const auto isNear = [](Pixel aColor, Pixel aOther)
    {
        for (int part = 0; part < 3; ++part)
            if (std::abs(aColor[part] - aOther[part]) > 12) return false;
        return true;
    };
    if (!isNear(at(DIGITS, 1), {255, 0, 0, 255}) || !isNear(at(DIGITS, 0), {0, 0, 255, 255})) return -1;
    int32_t number = 0;
    for (int column = 0; column < DIGITS; ++column) number = number * BASE + at(column, 0).g * BASE / 256;
    return number;
}
