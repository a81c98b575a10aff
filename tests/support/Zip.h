#pragma once

#include "engine/core/Value.h"

#include <filesystem>
#include <map>

/// Makes a zip archive of the entries.
void WriteZip(const std::filesystem::path &aFile, const std::map<std::string, Engine::Bytes> &aEntries);
