#pragma once

#include "engine/core/Value.h"

#include <filesystem>
#include <set>

struct MadeModel
{
    /// As the client reads it.
    Engine::Bytes File;
    /// What has gone into it beside the model's own file.
    std::set<std::filesystem::path> Data;
};

/// Whether it is a glTF file.
bool IsModel(std::string_view aPath);

/// Makes a model of ours out of a glTF file. It looks along z, with its left side at -x. `aFolder` is that of the
/// asset, "Assets/Ship". Throws `std::runtime_error` that says what is wrong.
MadeModel MakeModel(const std::filesystem::path &aFile, const std::string &aFolder);
