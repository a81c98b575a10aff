#pragma once

#include "client/config/AssetConfig.h"
#include "client/config/StartConfig.h"
#include "client/core/Singleton.h"
#include "engine/core/Value.h"

#include <memory>

namespace Quillmark::Framework::Config
{
struct NetConfig
{
    int32_t ConnectTimeout = 0, ReconnectInterval = 0, SendTimeout = 0, HandleHttpGetError = 0;
};

struct UtilsConfig
{
    int32_t PocoPort = 0, SniperPort = 0;
};

struct ViewConfig
{
    std::string FontName;
};

struct UIConfig
{
    float CameraFarPlane = 0, SortingSpacing = 0, TopFramePosX = 0;
    std::string QMRichTextSplitChar;
};

struct VersionConfig
{
    std::string Type, SDKEnable;
    bool PrologueEnable = false;
    std::string ConfVersion;
};

/// The settings that scripts make for the client, and those of the player.
class AppConfig : public Singleton<AppConfig>
{
public:
    /// What scripts have set, or none; `Get` then gives the host a part that says nothing.
    std::shared_ptr<StartConfig> StartConf;
    std::shared_ptr<NetConfig> NetConf;
    std::shared_ptr<UtilsConfig> UtilsConf;
    std::shared_ptr<ViewConfig> ViewConf;
    std::shared_ptr<UIConfig> UIConf;
    std::shared_ptr<VersionConfig> VersionConf;
    std::shared_ptr<AssetConfig> AssetConf;

    template <auto Part>
    static const auto &Get()
    {
        static const typename std::remove_reference_t<decltype(Instance().*Part)>::element_type none;
        const auto &part = Instance().*Part;
        return part ? *part : none;
    }

    /// Does nothing: there is no file to read again.
    static void Refresh() { Instance().Init(true); }

    // What the player's device remembers, as Base64 of the value's text; of a script's number, the whole one. What
    // can't be read gives the default.
    static void PlayerSet(const std::string &aKey, const Engine::Value &aValue);
    static int64_t PlayerGetInt(const std::string &aKey, int64_t aDefaultValue);
    static float PlayerGetFloat(const std::string &aKey, float aDefaultValue);
    static bool PlayerGetBool(const std::string &aKey, bool aDefaultValue);
    static std::string PlayerGetString(const std::string &aKey, const std::string &aDefaultValue);
    static bool PlayerHasKey(const std::string &aKey);
    static void PlayerDelete(const std::string &aKey);
    /// Deletes all that the device remembers, whoever stored it.
    static void PlayerDelete();

    /// Texts, numbers and bools as they are remembered. Throws `std::invalid_argument` for what is none of them.
    static std::string Scramble(const Engine::Value &aValue);
    static int64_t UnscrambleAsInt(const std::string &aValue, int64_t aDefaultValue);
    static float UnscrambleAsFloat(const std::string &aValue, float aDefaultValue);
    static bool UnscrambleAsBool(const std::string &aValue, bool aDefaultValue);
    static std::string UnscrambleAsString(const std::string &aValue);

    // For settings files of the form "key=value".
    static constexpr std::string_view APP_CONFIG_PATH = "/Dev/misc/AppSetting.ini";
    static constexpr char VALUE_SEP = ',';
    /// The text as a value of that type: enumerations by name or number, vectors and rotations from three numbers,
    /// bools from a number, lists of texts, paths. None for other types. Throws `std::invalid_argument` where a number
    /// is wanted.
    static Engine::Value TypeConvert(const std::string &aStr, const Engine::Type &aType);
    /// The classes whose static settings such a file may hold, or none.
    static const Engine::Class *TypeLookup(const std::string &aName);
};
}
