/*
 * Checks how settings reach the game: the start file read by QMConfig, the player's values kept by
 * AppConfig in Preferences, and the sound durations served by a Dao. Start writes a config file
 * into the package, begins the game and runs QMConfig::Init, after which the tests look at
 * StartConf and at the static members of Log and Console. Wrong input is expected to leave a line
 * on the console and a usable default, not to stop the start.
 */
#include "client/config/AppConfig.h"
#include "client/config/QMConfig.h"
#include "client/config/SoundBanksInfoProfileDao.h"
#include "engine/core/Console.h"
#include "engine/core/Device.h"
#include "engine/core/Maths.h"
#include "engine/core/Preferences.h"
#include "engine/lua/LuaEnvironment.h"
#include "tests/client/assets/Shop.h"
#include "tests/support/Console.h"

using namespace Engine;
using namespace Quillmark::Framework;
using Quillmark::Config::QMConfig;
using Quillmark::Framework::Config::AppConfig;

class Configuration : public Shop
{
protected:
    // QMConfig::Init writes what the file says into these statics, so they are set back for the
    // tests that follow.
    ~Configuration() override
    {
        Console::Filter = ELine::EXCEPTION;
        Log::OutputLevel = Log::LogLevel::Debug;
        Log::UploadLevel = Log::LogLevel::Fatal;
    }

    void Start(const std::string &aFile)
    {
        // The name of the file depends on the kind of build, and the tests have to pass in both.
        const char *name = Device::IsDevelopment() ? "misc/app_config_debug.json" : "misc/app_config_release.json";
        Pack({{name, "[]"}});
        // Pack only gets a valid empty list; the real text is written over it afterwards. That has
        // to happen before Begin and Init, which would otherwise meet the empty list.
        for (const auto &file : std::filesystem::directory_iterator(mFolder / "package/misc"))
            Files::Write(file.path(), aFile); // also what no package would have
        Begin();
        QMConfig::Init();
    }
};

TEST_F(Configuration, AppliesWhatTheFileSays)
{
    // Levels may be given by name or by number: OutputLevel "2" becomes Warn. An id without a
    // setting of its own, such as obbLayer1_en, stays available through GetAppConfig.
    Start(R"([
        { "id": "TargetFramerate", "value": "30" }, { "id": "EnableConsole", "value": "1", "note": "for us" },
        { "id": "LogLevel", "value": "Info" }, { "id": "WriteInterval", "value": "500" },
        { "id": "OutputToConsole", "value": "1" }, { "id": "OutputLevel", "value": "2" },
        { "id": "NativeLogLevel", "value": "Warn" }, { "id": "UploadLevel", "value": "Fatal" },
        { "id": "UploadInterval", "value": "1500" }, { "id": "LogServerUrl", "value": null },
        { "id": "VersionType", "value": "test" }, { "id": "CleanInterval", "value": "7" },
        { "id": "HostEnvLogLevel", "value": "Log" }, { "id": "obbLayer1_en", "value": "Loading" }])");
    EXPECT_EQ(QMConfig::StartConf->TargetFramerate, 30);
    EXPECT_TRUE(QMConfig::StartConf->EnableConsole);
    EXPECT_EQ(QMConfig::StartConf->LogLevel, Log::LogLevel::Info);
    EXPECT_EQ(Log::OutputLevel, Log::LogLevel::Warn);
    EXPECT_EQ(Log::UploadInterval, 1500);
    EXPECT_EQ(Log::CleanInterval, 7);
    EXPECT_EQ(Console::Filter, ELine::PLAIN);
    EXPECT_EQ(QMConfig::GetAppConfig("obbLayer1_en"), "Loading");
    // A null value counts as no value, although the id is in the file.
    EXPECT_EQ(QMConfig::GetAppConfig("LogServerUrl"), std::nullopt);
    EXPECT_EQ(QMConfig::GetAppConfig("obbLayer1_en", "else"), "Loading");
    EXPECT_EQ(QMConfig::GetAppConfig("nothing", "else"), "else") << "without a word";
    // Only the call without a fallback complains about an unknown id; the one above with "else"
    // stays silent.
    const ExpectedLine line("没有此配置信息 nothing");
    EXPECT_EQ(QMConfig::GetAppConfig("nothing"), std::nullopt);
}

TEST_F(Configuration, GoesOnWithoutWhatIsWrong)
{
    // One line is expected for each kind of mistake, and the remaining settings are still applied.
    // Of the two LogLevel entries the first wins, so Warn stays and Fatal is dropped.
    // EnableConsole takes "1" but not "true".
    const ExpectedLine missing("没有此配置信息 "), number("TargetFramerate can't be \"many\""),
        twice("\"LogLevel\" is there twice"), level("UploadLevel can't be \"9\"");
    Start(R"([{ "id": "TargetFramerate", "value": "many" }, { "id": "LogLevel", "value": "Warn" },
              { "id": "LogLevel", "value": "Fatal" }, { "id": "EnableConsole", "value": "true" },
              { "id": "UploadLevel", "value": "9" }])");
    EXPECT_EQ(QMConfig::StartConf->LogLevel, Log::LogLevel::Warn);
    EXPECT_FALSE(QMConfig::StartConf->EnableConsole);
    {
        // Broken JSON and a file that is no list are both reported, and neither throws out of
        // Init.
        const ExpectedLine line(".json: line 1"), list(".json: must be a list");
        Start("[{");
        Start("{}");
    }
    const ExpectedLine line("Not Found File misc:app_config_");
    Pack({{"misc/other.json", "[]"}});
    Begin();
    QMConfig::Init();
    // Debug is the default. The Warn read earlier in this test must not survive an Init that finds
    // no file.
    EXPECT_EQ(QMConfig::StartConf->LogLevel, Log::LogLevel::Debug);
}

TEST_F(Configuration, RemembersWhatThePlayerSets)
{
    LuaEnvironment lua;
    // A getter gives its fallback when the stored text doesn't fit the type: "1.5" is no whole
    // number, so PlayerGetInt returns 3 while PlayerGetFloat returns 1.5. The number 57.9 is read
    // as 57, and 3000000000 survives although it exceeds 32 bits. Setting nil fails and leaves the
    // old value in place.
    lua.Run(R"lua(
        local config = Quillmark.Framework.Config.AppConfig
        config.PlayerSet("gold", 7)
        config.PlayerSet("name", "Ada")
        config.PlayerSet("sound", true)
        assert(config.PlayerGetInt("gold", 0) == 7 and config.PlayerGetString("name", "") == "Ada")
        assert(config.PlayerGetBool("sound", false) and config.PlayerGetInt("name", 3) == 3)
        assert(config.PlayerGetBool("gold", false) == false and config.PlayerGetInt("none", 5) == 5)
        assert(config.PlayerGetInt("none") == 0 and config.PlayerGetString("none") == "")
        config.PlayerSet("gold", 57.9)
        assert(config.PlayerGetInt("gold", 3) == 57)
        config.PlayerSet("gold", 3000000000)
        assert(config.PlayerGetInt("gold", 3) == 3000000000)
        config.PlayerSet("gold", "1.5")
        assert(config.PlayerGetInt("gold", 3) == 3 and config.PlayerGetFloat("gold", 3) == 1.5)
        assert(not pcall(config.PlayerSet, "gold", nil) and config.PlayerHasKey("gold"))
        local stored = config.Scramble(true)
        assert(stored == "VHJ1ZQ==" and config.UnscrambleAsBool(stored) and config.UnscrambleAsString(stored) == "True")
        assert(config.UnscrambleAsFloat(config.Scramble(1.5)) == 1.5 and config.UnscrambleAsFloat("!", 2.5) == 2.5)
        config.PlayerDelete("gold")
        assert(not config.PlayerHasKey("gold"))
        assert(config.Instance.ViewConf == nil and config() ~= config.Instance)
        config.Instance.ViewConf = Quillmark.Framework.Config.ViewConfig()
        config.Instance.ViewConf.FontName = "bold")lua",
            "test");
    // The script changed the shared Instance, so C++ sees the same font name. UIConf was never
    // set, yet Get may still be called for it.
    EXPECT_EQ(AppConfig::Get<&AppConfig::ViewConf>().FontName, "bold");
    EXPECT_EQ(AppConfig::Get<&AppConfig::UIConf>().QMRichTextSplitChar, "") << "nobody has set it";
    EXPECT_EQ(Preferences::GetText("sound"), "VHJ1ZQ==");
    // Written past PlayerSet, so the text is not in the scrambled form that the getters expect,
    // and the fallback is returned.
    Preferences::SetText("odd", "no Base64!");
    EXPECT_EQ(AppConfig::PlayerGetString("odd", "else"), "else");
    AppConfig::PlayerSet("speed", 1.5f);
    EXPECT_EQ(AppConfig::PlayerGetFloat("speed", 0), 1.5f);
    // Without a name it removes everything, also "odd", which PlayerSet never wrote.
    AppConfig::PlayerDelete();
    EXPECT_FALSE(Preferences::Has("odd"));

    Vector3 vector;
    EXPECT_TRUE(AppConfig::TypeConvert("1,2.5,3", TypeOf<Vector3>()).To(TypeOf<Vector3>(), &vector));
    EXPECT_EQ(vector, Vector3(1, 2.5f, 3));
    // Two parts are too few for a vector. The conversion still succeeds and gives zeros, which
    // replace the 1, 2.5, 3 left from the line above.
    EXPECT_TRUE(AppConfig::TypeConvert("1,2", TypeOf<Vector3>()).To(TypeOf<Vector3>(), &vector));
    EXPECT_EQ(vector, Vector3());
    EXPECT_EQ(AppConfig::TypeConvert("0", TypeOf<bool>()), Value(false));
    EXPECT_EQ(AppConfig::TypeConvert("Warn", TypeOf<Log::LogLevel>()).ToInt32(), 2);
    // None means that TypeConvert has no answer for this type, not that the text is wrong.
    EXPECT_TRUE(AppConfig::TypeConvert("1", TypeOf<int32_t>()).IsNone());
}

TEST_F(Configuration, KnowsHowLongSoundsLast)
{
    Pack({{"settings/soundbanksinfoprofile.asset", R"({ "type": "ScrObjData.SoundBanksInfoProfile", "settings": [
        { "id": "Wind", "duration": 2 }, { "id": "Bell", "duration": 1 }, null, { "id": "Wind", "duration": 3 }] })"}});
    Begin();
    ScrObjData::Dao::SoundBanksInfoProfileDao dao;
    EXPECT_EQ(dao.GetSetting("Wind"), nullptr);
    // The second round shows that loading again is allowed and reports the double Wind again.
    for (int i = 0; i < 2; ++i)
    {
        const ExpectedLine line(":存在重复数据，请改数据");
        dao.LoadData();
    }
    // The two lookups differ for a double id: the Dao keeps the last entry, 3, while the profile
    // finds the first, 2.
    EXPECT_EQ(dao.GetSetting("Wind")->duration, 3);
    EXPECT_EQ(dao.Profile()->GetSettingById("Wind")->duration, 2);
    dao.UnloadData();
    EXPECT_EQ(dao.GetSetting("Bell"), nullptr);
    // Waits until no asset is held, because giving back may take some time after UnloadData.
    EXPECT_TRUE(RunUntil([] { return Held() == 0; }));
}
