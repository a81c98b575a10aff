/*
 * Turns the figures of each frame into texts for a panel and rows for a recording. Count adds up
 * the drawing costs and forms their mean about once a second, and Describe and Record both show
 * that mean beside the current frame's own figures, so it lags behind them. Describe also moves
 * the two fading marks on, so it should run once a frame. Record gathers rows until TakeRecording
 * hands them over.
 */
#include "client/console/Statistics.h"

#include <algorithm>
#include <map>
#include <vector>

using namespace Engine;

namespace Quillmark::Tools
{
namespace
{
/// Texts and whole numbers, one behind the other.
template <class... Args>
std::string Text(const Args &...aParts)
{
    std::string text;
    const auto add = [&](const auto &aPart)
    {
        // A double would get six decimals here, so callers turn times into text or whole numbers
        // first.
        if constexpr (std::is_arithmetic_v<std::decay_t<decltype(aPart)>>) text += std::to_string(aPart);
        else text += aPart;
    };
    (add(aParts), ...);
    return text;
}

// Rounds down: a byte less than 2 MB shows as 1.
int64_t Megabytes(int64_t aBytes) { return aBytes / (1 << 20); }

// Cuts off fractions, so 0.0167 s gives "16ms" and anything below a millisecond "0ms", which
// LateMark relies on.
std::string WholeMs(double aSeconds) { return Text(int64_t(aSeconds * 1000), "ms"); }

/// Milliseconds with three decimals, and a comma before each three whole digits.
std::string Ms(double aSeconds)
{
    char digits[32];
    std::snprintf(digits, sizeof digits, "%.3f", aSeconds * 1000);
    std::string text = digits;
    // Goes from the point to the left. 1234567.000 has its point at 7, so commas go in at 4 and at
    // 1: "1,234,567.000". What lies left of a comma keeps its place, so the next step still fits.
    for (size_t place = text.find('.'); place > 3;) text.insert(place -= 3, ",");
    return text + "ms";
}

/// The bytes that the frame takes on the graphics card.
int64_t CardBytes(const FrameCost &aFrame)
{
    return aFrame.Textures.Bytes + aFrame.RenderTextures.Bytes + aFrame.Buffers.Bytes;
}

/// Why the frame took longer than it should: for so long card and screen waited for the game, or the game for them.
std::string LateMark(const FrameCost &aFrame)
{
    // Without a target rate 60 frames a second are assumed, about 16.67 ms each. A negative value
    // means that the work was done in time.
    const double due = 1.0 / (Time::TargetFrameRate > 0 ? Time::TargetFrameRate : 60), late = aFrame.Work - due;
    // At 60 frames a second, work of 20 ms is 3 ms late, which with no presentation gives
    // "-C:0ms,3ms ". Work of 15 ms with a presentation of 4 ms gives "G-:0ms,2ms ", since only
    // 2.33 ms of it lie past the due time. If both are late, the mark is "XX".
    const std::string game = WholeMs(std::max(late, 0.0)),
                      card = WholeMs(std::clamp(late + aFrame.Presentation, 0.0, aFrame.Presentation));
    const bool isGame = game != "0ms", isCard = card != "0ms";
    if (isGame && isCard) return "XX";
    if (isGame) return "-C:0ms," + game + " ";
    return isCard ? "G-:0ms," + card + " " : "";
}

/// Names each key once, with how often it is there; the most frequent ones first.
std::string CountEach(std::span<const std::string> aKeys)
{
    // Keeps the keys in the order of their first appearance, while the map tells where each one
    // stands. Both only view the strings of aKeys, which outlive them.
    std::vector<std::pair<std::string_view, int32_t>> counts;
    std::map<std::string_view, size_t> places;
    for (const std::string &key : aKeys)
    {
        const auto [found, isNew] = places.emplace(key, counts.size());
        if (isNew) counts.emplace_back(key, 0);
        ++counts[found->second].second;
    }
    // Stable, so keys with equal counts keep that order: b, a, a, c gives a twice, then b, then c.
    std::ranges::stable_sort(counts, std::greater(), [](const auto &aEntry) { return aEntry.second; });
    std::string text;
    for (const auto &[key, count] : counts) text += Text(count, "个 : ", key, "\n");
    return text;
}

std::string DescribeFrame(const FrameCost &aFrame)
{
    const auto kilobytes = [](const FrameCost::Load &aLoad) { return aLoad.Bytes / 1024; };
    // 万 is ten thousand, so 25,999 triangles show as 2万.
    return Text("  SetPassCall/DrawCall : ", aFrame.MaterialSwitches, " / ", aFrame.DrawCalls, "(", aFrame.KeptCalls,
                ",0,", aFrame.JoinedCalls, "[", Ms(aFrame.Meshes), "])  \n") +
           Text("  三角形/顶点数 : ", aFrame.Triangles / 10000, "万 / ", aFrame.Vertices / 10000, "万  \n") +
           Text("  RenderTexture 个数/内存/当帧变化数 : ", aFrame.RenderTextures.Count, "个 / ",
                Megabytes(aFrame.RenderTextures.Bytes), "MB / ", aFrame.TargetSwitches, "个  \n") +
           Text("  Buffer 个数/内存 : ", aFrame.Buffers.Count, "个 / ", Megabytes(aFrame.Buffers.Bytes), "MB  \n") +
           Text("  当帧 Cpu->Gpu vertex/index Buffer 个数/大小 : ", aFrame.VertexUploads.Count, "个/",
                kilobytes(aFrame.VertexUploads), "KB,", aFrame.IndexUploads.Count, "个/",
                kilobytes(aFrame.IndexUploads), "KB\n") +
           Text("  Shadow Casters : ", aFrame.ShadowCasters, "次 ，Skin : ", Ms(aFrame.Skinning), "/0.000ms\n");
}
}

std::string Statistics::Mark::Show(const std::string &aNew)
{
    constexpr int32_t FRAMES = 10;
    // Counts down first, so a new text shows with ten dots, then with nine, and is gone at the
    // tenth call after it. That leaves time to read what happened in a single frame. Another new
    // text replaces it at once and starts again at ten.
    mDots = std::max(mDots - 1, 0);
    if (!aNew.empty())
    {
        mLatest = aNew;
        mDots = FRAMES;
    }
    return mDots > 0 ? mLatest + " " + std::string(size_t(mDots), '.') : "";
}

void Statistics::Count(const Figures &aNow, double aSeconds)
{
    const FrameCost &frame = aNow.Frame;
    mSum.Joining += frame.Layout + frame.Meshes;
    mSum.Submission += frame.Submission;
    mSum.Joined += frame.JoinedCalls;
    mSum.Switches += frame.MaterialSwitches;
    ++mFrames;
    mSecond += aSeconds;
    // Until a whole second has gathered, the previous mean stays in use, which keeps the shown
    // numbers steady.
    if (mSecond < 1) return;
    // The frame has been counted above, so the divisor is at least 1.
    mMean = {mSum.Joining / double(mFrames), mSum.Submission / double(mFrames), mSum.Joined / mFrames,
             mSum.Switches / mFrames};
    // All three start afresh together; a sum kept beyond its frames would spoil the next mean.
    mSum = {};
    mSecond = 0;
    mFrames = 0;
}

Statistics::Texts Statistics::Describe(const Figures &aNow)
{
    constexpr int32_t SLOW = 20; // ms
    const size_t loads = aNow.SyncLoads.size();
    // Scripts that take 35 ms are 15 over the limit: "Lua超时:15ms", or "Lua超时:15ms <2>" if two
    // assets were loaded synchronously in that frame.
    const int32_t slow = aNow.LuaTime - SLOW;
    const std::string script = slow <= 0   ? ""
                               : loads > 0 ? Text("Lua超时:", slow, "ms <", loads, ">")
                                           : Text("Lua超时:", slow, "ms");
    // A negative value means that there is no number to show.
    const std::string placed = aNow.Placed < 0 ? "-" : std::to_string(aNow.Placed);
    const int64_t card = CardBytes(aNow.Frame);
    return {
        .Pools = Text("pool:", aNow.Pooled, aNow.PoolsEmptyThemselves ? "" : "x", ",goAstRef:", aNow.Copies,
                      loads > 0 ? Text(",[", loads, "]") : ""),
        .HeldByLua = Text("vardoObj:", aNow.HeldByLua),
        .PageAssets = Text("UIAstRef:", aNow.PageAssets),
        .Assets = Text("Ast/Bundle:", aNow.Assets, "/", aNow.Bundles, ",UI:", aNow.Pages),
        .Heap = Text("使用/申请:", Megabytes(aNow.Allocated), "/", Megabytes(aNow.Reserved),
                     "M,临时:", Megabytes(aNow.Reserved - aNow.Allocated), "M"),
        .Program = Text("Hostcode:", Megabytes(aNow.Resident), "/", Megabytes(aNow.MostResident), "M,LUA:",
                        Megabytes(aNow.Lua), "M,GC:", aNow.Collections, "次,", WholeMs(aNow.Frame.Work), ",", placed),
        .Drawing =
            Text("渲染cpu:", WholeMs(mMean.Joining + mMean.Submission), "(", WholeMs(mMean.Joining), "/", mMean.Joined,
                 ",", WholeMs(mMean.Submission), "/", mMean.Switches, ")", mLate.Show(LateMark(aNow.Frame))),
        .Card = Text("GFX:", Megabytes(card), "M,全部内存:", Megabytes(aNow.Reserved + card), "M<", aNow.Releases,
                     "次全释放>", mSlowScript.Show(script)),
        .Frame = DescribeFrame(aNow.Frame) + CountEach(aNow.SyncLoads),
    };
}

void Statistics::Record(const Figures &aNow, const std::string &aTag, const std::string &aRate)
{
    const FrameCost &frame = aNow.Frame;
    std::string tag = aTag; // a column must be one word
    // Spaces and control characters become "_", so "page 1" is written as "page_1". The cast
    // matters where char is signed: the bytes of Chinese letters would be negative and be replaced
    // as well.
    std::ranges::replace_if(
        tag, [](char aLetter) { return uint8_t(aLetter) <= ' '; }, '_');
    mRows += tag + " " + aRate;
    const int64_t card = CardBytes(frame);
    const auto whole = [](double aSeconds) { return int64_t(aSeconds * 1000); };
    // The order of these is the order of the columns. Whoever reads the rows goes by position, as
    // no names are written, so the constant 0 holds a column too. The casts give the list one
    // common type.
    for (int64_t number : {aNow.Pooled,
                           aNow.Copies,
                           std::ssize(aNow.SyncLoads),
                           aNow.HeldByLua,
                           aNow.PageAssets,
                           aNow.Assets,
                           aNow.Bundles,
                           aNow.Pages,
                           Megabytes(aNow.Allocated),
                           Megabytes(aNow.Reserved),
                           Megabytes(aNow.Reserved - aNow.Allocated),
                           Megabytes(aNow.Resident),
                           Megabytes(aNow.MostResident),
                           Megabytes(aNow.Lua),
                           Megabytes(card),
                           Megabytes(aNow.Reserved + card),
                           whole(mMean.Joining + mMean.Submission),
                           whole(mMean.Joining),
                           mMean.Joined,
                           whole(mMean.Submission),
                           mMean.Switches,
                           int64_t(frame.MaterialSwitches),
                           int64_t(frame.DrawCalls),
                           int64_t(frame.KeptCalls),
                           int64_t(0),
                           int64_t(frame.JoinedCalls)})
        mRows += " " + std::to_string(number);
    // These two carry their unit, unlike the plain numbers before them, and the line break ends
    // the row.
    mRows += " " + Ms(frame.Meshes) + " " + WholeMs(frame.Work) + "\n";
}

// Leaves the rows empty, so the next recording starts anew.
std::string Statistics::TakeRecording() { return std::exchange(mRows, {}); }
}
