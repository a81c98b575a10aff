/*
 * Runs HeapDumper over small graphs of described C++ classes, engine objects and Lua tables, and
 * searches its text report for exact lines. The fixture sets up a Lua environment and a folder to
 * write to; Report makes one dump, reads it back and strips its numbering, and NewIn cuts out the
 * part on what is new. A report is compared with the one before it, so several tests call Report
 * for a base, change something and call it again. Sizes such as 48 for a Crate follow from the
 * layout of the standard library's types, so another library may need other numbers.
 */
#include "client/console/HeapDumper.h"

#include "client/core/Log.h"
#include "client/lua/LuaGlobalState.h"
#include "engine/assets/Asset.h"
#include "engine/core/Describe.h"
#include "engine/core/Folders.h"
#include "engine/lua/LuaEnvironment.h"
#include "engine/scene/SceneObject.h"
#include "tests/support/Folder.h"

#include <gtest/gtest.h>

using namespace Engine;
using namespace Quillmark::Framework;
using LuaIntegration::LuaGlobalState;

namespace Sample
{
struct Crate
{
    std::string Label;
    std::shared_ptr<Crate> Next;
};

// These static fields are the roots from which the report reaches the crates. They outlive a test,
// so the fixture has to clear them.
struct Hold
{
    static inline std::shared_ptr<Crate> First, Again;
    static inline std::vector<std::shared_ptr<Crate>> Row;
};

// Throws when asked for its name, to see that one broken object costs a line among the errors and
// not the whole report.
struct Nameless : Asset
{
    const std::string &Name() const override { throw std::runtime_error("the paint is off"); }
};

// The report names classes and members as they are described here, as in [Sample.Hold].First.
static const auto crate = Describe<Crate>("Sample.Crate").Members<&Crate::Label, &Crate::Next>();
static const auto hold = Describe<Hold>("Sample.Hold").Members<&Hold::First, &Hold::Again, &Hold::Row>();
static const auto nameless = Describe<Nameless, Asset>("Sample.Nameless");
}

using namespace Sample;

namespace
{
class Heap : public testing::Test
{
protected:
    Heap()
    {
        // Set before the first log line and before any report, since Report looks for the files in
        // app/Log below this folder.
        Folders::Persistent = mFolder / "app";
        Log::Info("what the log itself needs is there from now on");
        LuaGlobalState::LoadLua = [](const std::string &) { return Bytes(); };
        LuaGlobalState::Instance().Init(std::vector<std::string>());
    }
    ~Heap() override
    {
        // Takes the chain apart one crate at a time: Next is moved out before its owner is freed.
        // Letting the first crate free the rest would nest destructor calls for each crate, too
        // deep for a chain of 100000.
        for (std::shared_ptr<Crate> crate = std::move(Hold::First); crate;) crate = std::exchange(crate->Next, nullptr);
        Hold::Again.reset();
        Hold::Row.clear();
        LuaGlobalState::Instance().Destroy();
        Folders::Persistent.clear();
    }

    static std::vector<Value> Run(const std::string &aScript)
    {
        return LuaGlobalState::Instance().LuaEnv()->Run(aScript, "test.lua");
    }

    /// Without the numbers, which depend on all classes there are.
    std::string Report() const
    {
        HeapDumper::Create(true);
        std::string text;
        for (const auto &file : std::filesystem::directory_iterator(mFolder / "app/Log"))
            if (file.path().filename().string().starts_with("hostenv_heap_")) // beside the log itself
            {
                text = Files::ReadText(file);
                // Removed at once, so that the next call finds just its own file.
                std::filesystem::remove(file);
            }
        // The leading newline lets tests search for a newline plus the start of a line and find
        // the first line that way too.
        std::string lines = "\n";
        // Each line must end in a newline, as the next is taken to begin right after it. Of
        // "[12][Lua]_G" the part from the second bracket on is kept, while "[Lua]_G" stays whole,
        // having no digit after its bracket.
        for (size_t at = 0; at < text.size();)
        {
            const size_t end = text.find('\n', at);
            const bool hasNumber = text[at] == '[' && isdigit(text[at + 1]);
            const size_t from = hasNumber ? text.find(']', at) + 1 : at;
            lines.append(text, from, end + 1 - from);
            at = end + 1;
        }
        return lines;
    }

    // Outlives the destructor's body, so it is still there while the Lua environment is shut down.
    const Folder mFolder;
};

// Both headings must be in the report. An empty result means that nothing counted as new.
std::string NewIn(const std::string &aReport)
{
    const std::string_view begin = "-----new:\n", end = "-------------------------error:";
    const size_t from = aReport.find(begin) + begin.size();
    return aReport.substr(from, aReport.find(end) - from);
}
size_t CountOf(const std::string &aPart, const std::string &aText)
{
    size_t count = 0;
    for (size_t at = aText.find(aPart); at != aText.npos; at = aText.find(aPart, at + 1)) ++count;
    return count;
}
}

TEST(HeapSizes, AreThoseOfTheMachine)
{
    EXPECT_EQ(TypeData::Text(5, 4, 2), 24);
    EXPECT_EQ(TypeData::Text(6, 4, 2), 28);
    EXPECT_EQ(TypeData::List(10, 4, 4) - TypeData::List(0, 4, 4), 40);
    EXPECT_EQ(TypeData::Text(5), int64_t(sizeof(std::string)));
    // What is in a text adds itself, so an object without any is as large as its class.
    const TypeData crates = TypeData::Get(ClassOf<Crate>());
    EXPECT_EQ(crates.Size + TypeData::Text(0), int64_t(sizeof(Crate)));
}

TEST_F(Heap, TellsEachThingOnceAndWhatIsNew)
{
    Hold::First = Hold::Again = std::make_shared<Crate>(Crate{"tea", nullptr});
    const std::string first = Report();
    EXPECT_NE(first.find("\n[Assembly-Hostcode][Sample.Hold].First[Crate] [] 48\n"), first.npos);
    EXPECT_NE(first.find("\n[Assembly-Hostcode][Sample.Hold].Again 48 same\n"), first.npos);
    EXPECT_NE(first.find("\n[Assembly-Hostcode][Sample.Hold].Row[List] [] 24\n"), first.npos);
    // Two pointers of 16, a list of 24 and one crate of 48 make 104, as Again leads to the crate
    // already counted under First.
    EXPECT_NE(first.find("\n[Assembly-Hostcode][Sample.Hold] [static] 104\n"), first.npos);
    EXPECT_NE(first.find("\n[Assembly-Hostcode][Quillmark.Framework.HeapDumper] ignore\n"), first.npos);
    EXPECT_NE(first.find("\nassembly:"), first.npos);
    EXPECT_EQ(NewIn(first), "");

    // The second entry is the known crate of First, so Row[0] is the one new line from this list.
    Hold::Row = {std::make_shared<Crate>(), Hold::First};
    // The line break has to become a space, or this name would split its line of the report in
    // two.
    const Ref<Asset> asset = New<Asset>("two\nlines");
    const Ref<Asset> broken = New<Nameless>();
    const std::string second = Report();
    EXPECT_EQ(NewIn(second), "[Assembly-Hostcode][Sample.Hold].Row[0][Crate] [] 48\n[UObj_two lines_" +
                                 std::to_string(asset->InstanceId()) + "] [UObj_two lines (Engine.Asset)] " +
                                 std::to_string(sizeof(Asset)) + "\n");
    EXPECT_TRUE(second.ends_with("-error:\n[Sample.Nameless, the paint is off]\n"));
    DestroyNow(asset);
    DestroyNow(broken);
}

TEST_F(Heap, GoesThroughChainsOfAnyLength)
{
    constexpr size_t COUNT = 100000;
    for (size_t i = 0; i < COUNT; ++i) Hold::First = std::make_shared<Crate>(Crate{"", std::move(Hold::First)});
    // More than there is room for on a stack of Lua's.
    Run("chain = {} for i = 2, 600000 do chain = { chain } end chain.ring = chain");
    std::string report = Report();
    // Cuts off the comparison that follows the listing, so that each crate is counted once.
    report.resize(report.find("\nassembly:"));
    EXPECT_EQ(CountOf("[Crate] [] ", report), COUNT);
    // An owner's line carries the size of what it leads to, here the whole chain: 100000 * 48 =
    // 4800000.
    EXPECT_NE(report.find("].First[Crate] [] " + std::to_string(COUNT * 48) + "\n"), report.npos);
    // A table with one array entry counts 72 and an empty one 56. The ring leads back to the
    // outermost table, which must not be walked again.
    EXPECT_NE(report.find("\n[Lua]_G.chain [] " + std::to_string(600000 * 72 + 48) + "\n"), report.npos);
    // Paths that spelled out the whole way would grow with the square of the length: about 5
    // billion characters for 100000 steps of one letter.
    EXPECT_LT(report.size(), 250u << 20);
}

TEST_F(Heap, FindsWhatScriptsHold)
{
    Run(R"(
        package.loaded["Game.Quay"] = { bottles = { {}, {}, {} } }
        local hidden = { 1 }
        package.loaded["Game.Bay"] = { open = function() return hidden end, quay = package.loaded["Game.Quay"] }
        crew = { [{ name = "Ada" }] = true, [1.5] = {}, ["two\nlines"] = {} }
        ship = Engine.SceneObject("Ship")
        waits = coroutine.create(function() local boat = { 1, 2 } coroutine.yield() end)
        coroutine.resume(waits)
        begins = coroutine.create(function() return ship end)
        weak = setmetatable({ {} }, { __mode = "v" })
        weakKeys = setmetatable({ [{}] = {} }, { __mode = "k" })
        calls = 0
        local function count() calls = calls + 1 end
        careful = setmetatable({ inside = {} }, { __index = count, __pairs = count, __len = count, __gc = count })
        sailor = setmetatable({}, { __index = package.loaded["Game.Bay"] })
    )");
    const std::string report = Report();
    // An empty table is 56 and each array entry adds 16, so hidden with one entry makes 72 and
    // boat with two makes 88. Values are reached through loaded modules, a function's captured
    // locals, table keys and the stack of a waiting coroutine.
    for (const char *line :
         {"[Lua]Game.Quay.bottles[3] [] 56", "[Lua]Game.Quay [] ", "[Lua]Game.Bay.open.hidden [] 72",
          "[Lua]Game.Bay.open [test.lua:4] ", "[Lua]_G.crew[key] [] ", "[Lua]_G.crew[1.5] [] 56",
          "[Lua]_G.crew.two lines [] 56", "[Lua]_G.ship[SceneObject] [] ", "[Lua]_G.waits.boat [] 88",
          "[Lua]_G.begins.function [test.lua:9] ", "[Lua]_G.careful.inside [] 56", "[Lua]_G.weakKeys[table] [] 56",
          "[Lua]_G.sailor [Game.Bay] "})
        EXPECT_NE(report.find("\n" + std::string(line)), report.npos) << line;
    // Weak references don't keep their targets, so these must not be told as held. The value in
    // weakKeys is a strong one and is listed above.
    EXPECT_EQ(report.find("[Lua]_G.weak[1]"), report.npos);
    EXPECT_EQ(report.find("[Lua]_G.weakKeys[key]"), report.npos);
    // Still 0, so walking careful ran none of its metamethods, which could change the game's state
    // during a report.
    EXPECT_EQ(Run("return calls")[0].ToInt32(), 0);
}

TEST_F(Heap, PutsFirstWhatHasGrownMost)
{
    Run(R"(
        log, crates, busy = {}, {}, {}
        function sail()
            for i = 1, 1000 do log[#log + 1] = "a line of the log, as long as any " .. i end
            for i = 1, 100 do crates[#crates + 1] = { i } end
            for i = 1, 1000 do busy[i] = { i } end
        end
        sail()
    )");
    Report();
    // The second sail doubles log and crates but puts new tables over the old ones of busy.
    // Collecting removes the old ones, so busy ends up no larger.
    Run("sail() collectgarbage()");
    const std::string report = Report();
    const std::string grown = report.substr(report.find("\nassembly:"));
    // The entry must begin right where the heading line ends, which makes it the first one.
    EXPECT_EQ(grown.find("\n[Lua]_G.log [+"), grown.find('\n', 1));
    // 8800 is 100 new tables of 72 plus 16 for the place of each in crates.
    EXPECT_EQ(grown.find("\n[Lua]_G.crates [+8800] "), grown.find('\n', grown.find("\n[Lua]_G.log [+") + 1));
    EXPECT_EQ(grown.find("busy [+"), grown.npos); // for as much has gone
    EXPECT_EQ(NewIn(report).find("[Lua]_G.crates[101] [] 72\n"), 0u);

    // Nothing is kept by reports, and a new environment has nothing of the old one.
    EXPECT_TRUE(Run("local w = setmetatable({ crates[1] }, { __mode = 'v' }) crates, busy, log = nil "
                    "collectgarbage() return w[1] == nil")[0]
                    .If<bool>());
    LuaGlobalState::Instance().Init(std::vector<std::string>());
    EXPECT_NE(NewIn(Report()).find("[Lua]_G "), std::string::npos);
}

TEST_F(Heap, TellsWhichPagesAreNeverGivenBack)
{
    SceneObject *layer = SceneObject::Make("Layer");
    const auto open = [&](const char *aName)
    {
        SceneObject *page = SceneObject::Make(aName);
        page->Transform().SetParent(&layer->Transform());
        SceneObject::Make("Button")->Transform().SetParent(&page->Transform());
        return page;
    };
    SceneObject *replaced = open("Map");
    open("Bag");
    Report();
    DestroyNow(replaced);
    open("Map");
    // Bag goes from one to four, which is told as 3 more. Map had one destroyed and one made, so
    // it has not grown. There are more buttons too, but they come with their pages and get no line
    // of their own.
    for (int i = 0; i < 3; ++i) open("Bag");
    const std::string report = Report();
    const std::string grown =
        report.substr(report.find("\nassembly:"), report.find("-new:") - report.find("\nassembly:"));
    EXPECT_NE(grown.find("\n[UObj_Bag_"), grown.npos) << grown;
    EXPECT_NE(grown.find("] 3 more\n"), grown.npos) << grown;
    EXPECT_EQ(grown.find("UObj_Map"), grown.npos) << grown;
    EXPECT_EQ(grown.find("UObj_Button"), grown.npos) << grown;
    DestroyNow(layer);
}

TEST_F(Heap, IsAsLargeAsLuaSays)
{
    Run(R"(
        fleet = {}
        for i = 1, 50000 do fleet[i] = { name = "ship " .. i, place = { i, i + 1 }, sail = function() return i end } end
    )");
    auto &environment = *LuaGlobalState::Instance().LuaEnv();
    // Garbage counts in Memory but is not reached by the report, so it has to go before the two
    // are compared.
    environment.CollectGarbage();
    const auto memory = double(environment.Memory());
    const std::string report = Report(), name = "\n[Lua]_G.fleet [] ";
    // The name ends in a blank, so the number starts right after it. Memory covers the whole
    // environment and not fleet alone, hence the room of 0.15.
    EXPECT_NEAR(std::stod(report.substr(report.find(name) + name.size())) / memory, 1, 0.15);
}

TEST_F(Heap, SaysWhatFailsAndLeavesNoFile)
{
    std::filesystem::remove_all(mFolder / "app/Log");
    // With a file in the way the folder can't be made, so Create has to throw. Once the file is
    // gone, the folder must be there again when Report goes through it.
    Files::Write(mFolder / "app/Log", "a file in the folder's place");
    EXPECT_THROW(HeapDumper::Create(true), std::exception);
    std::filesystem::remove(mFolder / "app/Log");
    EXPECT_NE(Report(), "");
}
