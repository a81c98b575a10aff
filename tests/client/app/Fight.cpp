/*
 * Builds a game from the code blocks of a docs page and plays it, so that the page can't drift
 * away from what works. The first block becomes the scene and the second the script, over a copy
 * of the sample content; then the result is packed and a player goes through its steps.
 */
#include "client/app/Player.h"
#include "client/app/SampleGame.h"
#include "engine/core/Files.h"
#include "engine/particles/ParticleSystem.h"

using namespace Engine;

namespace
{
/// What a page of the docs has one copy, in its order.
std::vector<std::string> CodesOf(const std::string &aPage)
{
    const std::string text = Files::ReadText(Source("docs/" + aPage)), fence = "```";
    std::vector<std::string> codes;
    for (size_t at = text.find(fence); at != text.npos; at = text.find(fence, at + fence.size()))
    {
        // The rest of the opening fence's line is no code and is skipped. From here on the
        // position is that of the closing fence, which the loop steps over, so fences have to come
        // in pairs.
        const size_t begin = text.find('\n', at) + 1;
        at = text.find(fence, begin);
        codes.push_back(text.substr(begin, at - begin));
    }
    return codes;
}
}

TEST_F(SampleGame, HasAFightWhereItsPageIsFollowed)
{
    const std::vector<std::string> codes = CodesOf("fight.md");
    const std::filesystem::path content = mFolder / "content";
    std::filesystem::copy(Source("content"), content, std::filesystem::copy_options::recursive);
    Files::Write(content / "Assets/GameResources/Scene/Fight.objtpl", codes.at(0));
    Files::Write(content / "Lua/Game/LuaApp.lua", codes.at(1));
    ASSERT_EQ(RunProgram("pack", {content, mFolder / "package"}).Status, 0);

    const auto place = [] { return SceneObject::Find("Fight/Figure")->Transform().LocalPosition(); };
    const auto hold = [](char aKey) { Input::Tell(Stroke{.Key = EKey(aKey)}); };
    // A step is tried again until it returns true. The third one compares the place with that of
    // the try before: equal, and beyond 1, means that he has walked and come to rest.
    Player player({
        [] { return SceneObject::Find("Fight/Figure") != nullptr; },
        [&] { return hold('D'), true; },
        [&, before = Vector3()]() mutable { return std::exchange(before, place()) == place() && before.x > 1; },
        [&]
        {
            EXPECT_LT(place().x, 4) << "he fell off the quay";
            hold('U');
            return true;
        },
        [] { return SceneObject::Find("Fight/Figure/Fire")->Get<ParticleSystem>()->Count() > 5; },
        [] { return Application::Quit(), true; },
    });
    Play(1000);
    EXPECT_TRUE(player.IsDone());
}
