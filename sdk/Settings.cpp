/*
 * Finds a library's JSON settings and parses them, turning a missing or broken file into a message
 * and an empty object.
 */
#include "Settings.h"

#include <cstdio>
#include <cstdlib>
#include <dlfcn.h>
#include <filesystem>
#include <fstream>

std::string LibraryFolder()
{
    // The address of this very function leads to the file of the library that holds it.
    Dl_info library{};
    dladdr(reinterpret_cast<const void *>(&LibraryFolder), &library);
    return std::filesystem::path(library.dli_fname).parent_path();
}

nlohmann::ordered_json ReadSettings(const std::string &aName, const char *aVariable)
{
    const char *named = std::getenv(aVariable);
    const std::string file = named ? named : LibraryFolder() + "/" + aName + ".json";
    try
    {
        std::ifstream stream(file);
        if (!stream) throw std::runtime_error("it can't be read");
        // Exceptions are on, so broken JSON ends in the handler below, like an unreadable file.
        return nlohmann::ordered_json::parse(stream, nullptr, true, true);
    }
    catch (const std::exception &error)
    {
        std::fprintf(stderr, "the settings %s: %s\n", file.c_str(), error.what());
        return nlohmann::ordered_json::object();
    }
}
