/*
 * Runs the real `pack` program on content written into a temporary folder and reads the package
 * back with the client's own classes. The fixture keeps content and package side by side, so
 * several runs in one test show what is made anew, what is reused and what is removed. The tests
 * begin with what a good package holds, then go on to changes, failures and several packers at
 * once. The later ones look at messages: where a fault is reported, by file and line, and whether
 * it is reported again or forgotten at the right time.
 */
#include "client/assets/list/AssetList.h"
#include "client/assets/manager/BundleFileStream.h"
#include "client/ciphers/Encrypt.h"
#include "engine/assets/AssetBundle.h"
#include "engine/assets/TextAsset.h"
#include "engine/coding/Digest.h"
#include "engine/core/Files.h"
#include "engine/core/Library.h"
#include "engine/render/Material.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Label.h"
#include "engine/ui/ScrollRect.h"
#include "native/Native.h"
#include "protocol/Codec.h"
#include "protocol/data/manifest.pb.h"
#include "tests/support/Folder.h"
#include "tests/support/Program.h"
#include "tests/support/Wave.h"

#include <algorithm>
#include <gtest/gtest.h>
#include <set>
#include <sstream>
#include <thread>

using namespace Engine;
using Quillmark::AssetManager::BundleFileStream;
using Quillmark::AssetManager::ResourceProvider::AssetList;
namespace fs = std::filesystem;

namespace
{
std::string TextOf(const Bytes &aBytes) { return {aBytes.begin(), aBytes.end()}; }

class Pack : public testing::Test
{
protected:
    // Packs into the same folder at each call, so a second run in a test finds what the first one
    // left.
    Outcome Run(const std::vector<std::string> &aMarks = {})
    {
        std::vector<std::string> arguments{mFolder / "content", mFolder / "package"};
        arguments.insert(arguments.end(), aMarks.begin(), aMarks.end());
        return RunProgram("pack", arguments);
    }
    void Write(const std::string &aName, std::string_view aText) { Files::Write(mFolder / "content" / aName, aText); }

    /// Names and contents, and of bundles the times too.
    std::map<std::string, std::string> Package()
    {
        // Sorted by name, so two packages can be compared as a whole. It is read from the disk at
        // each call, and asking it for a file that isn't there with square brackets gives an empty
        // text.
        std::map<std::string, std::string> files;
        for (const auto &file : fs::recursive_directory_iterator(mFolder / "package"))
            if (file.is_regular_file())
                files[file.path().lexically_relative(mFolder / "package")] = Files::ReadText(file.path());
        return files;
    }
    AssetList List()
    {
        AssetList list;
        EXPECT_TRUE(list.Init(Files::ReadText(mFolder / "package/AssetList.txt")) && list.Load());
        return list;
    }
    AssetBundle *Open(const std::string &aFile)
    {
        // The content of bundles is encrypted, so a test has to set the key with `Encrypt_SetKey`
        // in its own process before it comes here.
        const auto stream = std::make_shared<BundleFileStream>();
        EXPECT_TRUE(stream->OpenFile(mFolder / "package" / aFile, true, false, false)) << aFile;
        return AssetBundle::Load(stream, aFile);
    }

    const Folder mFolder;
};
}

TEST_F(Pack, HasAManifestForThoseWhoWantOne)
{
    Write("Lua/Init.lua", "");
    Write("Assets/Port/Quay.txt", "");
    Write("Assets/Port/port.objtpl",
          R"({ "components": [{ "type": "Engine.ScrollRect", "Content": "Assets/GameResources/ship.objtpl" }] })");
    Write("Assets/GameResources/ship.objtpl", "{}");
    // The run without a manifest lies between two with one, so it also shows that an old manifest
    // is removed.
    for (const bool isWanted : {true, false, true})
    {
        Write("package.json", isWanted ? R"({ "manifest": true })" : "{}");
        ASSERT_EQ(Run().Status, 0);
        EXPECT_EQ(Package().contains("bundles/manifest.bytes"), isWanted);
    }
    pb::ZManifest manifest;
    Protocol::Decode(Package()["bundles/manifest.bytes"], manifest);
    ASSERT_EQ(manifest.assetmap_size(), 3) << "scripts are not in it";
    // Keys are in small letters while the path keeps its spelling. Comparing the two answers means
    // that this one entry has the path and the other two don't.
    for (const pb::AssetKV &entry : manifest.assetmap())
        EXPECT_EQ(entry.key() == "assets/port/quay.txt", entry.assetinfo().path() == "Quay.txt");
    for (const pb::BundleKV &entry : manifest.bundlemap())
    {
        const std::string file = Package()["bundles/" + entry.key()];
        EXPECT_EQ(entry.bundleinfo().size(), int32_t(file.size()));
        EXPECT_EQ(entry.bundleinfo().hash(), Digest::Of("MD5", file));
        // The comparison gives 1 for the bundle of Assets/Port, whose template refers to the ship,
        // and 0 for the others, which need nothing.
        EXPECT_EQ(entry.bundleinfo().dependencies_size(), entry.key().starts_with("assets_port"));
    }
}

TEST_F(Pack, HasTheMarksThatItIsCalledWith)
{
    Write("Lua/Init.lua", "");
    // The second run names no marks, so those of the first must go.
    for (const bool isMarked : {true, false})
    {
        ASSERT_EQ(Run(isMarked ? std::vector<std::string>{"OBBCheck", "AndroidAppBundle"} : std::vector<std::string>())
                      .Status,
                  0);
        EXPECT_EQ(Package().contains("OBBCheck"), isMarked);
        EXPECT_EQ(Package().contains("AndroidAppBundle"), isMarked);
    }
    // A mark becomes a file in the package, so one that is a path to elsewhere is refused as wrong
    // usage, with a status other than the 1 of failed packing.
    EXPECT_EQ(Run({"../content/Lua/Init.lua"}).Status, 2);
}

TEST_F(Pack, MakesWhatTheClientReads)
{
    Write("package.json", R"({ "version": "2.0.7" })");
    Write("OBBCheck", "");
    Write("Lua/Game/LuaApp.lua", "return {}");
    // The comment above the JSON is allowed, and the template's own name counts, not that of its
    // file: it is loaded as "Ship" below.
    Write("Assets/GameResources/Ship/ship.objtpl", "// at anchor\n{ \"name\": \"Ship\" }");
    Write("Assets/GameResources/Ship/log book.txt", "calm");
    Write("Assets/GameResources/Ship/log book.txt.settings", "{}");
    // The sea needs the fleet, which needs the ship. The list must name both for the sea, although
    // its template mentions just the fleet.
    Write("Assets/Fleet/fleet.objtpl",
          R"({ "components": [{ "type": "Engine.ScrollRect", "Content": "Assets/GameResources/Ship/ship.objtpl" }] })");
    Write("Assets/Sea/sea.objtpl",
          R"({ "components": [{ "type": "Engine.ScrollRect", "Content": "Assets/Fleet/fleet.objtpl" }] })");
    Write("Resources/de/logo.txt", "Abendstern");
    Write("Resources/en/logo.txt", "Vesper");
    Write("audio/English/voice.bnk", "ahoy");
    // Neither this source of a picture nor the hidden file below may reach the package. The count
    // of eight files further down shows that.
    Write("art/sea.xcf", "a source");
    Write("Lua/.Game.lua.swp", "hidden");
    const Outcome outcome = Run();
    ASSERT_EQ(outcome.Status, 0) << outcome.Errors;

    const AssetList list = List();
    EXPECT_EQ(list.Version, "2.0.7");
    std::string sea, fleet, ship, script, voice;
    EXPECT_TRUE(list.GetBundleOfAsset("Assets/Sea/sea.objtpl", sea));
    EXPECT_TRUE(list.GetBundleOfAsset("Assets/Fleet/fleet.objtpl", fleet));
    EXPECT_TRUE(list.GetBundleOfAsset("Assets/GameResources/Ship/log book.txt", ship));
    // A script is listed with ".txt" added to its name.
    EXPECT_TRUE(list.GetBundleOfAsset("Lua/Game/LuaApp.lua.txt", script));
    EXPECT_FALSE(list.IsAssetExist("Assets/GameResources/Ship/log book.txt.settings"));
    std::vector<std::string> needed;
    EXPECT_TRUE(list.GetDependentBundlesOfBundle(sea, needed));
    std::ranges::sort(needed);
    EXPECT_EQ(needed, (std::vector{fleet, ship})) << "also what its dependencies need";
    EXPECT_TRUE(list.GetResFileByName("audio", "English/voice.bnk", voice));

    auto files = Package();
    EXPECT_EQ(files["audio/" + voice], "ahoy");
    // A bundle carries the digest of its content in its file name. A changed bundle therefore gets
    // a new name, on which the tests of repeated runs rely.
    EXPECT_NE(ship.find(Digest::Of("MD5", files["bundles/" + ship])), std::string::npos);
    EXPECT_TRUE(files.contains("OBBCheck"));
    EXPECT_EQ(files.size(), 8u) << "four bundles, the resources, the voice, the mark and the list";

    // The key is the client's own.
    Entry<decltype(Encrypt_SetKey)>{"native", "Encrypt_SetKey"}(Encrypt::EncryptKey);
    AssetBundle *bundle = Open("bundles/" + ship);
    EXPECT_EQ(static_cast<TextAsset *>(bundle->LoadAsset("log book.txt"))->text(), "calm");
    EXPECT_EQ(bundle->LoadAsset("ship.objtpl")->Name(), "Ship");
    bundle->Unload();
    bundle = Open("resources");
    EXPECT_EQ(bundle->Paths(), (std::vector<std::string>{"Resources/de/logo.txt", "Resources/en/logo.txt"}));
    bundle->Unload();
}

TEST_F(Pack, TellsAllFoldersAndNamesApart)
{
    // These three folders would become one if a blank or a slash were simply turned into a line
    // and capitals into small letters. Each has a file of the same name, so a mix-up would show as
    // the wrong text.
    Write("Assets/UI/Main/icon.txt", "slash");
    Write("Assets/UI_Main/icon.txt", "line");
    Write("Assets/ui main/icon.txt", "blank");
    // Brackets after a file's name otherwise pick a part of it, as in "ship.gltf[Sail]". Here they
    // belong to the name, and the reference from the fleet must still be understood.
    Write("Assets/ship[1].objtpl", "{}");
    Write("Assets/fleet.objtpl",
          R"({ "components": [{ "type": "Engine.ScrollRect", "Content": "Assets/ship[1].objtpl" }] })");
    std::string deep = "Assets";
    // Each folder takes 19 bytes in UTF-8 with its slash, so the path is 196 bytes long. A
    // bundle's name made from that must still fit into the 255 bytes that Linux file systems
    // commonly allow.
    for (int i = 0; i < 10; ++i) deep += "/游戏资源图片";
    Write(deep + "/图标.txt", "deep");
    const Outcome outcome = Run();
    ASSERT_EQ(outcome.Status, 0) << outcome.Errors;

    const AssetList list = List();
    Entry<decltype(Encrypt_SetKey)>{"native", "Encrypt_SetKey"}(Encrypt::EncryptKey);
    for (const auto &[path, text] : {std::pair<std::string, const char *>{"Assets/UI/Main/icon.txt", "slash"},
                                     {"Assets/UI_Main/icon.txt", "line"},
                                     {"Assets/ui main/icon.txt", "blank"},
                                     {deep + "/图标.txt", "deep"}})
    {
        std::string name;
        ASSERT_TRUE(list.GetBundleOfAsset(path, name)) << path;
        AssetBundle *bundle = Open("bundles/" + name);
        ASSERT_TRUE(bundle);
        EXPECT_EQ(static_cast<TextAsset *>(bundle->LoadAsset(path.substr(path.rfind('/') + 1)))->text(), text);
        bundle->Unload();
    }
}

TEST_F(Pack, LeavesPixelsForTheArchiveToPack)
{
    // One picture has two colours in an irregular pattern, so equal pixels repeat but neighbours
    // differ widely. In the other each pixel is close to its neighbours, so the differences are
    // small and alike.
    Picture spots(256, 256), slope = spots;
    for (int32_t y = 0; y < 256; ++y)
        for (int32_t x = 0; x < 256; ++x)
        {
            spots.At(x, y) = (x * x ^ y * y * 3) % 61 < 30 ? Pixel(200, 30, 80, 255) : Pixel(10, 90, 220, 255);
            slope.At(x, y) = Pixel(x, y, x * y / 256, 255);
        }
    for (const Picture &picture : {spots, slope}) // which pack best as they are, and as differences
    {
        const Bytes png = picture.ToPng();
        // The extension in capitals must be recognised too.
        Write("Resources/flag.PNG", TextOf(png));
        ASSERT_EQ(Run().Status, 0);
        // The package has to come out at least a tenth smaller than the PNG, which has already
        // been compressed by itself.
        EXPECT_LT(Package()["resources"].size(), png.size() * 9 / 10);
    }
}

TEST_F(Pack, PutsModelsTogether)
{
    // The picture's address is escaped, "%20" for the blank, while the file on the disk has a real
    // blank. The buffer claims 4 bytes, exactly as long as "data".
    Write("Assets/Ship/ship.gltf", R"({ "asset": { "version": "2.0" }, "materials": [
        { "name": "Sail", "pbrMetallicRoughness": { "baseColorTexture": { "index": 0 } } }],
        "textures": [{ "source": 0 }], "images": [{ "uri": "old%20flag.png" }],
        "buffers": [{ "uri": "ship.bin", "byteLength": 4 }] })");
    Write("Assets/Ship/ship.bin", "data");
    Write("Assets/Ship/old flag.png", TextOf(Picture(1, 1).ToPng()));
    Write("Assets/fleet.objtpl", R"({ "components": [
        { "type": "Engine.SpriteRenderer", "Material": "Assets/Ship/ship.gltf[Sail]" }] })");
    const Outcome outcome = Run();
    ASSERT_EQ(outcome.Status, 0) << outcome.Errors;

    const AssetList list = List();
    EXPECT_FALSE(list.IsAssetExist("Assets/Ship/ship.bin")) << "the model has it in itself";
    std::string name;
    ASSERT_TRUE(list.GetBundleOfAsset("Assets/Ship/ship.gltf", name));
    Entry<decltype(Encrypt_SetKey)>{"native", "Encrypt_SetKey"}(Encrypt::EncryptKey);
    AssetBundle *bundle = Open("bundles/" + name);
    const std::vector<Object *> objects = bundle->LoadAssetWithSubAssets("ship.gltf");
    // The model and its material. The picture isn't an object of the list, it is reached through
    // the material.
    ASSERT_EQ(objects.size(), 2u);
    EXPECT_EQ(objects[0]->Name(), "ship");
    EXPECT_EQ(dynamic_cast<Material &>(*objects[1]).Textures["_MainTex"]->Name(), "old flag");
    bundle->Unload();

    // 11 bytes where the model claims 4.
    Write("Assets/Ship/ship.bin", "longer data");
    EXPECT_NE(Run().Errors.find("ship.gltf: it can't be read as glTF: "), std::string::npos);
    // Four bytes again, so the buffer is in order and the missing picture is the one fault left.
    Write("Assets/Ship/ship.bin", "date");
    fs::remove(mFolder / "content/Assets/Ship/old flag.png");
    EXPECT_NE(Run().Errors.find("ship.gltf: there is no Assets/Ship/old flag.png"), std::string::npos);
}

TEST_F(Pack, PutsTemplatesTogether)
{
    Write("Assets/Pieces/view.objtpl", R"({
        "rect": { "SizeDelta": [10, 20], "Pivot": [0, 0] },
        "components": [{ "type": "Engine.ScrollRect", "Content": "@Rows" }, { "type": "Engine.Label", "Text": "@home" }],
        "children": [{ "name": "Rows", "rect": {} }] })");
    Write("Assets/Pieces/panel.objtpl", R"({
        "name": "Panel", "children": [{ "template": "Assets/Pieces/view.objtpl", "name": "List" }] })");
    // The page holds the same panel twice, once as it is and once changed from outside. A key
    // under "with" names an object by its path, and after a colon one of its components. What such
    // a change doesn't mention stays: the pivot becomes (1, 1), but the size is still the (10, 20)
    // of the innermost piece.
    Write("Assets/page.objtpl", R"({
        "children": [
            { "template": "Assets/Pieces/panel.objtpl" },
            { "template": "Assets/Pieces/panel.objtpl", "name": "Other", "active": false,
              "with": { "List": { "rect": { "Pivot": [1, 1] }, "children": [{ "name": "End" }] },
                        "List:Engine.ScrollRect": { "Viewport": "@./End", "Content": "@Panel/List" },
                        "List/Rows": { "components": [{ "type": "Engine.ScrollRect", "Content": "@." }] } } }] })");
    const Outcome outcome = Run();
    ASSERT_EQ(outcome.Status, 0) << outcome.Errors;

    Entry<decltype(Encrypt_SetKey)>{"native", "Encrypt_SetKey"}(Encrypt::EncryptKey);
    const auto load = [&]
    {
        std::string name;
        EXPECT_TRUE(List().GetBundleOfAsset("Assets/page.objtpl", name));
        AssetBundle *bundle = Open("bundles/" + name);
        // The copy is made before the bundle is unloaded and is what the checks then work on.
        SceneObject *page = SceneObject::Copy(*dynamic_cast<SceneObject *>(bundle->LoadAsset("page.objtpl")));
        bundle->Unload();
        return page;
    };
    Transform &page = load()->Transform();
    const auto at = [&](const char *aPath) { return &page.Find(aPath)->Owner(); };
    // A reference belongs to the piece where it is written. "@Rows" in the view finds the rows of
    // whichever list it was put into, "@./End" starts at the changed object itself, and
    // "@Panel/List" starts at the top of the page.
    EXPECT_EQ(at("Panel/List")->Get<ScrollRect>()->Content.Get(), at("Panel/List/Rows"));
    // A label's text is no reference, so its "@" is an ordinary letter.
    EXPECT_EQ(at("Panel/List")->Get<Label>()->Text(), "@home");
    EXPECT_FALSE(at("Other")->Active());
    EXPECT_EQ(page.Find("Other/List")->AsRect()->Pivot(), Vector2(1, 1));
    EXPECT_EQ(page.Find("Other/List")->AsRect()->SizeDelta(), Vector2(10, 20));
    EXPECT_EQ(at("Other/List")->Get<ScrollRect>()->Viewport.Get(), at("Other/List/End"));
    EXPECT_EQ(at("Other/List")->Get<ScrollRect>()->Content.Get(), at("Panel/List"));
    EXPECT_EQ(at("Other/List/Rows")->Get<ScrollRect>()->Content.Get(), at("Other/List/Rows"));

    // Whoever has a piece in it is packed anew with it.
    Write("Assets/Pieces/view.objtpl", R"({ "components": [{ "type": "Engine.ScrollRect" }],
        "children": [{ "name": "Rows", "rect": {}, "children": [{ "name": "New" }] }] })");
    // Neither the page nor the panel has been touched, yet the new object must appear in the page,
    // two templates further up.
    ASSERT_EQ(Run().Status, 0);
    EXPECT_TRUE(load()->Transform().Find("Other/List/Rows/New"));

    // These rely on the view as it was last written: it has lost its label, so the message about a
    // missing component can offer nothing but the scroll rect.
    const std::pair<const char *, const char *> mistakes[] = {
        {R"("template": "Assets/none.objtpl")", "page.objtpl:2: template: there is no Assets/none.objtpl"},
        {R"("template": "Assets/page.objtpl")", "page.objtpl:2: template: Assets/page.objtpl would be in itself"},
        {R"("template": "Assets/Pieces/view.objtpl",
            "with": { "Row": {} })",
         "page.objtpl:3: with.Row: the template has no such object"},
        {R"("template": "Assets/Pieces/view.objtpl",
            "with": { ":Engine.Image": {} })",
         "there is no such component, only Engine.ScrollRect"},
        {R"("template": "Assets/Pieces/view.objtpl",
            "with": { ":Engine.ScrollRect": {
                "Contents": 1 } })",
         "page.objtpl:4: with.:Engine.ScrollRect.Contents: Engine.ScrollRect has no such field"},
        {R"("name": 5)", "page.objtpl:2: name: must be a text"},
        {R"("name": "Row", "components": [
            { "type": "Engine.ScrollRect", "Content": "@./Lost" }])",
         "page.objtpl:3: Content: \"@./Lost\" leads to no object of the template"},
        {R"("name": "Twin" }, { "name": "Twin", "components": [
            { "type": "Engine.ScrollRect", "Content": "@." }])",
         "page.objtpl:3: components[0]: nothing can refer to this"},
    };
    for (const auto &[text, fault] : mistakes)
    {
        // The text begins on the second line of the file, so a fault in its first line is reported
        // at 2 and one in its second at 3. The twins close the first object themselves and open
        // another.
        Write("Assets/page.objtpl", "{ \"children\": [\n{ " + std::string(text) + " }] }");
        const std::string errors = Run().Errors;
        EXPECT_NE(errors.find(fault), std::string::npos) << errors;
        EXPECT_EQ(std::ranges::count(errors, '\n'), 1) << "it is told once: " << errors;
    }
}

TEST_F(Pack, RenewsOnlyWhatHasChanged)
{
    Write("Lua/Init.lua", "a = 1");
    Write("Assets/a.txt", "one");
    Write("Resources/start.scene", "{}");
    Write("misc/words.txt", "ship");
    Run();
    const auto first = Package();
    const fs::file_time_type longAgo{};
    /// How many of the package's files are new.
    const auto renewed = [&]
    {
        // Ages all files of the package before the run, so whatever has another time afterwards
        // was written by it. That the old times are themselves no reason to pack anew is part of
        // the test.
        for (const auto &[name, content] : Package()) fs::last_write_time(mFolder / "package" / name, longAgo);
        EXPECT_EQ(Run().Status, 0);
        return std::ranges::count_if(Package(), [&](const auto &aFile)
                                     { return fs::last_write_time(mFolder / "package" / aFile.first) != longAgo; });
    };

    EXPECT_EQ(renewed(), 0);
    EXPECT_NE(Run().Output.find("already"), std::string::npos);
    Write("Assets/a.txt", "two");
    EXPECT_EQ(renewed(), 2) << "the bundle and the list";
    // The new bundle has a new name because of its digest. If the old one stayed, there would be
    // one file more.
    EXPECT_EQ(Package().size(), first.size()) << "the old bundle has gone";
    fs::remove(mFolder / "content/misc/words.txt");
    // Nothing is written for the lost file except the list that no longer names it.
    EXPECT_EQ(renewed(), 1);
    Write("Assets/a.txt", "one");
    Write("misc/words.txt", "ship");
    Run();
    EXPECT_EQ(Package(), first) << "the same content gives the same package";

    // What has been damaged or lost meanwhile is made anew.
    for (const auto &[name, content] : first)
    {
        // Cuts off the first byte of one file at a time and adds a stray one. A run must restore
        // the first and remove the second, though no content has changed.
        Files::Write(mFolder / "package" / name, content.substr(1));
        Files::Write(mFolder / "package/left-over.new", "");
        Run();
        EXPECT_EQ(Package(), first) << name;
    }
    // The same folder written in another way must be recognised, or the packer would take it for a
    // new package.
    EXPECT_NE(RunProgram("pack", {mFolder / "content", mFolder / "package/."}).Output.find("already"),
              std::string::npos);
    // What the packer remembers of its last run lies beside the package, not in it. Without it the
    // work is done afresh and must give the same bytes.
    fs::remove(mFolder / "package.packed");
    EXPECT_EQ(Run().Status, 0);
    EXPECT_EQ(Package(), first);
}

TEST_F(Pack, LeavesNothingBehindWhenItFails)
{
    Write("Resources/start.scene", "{}");
    Write("Assets/a.txt", "one");
    Run();
    const auto old = Package();

    // The mistake is taken back, and the files are again the very same.
    for (const char *name : {"Resources/start.scene", "Assets/a.txt"})
        fs::rename(mFolder / "content" / name, mFolder / fs::path(name).filename());
    Write("Resources/start.scene", R"({ "name": "New" })");
    Write("Assets/a.txt", "two");
    // This makes the run fail after the two changed files above may already have been worked on.
    Write("Lua/bad.lua", "if then");
    EXPECT_EQ(Run().Status, 1);
    for (const char *name : {"Resources/start.scene", "Assets/a.txt"})
        fs::rename(mFolder / fs::path(name).filename(), mFolder / "content" / name);
    fs::remove(mFolder / "content/Lua/bad.lua");
    // One more file, so there is a reason to pack. The resources must then come from the old scene
    // and not from what the failed run made of the new one.
    Write("Assets/b/b.txt", "");
    EXPECT_EQ(Run().Status, 0);
    EXPECT_EQ(Package()["resources"], old.at("resources"));
    fs::remove(mFolder / "content/Assets/b/b.txt");
    EXPECT_EQ(Run().Status, 0);
    EXPECT_EQ(Package(), old);

    // The same again, but now the content ends up exactly as at the last success. The failed run
    // must not have left the package or its record in a state that hides this.
    Write("Lua/bad.lua", "if then");
    Write("Assets/b/b.txt", "");
    EXPECT_EQ(Run().Status, 1);
    fs::remove(mFolder / "content/Lua/bad.lua");
    fs::remove(mFolder / "content/Assets/b/b.txt");
    EXPECT_EQ(Run().Status, 0);
    EXPECT_EQ(Package(), old) << "though nothing has changed since the last package";

    // Half of the work fails while the other half goes on.
    fs::remove_all(mFolder / "package/bundles");
    // A file where the folder of bundles should be makes writing them fail, while there are a
    // hundred of them to work on.
    Files::Write(mFolder / "package/bundles", "in the way");
    for (int i = 0; i < 100; ++i) Write("Assets/" + std::to_string(i) + "/a.txt", std::string(100'000, 'a'));
    const Outcome outcome = Run();
    EXPECT_EQ(outcome.Status, 1);
    EXPECT_NE(outcome.Errors.find("package/bundles"), std::string::npos) << outcome.Errors;

    // A folder that has taken the package's place since is somebody's own.
    fs::remove_all(mFolder / "package");
    // The packer's record beside the folder still exists, so that alone must not be enough to take
    // the folder for its own.
    Files::Write(mFolder / "package/letter", "dear all");
    EXPECT_NE(Run().Errors.find("is no package"), std::string::npos);
    EXPECT_EQ(Files::ReadText(mFolder / "package/letter"), "dear all");
}

TEST_F(Pack, WorksSideBySideWithOthers)
{
    Write("Resources/start.scene", "{}");
    for (int i = 0; i < 50; ++i) Write("Assets/" + std::to_string(i) + "/a.txt", std::string(100'000, 'a'));
    std::vector<std::thread> packers;
    // Four processes share one content folder and one package. Each must succeed, whether it does
    // the work or finds it done.
    for (int i = 0; i < 4; ++i)
        packers.emplace_back(
            [this]
            {
                const Outcome outcome = Run();
                EXPECT_EQ(outcome.Status, 0) << outcome.Errors;
            });
    for (std::thread &packer : packers) packer.join();
    // Fifty bundles, the resources and the list, with nothing left over from any of the four.
    EXPECT_EQ(Package().size(), 52u);
}

TEST_F(Pack, NamesEveryMistakeAndKeepsTheOldPackage)
{
    Write("Resources/start.scene", "{}");
    Run();
    const auto old = Package();
    // A good change among the bad ones. If the failing run wrote even a part of its work, the
    // comparison with the old package would show it.
    Write("Resources/start.scene", R"({ "name": "New" })");

    // File, content and a piece of the message that must come. An empty message is found in any
    // text, so such entries demand nothing; some are there because another entry needs them, such
    // as the shader of the material.
    const std::tuple<const char *, const char *, const char *> mistakes[] = {
        {"Lua/bad.lua", "local a = 1\nif then", ":2: unexpected symbol near 'then'"},
        {"Assets/bad.objtpl", "{\n \"name\": \"Ship\"\n \"layer\": 1\n}", ":3: syntax error"},
        {"Assets/bad.png", "no picture", "can't read the picture Assets/bad.png: "},
        {"Assets/lost.objtpl", "{\n\n\"x\": \"Assets/none.png\" }", ":3: there is no Assets/none.png"},
        {"Assets/a.objtpl", R"({ "x": "Assets/b.objtpl" })", ""},
        {"Assets/b.objtpl", R"({ "x": "Assets/a.objtpl" })", ":1: Assets/a.objtpl refers back to this file"},
        {"Assets/odd/odd.objtpl", "{ \"components\": [\n{ \"type\": \"Engine.Image\",\n\"Colour\": 1 }] }",
         "odd.objtpl:3: Colour: Engine.Image has no such field"},
        {"Assets/none.asset", "\n{ \"type\": null }", "none.asset:2: type: must be the name of a class"},
        {"Assets/x/solid.objtpl", R"({ "components": [{ "type": "Engine.Event", "Listeners": {} }] })",
         "solid.objtpl:1: type: Engine.Event can't be added"},
        {"Assets/bad.glb", "no model", "bad.glb: it can't be read as glTF: "},
        {"Assets/ship.glb.settings", "{\n\"Loops\": [\"Sail\"] }",
         "ship.glb.settings:2: Loops[0]: the model has no clip \"Sail\""},
        {"Assets/sea.shader", "\n#pragma blend over", "sea.shader:2: \"over\" is none of"},
        {"Assets/lit.shader",
         "#pragma keyword SUNNY\n#pragma fragment\nvoid main()\n{\n#ifdef SUNNY\n    result = sun;\n#else\n    result "
         "= Lit(tint);\n#endif\n}",
         "lit.shader:6: `sun' undeclared"},
        {"Assets/tide.shader", "#pragma property float _Speed = 1", ""},
        {"Assets/tide.mat",
         "{ \"type\": \"Engine.Material\", \"Shader\": \"Assets/tide.shader\", \"Floats\": {\n\"_Sped\": 2 } }",
         "tide.mat:2: Floats._Sped: Assets/tide.shader has no such property"},
        {"Assets/flag.png.settings", "{\n\"Pixels\": 3 }", "flag.png.settings:2: Pixels: "},
        {"Assets/spelled.objtpl", R"({ "x": "Assets/X/flag.png" })",
         ":1: there is no Assets/X/flag.png, but Assets/x/flag.png"},
        {"Assets/flag.objtpl",
         "{ \"components\": [\n{ \"type\": \"Engine.Image\", \"Sprite\": \"Assets/x/flag.png[red]\" }] }",
         "flag.objtpl:2: there is no \"red\" in Assets/x/flag.png"},
        {"audio/sea.bank", "{\n\"Events\": { \"Wave\": { \"Play\": [\"wave\"] } } }",
         "sea.bank:2: Events.Wave: the bank has no sound \"wave\""},
        {"Assets/B.objtpl", "{}", ": but for the letter case, it has the name of"},
        {"Assets/+plus.txt", "", ": an asset's name can't begin so"},
        {"Resources/far.scene", R"({ "x": "Assets/a.objtpl" })",
         ":1: what is in Resources can refer to nothing outside"},
        {"misc/app_config_debug.json", "[ 1\n2 ]", "app_config_debug.json:2: syntax error"},
        {"misc/lines.json", "[1]\n[2]", ""},
        {"misc/two words.txt", "", ": the name of a file outside of bundles can't have blanks"},
        {"misc/bare", "", ": a file outside of bundles needs an extension"},
        {"pictures/a.png", "", ": the folder's name is none of"},
        {"misc/#a.txt", "", "misc/#a.txt: "},
        {"misc/;a.txt", "", "misc/;a.txt: "},
        {"Assets/orphan/ship.png.settings", "{}", "ship.png.settings: there is no ship.png"},
        {"Assets/caf\xe9/a.txt", "", "/a.txt: a file's name must be UTF-8"},
        {"AssetList.txt", "", "AssetList.txt: "},
        {"package.json", R"({ "version": "1.0" })", ": version: must be three numbers"},
    };
    for (const auto &[name, content, message] : mistakes) Write(name, content);
    // A sound model without clips, so that the settings which ask for the clip "Sail" are what is
    // wrong.
    Write("Assets/ship.glb", R"({ "asset": { "version": "2.0" } })");
    // The first picture lies in a folder with a small x, which one template spells with a capital
    // and another asks for a part that it lacks.
    for (const char *name : {"Assets/x/flag.png", "Assets/flag.png"}) Write(name, TextOf(Picture(1, 1).ToPng()));
    // Each of the two links leads into the folder that holds the other, so following them would
    // never end.
    fs::create_directory_symlink("../Lua", mFolder / "content/Assets/scripts");
    fs::create_directory_symlink("../Assets", mFolder / "content/Lua/assets");
    fs::create_symlink("nowhere", mFolder / "content/misc/lost.txt");
    // A link to itself, which the system refuses to resolve, after one that leads nowhere.
    fs::create_symlink("self.txt", mFolder / "content/misc/self.txt");
    const Outcome outcome = Run();
    EXPECT_EQ(outcome.Status, 1);
    for (const auto &[name, content, message] : mistakes)
        EXPECT_NE(outcome.Errors.find(message), std::string::npos) << name << "\n" << outcome.Errors;
    EXPECT_NE(outcome.Errors.find("assets/scripts: the link leads back"), std::string::npos) << outcome.Errors;
    EXPECT_NE(outcome.Errors.find("misc/lost.txt: "), std::string::npos) << outcome.Errors;
    EXPECT_NE(outcome.Errors.find("misc/self.txt: "), std::string::npos) << outcome.Errors;
    // Files of the old package must still be there unchanged.
    for (const auto &[name, content] : old) EXPECT_EQ(Package()[name], content) << name;

    Write("package.json", R"({ "verson": "1.0.1" })");
    EXPECT_NE(Run().Errors.find("package.json: verson: PackageSettings has no such field"), std::string::npos);

    // A folder with somebody's file and no record of a package: it is refused and the file stays.
    Files::Write(mFolder / "home/letter", "dear all");
    EXPECT_NE(RunProgram("pack", {mFolder / "content", mFolder / "home"}).Errors.find("is no package"),
              std::string::npos);
    EXPECT_EQ(Files::ReadText(mFolder / "home/letter"), "dear all");

    fs::remove_all(mFolder / "content");
    EXPECT_NE(Run().Errors.find((mFolder / "content").string()), std::string::npos);
}

// The texts hold their own expectations: what follows "-->" in Lua or "//>" in JSON is the message
// for that line. Just as important are the lines without one, since each unexpected message fails
// the test. Among them are `require` in comments, strings and `pcall`, names put together at run
// time, modules preloaded by hand and events with an empty name.
TEST_F(Pack, FindsWhatTheGameWouldMiss)
{
    // Each line that misses something says what.
    const std::pair<const char *, const char *> files[] = {
        {"Lua/Game/City.lua", "\xEF\xBB\xBF"
                              R"(local a = 1 -- require("Game.Old")
--[==[ require("Game.Old") ]]
]==] local text = 'require("Game.Old")'
local a, b, c = require("SQLite"), require "string", require('game.harbour') --> game.harbour becomes another module than Game.Harbour
local d = require("Game." .. name), require(name), self.require("x")
local ok = pcall(function() return require("Game.Old") end) and pcall(require, "Game.Old")
if HOSTENV_EDITOR then if a then require("Editor.Tools") end else require("Editor.Other") end
package.preload["Game.Made"] = function() end package.loaded["Game.Old"] = nil
require("Game.Made") require "Game/Harbour" --> Game/Harbour becomes another module than Game.Harbour
if a then f(function() require 'Game.Old' end) end --> there is no Lua/Game/Old.lua
SoundManager.Instance:PlayAudio("Sea") SoundManager.Instance:PlayAudio("Se" .. a)
SoundManager.Instance:PlayAudio("Seal") --> no sound bank has the event "Seal"
Quillmark.Game.Shared.AudioMgr.Instance:EmitAudio("Sail") --> no sound bank has the event "Sail"
return require [[Game.Lost]] --> there is no Lua/Game/Lost.lua
)"},
        {"Lua/Game/Harbour.lua", "return {}\r\n"},
        {"Lua/Config/uiPageConfig.lua", R"(return {
    { name = "Bag", res_path = "BagPage", lua_class_path = "Game.City" },
    { res_path = "Bga" .. "Page", lua_class_path = PAGES .. "Bag" }, { res_path = "" },
    { res_path = "BgaPage" }, --> there is no Assets/GameResources/UI/Objtpls/BgaPage.objtpl
    { res_path = "Deep/Bag" }, --> Assets/GameResources/UI/Objtpls/Deep/Bag.objtpl has no Quillmark.UI.UILuaPage on top
    { lua_class_path = "UI.BagPage" }, --> there is no Lua/UI/BagPage.lua
    { lua_class_path = "Game.Harbour", res_path = "Bound" },
    { res_path = "Bound", lua_class_path = "Game.City" }, --> there is no Lua/Game/City_Binder.lua for what is bound in Assets/GameResources/UI/Objtpls/Bound.objtpl
    [14] = { needs = { [14] = 1 } }, [15] = { open = function(pages) pages[15] = 1 pages[15] = 2 end },
    [14] = {}, --> [14] is there twice: the first one is lost
})"},
        {"Lua/Game/Harbour_Binder.lua", "return {}"},
        {"Assets/GameResources/UI/Objtpls/Bound.objtpl",
         R"({ "components": [{ "type": "Quillmark.Framework.UI.UIBindEvent" }, { "type": "Quillmark.UI.UILuaPage",
    "keyList": ["name", "list",
                "name"] }] } //> keyList[2]: "name" is there twice: the script gets the last one
)"},
        {"Assets/GameResources/UI/Objtpls/Deep/Bag.objtpl",
         R"({ "rect": {}, "components": [{ "type": "Quillmark.UI.UILuaSection" }] })"},
        {"Lua/Config/uiSectionConfig.lua",
         R"(return { { res_path = "Assets/GameResources/ui/objtpls/deep/bag.objtpl" }, { res_path = "Deep/Bag" } })"},
        {"Assets/GameResources/UI/Objtpls/BagPage.objtpl", R"({ "name": "Horn", "rect": {}, "components": [
    { "type": "Quillmark.UI.UILuaPage" },
    { "type": "Engine.Label" },
    { "type": "AudioEventTrigger", "buttonTypeList": [{ "audioEvent": "Sea" }, { "audioEvent": "" }] },
    { "type": "AudioEventTrigger", "buttonTypeList": [
        { "audioEvent": "Horn" }] }, //> no sound bank has the event "Horn"
    { "type": "Quillmark.Framework.UI.AnimPlayer", "GroupInfoList": [{ "StateInfoList": [
        { "Name": "a", "AudioEvent": "Bell" }] }] }, //> no sound bank has the event "Bell"
    { "type": "Quillmark.Game.Audio.LayerInteractAudioPlayer", "PointDownAudioEvtArr": ["Sea",
        "Gull"] }, //> no sound bank has the event "Gull"
    { "type": "VideoAutoPlayer", "videoPath": "movie/sea.mp4" },
    { "type": "VideoAutoPlayer", "videoPath": "movie/see.mp4" }, //> there is no movie/see.mp4
    { "type": "Quillmark.UI.LuaPart", "luaParts": [
        { "PartName": "a", "ObjPart": "@", "PartType": "Text" },
        { "PartName": "b", "ObjPart": "@", "PartType": "Lable" }] }, //> luaParts[1].PartType: Horn has no "Lable", only SceneNode
    { "type": "Engine.Button", "OnClick": [
        { "Target": "@:Engine.Button", "Method": "Pres" }] } //> OnClick[0].Method: Engine.Button has no method "Pres"
] })"},
    };
    // The one event that exists is "Sea", so the other event names that the texts mark are faults.
    Write("audio/SFX_bank.bank",
          R"({ "Events": { "Sea": { "Play": ["sea"] } }, "Sounds": { "sea": { "Files": ["sea.ogg"] } } })");
    fs::copy(Source("content/audio/bell.ogg"), mFolder / "content/audio/sea.ogg");
    // An empty file is enough, because a template's video is merely looked for by name.
    Write("movie/sea.mp4", "");

    std::set<std::string> expected;
    for (const auto &[name, text] : files)
    {
        Write(name, text);
        std::istringstream lines(text);
        std::string line;
        for (int number = 1; std::getline(lines, line); ++number)
            if (const size_t mark = line.find("> "); mark != line.npos)
                expected.insert(name + (":" + std::to_string(number)) + ": " + line.substr(mark + 2));
    }
    const Outcome outcome = Run();
    std::istringstream errors(outcome.Errors);
    std::string line;
    while (std::getline(errors, line))
        EXPECT_EQ(std::erase_if(expected, [&](const std::string &aFault) { return line.find(aFault) != line.npos; }),
                  1u)
            << line;
    // What is left here was expected but not reported.
    EXPECT_EQ(expected, std::set<std::string>());
}

TEST_F(Pack, SeesWhatWentAwayFromUnderUnchangedFiles)
{
    // In each pair one file depends on the other: a script on a module, a template on an asset and
    // on an event, a bank on a recording. The dependent file itself doesn't change during the
    // test, so a result remembered for it must not be trusted once its partner has gone.
    const std::pair<const char *, const char *> files[] = {
        {"Lua/UI/Bag.lua", ""},
        {"Assets/a/flag.txt", ""},
        {"Assets/b/b.objtpl", R"({ "components": [{ "type": "AudioEventTrigger",
              "effectTypeList": [{ "audioEvent": "Sea" }] }, { "type": "Engine.ScrollRect", "Content": "Assets/a/flag.txt" }] })"},
        {"Lua/Game/City.lua", "require('UI.Bag')"},
        {"audio/UI.bank", R"({ "Sounds": { "sea": { "Files": ["sea.ogg"] } } })"},
        {"audio/SFX.bank", R"({ "Events": { "Sea": {} } })"}};
    for (const auto &[name, text] : files) Write(name, text);
    fs::copy(Source("content/audio/bell.ogg"), mFolder / "content/audio/sea.ogg");
    EXPECT_EQ(Run().Errors, "");
    for (const auto &[name, fault] : {std::pair("Lua/UI/Bag.lua", "City.lua:1: there is no Lua/UI/Bag.lua"),
                                      {"Assets/a/flag.txt", "b.objtpl:2: there is no Assets/a/flag.txt"},
                                      {"audio/sea.ogg", "UI.bank:1: Sounds.sea.sea.ogg: "},
                                      {"audio/SFX.bank", "b.objtpl:2: no sound bank has the event \"Sea\""}})
    {
        // A rename brings the file back with its old time. It is put back before the next one
        // goes, so each run has a single thing missing.
        fs::rename(mFolder / "content" / name, mFolder / "aside");
        const std::string errors = Run().Errors;
        EXPECT_NE(errors.find(fault), std::string::npos) << errors;
        fs::rename(mFolder / "aside", mFolder / "content" / name);
    }
}

TEST_F(Pack, FindsAgainWhatItHasFoundOnce)
{
    Write("Lua/Init.lua", "");
    Write("audio/hush.bank", R"({ "Events": { "Hush": {} } })"); // all that the index of sounds is made of
    Write("Assets/sea/tide.shader", "#pragma property float _Speed = 1");
    Write("Assets/tide.mat", R"({ "type": "Engine.Material", "Shader": "Assets/sea/tide.shader",
        "Floats": { "_Cutoff": 0.3, "_Speed": 2, "_Depth": 3 } })");
    // The second round has nothing to pack, yet the warning must come again, and exactly once. It
    // doesn't make the run fail.
    for (const int round : {1, 2})
    {
        const Outcome outcome = Run();
        EXPECT_EQ(outcome.Status, 0) << round;
        EXPECT_EQ(std::ranges::count(outcome.Errors, '\n'), 1) << round << ": " << outcome.Errors;
        EXPECT_NE(outcome.Errors.find("_Depth: Assets/sea/tide.shader has no such property"), std::string::npos);
    }
    // The material is unchanged, but its shader now has the property, so the remembered warning
    // must go.
    Write("Assets/sea/tide.shader", "#pragma property float _Speed\n#pragma property float _Depth");
    EXPECT_EQ(Run().Errors, "");

    Write("audio/sea.bank",
          R"({ "Events": { "Wave": { "Play": ["wave"] } }, "Sounds": { "wave": { "Files": ["wave.wav"] } } })");
    // A tenth of a second: 4800 samples of two bytes after a header of 44.
    const std::string wave = TextOf(Level(0.5, 0.1));
    Write("audio/wave.wav", wave);
    EXPECT_EQ(Run().Errors, "");
    // Ends in the middle of the header, before the format is told. The bank itself stays the same,
    // so the check has to notice its recording.
    Write("audio/wave.wav", wave.substr(0, 20));
    EXPECT_NE(Run().Errors.find("sea.bank:1: Sounds.wave.wave.wav: "), std::string::npos);
    Write("audio/wave.wav", wave);

    // A copy has files of the same ages, but pieces of its own.
    Write("Assets/pieces/sail.objtpl", R"({ "name": "Sail" })");
    Write("Assets/ship/ship.objtpl", R"({ "children": [{ "template": "Assets/pieces/sail.objtpl" }] })");
    const fs::path copy = mFolder / "copy";
    fs::copy(mFolder / "content", copy, fs::copy_options::recursive);
    // Copying gives the files new times, so the old ones are set by hand. A memory that went by
    // relative names and times alone would take the ship in the copy for the one that it knows.
    for (const auto &file : fs::recursive_directory_iterator(mFolder / "content"))
        fs::last_write_time(copy / file.path().lexically_relative(mFolder / "content"), file.last_write_time());
    EXPECT_EQ(Run().Errors, "");
    const auto first = Package();
    // The piece differs while the ship's own template is the same in both folders, in content as
    // in age.
    Files::Write(copy / "Assets/pieces/sail.objtpl", R"({ "name": "Flag" })");
    EXPECT_EQ(RunProgram("pack", {copy, mFolder / "package"}).Errors, "");
    EXPECT_NE(Package(), first);
    EXPECT_EQ(Package().size(), first.size());
    // Counts names that the first package didn't have. A bundle's name holds its digest, so a new
    // name means new content, and the equal number of files above means that the old ones were
    // removed.
    const auto changed =
        std::ranges::count_if(Package(), [&](const auto &aFile) { return !first.contains(aFile.first); });
    EXPECT_EQ(changed, 2) << "the piece, and the ship that has it";
}

TEST_F(Pack, TakesChangedShadersAlsoWhereNoneCanBeChecked)
{
    // The variable tells the EGL loader where to look for drivers, and this folder has none. The
    // packer gets it because `RunProgram` hands down the environment of this process.
    setenv("__EGL_VENDOR_LIBRARY_DIRS", (mFolder / "").c_str(), 1); // a machine without a driver
    const auto run = [this](const char *aShader)
    {
        Write("Resources/sea.shader", aShader);
        const Outcome outcome = Run();
        EXPECT_EQ(outcome.Status, 0);
        EXPECT_NE(outcome.Errors.find("shaders haven't been checked"), std::string::npos) << outcome.Errors;
        return Package().at("resources");
    };
    // Without a driver the packer warns and still succeeds. It must notice the changed property
    // nevertheless, so the two packages have to differ.
    const std::string first = run("#pragma property float _Speed");
    EXPECT_FALSE(run("#pragma property float _Depth") == first) << "the old one is still there";
    // Later tests in this process would otherwise run without a driver too. The next run must also
    // drop the warning, although the shader is the same as before.
    unsetenv("__EGL_VENDOR_LIBRARY_DIRS");
    EXPECT_EQ(Run().Errors, "");
}
