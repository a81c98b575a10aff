/*
 * Packs a small game for the scene tests and gives them the two things they measure: a pixel after
 * a frame, and the number of holders of a file. The package is a member, so it is ready before the
 * constructor's body adds the camera, and it is still there while the destructor's body gives
 * everything back.
 */
#include "Scenery.h"

#include "client/assets/AssetMgr.h"
#include "client/assets/instances/AssetManager.h"
#include "engine/core/Files.h"

using namespace Engine;
using Quillmark::Framework::AssetManager::AssetMgr;
using Templates = ResourceManager::AssetManager;

// Row 0 is the lower one: the picture is filled with the upper colour, then that row is
// overwritten.
static std::string Png(Pixel aBelow, Pixel aAbove)
{
    Picture picture(1, 2, aAbove);
    picture.At(0, 0) = aBelow;
    const Bytes png = picture.ToPng();
    return {png.begin(), png.end()};
}

/// Puts its object there.
static std::string Clip(int32_t aX)
{
    // Clip(10) has the same place, [10, 0, 0], at 0 and at 1 second, so x alone tells which clip
    // plays.
    const std::string place = "[" + std::to_string(aX) + ", 0, 0]";
    return R"({ "type": "Engine.AnimationClip", "Motions": [{ "Positions": [[0, )" + place + "], [1, " + place +
           "]] }] }";
}

Scenery::Package::Package()
{
    const std::string at = "Assets/GameResources/";
    // Keys are relative to the resource folder, while references inside the files need the full
    // path. The hero's own attack lies at x = 30, the timeline's at 10. Its state is named Fight,
    // so the two have just the clip's file name in common.
    Pack({{"Light/red.png", Png(RED, RED)},
          {"Light/green.png", Png(GREEN, GREEN)},
          {"Light/both.png", Png(RED, GREEN)},
          {"Light/note.txt", "no picture"},
          {"Mask/mask.shader", Files::ReadText(Source("tests/client/world/scene/mask.shader"))},
          {"Mask/mask.mat", R"({ "type": "Engine.Material", "Shader": ")" + at + R"(Mask/mask.shader" })"},
          {"Play/attack.anim", Clip(10)},
          {"Play/rest.anim", Clip(20)},
          {"Hero/attack.anim", Clip(30)},
          {"Hero/hero.controller", R"({ "type": "Engine.AnimatorController",
               "States": [{ "Name": "Fight", "Clip": ")" +
                                       at + R"(Hero/attack.anim" }] })"},
          {"Hero/hero.objtpl", R"({ "name": "Hero", "position": [5, 6, 7], "components": [
               { "type": "Engine.Animator", "Controller": ")" +
                                   at + R"(Hero/hero.controller" }] })"},
          {"Play/play.asset", R"({ "type": "Engine.Timeline", "Tracks": [
               { "Name": "Hero", "Kind": "ACTIVATION", "Clips": [{ "Start": 1, "Length": 2 }] },
               { "Name": "Hero", "Clips": [{ "Animation": ")" +
                                  at + R"(Play/attack.anim" },
                                           { "Start": 2, "Animation": ")" +
                                  at + R"(Play/rest.anim" }] },
               { "Name": "Foe", "Clips": [{ "Animation": ")" +
                                  at + R"(Play/attack.anim" }] }] })"},
          {"Play/play.objtpl", R"({ "name": "Play", "components": [{ "type": "Engine.Director", "PlaysAtStart": false,
               "Timeline": ")" + at +
                                   R"(Play/play.asset" }],
               "children": [{ "name": "Deck", "position": [1, 1, 1], "children": [{ "name": "Dummy" }] }] })"}});
    Begin();
}

Scenery::Scenery() { AddCamera()->Height = 400; }

Scenery::~Scenery()
{
    // Objects go before the references they may need; collecting last drops what scripts still
    // held.
    Templates::DestroyInstance();
    AssetMgr::releaseAssetReference();
    Lua().CollectGarbage();
}

Pixel Scenery::After(const std::string &aScript, Vector2 aPlace) const
{
    Run(aScript);
    Frame::Run(0);
    return mSurface->Read().At(int32_t(aPlace.x), int32_t(aPlace.y));
}

int32_t Scenery::HoldersOf(const std::string &aPath)
{
    Frame::Run(0); // takes back what was given back
    Quillmark::AssetManager::RuntimeResourceStore::Usage assets, bundles;
    AssetMgr::Instance->RuntimeResStore()->ReportAssetUsage(assets, bundles);
    // Usage is keyed by lower-case paths, so aPath has to be in lower case as well.
    return assets["assets/gameresources/" + aPath];
}
