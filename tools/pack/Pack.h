#pragma once

#include <filesystem>

struct Packed
{
    size_t Files = 0;
    /// False if the package held just this content already.
    bool IsNew = false;
};

/// Puts all files of the content folder into the package's folder, but for hidden ones and the folder "art", where
/// pictures and sounds have their sources. Throws `std::runtime_error`; mistakes in scripts and templates come
/// together, a line each: "content/Lua/Init.lua:3: ...".
Packed Pack(const std::filesystem::path &aContent, const std::filesystem::path &aPackage);
