/*
 * Turns the command line into an `Options`. Plain options are written straight into its fields
 * while the parser runs; the size and the log level pass through lambdas that check the text first
 * and refuse it with a validation error. A call for help ends with none, and other parse errors
 * leave as `std::invalid_argument`. The data folder is worked out only after the parsing, and only
 * if it is still empty.
 */
#include "client/app/Options.h"

#include <CLI/CLI.hpp>
#include <cstdlib>
#include <iostream>

namespace
{
/// The user's own, by XDG's rules.
std::filesystem::path DataFolder()
{
    // XDG has relative paths ignored, hence the test for a leading slash, which an empty variable
    // fails too. With XDG_DATA_HOME unset and HOME as /home/me, the folder is
    // /home/me/.local/share/vesper.
    const char *data = std::getenv("XDG_DATA_HOME"), *home = std::getenv("HOME");
    if (data && data[0] == '/') return std::filesystem::path(data) / "vesper";
    if (home && home[0] == '/') return std::filesystem::path(home) / ".local/share/vesper";
    throw std::invalid_argument("--data is needed, since HOME is not set");
}
}

std::optional<Options> ReadOptions(int aCount, const char *const *aArguments)
{
    Options options;
    CLI::App app("Vesper, the client of an online strategy game.", "vesper");
    // Has to come before the options are added, since each takes over the defaults when it is
    // made. `--frames 5 --frames 9` then means 9 instead of being an error.
    app.option_defaults()->multi_option_policy(CLI::MultiOptionPolicy::TakeLast);
    app.get_formatter()->column_width(24);

    app.add_option("--package", options.Package, "the packed game to start (required)")->option_text("DIR")->required();
    app.add_option("--data", options.Data, "where the client keeps its files; by default, the user's data folder")
        ->option_text("DIR");
    CLI::Option *headless = app.add_flag("--headless", options.Headless, "draw without a window");
    const auto setSize = [&](const std::string &aSize)
    {
        // Catches what follows the second number: "1280x720" fills two values and passes,
        // "1280x720p" fills three and is refused, "1280" fills one. Five characters for each
        // number keep it at 99999 or less, so none can overflow.
        char rest = 0;
        if (std::sscanf(aSize.c_str(), "%5dx%5d%c", &options.Width, &options.Height, &rest) != 2 || options.Width < 1 ||
            options.Height < 1)
            throw CLI::ValidationError("--size", "\"" + aSize + "\" is no size such as 1280x720");
    };
    app.add_option_function<std::string>("--size", setSize, "in pixels; by default, 1280x720")->option_text("WxH");
    // 0 can't be given, for in `Options::Frames` it stands for no limit.
    app.add_option("--frames", options.Frames, "quit after so many frames")
        ->option_text("N")
        ->check(CLI::Range(1, INT32_MAX));
    app.add_option("--picture", options.Picture, "write the last frame there as PNG")->option_text("FILE");
    app.add_option("--sound", options.Sound, "write all that is heard there as WAV; needs --headless")
        ->option_text("FILE")
        ->needs(headless);
    const auto setLevel = [&](const std::string &aLevel)
    {
        static const std::map<std::string, Engine::ELine> LEVELS{
            {"error", Engine::ELine::ERROR}, {"warning", Engine::ELine::WARNING}, {"info", Engine::ELine::PLAIN}};
        const auto level = LEVELS.find(aLevel);
        if (level == LEVELS.end())
            throw CLI::ValidationError("--log-level", "\"" + aLevel + "\" is none of error, warning, info");
        options.LogLevel = level->second;
    };
    app.add_option_function<std::string>(
           "--log-level", setLevel,
           "least grave lines to show: error, warning or info;\nby default, warning. The log file has all")
        ->option_text("LEVEL");

    try
    {
        // Help arrives as an exception that is itself a `ParseError`, so its handler must stay
        // ahead of the general one; behind it, `--help` would end as an error.
        app.parse(aCount, aArguments);
    }
    catch (const CLI::CallForHelp &)
    {
        std::cout << app.help();
        return {};
    }
    catch (const CLI::ParseError &error)
    {
        throw std::invalid_argument(error.what());
    }
    // Left until now so that a missing HOME troubles neither those who give `--data` nor those who
    // ask for help.
    if (options.Data.empty()) options.Data = DataFolder();
    return options;
}
