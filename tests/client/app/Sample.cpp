#include "client/app/Game.h"
#include "engine/core/Files.h"
#include "engine/core/Preferences.h"
#include "engine/input/Input.h"
#include "engine/scene/Frame.h"
#include "engine/ui/InputField.h"
#include "support/Console.h"
#include "support/Folder.h"
#include "support/Program.h"

#include <gtest/gtest.h>

using namespace Engine;

namespace
{
/// The game that comes with the client, packed.
class SampleGame : public testing::Test
{
protected:
    SampleGame()
    {
        Console::Shown = ELine::WARNING;
        const Outcome outcome = RunProgram("pack", {ROOT "/content", mFolder / "package"});
        EXPECT_EQ(outcome.Status, 0) << outcome.Errors; // a slow machine tells how far it is
    }

    const Folder mFolder;
};

Vector2 MiddleOf(const char *aPath)
{
    const std::vector<Vector3> corners = SceneObject::Find(aPath)->MakeRect().Corners();
    return Vector2(corners[0] + corners[2]) * 0.5f;
}
}

TEST_F(SampleGame, LooksLikeItsPicture)
{
    RunProgram("vesper", {"--package", mFolder / "package", "--data", mFolder / "data", "--headless", "--frames", "60",
                          "--picture", mFolder / "last.png"});
    const std::string file = ROOT "/docs/sample.png";
    const Picture drawn = Picture::Read(Files::Read(mFolder / "last.png"), "last.png"),
                  expected = Picture::Read(Files::Read(file), file);
    ASSERT_EQ(drawn.Width(), expected.Width());
    ASSERT_EQ(drawn.Height(), expected.Height());
    size_t others = 0;
    for (size_t i = 0; i < drawn.Pixels().size(); ++i)
    {
        const glm::ivec4 difference = glm::abs(glm::ivec4(drawn.Pixels()[i]) - glm::ivec4(expected.Pixels()[i]));
        others += std::max({difference.r, difference.g, difference.b}) > 8;
    }
    // Another driver rounds otherwise, above all at the edges of shapes and letters.
    EXPECT_LT(others, drawn.Pixels().size() / 500)
        << "if it should look like this, make the picture anew: ./run --headless --data /tmp/new --frames 60 --picture "
           "docs/sample.png";
}

TEST_F(SampleGame, SetsSailWithItsCaptain)
{
    std::filesystem::create_directories(mFolder / "data");
    int32_t frame = 0;
    std::string name, farewell;
    bool wasAsked = false;
    const auto click = [](const char *aPath)
    {
        using enum PointerChange::EKind;
        Input::Tell({PRESSED, 0, MiddleOf(aPath)});
        Input::Tell({RELEASED, 0, MiddleOf(aPath)});
    };
    Frame::On(EPhase::ANIMATION,
              [&]
              {
                  constexpr const char *SAIL = "Welcome/Panel/Sail", *CAPTAIN = "Welcome/Panel/Captain";
                  ++frame;
                  if (frame == 60) click(SAIL); // without a name
                  if (frame == 62) wasAsked = SceneObject::Find(CAPTAIN)->Get<InputField>()->IsWriting();
                  if (frame == 62) Input::Tell(Stroke{.Text = "郑和"});
                  if (frame == 64) click(SAIL);
                  if (frame != 70) return;
                  farewell = SceneObject::Find("Welcome/Farewell")->Get<Label>()->Text();
                  name = Preferences::GetText("captain");
              });
    Game({.Package = mFolder / "package", .Data = mFolder / "data", .Headless = true, .Frames = 70}).Run();
    EXPECT_TRUE(wasAsked);
    EXPECT_EQ(name, "郑和");
    EXPECT_EQ(farewell, "Fair winds, 郑和!  一帆风顺");
}
