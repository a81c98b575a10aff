/*
 * Tests how the command line becomes Options, first in this process through ReadOptions and then
 * by running the vesper program with arguments that can't work. Both helpers put the usual
 * arguments in front and a test's own behind them, which relies on the last of two equal options
 * being the one that holds. The test of the data folder changes the environment of the whole
 * process.
 */
#include "client/app/Options.h"

#include "engine/core/Files.h"
#include "tests/support/Folder.h"
#include "tests/support/Program.h"

#include <cstdlib>
#include <gtest/gtest.h>

using Engine::ELine;

namespace
{
// aArguments is taken by value so that the program's name and a package can go in front. value()
// throws if ReadOptions gives no options.
Options Read(std::vector<const char *> aArguments)
{
    aArguments.insert(aArguments.begin(), {"vesper", "--package", "build/package"});
    return ReadOptions(int(aArguments.size()), aArguments.data()).value();
}
}

TEST(Options, AreWhatTheCommandLineSays)
{
    const Options plain = Read({});
    EXPECT_EQ(plain.Package, "build/package");
    EXPECT_FALSE(plain.Headless);
    EXPECT_EQ(plain.Frames, 0);

    const Options options = Read({"--package", "a game", "--data=/tmp/my data", "--headless", "--frames", "300",
                                  "--size", "640x960", "--picture", "last.png", "--log-level", "warning"});
    EXPECT_EQ(options.Package, "a game") << "the last one holds";
    EXPECT_EQ(options.Data, "/tmp/my data");
    EXPECT_TRUE(options.Headless);
    EXPECT_EQ(options.Frames, 300);
    EXPECT_EQ(options.Width, 640);
    EXPECT_EQ(options.Height, 960);
    EXPECT_EQ(options.Picture, "last.png");
    EXPECT_EQ(options.LogLevel, ELine::WARNING);
}

TEST(Options, DataGoesToTheUsersOwnFolder)
{
    setenv("HOME", "/home/ann", 1);
    unsetenv("XDG_DATA_HOME");
    EXPECT_EQ(Read({}).Data, "/home/ann/.local/share/vesper");
    setenv("XDG_DATA_HOME", "relative", 1); // to be ignored
    EXPECT_EQ(Read({}).Data, "/home/ann/.local/share/vesper");
    setenv("XDG_DATA_HOME", "/data", 1);
    EXPECT_EQ(Read({}).Data, "/data/vesper");
    unsetenv("XDG_DATA_HOME");
    unsetenv("HOME");
    EXPECT_THROW(Read({}), std::invalid_argument);
}

TEST(Vesper, SaysInOneLineWhyItDoesNotStart)
{
    const Folder folder;
    const std::string package = folder / "package", data = folder / "new/data";
    // A plain file by this name serves two cases: it is no bundle that could be loaded, and no
    // folder can be made below it for resources/data.
    Engine::Files::Write(folder / "package/resources", "no bundle");
    const auto run = [&](std::vector<std::string> aArguments)
    {
        aArguments.insert(aArguments.begin(), {"--package", package, "--data", data, "--headless"});
        return RunProgram("vesper", aArguments);
    };

    // Each case pairs its arguments with a part of the message they must bring. The last adds
    // none, so it gets as far as the package itself.
    const std::pair<std::vector<std::string>, std::string> cases[] = {
        {{"--frame", "1"}, "--frame"},
        {{"--frames", "0"}, "--frames"},
        {{"--frames", "many"}, "--frames"},
        {{"--size", "640"}, "--size"},
        {{"--size", "0x10"}, "--size"},
        {{"--size", "10x10x10"}, "--size"},
        {{"--log-level", "loud"}, "--log-level"},
        {{"--package", folder / "none"}, "none"},
        {{"--data", package + "/resources/data"}, "resources/data"},
        {{}, "the package has no resources"},
    };
    for (const auto &[arguments, part] : cases)
    {
        const Outcome outcome = run(arguments);
        EXPECT_NE(outcome.Status, 0) << part;
        const size_t line = outcome.Errors.find("vesper: ");
        // Counts line ends from the message on: one means that nothing follows it, while lines
        // before it don't matter.
        EXPECT_EQ(std::count(outcome.Errors.begin() + long(line), outcome.Errors.end(), '\n'), 1) << outcome.Errors;
        EXPECT_NE(outcome.Errors.find(part), std::string::npos) << outcome.Errors;
    }
    EXPECT_TRUE(std::filesystem::is_directory(data));
    EXPECT_NE(run({"--help"}).Output.find("--picture FILE"), std::string::npos);
}
