/*
 * Starts the scripts for an export and logs in to the platform. `OnStart` leads to `Init` unless
 * packs are awaited, and `Init` binds the scripts before it asks them to export.
 */
#include "client/app/ExportJsonApp.h"

#include "client/lua/HostcodeToLuaFunc.h"
#include "client/sdk/QuillMarkSDKManager.h"
#include "engine/core/Describe.h"

using namespace Engine;
using SDK::QuillMarkSDKManager;

namespace Quillmark::Vesper
{
static const auto description = Describe<ExportJsonApp, AppHost>("Quillmark.Vesper.ExportJsonApp")
                                    .Members<&ExportJsonApp::Init, &ExportJsonApp::ExportJson>()
                                    .Property<&ExportJsonApp::Instance>();

void ExportJsonApp::OnStart()
{
    AppHost::OnStart();
    QuillMarkSDKManager::Init(&QuillMarkSDKManager::Login);
    QuillMarkSDKManager::Start();
    // Called by hand, since nothing here sets `mInited` and `OnUpdate` returns early.
    QuillMarkSDKManager::TickLoop();
}

void ExportJsonApp::Init()
{
    BeginScripts();
    ExportJson();
}

void ExportJsonApp::ExportJson() { Lua::HostcodeToLuaFunc::ExportJson("ssssssssssssssss"); }
}
