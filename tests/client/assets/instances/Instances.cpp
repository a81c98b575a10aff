/*
 * Tests objects made from templates, AssetManager, and the pools in which they wait for their next
 * use, PoolManager. An instance keeps its template's bundle held, so Held shows whether the
 * template was given back. Some clean-up happens only in a sweep every 300 frames, and tests that
 * depend on it run 301 frames or more. Paths are matched without regard to case throughout.
 */
#include "tests/client/assets/Shop.h"

#include "client/assets/AssetMgr.h"
#include "client/assets/instances/AssetManager.h"
#include "client/assets/instances/PoolManager.h"
#include "engine/scene/RectTransform.h"
#include "tests/support/Console.h"

using namespace Engine;
using Quillmark::Framework::AssetManager::AssetMgr;
using ResourceManager::AssetManager;
using ResourceManager::PoolManager;

namespace
{
constexpr const char *SHIP = "Ship/Ship.objtpl";

// Packs two templates and a text file that is no template, and starts the game. The destructor
// drops the manager, lets a frame pass and checks that no bundle is held, so each test here also
// checks for references that were never returned.
class Instances : public Shop
{
protected:
    Instances()
    {
        Pack({{SHIP, R"({ "name": "Ship", "position": [1, 2, 3], "scale": [2, 2, 2] })"},
              {"UI/Title.objtpl", R"({ "rect": { "AnchorMin": [0, 1], "AnchorMax": [1, 1], "SizeDelta": [0, 40],
                                       "AnchoredPosition": [5, -20], "Pivot": [0, 1] } })"},
              {"Texts/a.txt", "a"}});
        Begin();
    }
    ~Instances() override
    {
        AssetManager::DestroyInstance();
        Run();
        EXPECT_EQ(Held(), 0) << "everything was given back";
    }
    static AssetManager &Objects() { return *AssetManager::instance(); }
};
}

TEST_F(Instances, AreWhereTheirTemplatesSayAndGiveThemBack)
{
    SceneObject *fleet = SceneObject::Make("Fleet");
    fleet->Transform().SetLocalPosition({10, 0, 0});
    SceneObject *told = nullptr;
    const auto tell = [&](SceneObject *aObject) { told = aObject; };
    SceneObject *ship = Objects().SyncLoadObj(SHIP, &fleet->Transform(), tell);
    ASSERT_TRUE(ship);
    EXPECT_EQ(told, ship);
    EXPECT_EQ(ship->Transform().LocalPosition(), Vector3(1, 2, 3));
    // The parent is at (10, 0, 0) and the template's position is local to it: 10 + 1 is 11.
    EXPECT_EQ(ship->Transform().Position(), Vector3(11, 2, 3));
    EXPECT_EQ(ship->Transform().LocalScale(), Vector3(2));

    SceneObject *panel = SceneObject::Make("Panel");
    panel->MakeRect().SetSizeDelta({300, 200});
    const RectTransform *title =
        Objects().SyncLoadObj("UI/Title.objtpl", &panel->Transform(), {})->Transform().AsRect();
    EXPECT_EQ(title->AnchoredPosition(), Vector2(5, -20));
    EXPECT_EQ(title->SizeDelta(), Vector2(0, 40));
    // The anchors span the parent's whole width, so 300 + 0 is the width. They meet vertically, so
    // the height is SizeDelta's 40.
    EXPECT_EQ(title->Size(), Vector2(300, 40));
    EXPECT_EQ(Held(), 2);

    told = nullptr;
    Objects().AsyncLoadObj("ship/SHIP.objtpl", nullptr, tell);
    // The answer must not come from within the call, only in a later frame.
    EXPECT_FALSE(told);
    EXPECT_TRUE(RunUntil([&] { return told; }));
    Objects().DestroyObj(told);
    Objects().DestroyObj(ship);
    Run();
    // Both ships are gone, so their bundle is free. The title is still there and holds the other
    // one.
    EXPECT_EQ(Held(), 1);

    // For a.txt the load itself succeeds and only the type is wrong, which is why this message
    // names the error as Ok.
    const ExpectedLine wrong("loadSync failed Ok\r\nAssets/GameResources/Texts/a.txt"),
        missing("loadSync failed AssetNotFound"), unknown("not found");
    EXPECT_FALSE(Objects().SyncLoadObj("Texts/a.txt", nullptr, tell));
    EXPECT_FALSE(Objects().SyncLoadObj("Texts/b.txt", nullptr, tell));
    // An object that the manager didn't make is reported, but it is ended all the same.
    const ExpectedLine stranger("Terrible ERROR!!!");
    const Ref<SceneObject> strange = SceneObject::Make("Stranger");
    Objects().DestroyObj(strange.Get());
    Run();
    EXPECT_FALSE(strange);
}

TEST_F(Instances, AnswerTheClientAlsoWhereThereIsNoTemplate)
{
    const ExpectedLine missing("ship/wreck.objtpl not found"), wrong("Texts/a.txt is no template");
    for (const char *path : {"Ship/Wreck.objtpl", "Texts/a.txt", SHIP})
    {
        std::vector<SceneObject *> answers;
        Objects().AsyncLoadObjOrNone(path, [&](SceneObject *aObject) { answers.push_back(aObject); });
        EXPECT_TRUE(answers.empty());
        EXPECT_TRUE(RunUntil([&] { return !answers.empty(); }));
        // One more frame, in which a second answer would show up.
        Run();
        ASSERT_EQ(answers.size(), 1u) << path;
        EXPECT_EQ(bool(answers.front()), path == SHIP) << path;
    }
}

TEST_F(Instances, OfTheGameBeforeDontComeAnyMore)
{
    bool isReset = false;
    // The load is still under way when Reset is called, and its callback must not run afterwards.
    Objects().AsyncLoadObj(SHIP, nullptr, [](SceneObject *) { ADD_FAILURE(); });
    AssetMgr::Instance->Reset([&] { isReset = true; });
    EXPECT_TRUE(RunUntil([&] { return isReset; }));
}

TEST_F(Instances, WaitInPoolsForTheirNextUse)
{
    SceneObject *first = Objects().SyncLoadObj_Pool(SHIP, nullptr, {}),
                *second = Objects().SyncLoadObj_Pool(SHIP, nullptr, {});
    Objects().DestroyObj_Pool(first);
    Objects().DestroyObj_Pool(second);
    EXPECT_EQ(PoolManager::instance()->getPoolCount(), 2);
    EXPECT_FALSE(first->Active());
    {
        // An object already in a pool is not added again, not even under another name, and nullptr
        // is tolerated.
        const ExpectedLine twice("PutBackPool timeDic already ContainsKey");
        Objects().DestroyObj_Pool(second);
        PoolManager::instance()->PutBackPool("other", second);
        PoolManager::instance()->PutBackPool("other", nullptr);
    }
    EXPECT_EQ(Objects().SyncLoadObj_Pool("SHIP/ship.objtpl", nullptr, {}), second) << "the last one first";
    EXPECT_TRUE(second->Active());
    // An object from the pool doesn't return to its template's position (1, 2, 3), so whoever
    // takes it has to place it.
    EXPECT_EQ(second->Transform().Position(), Vector3(0, 666, 0));

    DestroyNow(first); // by others
    Objects().DestroyObj_Pool(second);
    SceneObject *third = nullptr;
    Objects().AsyncLoadObj_Pool(SHIP, nullptr, [&](SceneObject *aObject) { third = aObject; });
    EXPECT_EQ(third, second) << "at once, from the pool";
    // The pool still knew of the first object, which others have ended. It must be skipped, and a
    // new one at the template's position shows that it was.
    SceneObject *fresh = Objects().SyncLoadObj_Pool(SHIP, nullptr, {});
    EXPECT_EQ(fresh->Transform().Position(), Vector3(1, 2, 3));

    Objects().DestroyObj_Pool(third);
    Objects().DestroyObj_Pool(fresh);
    Objects().DestroyPool("Ship/ship.objtpl");
    const ExpectedLine none("DestroyPool doesn't ContainsKey");
    Objects().DestroyPool(SHIP);
    Run(301); // then it has looked for those that others have ended
    EXPECT_EQ(Held(), 0);
}

TEST_F(Instances, AreNotHandedOutOnceTheyAreToEnd)
{
    SceneObject *ship = Objects().SyncLoadObj(SHIP, nullptr, {});
    Objects().DestroyObj_Pool(ship);
    // No frame runs before the next request, so the pool must refuse the ship as soon as its end
    // is ordered.
    Objects().DestroyObj(ship);
    EXPECT_NE(Objects().SyncLoadObj_Pool(SHIP, nullptr, {}), ship);
}

TEST_F(Instances, GiveTheirTemplatesBackWhoeverEndsThem)
{
    SceneObject *fleet = SceneObject::Make("Fleet");
    Objects().SyncLoadObj(SHIP, &fleet->Transform(), {});
    Objects().DestroyObj_Pool(Objects().SyncLoadObj(SHIP, nullptr, {}));
    // Without this the pooled ship would be ended as well, since 301 frames are more than its 15
    // seconds.
    Objects().autoClearPool = false;
    // The ship under the fleet ends with its parent and not through the manager, so only the sweep
    // can notice it and give its template back.
    DestroyNow(fleet);
    Run(301); // it looks every 300 frames
    EXPECT_EQ(Objects().instanceAssetRef.size(), 1u) << "the pooled one stays";
}

TEST_F(Instances, EndWhenNobodyWantsThemForFifteenSeconds)
{
    Objects().DestroyObj_Pool(Objects().SyncLoadObj(SHIP, nullptr, {}));
    Run(160); // 0.1 s each; it looks every 300 frames
    Objects().DestroyObj_Pool(Objects().SyncLoadObj(SHIP, nullptr, {}));
    // The sweep comes at frame 300. The first ship has then waited 30 seconds and ends, while the
    // second was put back at frame 160.
    Run(141);
    EXPECT_EQ(PoolManager::instance()->getPoolCount(), 1) << "the second has waited for 14 seconds";
    Run(300);
    EXPECT_EQ(PoolManager::instance()->getPoolCount(), 0);
    EXPECT_EQ(Held(), 0);

    Objects().autoClearPool = false;
    Objects().DestroyObj_Pool(Objects().SyncLoadObj(SHIP, nullptr, {}));
    Run(700);
    EXPECT_EQ(PoolManager::instance()->getPoolCount(), 1);
}
