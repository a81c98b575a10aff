#include "client/app/Services.h"

#include "client/app/VesperApp.h"
#include "client/assets/AssetMgr.h"
#include "client/assets/instances/AssetManager.h"
#include "client/audio/SoundFiles.h"
#include "client/config/AppConfig.h"
#include "client/console/Figures.h"
#include "client/console/Shortcuts.h"
#include "client/console/UtilsConsole.h"
#include "client/core/EnvPath.h"
#include "client/core/LogUpload.h"
#include "client/lua/LuaGlobalState.h"
#include "client/sdk/Platform.h"
#include "client/sdk/QuillMarkSDKManager.h"
#include "client/sky/moon/UNimbMoonController.h"
#include "client/ui/effects/UIEffect.h"
#include "client/ui/pages/UILuaPage.h"
#include "client/ui/pages/UIProxy.h"
#include "client/update/AndroidAppBundleHandleSub.h"
#include "client/update/AppDoor.h"
#include "client/util/Extension.h"
#include "client/util/FileUtils.h"
#include "client/world/scene/LightmapUtils.h"
#include "engine/audio/SoundEngine.h"

using namespace Engine;
using namespace Quillmark::Framework;
using Quillmark::Framework::AssetManager::AssetMgr;
using Quillmark::Framework::Config::AppConfig;
using Quillmark::Framework::LuaIntegration::LuaGlobalState;
using Quillmark::Framework::UI::UIEffect;
using Quillmark::Lightmap::LightmapUtils;
using Quillmark::Tools::Figures;
using Quillmark::Tools::UtilsConsole;
using Quillmark::UI::UILuaPage;
using Quillmark::UI::UIProxy;
using Quillmark::Vesper::AppHost;
using Quillmark::Vesper::VesperApp;
using SDK::QuillMarkSDKManager;

namespace
{
void ServeAssets()
{
    LuaGlobalState::LoadLua = [](const std::string &aPath) { return AssetMgr::Instance->LoadLua(aPath); };
    Enviornment::EnvPath::ConfiguredFont = [] { return AppConfig::Get<&AppConfig::ViewConf>().FontName; };
    SoundEngine::FindFile = &SoundFiles::Find;
    SoundEngine::ReadFile = &SoundFiles::Read;
    AssetMgr::ReleaseLightmaps = &LightmapUtils::releaseAssetReference;
    AssetMgr::ReleaseMoon = &UNimbMoonController::releaseAssetReference;
    Extension::SceneObjectRecycler = [](SceneObject *aObject, const Value &)
    { ResourceManager::AssetManager::instance()->DestroyObj(aObject); };
}

void ServeUpdate()
{
    using namespace Quillmark::Game;
    AssetMgr::AssetPackPath = [] { return AndroidAppBundleHandleSub::AssetPackPath; };
    AppDoor::InitGame = [] { VesperApp::Instance()->Init(); };
    AppDoor::RestartGame = [] { AppHost::Instance()->RestartGame(); };
}

void ServePlatform()
{
    QuillMarkSDKManager::InitializationComplete = []
    {
        if (VesperApp *app = VesperApp::Instance()) app->SDKInitializationComplete();
    };

    Log::SendLog_CS = &QuillMarkSDKManager::SendLog_CS;
    Log::SendLog_lua = &QuillMarkSDKManager::SendLog_lua;
    LogUpload::Service = Platform::sendLog;
    LogUpload::HotfixVersion = &QuillMarkSDKManager::GetScriptVersion;
    LogUpload::HasConsole = [] { return UtilsConsole::Instance() != nullptr; };
    LogUpload::PackageVersion = &QuillMarkSDKManager::GetPackageVersion;
    FileUtils::IsDevMode = &QuillMarkSDKManager::IsDevMode;
}

void ServeScreens()
{
    Figures::AskApp = [](Figures &aNow)
    {
        const AppHost *app = AppHost::Instance();
        if (!app) return;
        aNow.LuaTime = app->executeLuaUpdateTime;
        aNow.Releases = app->releaseMemoryTime;
    };
    AssetMgr::addAssetRef = &UILuaPage::addAssetRef;
    AssetMgr::clearAssetRefs = &UILuaPage::clearAssetRefs;
    UILuaPage::ReleaseMemory = []
    {
        if (AppHost *app = AppHost::Instance()) app->ReleaseMemory(true);
    };
    Shortcuts::MemoryWarningReceived = []
    {
        if (AppHost *app = AppHost::Instance()) app->MemoryWarningReceived();
    };
    UIEffect::DispatchToLuaString = [](const std::string &aEvent, const std::string &aText)
    {
        if (AppHost *app = AppHost::Instance()) app->DispatchToLuaString(aEvent, aText);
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
    ServePlatform();
    ServeScreens();
}
