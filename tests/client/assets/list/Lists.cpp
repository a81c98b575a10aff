#include "client/assets/list/AssetList.h"
#include "engine/core/Console.h"
#include "engine/lua/LuaEnvironment.h"
#include "tests/support/Console.h"
#include "tests/support/Memory.h"

#include <gtest/gtest.h>
#include <random>

using namespace Engine;
using namespace Quillmark::AssetManager::ResourceProvider;

namespace
{
const std::string WHOLE = "1.0.37\n;Bundle\n"
                          "+ui.9f2c.ab 48213 1,2\nAssets/UI\nMain.objtpl\nIcons/sword.png\n"
                          "+shared.01ab.ab 7\nAssets/X/y.mat\n"
                          "+empty.22cd.ab 5 1\n"
                          ";movie\nintro.77ab.ogv 4294967296\n"
                          ";sqlite\nheroes.55.db 10240\nplaces.56.db 3\n"
                          "#notes\nany text\n\n+ even this\n";

/// Loaded, or with what the log said.
std::string Load(const std::string &aText, AssetList &aList)
{
    std::string reasons;
    const Delegate<void(const std::string &, const std::string &, ELine)> listen =
        [&](const std::string &aLine, const std::string &, ELine aKind)
    {
        if (aKind != ELine::PLAIN) reasons += aLine.substr(aLine.find(']') + 1) + "|";
    };
    const ExpectedLine any("");
    Console::Warn("begin");
    Console::OnLine += listen;
    const bool isLoaded = aList.Init(aText) && aList.Load();
    Console::OnLine -= listen;
    return isLoaded ? "loaded" + reasons : reasons;
}
}

TEST(AssetList, ReadsAndWritesTheSameText)
{
    AssetList list;
    ASSERT_EQ(Load(WHOLE, list), "loaded");
    std::string bundle, file;
    std::vector<std::string> needed;
    EXPECT_TRUE(list.GetBundleOfAsset("Assets/UI/Icons/sword.png", bundle));
    EXPECT_EQ(bundle, "ui.9f2c.ab");
    EXPECT_TRUE(list.GetDependentBundlesOfBundle(bundle, needed));
    EXPECT_EQ(needed, (std::vector<std::string>{"shared.01ab.ab", "empty.22cd.ab"}));
    EXPECT_TRUE(list.IsAssetExist("Assets/X/y.mat"));
    EXPECT_FALSE(list.IsAssetExist("Assets/UI"));
    EXPECT_FALSE(list.IsAssetExist("assets/x/y.mat"));
    EXPECT_TRUE(list.GetResFileByName("sqlite", "heroes.db", file));
    EXPECT_EQ(file, "heroes.55.db");
    EXPECT_FALSE(list.GetResFileByName("movie", "heroes.db", file));
    EXPECT_EQ(file, "");

    // The bundles stand in the order of their names then, and so do the numbers.
    const std::string written = list.Serialize();
    EXPECT_NE(written.find("+ui.9f2c.ab 48213 0,1\n"), std::string::npos) << written;
    AssetList again;
    ASSERT_EQ(Load(written, again), "loaded");
    EXPECT_EQ(again.Serialize(), written);

    AssetList bare;
    ASSERT_EQ(Load("1.0.0\n;Bundle\n+a.1.ab 1\nAssets/a\n;misc\n#notes\ntext\n", bare), "loaded");
    bare.SetResFileMap({});
    ASSERT_EQ(Load(bare.Serialize(), again), "loaded");
    EXPECT_EQ(again.Serialize(), bare.Serialize()) << "sections don't become assets of the last bundle";
    EXPECT_FALSE(again.IsAssetExist("#notes"));

    // Scripts need not name a folder that several assets have in common.
    auto info = std::make_shared<BundleFileInfo>();
    info->AssetSubPathArr = {"Assets/a.txt", "Lua/b.txt"};
    bare.SetBundleFileMap({{"a.1.ab", info}});
    ASSERT_EQ(Load(bare.Serialize(), again), "loaded");
    EXPECT_TRUE(again.IsAssetExist("Assets/a.txt") && again.IsAssetExist("Lua/b.txt"));
}

TEST(AssetList, TellsWhatItCantRead)
{
    const std::string head = "1.0.0\n;Bundle\n", failed = "Parse assetList failed. ";
    const std::string end = "|parse asset list failed. version:1.0.0|";
    const std::pair<std::string, std::string> cases[] = {
        {"", ""},
        {"1.0\n;Bundle\n", "invalid version:1.0|"},
        {"1.0.0\r\n;Bundle\r\n", "invalid version:1.0.0\r|"},
        {"1..0\n", "invalid version:1..0|"},
        {"1.0.0", "expect ;" + end},
        {"1.0.0\n;Bundle", "expect Bundle" + end},
        {head + "+a", "expect space|" + failed + "a" + end},
        {head + "+a.1.ab 5 x\n", "expect LF|" + failed + "x\n" + end},
        {head + "+a.1.ab 5\nAssets", "expect LF|" + failed + "Assets" + end},
        {head + "+a.1.ab 5 1\n", "invalid deps for bundle:a.1.ab dep:1" + end},
        {head + "+a.1.ab 5 99999999999999999999\n", "invalid deps for bundle:a.1.ab dep:9223372036854775807" + end},
        {head + "+a.1.ab 5\n+a.1.ab 5\n", "already has bundle a.1.ab|" + failed + end},
        {head + ";misc", "expect LF|" + failed + "misc" + end},
        {head + ";misc\na.1.b", "expect space|" + failed + "a.1.b" + end},
        {head + ";misc\na.b 5\n", "invalid file a.b|"},
        {head + ";misc\na.1.b 5\na.2.b 5\n", "there are two files misc:a.b|"},
        {head + "+a.1.ab 5\nAssets/a\n+b.1.ab 5\nAssets/a\n", "the bundles "},
        {head + ";misc\n#notes\ntext", "expect LF|" + failed + "text" + end},
        {head, "loaded"},
        {head + "+a.1.ab 5", "loaded"},
        {head + "+a.1.ab 5 ,0,,\n", "loadeda.1.ab dependent self|"},
        {"1.0.0\nwhatever;\n+a.1.ab 5\n", "loaded"},
    };
    for (const auto &[text, outcome] : cases)
    {
        AssetList list;
        EXPECT_EQ(Load(text, list).substr(0, outcome.size()), outcome) << text;
    }
    AssetList list;
    ASSERT_EQ(Load(WHOLE, list), "loaded");
    Load("1.0.38\n;Bundle\n+a", list);
    EXPECT_TRUE(list.IsAssetExist("Assets/X/y.mat")) << "what it had stays in force";
}

TEST(AssetList, TakesInAnotherOneOrNothingOfIt)
{
    AssetList list, other, same;
    ASSERT_EQ(Load(WHOLE, list), "loaded");
    ASSERT_EQ(Load("1.0.0\n;Bundle\n+new.1.ab 5\nAssets/new\n;sqlite\ntowns.1.db 1\n;misc\na.1.txt 1\n#notes\nany "
                   "text\nmore\n",
                   other),
              "loaded");
    ASSERT_EQ(Load("1.0.0\n;Bundle\n+new.2.ab 5\nAssets/new\n;movie\nintro.77ab.ogv 1\n", same), "loaded");
    const std::string before = list.Serialize(), others = other.Serialize();
    {
        const ExpectedLine line("already has resFile:intro.77ab.ogv");
        EXPECT_FALSE(list.MergeAssetList(same));
    }
    EXPECT_EQ(list.Serialize(), before);

    EXPECT_TRUE(list.MergeAssetList(other));
    EXPECT_FALSE(list.IsAssetExist("Assets/new")) << "the look-ups come later";
    EXPECT_TRUE(list.UpdateRuntimeData());
    EXPECT_TRUE(list.IsAssetExist("Assets/new"));
    EXPECT_TRUE(list.IsResFileExist("sqlite", "towns.db"));
    EXPECT_TRUE(list.IsResFileExist("sqlite", "heroes.db"));
    EXPECT_NE(list.Serialize().find("#notes\nany text\n\n+ even this\nmore\n"), std::string::npos);
    EXPECT_EQ(other.Serialize(), others) << "the other one stays as it was";

    AssetList none;
    const ExpectedLine unloaded("assetlist not load");
    EXPECT_FALSE(none.IsAssetExist("a") || none.IsBundleExist("a") || none.IsResFileExist("a", "a"));
    EXPECT_TRUE(none.LoadEmptyAssetList());
    EXPECT_FALSE(none.IsAssetExist("a"));
}

TEST(AssetList, IsBuiltByScriptsToo)
{
    LuaEnvironment lua;
    const auto text = lua.Run(R"lua(
        local package = Quillmark.AssetManager.ResourceProvider
        local bundle = package.BundleFileInfo()
        bundle.size = 12
        bundle.AssetSubPathArr = { "Assets/a.txt" }
        local file = package.ResFileInfo()
        file.size = 3
        local list = package.AssetList()
        list.Version = "2.0.0"
        list:SetBundleFileMap({ ["a.1.ab"] = bundle })
        list:SetResFileMap({ misc = { ["words.1.txt"] = file } })
        list:SetExtraInfoMap({ notes = { "one", "two" } })
        assert(list:UpdateRuntimeData())
        local found, name = list:GetBundleOfAsset("Assets/a.txt")
        assert(found and name == "a.1.ab")
        local isThere, needed = list:GetDependentBundlesOfBundle(name)
        assert(isThere and #needed == 0)
        isThere, needed = list:GetDependentBundlesOfBundle("b.1.ab")
        assert(not isThere and needed == nil)
        return list:Serialize())lua",
                              "test");
    EXPECT_EQ(text.at(0).ToText(),
              "2.0.0\n;Bundle\n+a.1.ab 12\nAssets/a.txt\n;misc\nwords.1.txt 3\n#notes\none\ntwo\n");
}

TEST(AssetList, SurvivesWhateverIsInIt)
{
    std::string twice = "1.0.0\n;Bundle\n+" + std::string(50'000, 'a') + ".1.ab 5\n+b.1.ab 5 0";
    for (int i = 0; i < 50'000; ++i) twice += ",0";
    const int64_t before = MostMemory();
    AssetList repeating;
    EXPECT_EQ(Load(twice, repeating), "loaded");
    std::vector<std::string> needed;
    EXPECT_TRUE(repeating.GetDependentBundlesOfBundle("b.1.ab", needed));
    EXPECT_EQ(needed.size(), 1);
    EXPECT_LT(MostMemory() - before, 100);

    std::mt19937 random(1);
    constexpr std::string_view MARKS = "+;#,. \n\r0129a";
    int loaded = 0;
    Console::Enabled = false; // it would have ten thousand complaints
    for (int i = 0; i < 10'000; ++i)
    {
        std::string text = WHOLE;
        for (uint32_t changes = 1 + random() % 5; changes; --changes)
        {
            const size_t place = 6 + random() % (text.size() - 6);
            switch (random() % 3)
            {
            case 0: text[place] = MARKS[random() % MARKS.size()]; break;
            case 1: text.insert(place, 1, MARKS[random() % MARKS.size()]); break;
            default: text.erase(place, random() % 20);
            }
        }
        AssetList list;
        if (!list.Init(text) || !list.Load()) continue;
        ++loaded;
        AssetList again;
        EXPECT_TRUE(again.Init(list.Serialize())) << text;
    }
    Console::Enabled = true;
    EXPECT_GT(loaded, 1000);
    EXPECT_LT(loaded, 9000);
}
