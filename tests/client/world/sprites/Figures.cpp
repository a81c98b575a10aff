/*
 * Packs a sailor whose pictures carry their own identity in their colours, and reads it back from
 * the screen. Strip writes the way, the frame and the brighter side into red, green and blue, and
 * LookAt reverses that, so a test can tell which frame is shown and whether it is mirrored. The
 * formulas in both must change together.
 */
#include "tests/client/world/sprites/Figures.h"

#include "client/assets/AssetMgr.h"
#include "client/assets/instances/AssetManager.h"

#include <nlohmann/json.hpp>

using namespace Engine;
using Quillmark::Framework::AssetManager::AssetMgr;
using Quillmark::Framework::SpriteAsset::SpriteAnim;
using Templates = ResourceManager::AssetManager;

namespace
{
// Cut spells out the same size in its JSON.
constexpr int32_t SIZE = 16;

/// Frames side by side. Their colours tell the way and the number, and their left half is brighter.
std::string Strip(int32_t aWay, int32_t aCount)
{
    Picture picture(SIZE * aCount, SIZE);
    for (int32_t y = 0; y < SIZE; ++y)
        for (int32_t x = 0; x < picture.Width(); ++x)
            picture.At(x, y) = Pixel(10 + aWay * 20, 10 + x / SIZE * 16, x % SIZE < SIZE / 2 ? 200 : 100, 255);
    const Bytes png = picture.ToPng();
    return {png.begin(), png.end()};
}

/// The settings of such a picture, with a name for each frame.
std::string Cut(const std::vector<std::string> &aNames)
{
    std::string sprites;
    for (const std::string &name : aNames)
        sprites +=
            (sprites.empty() ? "" : ", ") + std::string(R"({ "Rect": [[0, 0], [16, 16]], "Name": ")") + name + "\" }";
    return R"({ "Sprites": [)" + sprites + "] }";
}
}

std::ostream &operator<<(std::ostream &aStream, const Seen &aSeen)
{
    return aStream << "way " << aSeen.Way << ", frame " << aSeen.Frame << (aSeen.IsMirrored ? ", mirrored" : "");
}

Figures::Package::Package()
{
    Content content;
    std::string walk;
    // Ways 5 to 7 reuse the files of 3 to 1, mirrored: way 6 shows walk_2.png. Five files thus
    // serve eight ways.
    for (int32_t way = 0; way < 8; ++way)
    {
        const std::string file = "Sailor/walk_" + std::to_string(way <= 4 ? way : 8 - way) + ".png";
        content[file] = Strip(way <= 4 ? way : 8 - way, 4);
        walk += (way ? ", " : "") + std::string(way > 4 ? R"({ "Mirror": true, )" : "{ ") + R"("AtlasFilePath": ")" +
                file + "\" }";
    }
    content["Sailor/wave.png"] = Strip(9, 4);
    // Four columns match the four frames of each strip, and one pixel per unit keeps a frame 16
    // pixels wide on the screen.
    for (const char *name : {"walk_0", "walk_1", "walk_2", "walk_3", "walk_4", "wave"})
        content["Sailor/" + std::string(name) + ".png.settings"] = R"({ "Columns": 4, "PixelsPerUnit": 1 })";
    content["Sailor/sailor.objtpl"] = R"({ "name": "Sailor", "components": [
        { "type": "Engine.SpriteRenderer" },
        { "type": "Quillmark.Public.SpriteAnim", "mDefaultAnimationName": "walk", "mAnimations": [
            { "mName": "walk", "mLoop": true, "mAllFrames": [)" +
                                      walk + R"(] },
            { "mName": "salute", "mDirType": "NONE", "mAllFrames": [{ "AtlasFilePath": "Sailor/walk_4.png" }] },
            { "mName": "wave", "mDirType": "NONE",
              "mAllFrames": [{ "AtlasFilePath": "Sailor/wave.png", "SpriteCount": 4 }] }] }] })";
    content["Sailor/portrait.objtpl"] = R"({ "name": "Portrait", "components": [
        { "type": "Engine.SpriteRenderer" },
        { "type": "Quillmark.Public.SpriteStatic", "mSprites": ["Assets/GameResources/Sailor/wave.png[wave_2]"] }] })";

    content["Order/sorted.png"] = content["Order/words.png"] = Strip(1, 1);
    // The names are in the order of text, where run_10 comes before run_2; the other picture's
    // names have no numbers.
    content["Order/sorted.png.settings"] = Cut({"run_0", "run_1", "run_10", "run_2"});
    content["Order/words.png.settings"] = Cut({"up", "down", "aside"});
    // Lists with a gap, in reverse and with a repeated entry.
    const std::pair<const char *, std::vector<std::string>> lists[] = {
        {"sorted", {"0", "10", "2"}}, {"backwards", {"2", "1", "0"}}, {"again", {"0", "1", "0"}}};
    for (const auto &[name, numbers] : lists)
    {
        Json list{{"type", "Engine.SpriteAtlas"}};
        for (const std::string &number : numbers)
            list["Sprites"].push_back("Assets/GameResources/Order/sorted.png[run_" + number + "]");
        content["Order/" + std::string(name) + ".spriteatlas"] = list.dump();
    }
    content["Order/text.txt"] = "no picture";

    // These are the game's real files.
    for (const std::string name : {"sprite.shader", "sprite_outline.mat", "sprite_gray.mat"})
        content["Material/Programmer/" + name] =
            Files::ReadText(Source("content/Assets/GameResources/Material/Programmer/" + name));
    Pack(content);
    Begin();
}

Figures::Figures() { AddCamera()->Height = 400; }

Figures::~Figures()
{
    // Objects, references and script values are let go first; only then can the wait for the last
    // held file end.
    Templates::DestroyInstance();
    AssetMgr::releaseAssetReference(); // materials
    Lua().CollectGarbage();
    EXPECT_TRUE(Until([] { return Package::Held() == 0; })) << "all is given back, however late it comes";
}

SpriteAnim *Figures::AddSailor(const std::string &aName)
{
    // The sailor also becomes a script global, so that Lua and C++ work on the same one.
    auto *sailor = Templates::instance()->SyncLoadObj("Sailor/sailor.objtpl", nullptr, nullptr)->Get<SpriteAnim>();
    Lua().Globals().Set(aName, sailor);
    return sailor;
}

Seen Figures::LookAt(Vector2 aPlace) const
{
    const Picture picture = mSurface->Read();
    const auto at = [&](int32_t aAside) { return picture.At(int32_t(aPlace.x) + aAside, int32_t(aPlace.y)); };
    // Samples 4 pixels to either side of the middle, one in each half of the frame. Red below 10
    // means that no figure is there. As drawn, the left half has more blue, so less of it there
    // means mirrored.
    const Pixel left = at(-SIZE / 4), right = at(SIZE / 4);
    return left.r < 10 ? Seen() : Seen{(left.r - 10) / 20, (left.g - 10) / 16, left.b < right.b};
}
