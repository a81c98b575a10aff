#pragma once

#include "client/assets/AssetMgr.h"
#include "client/core/Log.h"
#include "engine/core/Folders.h"
#include "engine/core/Library.h"
#include "native/Native.h"
#include "tools/pack/Pack.h"

/// Packs the folder's "content", and lets the client load its assets. What isn't grave is not shown.
inline void OpenPackage(const std::filesystem::path &aFolder)
{
    using namespace Engine;
    using Quillmark::Framework::Log;
    using Quillmark::Framework::AssetManager::AssetMgr;
    Pack(aFolder / "content", aFolder / "package");
    Folders::Package = aFolder / "package";
    Folders::Persistent = aFolder / "data";
    const Entry<decltype(SetPackagePath)> setPackage{"native", "SetPackagePath"};
    setPackage(Folders::Package.c_str());
    Log::OutputLevel = Log::LogLevel::Warn;
    Console::Shown = ELine::WARNING;
    AssetMgr::InitOnLaunch();
    AssetMgr::Instance->Init();
}
