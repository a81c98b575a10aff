#include "client/config/QMConfig.h"

#include "client/assets/AssetMgr.h"
#include "client/core/LogFile.h"
#include "client/files/FileUtils.h"
#include "engine/core/Console.h"
#include "engine/core/Device.h"
#include "engine/core/Json.h"
#include "engine/scene/GameEnd.h"

#include <algorithm>
#include <map>
#include <nlohmann/json.hpp>
#include <span>

using namespace Engine;
using namespace Quillmark::Framework;
using Quillmark::Framework::AssetManager::AssetMgr;
using Quillmark::Framework::Config::AssetConfig;
using Quillmark::Framework::Config::StartConfig;

namespace Quillmark::Config
{
std::optional<Log::LogLevel> QMConfig::ChosenLogLevel;
std::shared_ptr<StartConfig> QMConfig::StartConf = std::make_shared<StartConfig>();
std::shared_ptr<AssetConfig> QMConfig::AssetConf = std::make_shared<AssetConfig>();

namespace
{
std::map<std::string, std::optional<std::string>> entries;

void Add(const Json &aEntry)
{
    const Json id = aEntry.at("id"), value = aEntry.value("value", Json());
    const auto text = value.is_null() ? std::nullopt : std::optional(value.get<std::string>());
    if (!entries.emplace(id.get<std::string>(), text).second)
        throw std::runtime_error("\"" + id.get<std::string>() + "\" is there twice: the first one holds");
}

/// False if the file can't be read, which is logged.
bool Read(const std::string &aPath)
{
    const std::optional<std::string> text = FileUtils::LoadFile(aPath);
    if (!text) return false;
    try
    {
        const Json file = ParseJson(*text);
        if (!file.is_array()) throw JsonError("must be a list");
        for (const Json &entry : file) try
            {
                Add(entry);
            }
            catch (const std::exception &error)
            {
                Log::Fatal(aPath + ": " + entry.dump() + ": " + error.what());
            }
        return true;
    }
    catch (const JsonError &error)
    {
        Log::Fatal(aPath + ": " + error.what());
        return false;
    }
}

bool isAgain = false; // the settings are read for another game: their faults have been logged

/// Gives what the entry says to that function; what is missing or malformed is logged.
template <class F>
void Apply(const std::string &aKey, F &&aSet)
{
    if (isAgain && !entries.contains(aKey)) return;
    const std::optional<std::string> value = QMConfig::GetAppConfig(aKey);
    if (!value) return;
    try
    {
        aSet(*value);
    }
    catch (const std::exception &error)
    {
        if (!isAgain) Log::Fatal("the configuration's " + aKey + " can't be \"" + *value + "\": " + error.what());
    }
}

int32_t ToInt(const std::string &aText) { return Value(aText).ToInt32(); }

/// The place among the names, or that number itself.
int32_t ToLevel(const std::string &aText, std::span<const std::string_view> aNames)
{
    const auto name = std::ranges::find(aNames, aText);
    const int32_t level = name != aNames.end() ? int32_t(name - aNames.begin()) : ToInt(aText);
    if (level < 0 || level >= std::ssize(aNames)) throw std::out_of_range("there is no such level");
    return level;
}

Log::LogLevel ToLogLevel(const std::string &aText) { return Log::LogLevel(ToLevel(aText, Log::LEVELS)); }

void InitStartConf(StartConfig &aConfig)
{
    Apply(StartConfig::KEY_TARGET_FRAMERATE, [&](const auto &aValue) { aConfig.TargetFramerate = ToInt(aValue); });
    Apply(StartConfig::KEY_ENABLE_CONSOLE, [&](const auto &aValue) { aConfig.EnableConsole = aValue == "1"; });
    Apply(StartConfig::KEY_LOG_LEVEL, [&](const auto &aValue) { aConfig.InitLogLevel(aValue); });
}

void InitLogConf()
{
    Console::Info("------------InitLogConf-----------------start");
    Apply("WriteInterval", [](const auto &aValue) { Log::WriteInterval = ToInt(aValue); });
    Apply("OutputToConsole", [](const auto &aValue) { Log::OutputToConsole = aValue == "1"; });
    Apply("OutputLevel", [](const auto &aValue) { Log::OutputLevel = ToLogLevel(aValue); });
    Apply("NativeLogLevel", [](const auto &aValue) { Log::NativeLogLevel = ToLogLevel(aValue); });
    Apply("UploadLevel", [](const auto &aValue) { Log::UploadLevel = ToLogLevel(aValue); });
    Apply("UploadInterval", [](const auto &aValue) { Log::UploadInterval = float(ToInt(aValue)); });
    Apply("LogServerUrl", [](const auto &aValue) { Log::LogServerUrl = aValue; });
    Apply("VersionType", [](const auto &aValue) { Log::VersionType = aValue; });
    Apply("CleanInterval", [](const auto &aValue) { Log::CleanInterval = ToInt(aValue); });
    static constexpr std::string_view CONSOLE[] = {"Error", "Assert", "Warning", "Log", "Exception"};
    Apply("HostEnvLogLevel", [](const auto &aValue) { Console::Filter = ELine(ToLevel(aValue, CONSOLE)); });
    Console::Info("------------InitLogConf-----------------end");
}
}

void QMConfig::Init()
{
    AssetMgr::Instance->Init();
    const std::string file = Device::IsDevelopment() ? "app_config_debug.json" : "app_config_release.json";
    const std::string path = AssetMgr::Instance->GetMiscPath(file);
    Console::Info("初始化App配置 -> " + path);
    Clear();
    StartConf = std::make_shared<StartConfig>();
    AssetConf = std::make_shared<AssetConfig>();
    if (path == file || !Read(path)) return; // `Read` has logged why
    InitStartConf(*StartConf);
    InitLogConf();
}

static void ApplyLogLevel()
{
    const Log::LogLevel level = QMConfig::ChosenLogLevel.value_or(QMConfig::StartConf->LogLevel);
    Log::InitNativeLog(level);
    Log::OutputLevel = level;
    Console::Enabled = level != Log::LogLevel::None;
}

void QMConfig::InitApp()
{
    Init();
    LogFile::Clean();
    ApplyLogLevel();
}

static const bool registered = (GameEnd::On(EGameEnd::SETTINGS,
                                            []
                                            {
                                                isAgain = true;
                                                InitLogConf();
                                                isAgain = false;
                                                ApplyLogLevel();
                                            }),
                                true);

std::optional<std::string> QMConfig::GetAppConfig(const std::string &aKey)
{
    const auto entry = entries.find(aKey);
    if (entry != entries.end()) return entry->second;
    Log::Fatal("没有此配置信息 " + aKey);
    return std::nullopt;
}

std::string QMConfig::GetAppConfig(const std::string &aKey, const std::string &aDefault)
{
    return entries.contains(aKey) ? GetAppConfig(aKey).value_or(aDefault) : aDefault;
}

void QMConfig::Clear() { entries.clear(); }
}
