#include "client/app/Game.h"

#include "client/app/Neighbours.h"
#include "client/core/Log.h"
#include "client/core/LogFile.h"
#include "client/lua/LuaGlobalState.h"
#include "client/util/Encrypt.h"
#include "engine/core/Files.h"
#include "engine/core/Folders.h"
#include "engine/core/Library.h"
#include "engine/core/Preferences.h"
#include "engine/core/Time.h"
#include "engine/scene/Frame.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Template.h"
#include "native/Native.h"

#include <chrono>
#include <cstdlib>
#include <thread>

using namespace Engine;
using Quillmark::Framework::Log;
using Quillmark::Framework::LogFile;
using Quillmark::Framework::LuaIntegration::LuaGlobalState;
using Quillmark::Vesper::Neighbours;

namespace
{
constexpr const char *FIRST_SCENE = "scenes/start.objtpl";

Surface::Options SurfaceFor(const Options &aOptions)
{
    return {.Width = aOptions.Width,
            .Height = aOptions.Height,
            .Kind = aOptions.Headless ? Surface::EKind::OFF_SCREEN : Surface::EKind::ANY};
}
}

Game::Game(const Options &aOptions)
    : mOptions(aOptions), mContent(mOptions.Package / Archive::CONTENT), mSurface(Surface::Open(SurfaceFor(mOptions))),
      mRenderer(*mSurface)
{
    if (!mSurface->IsWindow() && !mOptions.Frames) // nobody could end it
    {
        mOptions.Frames = 120;
        if (mOptions.Picture.empty()) mOptions.Picture = mOptions.Data / "picture.png";
    }

    // Complete and without a slash at the end: relative paths lead into the package, and scripts look for both in
    // others.
    Folders::App = Folders::Package = std::filesystem::canonical(mOptions.Package);
    Folders::Persistent = std::filesystem::canonical(mOptions.Data);
    Preferences::Open(mOptions.Data / "preferences");
    const auto save = []
    {
        Preferences::Save();
        LogFile::FlushToFile();
    };
    std::atexit(save); // a script may leave by `os.exit`
    Neighbours::InitAssetsOnLaunch = [this]
    {
        Encrypt::SetKey(Encrypt::EncryptKey);
        Entry<decltype(SetPackagePath)>{"native", "SetPackagePath"}(mOptions.Package.c_str());
        // Databases are read right from the archive.
        Entry<decltype(SetObbPath)>{"native", "SetObbPath"}((mOptions.Package / Archive::CONTENT).c_str(), "");
        Entry<decltype(SQLiteSetUseObb)>{"native", "SQLiteSetUseObb"}("");
    };
    LuaGlobalState::LoadLua = [this](const std::string &aPath) { return FindSource(aPath); };
    LoadScene(FIRST_SCENE);
}

Game::~Game()
{
    Application::End();
    for (const auto &[name, texture] : mTextures) DestroyNow(texture);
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
        if (isWatched && hasRate) std::this_thread::sleep_until(last + duration_cast<Clock::duration>(step));
        const auto now = Clock::now();
        Frame::Run(isWatched ? std::chrono::duration<double>(now - last).count() : step.count());
        last = now;

        const bool isLast = frame == mOptions.Frames || Application::IsQuitting();
        if (isLast && !mOptions.Picture.empty()) WritePicture();
        mSurface->Present();
        if (isLast) Application::Quit(Application::ExitCode());
    }
    return Application::ExitCode();
}

void Game::LoadScene(const std::string &aName)
{
    const Bytes text = mContent.Read(aName);
    const AssetFinder finder = [this](std::string_view aAsset, const Class &aType)
    { return FindAsset(std::string(aAsset), aType); };
    Ref<SceneObject> scene = ReadTemplate({reinterpret_cast<const char *>(text.data()), text.size()}, aName, finder);
    Scene::Load(aName, [&] { SceneObject::Copy(*scene); });
    Destroy(scene);
}

std::optional<Bytes> Game::FindSource(const std::string &aPath) const
{
    const std::string name = "Lua/" + aPath;
    if (mContent.Has(name)) return mContent.Read(name);
    Log::Fatal("there is no Lua source " + name + " in the package");
    return std::nullopt;
}

Object *Game::FindAsset(const std::string &aName, const Class &aType)
{
    if (!ClassOf<Texture>().Is(aType) || !mContent.Has(aName)) return nullptr;
    Ref<Texture> &texture = mTextures[aName];
    if (!texture) texture = New<Texture>(aName, Picture::Read(mContent.Read(aName), aName));
    return texture.Get();
}

void Game::WritePicture() const
{
    const Bytes png = mSurface->Read().ToPng();
    Files::Write(mOptions.Picture, {reinterpret_cast<const char *>(png.data()), png.size()});
    Console::Print("The last frame is in " + mOptions.Picture.string());
}
