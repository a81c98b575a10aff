/*
 * Takes photos of the screen and of a camera's view, then checks their pixels, names and files and
 * what scripts are told of them. A script only asks for a capture; the next Draw takes it and
 * calls the script back. Saving ends in a later frame, so those tests run frames until an awaited
 * word or log line comes. What scripts hear gathers in one Lua string, which Heard() takes and
 * empties.
 */
#include "client/ui/backdrops/ScreenCaptureAgent.h"

#include "engine/core/Files.h"
#include "engine/core/Folders.h"
#include "tests/client/ui/ScriptDesk.h"
#include "tests/support/Console.h"
#include "tests/support/Folder.h"
#include "tests/support/WaitUntil.h"

using namespace Engine;

namespace
{
/// A screen of many colours, and scripts that write down what they hear.
class Photos : public ScriptDesk
{
protected:
    Photos()
    {
        // One level below mFolder, so that a photo named with ../ would still land where the test
        // looks for it.
        Folders::Persistent = mFolder / "data";
        mSurface->Resize(60, 40);
        // 24 tiles of 10 x 10 fill the screen of 60 x 40, each with a red of its own, so a photo
        // of the wrong place differs.
        for (int i = 0; i < 24; ++i)
            AddImage({i % 6 * 10, i / 6 * 10}, {10, 10}, {float(i) / 24, float(i % 5) / 5, float(i % 3) / 3});
        Run(R"lua(
            helper, V, heard = Quillmark.UI.UIHelper, Engine.Vector2, ""
            function hear(...) heard = heard .. table.concat({...}, " ") .. "; " end
            function took(name, photo)
                photos = photos or {}
                photos[name] = photo
                hear(name, photo.Width, photo.Height)
            end)lua");
    }
    static std::string Heard()
    {
        const auto heard = Lua().Globals().Get<std::string>("heard");
        Run("heard = ''");
        return heard;
    }
    // Refers to the texture's own pixels, so the result lasts no longer than the photo.
    static const Picture &Photo(const std::string &aName)
    {
        return dynamic_cast<PixelTexture &>(*Lua().Globals().Get<LuaTable>("photos").Get<Texture *>(aName.c_str()))
            .Content();
    }
    /// Until all files are written.
    static void Wait()
    {
        // Only looks at the string, so Heard() still gets it whole afterwards. The script has to
        // hear "end" in its last callback, or this waits in vain.
        WaitUntil([] { return Lua().Globals().Get<std::string>("heard").find("end") != std::string::npos; },
                  [] { Frame::Run(0.02); });
    }

    const Folder mFolder;
};
}

TEST_F(Photos, HaveThePixelsOfTheScreenAndNothingBeyond)
{
    // Corners and sizes lose their fractions: 7.9, 3 and 20.7 x 10.2 become 7, 3 and 20 x 10. A
    // photo may reach beyond the screen or miss it altogether, and the callback may be left out.
    Run(R"lua(
        helper.ScreenCapture(V(0, 0), V(60, 40), "all", took)
        helper.ScreenCapture(V(7.9, 3), V(20.7, 10.2), "part", took)
        helper.ScreenCapture(V(-5, 30), V(100, 20), "over", took)
        helper.ScreenCapture(V(500, 1e30), V(3, 2), "far", took)
        helper.ScreenCapture(V(0, 0), V(1, 1), "silent")
        hear("first"))lua");
    mCanvas->Owner().SetActive(false); // whatever the game does meanwhile, this frame counts
    mCanvas->Owner().SetActive(true);
    AddImage({0, 0}, {9, 9}, {1, 1, 1});
    const Picture screen = Draw();
    // "first" leads although it was written after the captures were asked for, as their callbacks
    // wait for the drawing.
    EXPECT_EQ(Heard(), "first; all 60 40; part 20 10; over 100 20; far 3 2; ");

    for (const auto &[name, corner] :
         std::map<std::string, glm::ivec2>{{"all", {0, 0}}, {"part", {7, 3}}, {"over", {-5, 30}}, {"far", {500, 0}}})
    {
        const Picture &photo = Photo(name);
        for (int y = 0; y < photo.Height(); ++y)
            for (int x = 0; x < photo.Width(); ++x)
            {
                // The corner of "over" is at x = -5, so its columns 0 to 4 are clear and column 5
                // begins with the screen's column 0.
                const glm::ivec2 place = corner + glm::ivec2(x, y);
                const bool isSeen = place.x >= 0 && place.y >= 0 && place.x < 60 && place.y < 40;
                ASSERT_EQ(photo.At(x, y), isSeen ? screen.At(place.x, place.y) : CLEAR) << name << x << "," << y;
            }
    }
}

TEST_F(Photos, AreRefusedWhereTheyMakeNoSense)
{
    Run("helper.ScreenCapture(V(0, 0), V(4, 4), 'sea', took)");
    Draw();
    // Counted when the first photo exists, so whatever a refused one left behind would show.
    const size_t before = Objects::Count();
    {
        const ExpectedLine taken("there is a photo \"sea\" already");
        Run("helper.ScreenCapture(V(0, 0), V(9, 9), 'sea', took)");
        Draw();
    }
    const ExpectedLine size("a picture can't be");
    // Zero, a negative width, no number, a size far too large and infinity are each refused
    // without a callback.
    for (const std::string wrong : {"V(0, 5)", "V(-3, 5)", "V(0/0, 5)", "V(1e9, 1e9)", "V(math.huge, 5)"})
        Run("helper.ScreenCapture(V(0, 0), " + wrong + ", 'wrong', took)");
    Draw();
    EXPECT_EQ(Heard(), "sea 4 4; ");
    EXPECT_EQ(Objects::Count(), before) << "nothing is left of them";
    EXPECT_EQ(Photo("sea").Width(), 4);

    // The next game may use the names again.
    ScreenCaptureAgent::Instance()->Clear();
    Run("helper.ScreenCapture(V(0, 0), V(5, 5), 'sea', took)");
    Draw();
    EXPECT_EQ(Heard(), "sea 5 5; ");
}

TEST_F(Photos, AreShownAndSavedWhole)
{
    auto *image = AddPart<RawImage>({0, 0}, {5, 5});
    Lua().Globals().Set("image", image);
    // All these names will do for a photo in memory; the odd ones are refused when a file is to be
    // made of them.
    Run(R"lua(
        for _, name in ipairs({ "p1", "p2", "../out", "a/b", "..", "a\\b", "cut\0" }) do
            helper.ScreenCapture(V(1, 2), V(30, 20), name, function() end)
        end)lua");
    const Picture screen = Draw();
    // An unknown photo and a missing image are passed over without an error. Then p1 also gives
    // the image its size, 30 wide instead of 5.
    Run(R"lua(
        helper.SetTexture(image, "none")
        helper.SetTexture(nil, "p1")
        hear(tostring(image.Texture))
        helper.SetTexture(image, "p1")
        hear(image.Texture.Width, image.Rect.Size.x))lua");
    EXPECT_EQ(Heard(), "nil; 30 30.0; ");

    const ExpectedLine refused("a photo can't be saved as");
    // "asked" is heard first, as no callback runs within SaveTexture. Neither the unknown photo
    // nor the refused names call back. The callback of p1 reads the file at once, so the file has
    // to be complete by then.
    Run(R"lua(
        local function saved(path) hear(path:match("[^/]*$")) end
        helper.SaveTexture("none", saved)
        for _, name in ipairs({ "../out", "a/b", "..", "a\\b", "cut\0" }) do helper.SaveTexture(name, saved) end
        helper.SaveTexture("p1", function(path)
            saved(path)
            local written = Engine.PixelTexture.Load(io.open(path, "rb"):read("a")) -- it is there, and whole
            hear(written.Width)
            written:Destroy()
            helper.SaveTexture("p2", function(path)
                saved(path)
                hear("end")
            end)
        end)
        hear("asked"))lua");
    Wait();
    EXPECT_EQ(Heard(), "asked; p1.png; 30; p2.png; end; ");
    // The agent is destroyed from within a callback that it makes itself, and has to bear that.
    Run("helper.SaveTexture('p2', function() ScreenCaptureAgent.Instance.Owner:DestroyNow() hear('end') end)");
    Wait();

    std::set<std::string> files;
    // Starts above data, so a file that got out by ../ would be found, and so would a leftover of
    // the writing.
    for (const auto &entry : std::filesystem::recursive_directory_iterator(mFolder / ""))
        if (!entry.is_directory() && entry.path().extension() != ".log") files.insert(entry.path().filename());
    EXPECT_EQ(files, (std::set<std::string>{"p1.png", "p2.png"}));
    const Picture saved = Picture::Read(Files::Read(mFolder / "data/p1.png"), "p1.png");
    for (int y = 0; y < 20; ++y)
        for (int x = 0; x < 30; ++x) ASSERT_EQ(saved.At(x, y), screen.At(x + 1, y + 2));
}

TEST_F(Photos, StayWhatTheyAreWhereNoFileCanBeWritten)
{
    // A file now stands where the folder of the photos would have to be, so nothing can be written
    // below it.
    Files::Write(mFolder / "data", std::string("in the way"));
    Run("helper.ScreenCapture(V(0, 0), V(4, 4), 'sea', took)");
    Draw();
    const ExpectedLine failed("a photo");
    Run("helper.SaveTexture('sea', function() hear('saved') end)");
    // The failure is logged in a later frame, and the callback stays silent.
    WaitUntil([&] { return failed.HasCome(); }, [] { Frame::Run(0.02); });
    EXPECT_EQ(Heard(), "sea 4 4; ");
}

TEST_F(Photos, OfACameraAloneAreWrittenAtOnce)
{
    Camera *camera = AddCamera();
    AddSprite({0, 0, 0}, RED, 4);
    // The capture draws with the camera though its object is inactive, and the file is read with
    // no frame run in between.
    camera->Owner().SetActive(false);
    const std::string file = mFolder / "hero.png";
    auto *photo = dynamic_cast<PixelTexture *>(ScreenCaptureAgent::CameraCapture(camera, {{0, 0}, {20, 10}}, file));
    const Picture saved = Picture::Read(Files::Read(file), file);
    EXPECT_EQ(saved.Width(), 20);
    EXPECT_EQ(saved.At(10, 5), RED);
    EXPECT_EQ(saved.At(1, 1), BLACK);
    EXPECT_TRUE(std::ranges::equal(saved.Pixels(), photo->Content().Pixels()));
    // The texture is the caller's to destroy.
    Destroy(photo);
}
