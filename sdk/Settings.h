#pragma once

#include <nlohmann/json.hpp>

/// What a library reads that stands in for another: "NAME.json" beside it, or the file that the variable of the
/// environment names. `//` starts a comment. Without a readable file, it says so in the terminal and has no entries.
nlohmann::ordered_json ReadSettings(const std::string &aName, const char *aVariable);

/// The library's own folder.
std::string LibraryFolder();
