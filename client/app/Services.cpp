#include "client/app/Services.h"

#include "client/app/Neighbours.h"
#include "client/app/VesperApp.h"
#include "client/assets/AssetMgr.h"
#include "client/assets/AssetStatistics.h"
#include "client/assets/instances/AssetManager.h"
#include "client/audio/SoundManager.h"
#include "client/config/AppConfig.h"
#include "client/config/QMConfig.h"
#include "client/core/EnvPath.h"
#include "client/core/LogUpload.h"
#include "client/lua/LuaGlobalState.h"
#include "client/net/NetworkMgr.h"
#include "client/net/legacy/NetLogic.h"
#include "client/sdk/Platform.h"
#include "client/sdk/QuillMarkSDKManager.h"
#include "client/sdk/SDKLoom.h"
#include "client/ui/pages/UIItemManager.h"
#include "client/ui/pages/UILuaPage.h"
#include "client/ui/pages/UIProxy.h"
#include "client/update/AndroidAppBundleHandleSub.h"
#include "client/update/AppDoor.h"
#include "client/update/ObbHandle.h"
#include "client/util/FileUtils.h"

using namespace Engine;
using namespace Quillmark::Framework;
using Quillmark::Config::QMConfig;
using Quillmark::Framework::AssetManager::AssetMgr;
using Quillmark::Framework::Config::AppConfig;
using Quillmark::Framework::LuaIntegration::LuaGlobalState;
using Quillmark::Framework::Net::NetworkMgr;
using Quillmark::Net::NetLogic;
using Quillmark::UI::UIItemManager;
using Quillmark::UI::UILuaPage;
using Quillmark::UI::UIProxy;
using Quillmark::Vesper::Neighbours;
using Quillmark::Vesper::VesperApp;
using SDK::QuillMarkSDKManager;
using Instances = ResourceManager::AssetManager;

namespace
{
void ServeAssets()
{
    Neighbours::InitAssetsOnLaunch = &AssetMgr::InitOnLaunch;
    Neighbours::InitConfig = &QMConfig::Init;
    Neighbours::InitAssets = [] { AssetMgr::Instance->Init(); };
    Neighbours::InitInstances = [] { Instances::instance()->Init(); };
    Neighbours::InitStatistics = &Quillmark::AssetTool::AssetStatistics::Init;
    LuaGlobalState::LoadLua = [](const std::string &aPath) { return AssetMgr::Instance->LoadLua(aPath); };
    Enviornment::EnvPath::ConfiguredFont = [] { return AppConfig::Get<&AppConfig::ViewConf>().FontName; };

    Neighbours::MayClearPools = [] { return Instances::instance()->autoClearPool; };
    Neighbours::CollectAssets = [] { AssetMgr::Instance->GC(); };

    Neighbours::DestroyInstances = &Instances::DestroyInstance;
    Neighbours::ResetAssets = [](const Delegate<void()> &aDone) { AssetMgr::Instance->Reset(aDone); };
    Neighbours::ReleaseAssets = &AssetMgr::releaseAssetReference;
}

void ServeUpdate()
{
    using namespace Quillmark::Game;
    Neighbours::CheckUpdate = &ObbHandle::CheckObb;
    AssetMgr::AssetPackPath = [] { return AndroidAppBundleHandleSub::AssetPackPath; };
    AppDoor::ScreenCamera = [] { return UIProxy::Instance()->GetUICamera(); };
    AppDoor::ScreenEvents = [] { return UIProxy::Instance()->system.Get(); };
    AppDoor::InitGame = [] { VesperApp::Instance()->Init(); };
    AppDoor::RestartGame = [] { VesperApp::Instance()->RestartGame(); };
}

void ServeNetwork()
{
    Neighbours::InitNetwork = [] { NetworkMgr::Instance().Init(); };
    Neighbours::ShutdownNetwork = []
    {
        NetworkMgr::Instance().Shutdown();
        NetLogic::Cleanup(); // scripts may have connected once more while a restart was on its way
    };
    Neighbours::CleanupSockets = &NetLogic::Cleanup;
}

std::string FindSound(const std::string &aName)
{
    const std::string type(AssetMgr::ResTypeAudio);
    std::string file;
    bool isHotfix = false;
    const auto &list = AssetMgr::Instance->CurAssetList();
    const bool isThere = list && list->GetResFileByName(type, aName, file);
    return isThere ? AssetMgr::Instance->GetResPath(aName, type, true, isHotfix) : "";
}

/// A game need not have the banks and the music that the app begins with.
void ServeSound()
{
    SoundEngine::ReadFile = [](const std::string &aName)
    {
        const std::string path = FindSound(aName);
        auto content = path.empty() ? std::nullopt : FileUtils::LoadBytes(path);
        if (!content) throw std::runtime_error("the game has no audio/" + aName);
        return std::move(*content);
    };
    Neighbours::PreLoadSounds = [](const char *aBank)
    {
        if (!FindSound(std::string(aBank) + ".bank").empty()) SoundManager::Instance().PreLoad(aBank);
        else Console::Info(std::string("the game has no audio/") + aBank + ".bank");
    };
    Neighbours::PlayMusic = [](const char *aMusic)
    {
        if (SoundEngine::HasEvent(aMusic)) SoundManager::Instance().PlayMusic(aMusic);
    };
    Neighbours::StopMusic = []
    {
        if (SoundEngine::HasBanks()) SoundManager::Instance().StopAllMusic();
    };
}

void ServePlatform()
{
    Neighbours::InitLoom = &SDKLoom::Initialize;
    Neighbours::InitSDK = &QuillMarkSDKManager::InitSDK;
    Neighbours::TickSDK = &QuillMarkSDKManager::TickLoop;
    QuillMarkSDKManager::InitializationComplete = []
    {
        if (VesperApp *app = VesperApp::Instance()) app->SDKInitializationComplete();
    };

    Log::SendLog_CS = &QuillMarkSDKManager::SendLog_CS;
    Log::SendLog_lua = &QuillMarkSDKManager::SendLog_lua;
    LogUpload::Service = Platform::sendLog;
    LogUpload::HotfixVersion = &QuillMarkSDKManager::GetScriptVersion;
    LogUpload::PackageVersion = &QuillMarkSDKManager::GetPackageVersion;
    FileUtils::IsDevMode = &QuillMarkSDKManager::IsDevMode;
}

void ServeScreens()
{
    Neighbours::ResetPages = [] { UIItemManager::Instance().Reset(); };
    AssetMgr::addAssetRef = &UILuaPage::addAssetRef;
    AssetMgr::clearAssetRefs = &UILuaPage::clearAssetRefs;
    UILuaPage::ReleaseMemory = []
    {
        if (VesperApp *app = VesperApp::Instance()) app->ReleaseMemory(true);
    };
    QuillMarkSDKManager::ResetDanger = []
    {
        if (UIProxy *proxy = UIProxy::Instance()) proxy->ResetDanger();
    };
    QuillMarkSDKManager::FireLuaEvent = [](int32_t aEvent, const Value &aParam)
    {
        if (UIProxy *proxy = UIProxy::Instance()) proxy->FireLuaEvent(aEvent, aParam);
    };
}
}

void ServeAll()
{
    ServeAssets();
    ServeUpdate();
    ServeNetwork();
    ServeSound();
    ServePlatform();
    ServeScreens();
}
