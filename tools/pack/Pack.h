#pragma once

#include <filesystem>
#include <functional>
#include <string>
#include <vector>

struct Packed
{
    size_t Files = 0;
    /// False if the package held just this content already.
    bool IsNew = false;
};

/// Makes the content folder a package that the client can start; `docs/content.md` says what goes where. Only what has
/// changed since the last time is made anew. Throws `std::runtime_error`: mistakes in the content come together, a line
/// each such as "content/Lua/Init.lua:3: ...", and the package stays as it was.
///
/// `aProgress` hears now and then which part of the work is done, from 0 to 1. `aMarks` are the names of empty files by
/// which the client knows what kind of package it is; the content may have them too.
Packed Pack(const std::filesystem::path &aContent, const std::filesystem::path &aPackage,
            const std::function<void(double aDone)> &aProgress = {}, const std::vector<std::string> &aMarks = {});
