/*
 * Fills the function slots through which assets, sound, connections, logging and screens reach
 * code that they don't include themselves. `ServeAll` runs four groups that only store functions
 * and call none of them, so their order among each other is free. The lambdas look up instances
 * and settings when they are called, which lets the slots be filled before those exist. The slots
 * have to be filled before the parts that use them start.
 */
#include "client/app/Services.h"

#include "client/assets/AssetMgr.h"
#include "client/audio/SoundFiles.h"
#include "client/config/AppConfig.h"
#include "client/config/QMConfig.h"
#include "client/console/UtilsConsole.h"
#include "client/core/EnvPath.h"
#include "client/core/LogUpload.h"
#include "client/files/FileUtils.h"
#include "client/lua/LuaGlobalState.h"
#include "client/net/NetConnection.h"
#include "client/sdk/Platform.h"
#include "client/sdk/QuillMarkSDKManager.h"
#include "client/ui/pages/UILuaPage.h"
#include "client/ui/pages/UIProxy.h"
#include "engine/audio/SoundEngine.h"

using namespace Engine;
using namespace Quillmark::Framework;
using Quillmark::Config::QMConfig;
using Quillmark::Framework::AssetManager::AssetMgr;
using Quillmark::Framework::Config::AppConfig;
using Quillmark::Framework::LuaIntegration::LuaGlobalState;
using Quillmark::Framework::Net::NetConnection;
using Quillmark::Tools::UtilsConsole;
using Quillmark::UI::UILuaPage;
using Quillmark::UI::UIProxy;
using SDK::QuillMarkSDKManager;

namespace
{
void ServeAssets()
{
    // `AssetMgr::Instance` is read at each call and not captured here, so this may run before
    // `AssetMgr::CreateInstance`. The first Lua load has to wait for that instance.
    LuaGlobalState::LoadLua = [](const std::string &aPath) { return AssetMgr::Instance->LoadLua(aPath); };
    Enviornment::EnvPath::ConfiguredFont = [] { return AppConfig::Get<&AppConfig::ViewConf>().FontName; };
    SoundEngine::FindFile = &SoundFiles::Find;
    SoundEngine::ReadFile = &SoundFiles::Read;
}

void ServeConnections()
{
    // The configuration is asked when the slot is called, not while the slots are being filled.
    NetConnection::ConfiguredTLSHostName = [] { return QMConfig::GetAppConfig("TLSHostName", ""); };
}

void ServePlatform()
{
    Log::SendLog_CS = &QuillMarkSDKManager::SendLog_CS;
    Log::SendLog_lua = &QuillMarkSDKManager::SendLog_lua;
    LogUpload::Service = Platform::sendLog;
    LogUpload::HotfixVersion = &QuillMarkSDKManager::GetScriptVersion;
    // Goes by the instance alone; whether the console is showing plays no part.
    LogUpload::HasConsole = [] { return UtilsConsole::Instance() != nullptr; };
    LogUpload::PackageVersion = &QuillMarkSDKManager::GetPackageVersion;
    FileUtils::IsDevMode = &QuillMarkSDKManager::IsDevMode;
}

void ServeScreens()
{
    // `AssetMgr::GetAsset` turns to this slot when the owner it was given is no asset holder. Were
    // it empty, those references would pile up in the manager until `releaseAssetReference`.
    AssetMgr::addAssetRef = &UILuaPage::addAssetRef;
    QuillMarkSDKManager::ResetDanger = []
    {
        // Without a proxy there is nothing to reset, and the call does nothing.
        if (UIProxy *proxy = UIProxy::Instance()) proxy->ResetDanger();
    };
    QuillMarkSDKManager::FireLuaEvent = [](int32_t aEvent, const Value &aParam)
    {
        // An event that comes while there is no proxy is dropped, not kept for later.
        if (UIProxy *proxy = UIProxy::Instance()) proxy->FireLuaEvent(aEvent, aParam);
    };
}
}

void ServeAll()
{
    ServeAssets();
    ServeConnections();
    ServePlatform();
    ServeScreens();
}
