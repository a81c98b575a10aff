#include "client/app/Game.h"

#include "client/app/Services.h"
#include "client/assets/manager/BundleFileStream.h"
#include "client/ciphers/Encrypt.h"
#include "client/core/LogFile.h"
#include "client/core/OwnPlace.h"
#include "engine/assets/Resources.h"
#include "engine/audio/SoundEngine.h"
#include "engine/core/Files.h"
#include "engine/core/Folders.h"
#include "engine/core/Library.h"
#include "engine/core/Preferences.h"
#include "engine/core/Time.h"
#include "engine/input/Input.h"
#include "engine/render/FrameCost.h"
#include "engine/scene/Frame.h"
#include "engine/scene/GameEnd.h"
#include "engine/scene/Scene.h"
#include "engine/text/Font.h"
#include "native/Native.h"

#include <algorithm>
#include <chrono>
#include <cstdlib>
#include <thread>

using namespace Engine;
using Quillmark::AssetManager::BundleFileStream;
using Quillmark::Framework::LogFile;
using Quillmark::Framework::OwnPlace;

namespace
{
const OwnPlace preferences("preferences", OwnPlace::EKind::FILE);
constexpr const char *FIRST_SCENE = "Resources/start.scene";
/// In seconds. The game stands still for the rest of a longer pause, as when the system has suspended the app.
constexpr double LONGEST_STEP = 1.0 / 3;

/// Lets the threads read and unpack what the first scene shows: opening the surface takes them as long.
void BeginResources()
{
    const auto stream = std::make_shared<BundleFileStream>();
    if (!stream->OpenFile("resources", true, true, false)) throw std::runtime_error("the package has no resources");
    Resources::Open(stream);
    Resources::Begin({"Fonts/standard", "start"});
}

void TakeStandardFont() { Font::Standard = Resources::Load<Font>("Fonts/standard"); }
const bool registered = (GameEnd::On(EGameEnd::SETTINGS, &TakeStandardFont), true);

std::unique_ptr<Surface> Open(const Options &aOptions)
{
    // Complete and without a slash at the end: relative paths lead into the package, and scripts look for both in
    // others.
    Folders::App = Folders::Package = std::filesystem::canonical(aOptions.Package);
    Folders::Persistent = std::filesystem::canonical(aOptions.Data);
    Encrypt::ReadKey(aOptions.Package);
    Entry<decltype(SetPackagePath)>{"native", "SetPackagePath"}(aOptions.Package.c_str());
    Folders::Pack.clear(); // a game before may have had an asset pack
    Entry<decltype(SQLiteSetUseObb)>{"native", "SQLiteSetUseObb"}(nullptr);
    BeginResources();
    return Surface::Open({.Width = aOptions.Width,
                          .Height = aOptions.Height,
                          .Kind = aOptions.Headless ? Surface::EKind::OFF_SCREEN : Surface::EKind::ANY});
}
}

Game::Game(const Options &aOptions) : mOptions(aOptions), mSurface(Open(mOptions)), mRenderer(*mSurface)
{
    if (!mSurface->IsWindow() && !mOptions.Frames) // nobody could end it
    {
        mOptions.Frames = 120;
        if (mOptions.Picture.empty()) mOptions.Picture = mOptions.Data / "picture.png";
    }

    Preferences::Open(preferences.Path());
    const auto save = []
    {
        Preferences::Save();
        LogFile::FlushToFile();
    };
    std::atexit(save); // a script may leave by `os.exit`
    ServeAll();
    if (mSurface->IsWindow()) SoundEngine::OpenSpeakers();
    else if (!mOptions.Sound.empty()) mRecording = std::make_unique<Recording>(mOptions.Sound);
    TakeStandardFont();
    AssetBundle::LoadScene(FIRST_SCENE);
}

Game::~Game()
{
    Preferences::Save(); // before the rest, which may fail where no memory is left
    Application::End();
    SoundEngine::CloseSpeakers();
    Input::LetGo(); // the cursor and the like go with the window
    Resources::Close();
    Objects::Sweep();
}

int32_t Game::Run()
{
    using Clock = std::chrono::steady_clock;
    auto last = Clock::now();
    const bool isWatched = mSurface->IsWindow(); // else time goes as fast as it can, and every run is the same
    for (int32_t frame = 1; !Application::IsQuitting(); ++frame)
    {
        const bool hasRate = Time::TargetFrameRate > 0; // else the screen sets it
        const std::chrono::duration<double> step(1.0 / (hasRate ? Time::TargetFrameRate : 60));
        const bool isEarly = isWatched && hasRate && frame > 1; // the first frame comes as soon as it can
        if (isEarly) std::this_thread::sleep_until(last + duration_cast<Clock::duration>(step));
        const auto now = Clock::now();
        {
            const FrameTimer timer(FrameCost::Last.Work); // by the time it ends, that frame is the last one
            Frame::Run(isWatched ? std::min(std::chrono::duration<double>(now - last).count(), LONGEST_STEP)
                                 : step.count());
        }
        last = now;

        const bool isLast = frame == mOptions.Frames || Application::IsQuitting();
        if (isLast && !mOptions.Picture.empty()) WritePicture();
        {
            const FrameTimer timer(FrameCost::Last.Presentation);
            mSurface->Present();
        }
        if (isLast) Application::Quit(Application::ExitCode());
    }
    return Application::ExitCode();
}

void Game::WritePicture() const
{
    Files::Write(mOptions.Picture, mSurface->Read().ToPng());
    Console::Print("The last frame is in " + mOptions.Picture.string());
}
