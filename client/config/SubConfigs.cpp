/*
 * Describes the app's configuration types to the engine under their full names, and sets the log
 * level from a text. The descriptions are constants built at start-up that list fields by pointer,
 * so a field added to one of the structs isn't described until it is listed here too. InitLogLevel
 * changes the StartConfig it is called on and, for "None", also a switch that the whole engine
 * shares.
 */
#include "client/config/AppConfig.h"
#include "engine/core/Console.h"
#include "engine/core/Describe.h"

#include <algorithm>

using Engine::Describe;

namespace Quillmark::Framework::Config
{
// LuaRequired is a function, so it is described as a property, with a getter and no setter.
static const auto start =
    Describe<StartConfig>("Quillmark.Framework.Config.StartConfig")
        .Members<&StartConfig::TargetFramerate, &StartConfig::EnableConsole, &StartConfig::LogLevel>()
        .Property<&StartConfig::LuaRequired>()
        .Constructor();
static const auto asset =
    Describe<AssetConfig>("Quillmark.Framework.Config.AssetConfig")
        .Members<&AssetConfig::DisposeAssetLayer, &AssetConfig::DisposeAssetAssetComponent,
                 &AssetConfig::DisposeAssetTimeline, &AssetConfig::DisposeAssetShader,
                 &AssetConfig::DisposeAssetSpriteAnim, &AssetConfig::ReleaseAssetOnLayerChange,
                 &AssetConfig::LayerPoolThresholdLow, &AssetConfig::LayerPoolThresholdHigh,
                 &AssetConfig::LayerPoolMinSize, &AssetConfig::AssetBundleUnloadDelay, &AssetConfig::MemoryWarningSize,
                 &AssetConfig::MemoryWarningThreshold, &AssetConfig::AssetMgrRuntimeInfoPoolDisable,
                 &AssetConfig::AssetMgrRequestInfoPoolDisable, &AssetConfig::AssetReferencePoolDisable>()
        .Constructor();
static const auto net = Describe<NetConfig>("Quillmark.Framework.Config.NetConfig")
                            .Members<&NetConfig::ConnectTimeout, &NetConfig::ReconnectInterval, &NetConfig::SendTimeout,
                                     &NetConfig::HandleHttpGetError>()
                            .Constructor();
static const auto utils = Describe<UtilsConfig>("Quillmark.Framework.Config.UtilsConfig")
                              .Members<&UtilsConfig::PocoPort, &UtilsConfig::SniperPort>()
                              .Constructor();
static const auto view =
    Describe<ViewConfig>("Quillmark.Framework.Config.ViewConfig").Members<&ViewConfig::FontName>().Constructor();
static const auto ui = Describe<UIConfig>("Quillmark.Framework.Config.UIConfig")
                           .Members<&UIConfig::CameraFarPlane, &UIConfig::SortingSpacing, &UIConfig::TopFramePosX,
                                    &UIConfig::QMRichTextSplitChar>()
                           .Constructor();
static const auto version = Describe<VersionConfig>("Quillmark.Framework.Config.VersionConfig")
                                .Members<&VersionConfig::Type, &VersionConfig::SDKEnable,
                                         &VersionConfig::PrologueEnable, &VersionConfig::ConfVersion>()
                                .Constructor();

void StartConfig::InitLogLevel(const std::string &aLogLevelStr)
{
    const auto *name = std::ranges::find(Log::LEVELS, aLogLevelStr);
    // The position is the value: a name at index 2 becomes LogLevel(2), so LEVELS must keep the
    // order of the enum. The comparison is exact, including case, and an unknown name ends at the
    // end of the list.
    if (name != std::end(Log::LEVELS)) LogLevel = Log::LogLevel(name - Log::LEVELS);
    if (aLogLevelStr != "None") return;
    // Nothing here turns these two back on: a later call with another level changes LogLevel
    // alone.
    Engine::Console::Enabled = false;
    EnableConsole = false;
}
}
