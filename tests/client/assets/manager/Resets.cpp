/*
 * Resets the asset manager while loads wait, references are held or callbacks run. A reset answers
 * waiting loads with AssetMgrResetting, unloads the bundles and then calls whoever asked for it,
 * and that callback can start the next game with Init. mAnswers gathers the answers in order, so
 * its text shows who was refused and who was served.
 */
#include "AssetTest.h"

#include "engine/core/Describe.h"

using namespace Engine;

namespace
{
struct Page : Component
{
    // Must not be called, because the object is destroyed before the load that this is bound to is
    // answered.
    void Take(const AssetReferencePtr &) { ADD_FAILURE() << "it has ended"; }
};
const auto description = Describe<Page, Component>("Page");

class AssetResets : public AssetTest
{
protected:
    AssetResets()
    {
        AddBundle("ships.0.ab", {{"Assets/hull.txt", "oak"}, {"Assets/mast.txt", "pine"}});
        AddBundle("flags.0.ab", {{"Assets/flag.txt", "red"}});
        Init();
    }
    void Load(const std::string &aKey, const std::function<void()> &aThen = {})
    {
        AssetMgr::Instance->LoadAssetAsync(
            aKey,
            [this, aThen](const AssetReferencePtr &aReference)
            {
                // The answer is noted before aThen runs, so it is kept even if aThen throws.
                mAnswers += TextOf(aReference) + " ";
                if (aThen) aThen();
            },
            0);
    }
    static AssetReferencePtr LoadNow(const std::string &aKey) { return AssetMgr::Instance->LoadAssetSync(aKey, 0); }

    std::string mAnswers;
};
}

TEST_F(AssetResets, WaitForLoadsAndLeaveOldReferencesHarmless)
{
    const AssetReferencePtr old = LoadNow("Assets/hull.txt");
    Load("Assets/hull.txt");
    Load("Assets/flag.txt");
    int resets = 0, others = 0;
    // Two callers ask for a reset, but one is made: both callbacks run once, and Generation ends
    // at 2.
    AssetMgr::Instance->Reset([&] { ++others; });
    AssetMgr::Instance->Reset(
        [&]
        {
            ++resets;
            EXPECT_EQ(BundleCounts(), Counts());
            Init();
        });
    RunUntil([&] { return resets > 0; });
    EXPECT_EQ(mAnswers, "AssetMgrResetting AssetMgrResetting ");
    EXPECT_EQ(old->Asset(), nullptr) << "it was unloaded";
    EXPECT_EQ(AssetMgr::Instance->Generation, 2);

    const AssetReferencePtr fresh = LoadNow("Assets/hull.txt");
    // old was counted before the reset. Giving it back now must not take away the count that fresh
    // holds under the same key.
    old->Dispose();
    Frame::Run(0);
    EXPECT_EQ(AssetCounts(), (Counts{{"Assets/hull.txt", 1}}));
    EXPECT_EQ(TextOf(fresh), "oak");
    EXPECT_EQ(resets, 1);
    EXPECT_EQ(others, 1) << "each is told";
}

TEST_F(AssetResets, TellAllWhoWaitAndEndThoughSomebodyAsksAgain)
{
    // Ends the loop below, in which an answer makes the caller ask again.
    bool isReset = false;
    const std::function<void()> again = [&]
    {
        if (!isReset) Load("Assets/hull.txt", again); // as a page does that wants its picture
    };
    const AssetReferencePtr held = LoadNow("Assets/hull.txt"); // its first load ends before the reset
    const Ref<SceneObject> page = SceneObject::Make("Page");
    const auto leave = [&]
    {
        isReset = true;
        Load("Assets/hull.txt[top]"); // before the next game's list is there
        AssetMgr::Instance->LoadAssetAsync("Assets/hull.txt", Bind(page->Add<Page>(), &Page::Take), 0);
        DestroyNow(page);
        Init();
    };
    again();
    AssetMgr::Instance->Reset(leave);
    Load("Assets/flag.txt");
    // Refused are the first hull, the flag, and the hull asked for again after the first refusal.
    // The third hull is asked for before leave runs and gets oak in the next game.
    RunUntil([&] { return mAnswers.ends_with("SubAssetNotFound "); });
    EXPECT_EQ(mAnswers, "AssetMgrResetting AssetMgrResetting AssetMgrResetting oak SubAssetNotFound ")
        << "what is asked for between two games is loaded for the next one";
    EXPECT_EQ(AssetMgr::Instance->Generation, 2);
    EXPECT_EQ(TextOf(LoadNow("Assets/hull.txt")), "oak");
}

TEST_F(AssetResets, CanBeAskedForAnywhere)
{
    AssetMgr &manager = *AssetMgr::Instance;
    const std::vector<AssetReferencePtr> held{LoadNow("Assets/hull.txt"), LoadNow("Assets/mast.txt")};
    int resets = 0;
    const ExpectedLine line("sunk");
    const auto again = [&]
    {
        ++resets;
        Init();
        throw std::runtime_error("sunk");
    };
    // The first answer asks for a reset, so the second, which is ready too, tells of it; and that reset for another.
    Load("Assets/hull.txt", [&] { manager.Reset([&] { manager.Reset(again), again(); }); });
    Load("Assets/mast.txt");
    // In this frame the callback of the first reset asks for a second one, calls again, and that
    // throws after Init. The next frame makes the second reset, which calls again once more.
    Frame::Run(0);
    EXPECT_EQ(mAnswers, "oak AssetMgrResetting ");
    EXPECT_EQ(resets, 1);
    Frame::Run(0);
    EXPECT_EQ(resets, 2);

    // At once, from the first answer: the others are told, whatever they wait for, and what is asked for then comes.
    mAnswers.clear();
    const std::vector<AssetReferencePtr> more{LoadNow("Assets/hull.txt"), LoadNow("Assets/mast.txt")};
    // No Init follows ResetSync here, and yet flag.txt, asked for when mast.txt was refused, is
    // loaded.
    Load("Assets/hull.txt", [&] { manager.ResetSync(); });
    Load("Assets/mast.txt", [&] { Load("Assets/flag.txt"); });
    Load("Assets/flag.txt");
    RunUntil([&] { return mAnswers.ends_with("red "); });
    EXPECT_EQ(mAnswers, "oak AssetMgrResetting AssetMgrResetting red ");
}

TEST_F(AssetResets, AndAnyOtherCallbackHarmNobodyElse)
{
    const ExpectedLine line("deal response failed. sunk");
    Load("Assets/hull.txt", [] { throw std::runtime_error("sunk"); });
    Load("Assets/hull.txt", [&] { Load("Assets/hull.txt"); }); // the same once more
    Load("Assets/hull.txt", [&] { mAnswers += TextOf(LoadNow("Assets/hull.txt")) + "! "; });
    // The three that waited first are answered first, oak! comes from within the third, and the
    // load that the second asked for comes last.
    RunUntil([&] { return mAnswers.ends_with("oak! oak "); });
    EXPECT_EQ(mAnswers, "oak oak oak oak! oak ");

    // Of two that are ready in one frame, the first asks for the second, whose own caller wants what isn't there.
    mAnswers.clear();
    std::vector<AssetReferencePtr> held{LoadNow("Assets/hull.txt"), LoadNow("Assets/mast.txt")};
    Load("Assets/hull.txt", [&] { Load("Assets/mast.txt"); });
    // Drops the references that the test holds to both assets while the answer that gives pine is
    // still to come.
    Load("Assets/mast.txt[top]", [&] { held.clear(); });
    RunUntil([&] { return mAnswers.ends_with("pine "); });
    EXPECT_EQ(mAnswers, "oak SubAssetNotFound pine ");
}
