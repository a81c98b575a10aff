#include "client/console/zip/ZipHelper.h"

#include "client/console/zip/ZipTest.h"
#include "engine/coding/ZipWriter.h"
#include "engine/core/Files.h"
#include "engine/core/Folders.h"
#include "engine/scene/Frame.h"
#include "engine/scene/SceneObject.h"
#include "tests/support/Console.h"
#include "tests/support/Folder.h"
#include "tests/support/WaitUntil.h"

#include <algorithm>
#include <fstream>
#include <gtest/gtest.h>
#include <map>
#include <sys/stat.h>

using namespace Engine;
namespace fs = std::filesystem;

namespace
{
/// Notes what it hears, and refuses one entry.
class Witness : public ZipHelper::ZipCallback, public ZipHelper::UnzipCallback
{
public:
    explicit Witness(std::string aRefused = "") : mRefused(std::move(aRefused)) {}

    bool OnPreZip(const ZipEntry &aEntry) override { return Note(aEntry); }
    bool OnPreUnzip(const ZipEntry &aEntry) override { return Note(aEntry); }
    void OnPostZip(const ZipEntry &aEntry) override { Story += "-" + aEntry.Name + " "; }
    void OnPostUnzip(const ZipEntry &aEntry) override { Story += "-" + aEntry.Name + " "; }
    void OnFinished(bool aResult) override { Story += aResult ? "done" : "failed"; }

    std::string Story;

private:
    bool Note(const ZipEntry &aEntry)
    {
        Story += "+" + aEntry.Name + " ";
        const std::time_t now = std::time(nullptr);
        std::tm time = aEntry.Time;
        time.tm_isdst = -1;
        EXPECT_NEAR(double(std::mktime(&time)), double(now), 60);
        return aEntry.Name != mRefused;
    }

    std::string mRefused;
};

class Zips : public testing::Test
{
protected:
    Zips()
    {
        std::string large;
        for (int i = 0; i < 3000; ++i) large += std::to_string(i * i);
        Files::Write(At("atlas/a.png"), large);
        Files::Write(At("atlas/sub/b.png"), "b");
        Files::Write(At("atlas/sub/船"), "");
    }

    std::string At(const std::string &aName) const { return mPlace / aName; }

    /// All files and folders below, with what is in them.
    std::map<std::string, std::string> Tree(const std::string &aFolder) const
    {
        std::map<std::string, std::string> tree;
        for (const fs::directory_entry &entry : fs::recursive_directory_iterator(At(aFolder)))
            tree[fs::relative(entry.path(), At(aFolder))] = entry.is_directory() ? "/" : Files::ReadText(entry.path());
        return tree;
    }

    bool Unzip(const std::string &aFolder, const std::string &aPassword = "") const
    {
        return ZipHelper::UnzipFile(At("zip.zip"), At(aFolder), aPassword, nullptr);
    }

    int Run(const std::string &aCommand) const
    {
        return std::system(("export LC_ALL=C.UTF-8; cd '" + At("") + "' && { " + aCommand + "; } >/dev/null").c_str());
    }

    const Folder mPlace;
};
}

TEST_F(Zips, OtherProgramsUnpackThem)
{
    for (const std::string password : {"", "geheim"})
        for (const int level : {0, 9})
        {
            Witness witness;
            EXPECT_TRUE(ZipHelper::Zip({At("atlas/")}, At("zip.zip"), password, &witness, level));
            EXPECT_TRUE(witness.Story.starts_with("+atlas/ +atlas/a.png -atlas/a.png +atlas/sub/ +atlas/sub/"));
            EXPECT_TRUE(witness.Story.ends_with("-atlas/sub/ -atlas/ done")) << witness.Story;
            EXPECT_EQ(fs::file_size(At("zip.zip")) < fs::file_size(At("atlas/a.png")), level == 9);
            EXPECT_EQ(Run("rm -rf theirs && unzip -P '" + password + "x' zip.zip -d theirs 2>&1") == 0,
                      password.empty());
            EXPECT_EQ(Run("rm -rf theirs && unzip -P '" + password + "' zip.zip -d theirs"), 0);
            EXPECT_EQ(Tree("theirs/atlas"), Tree("atlas"));
        }
}

TEST_F(Zips, UnpackThoseOfOtherPrograms)
{
    const char *const programs[] = {"zip -r zip.zip atlas", "zip -0 -r zip.zip atlas", "zip -P geheim -r zip.zip atlas",
                                    "zip -r - atlas | cat >zip.zip", "zip -P geheim -r - atlas | cat >zip.zip"};
    for (const std::string program : programs)
    {
        SCOPED_TRACE(program);
        const std::string password = program.find("geheim") == std::string::npos ? "" : "geheim";
        ASSERT_EQ(Run("rm -rf zip.zip ours && " + program), 0);
        EXPECT_TRUE(Unzip("ours", password));
        EXPECT_EQ(Tree("ours/atlas"), Tree("atlas"));
        if (password.empty()) continue;
        const ExpectedLine line("[UnzipFile]: atlas/a.png has another password");
        for (int i = 0; i < 500; ++i) EXPECT_FALSE(Unzip("ours", std::to_string(i)));
        EXPECT_EQ(Tree("ours/atlas"), Tree("atlas")) << "what was there stays";
    }
}

TEST_F(Zips, LeaveOutWhatIsRefused)
{
    Witness packer("atlas/sub/");
    EXPECT_TRUE(ZipHelper::Zip({At("atlas"), At("atlas/sub/b.png")}, At("atlas/zip.zip"), "", &packer, 6));
    EXPECT_EQ(packer.Story,
              "+atlas/ +atlas/a.png -atlas/a.png +atlas/sub/ -atlas/ +b.png -b.png done"); // not the archive itself

    Witness unpacker("atlas/a.png");
    EXPECT_TRUE(ZipHelper::UnzipFile(Files::Read(At("atlas/zip.zip")), At("ours"), "", &unpacker));
    EXPECT_EQ(unpacker.Story, "+atlas/ +atlas/a.png +b.png -b.png done");
    EXPECT_EQ(Tree("ours"), (std::map<std::string, std::string>{{"atlas", "/"}, {"b.png", "b"}}));

    EXPECT_TRUE(ZipHelper::Zip({}, At("zip.zip"), "", nullptr, 6));
    EXPECT_TRUE(Unzip("none"));
}

TEST_F(Zips, TellOnceWhatFails)
{
    const auto zip = [&](const std::string &aPath, const std::string &aArchive, int32_t aLevel = 6)
    {
        Witness witness;
        EXPECT_EQ(ZipHelper::Zip({aPath}, aArchive, "", &witness, aLevel), witness.Story.ends_with("done"));
        return witness.Story;
    };
    EXPECT_EQ(zip(At("atlas"), ""), "failed");
    Files::Write(At("zip.zip"), std::string_view("old"));
    {
        const ExpectedLine none("[Zip]: there is no "), level("[Zip]: the level"), folder("can't write: No such"),
            device("can't write: Operation not"), disk("can't write: Input/output error");
        EXPECT_EQ(zip(At("none"), At("zip.zip")), "failed");
        EXPECT_EQ(zip(At("atlas"), At("zip.zip"), 10), "failed");
        EXPECT_EQ(zip(At("atlas"), At("none/zip.zip")), "failed");
        EXPECT_EQ(zip(At("atlas"), "/dev/full"), "failed");
        fs::create_symlink("/proc/self/mem", At("broken")); // it opens, and then can't be read
        EXPECT_EQ(zip(At("broken"), At("zip.zip")), "+broken -broken failed");
        EXPECT_EQ(Files::ReadText(At("zip.zip")), "old") << "what was there stays";
    }

    mkfifo(At("atlas/sub/pipe").c_str(), 0600);
    std::ofstream(At("atlas/large"));
    fs::resize_file(At("atlas/large"), 1u << 31);
    const ExpectedLine pipe("[ZipUtility.ZipFile]: "), large("atlas/large has 2 GB or more");
    EXPECT_TRUE(zip(At("atlas"), At("zip.zip")).ends_with("-atlas/ failed"));
    EXPECT_TRUE(Unzip("ours"));
    fs::remove(At("atlas/sub/pipe"));
    fs::remove(At("atlas/large"));
    EXPECT_EQ(Tree("ours/atlas"), Tree("atlas")) << "all else is in it";
}

TEST_F(Zips, StayInTheirFolder)
{
    ZipWriter archive;
    for (const std::string &name :
         std::vector<std::string>{"../out", "/" + At("out"), "..\\out", "a/../../out", "", "in", "in"})
        archive.Add(name, Bytes{'x'});
    archive.Add("none/file", {});
    Files::Write(At("zip.zip"), archive.Finish());

    const ExpectedLine line("can't write: No such file");
    EXPECT_FALSE(Unzip("x/ours")) << "the last file has no folder";
    EXPECT_EQ(Tree("x"), (std::map<std::string, std::string>{{"ours", "/"}, {"ours/in", "x"}}));
    EXPECT_FALSE(fs::exists(At("out")));
}

TEST_F(Zips, SurviveDamage)
{
    ASSERT_TRUE(ZipHelper::Zip({At("atlas/sub")}, At("zip.zip"), "", nullptr, 6));
    const Bytes whole = Files::Read(At("zip.zip"));
    const ExpectedLine line("[UnzipFile]: ");
    for (size_t place = 0; place < whole.size(); ++place)
    {
        const Bytes cut(whole.begin(), whole.begin() + ptrdiff_t(place));
        EXPECT_FALSE(ZipHelper::UnzipFile(cut, At("cut"), "", nullptr)) << place;

        Bytes damaged = whole;
        damaged[place] ^= 0xFF;
        fs::remove_all(At("damaged"));
        if (!ZipHelper::UnzipFile(damaged, At("damaged"), "", nullptr)) continue;
        for (const auto &[name, content] : Tree("damaged"))
            EXPECT_TRUE(content.size() <= 1) << place << name << content;
    }

    Files::Write(At("file"), std::string_view("no archive"));
    EXPECT_FALSE(ZipHelper::UnzipFile(At("file"), At("ours"), "", nullptr));
    EXPECT_FALSE(ZipHelper::UnzipFile(At("none"), At("ours"), "", nullptr));

    fs::create_directories(At("full/sub"));
    fs::create_symlink("/dev/full", At("full/sub/b.png.unpacking"));
    EXPECT_FALSE(ZipHelper::UnzipFile(whole, At("full"), "", nullptr)) << "the disk is full";
}

TEST(ZipScene, PacksAndUnpacksBesideTheGame)
{
    const Folder place;
    Folders::Persistent = (place / "atlas").parent_path();
    Files::Write(place / "atlas/ship", std::string_view("ship"));
    auto *text = SceneObject::Make("LogText")->Add<Label>();
    auto *test = SceneObject::Make("Test")->Add<ZipTest>();
    Frame::Run(0.02);
    for (int i = 0; i < 3; ++i) test->OnClickZip();
    for (int i = 0; i < 3; ++i) test->OnClickUnZip();
    const auto lines = [&] { return std::ranges::count(text->Text(), '\n'); };
    WaitUntil([&] { return lines() >= 6; }, [] { Frame::Run(0.02); });
    EXPECT_EQ(text->Text().find("failed"), std::string::npos) << text->Text();
    EXPECT_EQ(Files::ReadText(place / "test_atlas/atlas/ship"), "ship");
    test->OnClickClearLog();
    EXPECT_EQ(text->Text(), "");
    Application::End();
}
