/*
 * Reads INI files with INIHelper, fills AppConfig and static classes from them with
 * INIHelperExtend, and does the same from scripts. Every test writes its text to one file in a
 * temporary folder and opens that path. Sections map to members of the config, or to a static
 * class when their name starts with "static".
 */
#include "client/config/AppConfig.h"
#include "client/config/INIHelperExtend.h"
#include "client/core/EnvPath.h"
#include "engine/core/Files.h"
#include "engine/lua/LuaEnvironment.h"
#include "tests/support/Console.h"
#include "tests/support/Folder.h"

#include <gtest/gtest.h>

using namespace Engine;
using namespace Quillmark::Framework;
using namespace Quillmark::Framework::Config;
using Quillmark::Framework::Enviornment::EnvPath;

namespace
{
class IniFiles : public testing::Test
{
protected:
    // Each call overwrites the same a.ini, so a path returned earlier then leads to the new text.
    std::string Write(const std::string &aText) const
    {
        Files::Write(mFolder / "a.ini", aText);
        return (mFolder / "a.ini").string();
    }

    const Folder mFolder;
};
}

TEST_F(IniFiles, HaveEntriesInSections)
{
    const std::string text =
        "\xEF\xBB\xBF"
        "early = 1\r\n;x\r\n;y\r\n name = a ; note\r\n[ Net.Timeout ] ; dropped\r\nkey=[abc]\r\n"
        "a=b=c\r\nnonsense\r\n[static Log]\r\n[]\r\n=\r\n[Default]\r\nlate = 2\r\n[Net.Timeout]\r\nkey=2";
    const INIHelper file(Write(text));
    std::string found;
    for (const SectionData &section : file.Sections())
    {
        found += "[" + section.SectionName + "]";
        for (const auto &[name, value, comment] : section.ConfInfoList)
            found += name + "=" + value + ";" + comment + "|";
    }
    // Entries before the first section belong to Default, and a section that comes again adds to
    // the first one, so both values of key remain. "[abc]" after an equals sign is a value, not a
    // section. "[]" opens nothing, which is why the nameless entry lands in static Log. The line
    // "nonsense" has no equals sign and is dropped.
    EXPECT_EQ(found, "[Default]early=1;|name=a; note|late=2;|[Net.Timeout]key=[abc];|a=b=c;|key=2;|[static Log]=;|");

    const ExpectedLine line("INIHelper: Load File : /none.ini Failed!"), reason("LoadFile /none.ini");
    EXPECT_TRUE(INIHelper("/none.ini").Sections().empty());
}

TEST_F(IniFiles, FillInSettings)
{
    // The file changes these statics for the whole program. The old values are kept here and put
    // back by the exchanges below, which hand out the new ones for the check.
    const int32_t interval = Log::WriteInterval;
    const auto video = EnvPath::VideoDir;
    const std::string file = Write(R"(
        [NetConf]
        SendTimeout = 5
        [static Log]
        WriteInterval = 250
        OutputLevel = Info
        [static EnvPath]
        VideoDir = Movies
        [ViewConf]
        FontName = a=b
        Missing = 1
        [Nothing.Below]
        x = 1
        [static Nothing]
        x = 1)");
    // An unknown member, property or class costs one line each, and the sections around it are
    // still applied.
    const ExpectedLine member("Undefined config name: Missing"),
        property("Parse INI Err : property not found : Nothing!"),
        type("Parse INI Err : static class not found : Nothing!");
    AppConfig config;
    INIHelperExtend(file).DeserializeObject(config, &AppConfig::TypeConvert, &AppConfig::TypeLookup);
    EXPECT_EQ(config.NetConf->SendTimeout, 5);
    EXPECT_EQ(config.ViewConf->FontName, "a=b");
    // Parts of the config are created only when a section names them; no section names UIConf.
    EXPECT_FALSE(config.UIConf);
    EXPECT_EQ(std::exchange(Log::WriteInterval, interval), 250);
    EXPECT_EQ(Log::OutputLevel.exchange(Log::LogLevel::Debug), Log::LogLevel::Info);
    EXPECT_EQ(std::exchange(EnvPath::VideoDir, video).ToString(), "Movies");

    try
    {
        // Unlike an unknown name, a value that doesn't fit throws. The message starts with the
        // path in file, which is still right because Write uses the same name again.
        INIHelperExtend(Write("[NetConf]\nSendTimeout = soon")).DeserializeObject(config, {}, {});
        ADD_FAILURE();
    }
    catch (const std::invalid_argument &error)
    {
        EXPECT_EQ(error.what(), file + ": [NetConf] SendTimeout: \"soon\" doesn't fit");
    }
}

TEST_F(IniFiles, ServeScripts)
{
    LuaEnvironment lua;
    // The path becomes a global of the script. A local of the same name hides it below, hence
    // _G.file there.
    lua.Run("file = '" + Write("[VersionConf]\nPrologueEnable = 1\nType = beta") + "'", "test");
    // GetValue returns 0 and the value when it finds one, otherwise 1. UpdateValue changes only
    // the helper in memory: a new helper on the same path still reads "beta", not "final". The
    // shared Instance gets its VersionConf taken away again so that nothing stays for other tests.
    lua.Run(R"lua(
        local config = Quillmark.Framework.Config
        local file = config.INIHelperExtend(file)
        local found, value = file:GetValue("VersionConf", "Type")
        assert(found == 0 and value == "beta" and file:GetValue("VersionConf") == 1 and file:GetValue() == 1)
        file:UpdateValue("VersionConf", "Type", "final")
        file:UpdateValue("New", "a", 5, "note")
        assert(file.Sections[1].ConfInfoList[2].Value == "final" and file.Sections[2].ConfInfoList[1].Annotation == "note")
        file:UpdateValue("New", "a")

        for _, settings in ipairs({config.AppConfig(), config.AppConfig.Instance}) do
            local plain = config.INIHelperExtend(_G.file)
            plain:DeserializeObject(settings)
            assert(settings.VersionConf.PrologueEnable and settings.VersionConf.Type == "beta")
        end
        config.AppConfig.Instance.VersionConf = nil
        for _, absurd in ipairs({5, "AppConfig", {}, print}) do
            assert(not pcall(file.DeserializeObject, file, absurd))
        end
        assert(not pcall(file.DeserializeObject, file)))lua",
            "test");
}
