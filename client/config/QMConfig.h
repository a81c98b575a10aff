#pragma once

#include "client/config/AssetConfig.h"
#include "client/config/StartConfig.h"

#include <memory>
#include <optional>

namespace Quillmark::Config
{
/// The app's configuration file, "misc/app_config_release.json", or that of development builds: a list of entries, each
/// with an "id" and a "value", both texts. Main thread only.
class QMConfig
{
public:
    /// When the app starts: chooses the assets that count, reads the file, and applies what it says. Each setting that
    /// can't be is logged, and stays as it was.
    static void Init();
    /// The same for an app that runs a game, also once an update has brought another file: "LogLevel" counts for all
    /// lines, whatever their own levels say.
    static void InitApp();

    /// An entry of the file. None if it isn't there, which is logged.
    static std::optional<std::string> GetAppConfig(const std::string &aKey);
    /// An entry that the file needn't have.
    static std::string GetAppConfig(const std::string &aKey, const std::string &aDefault);
    static void Clear();

    /// Which a developer has set: it counts in place of the file's until the app ends.
    static std::optional<Framework::Log::LogLevel> ChosenLogLevel;
    /// Always there.
    static std::shared_ptr<Framework::Config::StartConfig> StartConf;
    static std::shared_ptr<Framework::Config::AssetConfig> AssetConf;
};
}
