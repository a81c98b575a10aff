/*
 * Decodes one track of pictures and, if there is one, one of sound from a file or from bytes with
 * FFmpeg. The constructor opens the container, sets aside streams that don't belong to the film
 * and opens a decoder for each track. Both `Read` methods then go through `Decode`, which feeds
 * the decoder from `NextPacket`; packets of the other track wait there for their turn. `Place`
 * puts what was decoded on a common timeline that starts with the pictures, and the scaler or the
 * resampler gives it the engine's form. Both tracks share `mFrame`, so a frame must be used up
 * before the next `Decode`.
 */
#include "engine/video/ffmpeg/FileMovie.h"

#include <algorithm>
#include <cmath>
#include <cstdarg>
#include <cstring>
#include <map>
#include <stdexcept>
#include <thread>
#include <tuple>

namespace Engine
{
namespace
{
/// Files of movies only: others can refer to further files, or to the network.
constexpr const char *FORMATS = "mp4,webm,ogg,mpegts";
constexpr int MOST = 4096; // pixels, across and up
constexpr int64_t MOST_PIXELS = int64_t(MOST) * MOST;
constexpr int32_t RATE = 48'000;          // the mixer's
constexpr double LONGEST_GAP = 10;        // seconds, beyond the end that the file tells
constexpr double SHIFT = 0.02;            // seconds that sound may be off before that is mended
constexpr int32_t MOST_FAULTS = 10;       // pieces in a row that can't be decoded
constexpr size_t MOST_WAITING = 64 << 20; // bytes

/// What FFmpeg has last complained about on this thread: more than its codes tell.
thread_local std::string complaint;

void Hear(void *, int aLevel, const char *aForm, va_list aArguments)
{
    // FFmpeg's levels fall as matters get worse, so this drops warnings and mere information.
    if (aLevel > AV_LOG_ERROR) return;
    char text[200] = "";
    std::vsnprintf(text, sizeof text, aForm, aArguments);
    complaint = text;
    // If there is nothing but such characters, the search gives `npos`, which wraps to 0 when one
    // is added, and the whole text goes.
    complaint.erase(complaint.find_last_not_of(" .\n") + 1);
}
const bool listening = (av_log_set_callback(&Hear), true);
/// FFmpeg takes no more at once than the largest picture needs, whatever a file claims.
const bool isBound = (av_max_alloc(MOST_PIXELS * 4 + (8 << 20)), true);

// Turns a negative code into an exception, in the words of the last complaint, or in FFmpeg's
// general ones for that code if there was none.
void Check(int aCode)
{
    if (aCode >= 0) return;
    char text[AV_ERROR_MAX_STRING_SIZE] = "";
    if (complaint.empty()) av_strerror(aCode, text, sizeof text);
    throw std::runtime_error("it is damaged: " + (complaint.empty() ? text : complaint));
}

/// What FFmpeg has read from a file into an enumeration may be none of its values.
template <class E>
int NumberOf(const E &aValue)
{
    int number = 0;
    static_assert(sizeof number == sizeof aValue);
    std::memcpy(&number, &aValue, sizeof number);
    return number;
}

/// How a picture's colours are made of its parts.
const int *ColorsOf(const AVFrame &aFrame)
{
    // A file that names no colour space, or RGB, is judged by its height: 480 rows are taken as
    // BT.601, 1080 as BT.709.
    const int told = NumberOf(aFrame.colorspace), usual = aFrame.height < 720 ? SWS_CS_ITU601 : SWS_CS_ITU709;
    return sws_getCoefficients(told == AVCOL_SPC_UNSPECIFIED || told == AVCOL_SPC_RGB ? usual : told);
}
}

FileMovie::FileMovie(const Source &aSource, const std::atomic<bool> &aIsToEnd) : mInput(aSource, aIsToEnd)
{
    // Otherwise an earlier movie's complaint on this thread could be given as the reason here.
    complaint.clear();
    AVFormatContext *format = avformat_alloc_context();
    // FFmpeg frees both lists together with the context, so they have to come from its own
    // allocator.
    format->format_whitelist = av_strdup(FORMATS);
    format->protocol_whitelist = av_strdup("none");
    const int opened = mInput.Open(format); // frees it if it fails
    // Without a complaint, or with this code, the file wasn't recognised at all. Other failures
    // are described by `Check`.
    if (opened < 0 && (complaint.empty() || opened == AVERROR(EINVAL)))
        throw std::runtime_error("it is no movie of a known kind");
    Check(opened);
    // Owned only from here on, as a failed opening has freed it already.
    mFormat.reset(format);
    Examine();
    // `Open` turns its own track on again, so packets of the others needn't be read out.
    for (unsigned i = 0; i < format->nb_streams; ++i) format->streams[i]->discard = AVDISCARD_ALL;
    // A length that is merely estimated, such as one from the bit rate, is left out: `CheckEnd`
    // would take a whole movie for a broken one.
    if (format->duration != AV_NOPTS_VALUE && format->duration_estimation_method == AVFMT_DURATION_FROM_STREAM)
        mLength = double(format->duration) / AV_TIME_BASE;
    Open(mPictures, AVMEDIA_TYPE_VIDEO);
    // An attached picture is a cover, as music files have them, and no movie. Sound may be
    // missing, on the other hand, and its `Stream` then stays null.
    if (!mPictures.Stream || mPictures.Stream->disposition & AV_DISPOSITION_ATTACHED_PIC)
        throw std::runtime_error("there are no pictures in it");
    Open(mSound, AVMEDIA_TYPE_AUDIO);
}

// Looking for stream details can open decoders and decode, so this first narrows down which
// streams that is done for.
void FileMovie::Examine()
{
    constexpr unsigned MOST_UNKNOWN = 16; // streams of a kind that only their content tells about
    std::map<AVMediaType, unsigned> unknown;
    const AVStream *const pictures = MainStream(AVMEDIA_TYPE_VIDEO), *const sound = MainStream(AVMEDIA_TYPE_AUDIO);
    // FFmpeg wants an array with one dictionary for each stream there is at the call.
    std::vector<AVDictionary *> options(mFormat->nb_streams);
    for (unsigned i = 0; i < options.size(); ++i)
    {
        AVStream &stream = *mFormat->streams[i];
        const AVMediaType kind = stream.codecpar->codec_type;
        const AVStream *const main = kind == AVMEDIA_TYPE_VIDEO   ? pictures
                                     : kind == AVMEDIA_TYPE_AUDIO ? sound
                                                                  : nullptr;
        av_dict_set_int(&options[i], "max_pixels", MOST_PIXELS, 0);
        if (&stream == main) continue;
        // Where no main stream of a kind is known yet, its first 16 are still examined. Of 20 such
        // video streams, the last four become plain data. Subtitles are set aside at once.
        if (!main && kind != AVMEDIA_TYPE_SUBTITLE && unknown[kind] < MOST_UNKNOWN)
        {
            ++unknown[kind];
            continue;
        }
        stream.codecpar->codec_type = AVMEDIA_TYPE_DATA; // what is no stream of the film is not decoded
        stream.codecpar->codec_id = AV_CODEC_ID_NONE;
        stream.discard = AVDISCARD_ALL;
    }
    // Some containers reveal further streams only while they are read, and this limits how many
    // may be added.
    mFormat->max_streams = int(mFormat->nb_streams + MOST_UNKNOWN);
    const int result = avformat_find_stream_info(mFormat.get(), options.data());
    // Freed before `Check`, which may throw.
    for (AVDictionary *&one : options) av_dict_free(&one);
    Check(result);
}

const AVStream *FileMovie::MainStream(AVMediaType aKind) const
{
    const AVStream *main = nullptr;
    std::tuple<int, int, bool, int64_t> most;
    for (unsigned i = 0; i < mFormat->nb_streams; ++i)
    {
        const AVStream &stream = *mFormat->streams[i];
        const AVCodecParameters &about = *stream.codecpar;
        // Streams without a size, or without a rate and channels, can't be compared yet.
        const bool isKnown = about.width > 0 || (about.sample_rate > 0 && about.ch_layout.nb_channels > 0);
        if (about.codec_type != aKind || stream.disposition & AV_DISPOSITION_ATTACHED_PIC || !isKnown ||
            !avcodec_find_decoder(about.codec_id))
            continue;
        constexpr int FOR_FEW = AV_DISPOSITION_HEARING_IMPAIRED | AV_DISPOSITION_VISUAL_IMPAIRED;
        // If it tells: photos have one. Where none is told, the first track is the main one.
        const int entries = std::min(avformat_index_get_entries_count(&stream), 5);
        // Compared from left to right. A default track for everybody gets 2 in the first place,
        // one that is only either of these gets 1. Then index entries count, up to five, so that a
        // single photo loses to a film but a longer track gains nothing. Codecs that build on
        // other pictures come next, and the bit rate last.
        const std::tuple worth(!(stream.disposition & FOR_FEW) + !!(stream.disposition & AV_DISPOSITION_DEFAULT),
                               entries, !(avcodec_descriptor_get(about.codec_id)->props & AV_CODEC_PROP_INTRA_ONLY),
                               entries ? about.bit_rate : 0);
        // On a tie, the earlier track stays.
        if (main && worth <= most) continue;
        main = &stream;
        most = worth;
    }
    return main;
}

void FileMovie::Open(Track &aTrack, AVMediaType aKind)
{
    const AVCodec *codec = nullptr;
    const int number = av_find_best_stream(mFormat.get(), aKind, -1, -1, &codec, 0);
    if (number < 0) return;
    aTrack.Stream = mFormat->streams[number];
    aTrack.Stream->discard = AVDISCARD_DEFAULT;
    aTrack.Codec.reset(avcodec_alloc_context3(codec));
    Check(avcodec_parameters_to_context(aTrack.Codec.get(), aTrack.Stream->codecpar));
    // The decoder needs the unit in which the packets' times are given.
    aTrack.Codec->pkt_timebase = aTrack.Stream->time_base;
    aTrack.Codec->max_pixels = MOST_PIXELS;
    // Half of the processor's threads, from one to four: 6 give 3, and 16 give 4. If their number
    // is unknown, it is told as 0 and gives 1.
    if (aKind == AVMEDIA_TYPE_VIDEO)
        aTrack.Codec->thread_count = int(std::clamp(std::thread::hardware_concurrency() / 2, 1u, 4u));
    Check(avcodec_open2(aTrack.Codec.get(), codec, nullptr));
}

// Gives the track's next packet, or null at the end of the file. Packets of both tracks are mixed
// in the file, so those met on the way are kept for the other one, and those of further streams
// are dropped.
PacketHandle FileMovie::NextPacket(Track &aTrack)
{
    while (aTrack.Waiting.empty())
    {
        PacketHandle packet(av_packet_alloc());
        if (av_read_frame(mFormat.get(), packet.get()) < 0) return nullptr; // `CheckEnd` knows whether it's too early
        for (Track *track : {&mPictures, &mSound})
        {
            if (!track->Stream || track->Stream->index != packet->stream_index) continue;
            // Counts what waits for both tracks together, and goes down again below when a packet
            // is handed out.
            mWaiting += size_t(packet->size);
            if (mWaiting > MOST_WAITING) throw std::runtime_error("its sound is too far from its pictures");
            track->Waiting.push_back(std::move(packet));
            break;
        }
    }
    PacketHandle packet = std::move(aTrack.Waiting.front());
    aTrack.Waiting.pop_front();
    mWaiting -= size_t(packet->size);
    return packet;
}

bool FileMovie::Decode(Track &aTrack)
{
    const auto isGood = [&](int aResult)
    {
        // These two codes are no faults: the decoder wants another packet, or has given its last
        // frame.
        if (aResult >= 0 || aResult == AVERROR(EAGAIN) || aResult == AVERROR_EOF) return aResult >= 0;
        // Up to ten failures in a row are passed over, and the eleventh ends the movie. A decoded
        // frame starts the count again.
        if (++aTrack.Faults > MOST_FAULTS) Check(aResult);
        return false;
    };
    while (!aTrack.HasEnded)
    {
        const int result = avcodec_receive_frame(aTrack.Codec.get(), mFrame.get());
        if (isGood(result))
        {
            aTrack.Faults = 0;
            return true;
        }
        // At the end of the file, the packet is null, which makes the decoder give out the frames
        // it still holds and then report its end. After a fault, the next packet is sent just the
        // same, so a damaged piece is skipped.
        if (result != AVERROR_EOF) isGood(avcodec_send_packet(aTrack.Codec.get(), NextPacket(aTrack).get()));
        else
        {
            // Set before `CheckEnd`, which asks for it.
            aTrack.HasEnded = true;
            CheckEnd();
        }
    }
    return false;
}

void FileMovie::CheckEnd() const
{
    if (mPictures.HasEnded && mPictures.Next <= 0) throw std::runtime_error("none of its pictures can be read");
    // One track may be shorter than the other, so the length is judged when both are over.
    if (!mPictures.HasEnded || (HasSound() && !mSound.HasEnded)) return;
    // Leaves 2% and a second for inexact lengths: of 100 seconds told, at least 97 must be there.
    if (End() < mLength * 0.98 - 1)
        throw std::runtime_error("it breaks off after " + std::to_string(int(End())) + " of " +
                                 std::to_string(int(mLength)) + " seconds");
}

double FileMovie::Place(Track &aTrack, double aLength)
{
    const auto seconds = [](int64_t aTime, const AVStream &aStream)
    { return aTime == AV_NOPTS_VALUE ? 0 : double(aTime) * av_q2d(aStream.time_base); };
    // Sound is measured from the first picture too, which keeps any offset between them.
    const double begin = seconds(mPictures.Stream->start_time, *mPictures.Stream);
    const int64_t told = mFrame->best_effort_timestamp;
    double time = seconds(told, *aTrack.Stream) - begin;
    const double latest = std::max(mLength, aTrack.Next) + LONGEST_GAP; // a wrong one could mean years
    // A time that is missing, doesn't go forward or lies too far ahead is replaced by the end of
    // the piece before. After a picture at 2.00 that lasts 0.04, one marked 1.96 is put at 2.04.
    if (told == AV_NOPTS_VALUE || time <= aTrack.Last || time > latest) time = aTrack.Next;
    aTrack.Last = time;
    aTrack.Next = time + aLength;
    return time;
}

bool FileMovie::Read(MoviePicture &aPicture, bool aIsLate)
{
    // Set for each picture, so that the decoder stops leaving any out as soon as they are in time
    // again.
    mPictures.Codec->skip_frame = aIsLate ? AVDISCARD_NONREF : AVDISCARD_DEFAULT;
    if (!Decode(mPictures)) return false;
    const AVRational rate = av_guess_frame_rate(mFormat.get(), mPictures.Stream, mFrame.get());
    // How long a picture lasts, at most a second; without a usable rate, as at 25 pictures a
    // second.
    const double usual = rate.num > 0 && rate.den > 0 ? std::min(1 / av_q2d(rate), 1.) : 0.04;
    aPicture.Time = Place(mPictures, usual);
    Convert(aPicture);
    return true;
}

void FileMovie::Convert(MoviePicture &aTo)
{
    const AVFrame &from = *mFrame;
    // Asked for each picture, as the size can change within a stream.
    const int width = from.width, height = from.height;
    if (width <= 0 || height <= 0 || width > MOST || height > MOST)
        throw std::runtime_error("its pictures have " + std::to_string(width) + " x " + std::to_string(height) +
                                 " pixels, and 4096 are the most");
    // The old scaler is given up first, because this call either returns it or frees it and makes
    // another.
    mScaler.reset(sws_getCachedContext(mScaler.release(), width, height, AVPixelFormat(from.format), width, height,
                                       AV_PIX_FMT_RGBA, SWS_BILINEAR, nullptr, nullptr, nullptr));
    if (!mScaler) throw std::runtime_error("its pictures have colours of an unknown kind");
    // Film often uses only a part of the range of values, and the result is to use all of it.
    // Brightness stays at 0, and contrast and saturation at one, which is `1 << 16` in this
    // notation.
    sws_setColorspaceDetails(mScaler.get(), ColorsOf(from), NumberOf(from.color_range) == AVCOL_RANGE_JPEG,
                             sws_getCoefficients(SWS_CS_DEFAULT), 1, 0, 1 << 16, 1 << 16);

    aTo.Width = width;
    aTo.Height = height;
    // A width of 1000 gives rows of 1024 pixels.
    aTo.RowLength = (width + 31) / 32 * 32; // the scaler writes whole blocks
    const AVRational stretch = av_guess_sample_aspect_ratio(mFormat.get(), mPictures.Stream, mFrame.get());
    aTo.Stretch = stretch.num > 0 && stretch.den > 0 ? float(av_q2d(stretch)) : 1;
    const int row = aTo.RowLength * 4;
    aTo.Pixels.resize(size_t(row) * size_t(height));
    // Starts at the last row and steps backwards, which turns the picture to run from the bottom
    // up.
    uint8_t *const to[4] = {aTo.Pixels.data() + ptrdiff_t(row) * (height - 1)};
    const int steps[4] = {-row};
    sws_scale(mScaler.get(), from.data, from.linesize, 0, height, to, steps);
}

void FileMovie::UseResampler()
{
    AVFrame &from = *mFrame;
    // The resampler keeps samples from one piece to the next, so it is made anew only when the
    // sound's form changes.
    if (from.sample_rate == mRate && from.ch_layout.nb_channels == mChannels && from.format == mSampleKind) return;
    mRate = from.sample_rate;
    if (!IsRate(mRate))
        throw std::runtime_error("its sound has " + std::to_string(mRate) + " samples a second, and that can't be");
    mChannels = from.ch_layout.nb_channels;
    mSampleKind = from.format;
    // Some files tell only the number of channels, and the usual layout for that number is taken.
    if (from.ch_layout.order == AV_CHANNEL_ORDER_UNSPEC) av_channel_layout_default(&from.ch_layout, mChannels);
    AVChannelLayout both{};
    av_channel_layout_default(&both, 2);
    SwrContext *made = nullptr;
    Check(swr_alloc_set_opts2(&made, &both, AV_SAMPLE_FMT_FLT, RATE, &from.ch_layout, AVSampleFormat(mSampleKind),
                              mRate, 0, nullptr));
    // Owned before it is initialised, so that it is freed if `Check` throws.
    mResampler.reset(made);
    Check(swr_init(made));
}

bool FileMovie::ReadPiece()
{
    if (!Decode(mSound)) return false;
    UseResampler();
    // An upper bound that includes what the resampler still holds; the piece is cut to the true
    // count afterwards.
    const int most = swr_get_out_samples(mResampler.get(), mFrame->nb_samples);
    Check(most);
    mPiece.resize(size_t(most));
    auto *to = reinterpret_cast<uint8_t *>(mPiece.data());
    const int count = swr_convert(mResampler.get(), &to, most, const_cast<const uint8_t **>(mFrame->extended_data),
                                  mFrame->nb_samples);
    Check(count);
    mPiece.resize(size_t(count));

    const double time = Place(mSound, double(mFrame->nb_samples) / std::max(mFrame->sample_rate, 1));
    // How far the piece's place lies behind the samples given so far, or before them if negative.
    const int64_t gap = std::llround(time * RATE) - mSamples;
    // The first piece is put exactly in place, later ones only when off by more than 960 samples.
    // A gap of 2400 puts as much silence before the piece, and one of -1200 cuts its first 1200
    // samples.
    if (mSamples == 0 || std::abs(gap) > SHIFT * RATE)
    {
        mSilence = std::max<int64_t>(gap, 0);
        mPiece.erase(mPiece.begin(), mPiece.begin() + std::clamp<int64_t>(-gap, 0, count));
    }
    mSamples += mSilence + std::ssize(mPiece);
    return true;
}

bool FileMovie::Read(std::vector<Sample> &aSound)
{
    // A new piece is read only when the last one and the silence before it are used up. `mSilence`
    // is therefore 0 when `ReadPiece` begins.
    if (mSilence == 0 && mPiece.empty() && !ReadPiece()) return false;
    // Silence of 2.5 seconds takes three calls, of 1, 1 and 0.5 seconds, and the piece itself
    // follows with the fourth.
    if (mSilence > 0)
    {
        const int64_t count = std::min<int64_t>(mSilence, RATE); // a second at a time, as silence can be long
        aSound.resize(aSound.size() + size_t(count));
        mSilence -= count;
        return true;
    }
    aSound.insert(aSound.end(), mPiece.begin(), mPiece.end());
    mPiece.clear();
    return true;
}
}

// Has a plain C name and is visible outside, as `Movie::Open` looks it up by that name in the
// loaded library. The caller owns the result.
extern "C" __attribute__((visibility("default"))) Engine::Movie *OpenMovie(const Engine::Movie::Source &aSource,
                                                                           const std::atomic<bool> &aIsToEnd)
{
    return new Engine::FileMovie(aSource, aIsToEnd);
}
