/*
 * Plays packed films through components that start by themselves, and reads the drawn picture back
 * to tell which frame of the film is on it. The fixture packs a numbered film with a template,
 * loads that and copies it below a canvas. Next() then runs one frame and turns the picture into a
 * number, which is -1 where no film is seen. The tests switch objects off and on between such
 * steps, because that makes a player begin again.
 */
#include "client/video/VideoAutoPlayer.h"

#include "client/assets/AssetMgr.h"
#include "engine/core/Files.h"
#include "engine/render/Renderer.h"
#include "engine/scene/Frame.h"
#include "engine/scene/Template.h"
#include "engine/ui/Canvas.h"
#include "tests/client/assets/Shop.h"
#include "tests/engine/video/Film.h"
#include "tests/support/Console.h"

using namespace Engine;
using Quillmark::Framework::AssetManager::AssetMgr;

namespace
{
/// A package with a film, and a backdrop on a screen that it fills.
class AutoPlay : public Shop
{
protected:
    AutoPlay()
    {
        const auto film = mFolder / "film.mp4";
        Film{.Seconds = 2}.Write(film);
        Pack({{"movie/sea/harbour.mp4", Files::ReadText(film)}, {"Sea/harbour.objtpl", R"({
            "name": "Harbour", "rect": { "AnchorMin": [0, 0], "AnchorMax": [1, 1], "SizeDelta": [0, 0] },
            "components": [{ "type": "VideoAutoPlayer", "videoPath": "movie/sea/harbour.mp4" },
                           { "type": "Quillmark.Public.VideoCanvasDisplay" },
                           { "type": "Quillmark.Public.MediaPlayer", "Loops": true }] })"}});
        Begin();
        SceneObject *canvas = SceneObject::Make("Canvas");
        canvas->Add<Canvas>();
        mLoaded = AssetMgr::Instance->LoadAssetSync("Sea/harbour.objtpl", 2);
        mHarbour = SceneObject::Copy(static_cast<SceneObject &>(*mLoaded->Asset()), &canvas->Transform());
    }
    ~AutoPlay() override { mLoaded->Dispose(); }

    int32_t Next()
    {
        Frame::Run(0.05);
        return Film::NumberAt(mSurface->Read(), {0, 0}, {64, 48});
    }

    // Stands before mRenderer, since members are made in the order of their declaration and the
    // renderer is given this surface.
    const std::unique_ptr<Surface> mSurface =
        Surface::Open({.Width = 64, .Height = 48, .Kind = Surface::EKind::OFF_SCREEN});
    Renderer mRenderer{*mSurface};
    Quillmark::Framework::AssetManager::AssetReferencePtr mLoaded;
    SceneObject *mHarbour;
};
}

TEST_F(AutoPlay, ShowsAMovieWhileItIsThere)
{
    for (int i = 0; i < 10; ++i) Next();
    // Eleven steps of 0.05 s make 0.55 s, at which picture 11 is due.
    EXPECT_EQ(Next(), 11);
    mHarbour->SetActive(false);
    EXPECT_EQ(Next(), -1);
    mHarbour->SetActive(true);
    EXPECT_EQ(Next(), 0) << "from the beginning";
}

TEST_F(AutoPlay, FillsTheScreenWithoutACanvas)
{
    // Otherwise the harbour would play the same film on the same surface, and the number could be
    // its own.
    mHarbour->SetActive(false);
    const Ref<SceneObject> pattern = ReadTemplate(R"({ "name": "Overlay", "components": [
        { "type": "VideoAutoPlayer", "videoPath": "movie/sea/harbour.mp4" },
        { "type": "Quillmark.Public.VideoOverlayDisplay" }, { "type": "Quillmark.Public.MediaPlayer" }] })",
                                                  "overlay.objtpl");
    SceneObject *overlay = SceneObject::Copy(*pattern);
    for (int i = 0; i < 10; ++i) Next();
    EXPECT_EQ(Next(), 11);
    for (SceneObject *object : {overlay, pattern.Get()}) DestroyNow(object);
}

TEST_F(AutoPlay, LeadsToNoOtherFiles)
{
    const std::string outside = mFolder / "film.mp4"; // which is there
    // An absolute name, the same one behind movie/, a way up out of the folder, a name without
    // movie/, and no name at all.
    for (const std::string &path :
         {outside, "movie/" + outside, std::string("movie/../../film.mp4"), std::string("film.mp4"), std::string()})
    {
        const ExpectedLine line("the game has no movie \"" + path + "\"");
        // Off before the change and on after it, so that the player starts with the new path
        // instead of going on with the last one.
        mHarbour->SetActive(false);
        mHarbour->Get<VideoAutoPlayer>()->videoPath = path;
        mHarbour->SetActive(true);
        Next();
        EXPECT_EQ(Next(), -1) << path;
    }
    EXPECT_THROW(
        Pack({{"Sea/a.objtpl", R"({ "components": [{ "type": "VideoAutoPlayer", "videoPath": "film.mp4" }] })"}}),
        std::runtime_error)
        << "the packer tells that before";
}
