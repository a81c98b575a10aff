/*
 * Builds sets of figures by hand and checks the texts and the recording that Statistics makes of
 * them. Count takes a frame's figures with its duration, Describe turns the current ones into the
 * texts on display, and Record adds a row that TakeRecording hands out. Describe also remembers: a
 * warning mark stays for ten calls, so the tests on marks depend on how often it was called.
 */
#include "client/console/Statistics.h"

#include <gtest/gtest.h>
#include <sstream>

using namespace Engine;
using namespace Quillmark::Tools;

namespace
{
constexpr int64_t MEGABYTE = 1 << 20;

/// Numbers that are all different, so that none can stand in another's place.
Figures Sample()
{
    Figures now;
    now.Frame = {.DrawCalls = 31,
                 .KeptCalls = 12,
                 .JoinedCalls = 13,
                 .MaterialSwitches = 14,
                 .Triangles = 150'000,
                 .Vertices = 470'000,
                 .VertexUploads = {17, 18 * 1024},
                 .IndexUploads = {19, 20 * 1024},
                 .TargetSwitches = 21,
                 .ShadowCasters = 22,
                 .Buffers = {23, 24 * MEGABYTE},
                 .Textures = {25, 26 * MEGABYTE},
                 .RenderTextures = {27, 28 * MEGABYTE},
                 .Layout = 0.001,
                 .Meshes = 0.0025,
                 .Submission = 0.004,
                 .Skinning = 1.2345678,
                 .Work = 0.0093,
                 .Presentation = 0.002};
    now.Pooled = 41;
    now.Copies = 42;
    now.HeldByLua = 43;
    now.Pages = 44;
    now.PageAssets = 45;
    now.Assets = 46;
    now.Bundles = 47;
    now.Allocated = 50 * MEGABYTE;
    now.Reserved = 61 * MEGABYTE;
    now.Resident = 100 * MEGABYTE;
    now.MostResident = 120 * MEGABYTE;
    now.Lua = 7 * MEGABYTE;
    now.Collections = 48;
    now.Releases = 49;
    return now;
}
}

TEST(Statistics, TellWhatTheGameCosts)
{
    Statistics statistics;
    Figures now = Sample();
    // Times are shown per frame and not summed: four frames with 4 ms of Submission still give
    // 4ms. A single count of a whole second in the recording test leads to the same drawing
    // figures.
    for (int i = 0; i < 4; ++i) statistics.Count(now, 0.25);
    Statistics::Texts texts = statistics.Describe(now);
    EXPECT_EQ(texts.Pools, "pool:41,goAstRef:42");
    EXPECT_EQ(texts.HeldByLua, "vardoObj:43");
    EXPECT_EQ(texts.PageAssets, "UIAstRef:45");
    EXPECT_EQ(texts.Assets, "Ast/Bundle:46/47,UI:44");
    // Some figures are derived: here 61 reserved less 50 allocated leaves 11M. Further down, 24 +
    // 26 + 28 gives 78M for the card, and 78 + 61 gives 139M for everything.
    EXPECT_EQ(texts.Heap, "使用/申请:50/61M,临时:11M");
    EXPECT_EQ(texts.Program, "Hostcode:100/120M,LUA:7M,GC:48次,9ms,-");
    EXPECT_EQ(texts.Drawing, "渲染cpu:7ms(3ms/13,4ms/14)");
    EXPECT_EQ(texts.Card, "GFX:78M,全部内存:139M<49次全释放>");
    EXPECT_EQ(texts.Frame, "  SetPassCall/DrawCall : 14 / 31(12,0,13[2.500ms])  \n"
                           "  三角形/顶点数 : 15万 / 47万  \n"
                           "  RenderTexture 个数/内存/当帧变化数 : 27个 / 28MB / 21个  \n"
                           "  Buffer 个数/内存 : 23个 / 24MB  \n"
                           "  当帧 Cpu->Gpu vertex/index Buffer 个数/大小 : 17个/18KB,19个/20KB\n"
                           "  Shadow Casters : 22次 ，Skin : 1,234.568ms/0.000ms\n");

    const std::vector<std::string> loads{"ship", "flag", "crew", "flag"};
    // Four loads give the [4] after the pools. In the frame's text equal names are joined, the
    // most frequent first, and ties keep the order of loading: ship before crew.
    now.SyncLoads = loads;
    now.PoolsEmptyThemselves = false;
    now.Placed = 5;
    texts = statistics.Describe(now);
    EXPECT_EQ(texts.Pools, "pool:41x,goAstRef:42,[4]");
    EXPECT_TRUE(texts.Program.ends_with(",9ms,5")) << texts.Program;
    EXPECT_TRUE(texts.Frame.ends_with("\n2个 : flag\n1个 : ship\n1个 : crew\n")) << texts.Frame;
}

/// What stands behind the usual text: for how long the game waited for card and screen, or they for the game.
TEST(Statistics, MarkFramesThatAreLate)
{
    constexpr const char *USUAL = "渲染cpu:0ms(0ms/0,0ms/0)";
    struct Case
    {
        double Work, Presentation; // in ms; a frame has 16.7
        const char *Mark;
    };
    // 3 + 20 passes 16.7 by 6.3, shown as 6ms, and 14 + 30 passes it by 27.3, shown as 27ms. 3 +
    // 13.7 just fills the frame and gets no mark.
    for (const auto &[work, presentation, mark] : std::initializer_list<Case>{
             {3, 2, ""},
             {3, 13.7, ""}, // until the screen is ready
             {24, 0.5, "-C:0ms,7ms  .........."},
             {3, 20, "G-:0ms,6ms  .........."},
             {14, 30, "G-:0ms,27ms  .........."},
             {24, 5, "XX .........."},
         })
    {
        // New for each case, as a mark would otherwise stay on for the cases after it.
        Statistics statistics;
        Figures now;
        now.Frame.Work = work / 1000;
        now.Frame.Presentation = presentation / 1000;
        EXPECT_EQ(statistics.Describe(now).Drawing, std::string(USUAL) + mark) << work << " and " << presentation;
    }
}

TEST(Statistics, KeepMarksForTenFrames)
{
    Statistics statistics;
    Figures now;
    const auto mark = [&](int32_t aLuaTime)
    {
        now.LuaTime = aLuaTime;
        const std::string text = statistics.Describe(now).Card;
        // The first '>' ends the usual text. The one in <2> comes later and so stays in the mark.
        return text.substr(text.find('>') + 1);
    };
    // 20 ms are still allowed and 21 are 1 over. A new overrun replaces the mark and starts again
    // at ten dots, and each call without one takes a dot away.
    EXPECT_EQ(mark(20), "");
    EXPECT_EQ(mark(21), "Lua超时:1ms ..........");
    EXPECT_EQ(mark(3), "Lua超时:1ms .........");
    EXPECT_EQ(mark(50), "Lua超时:30ms ..........");
    for (size_t dots = 9; dots > 0; --dots) EXPECT_EQ(mark(3), "Lua超时:30ms " + std::string(dots, '.'));
    EXPECT_EQ(mark(3), "");

    const std::vector<std::string> loads{"ship", "flag"};
    now.SyncLoads = loads;
    EXPECT_EQ(mark(25), "Lua超时:5ms <2> ..........");
}

TEST(Statistics, RecordThirtyColumns)
{
    Statistics statistics;
    const Figures now = Sample();
    statistics.Count(now, 1);
    // Blanks part the columns, so the blank and the line break in a name become underscores. An
    // empty name still has its column, which is why the second row begins with a blank.
    statistics.Record(now, "Main page\n", "59.5");
    statistics.Record(now, "", "60.0");
    std::istringstream rows(statistics.TakeRecording());
    const std::string rest = " 41 42 0 43 45 46 47 44 50 61 11 100 120 7 78 139 7 3 13 4 14 14 31 12 0 13 2.500ms 9ms";
    std::string row;
    std::getline(rows, row);
    EXPECT_EQ(row, "Main_page_ 59.5" + rest);
    EXPECT_EQ(std::ranges::count(row, ' '), 29);
    std::getline(rows, row);
    EXPECT_EQ(row, " 60.0" + rest);
    EXPECT_FALSE(std::getline(rows, row));
    // Taking the rows also empties the recording.
    EXPECT_EQ(statistics.TakeRecording(), "");
}
