#pragma once

#include <cstdint>
#include <filesystem>
#include <string>
#include <vector>

/// A file of the content folder.
struct Source
{
    std::filesystem::path File;
    /// As the package knows it: "Lua/Game/LuaApp.lua.txt".
    std::string Path;
    uintmax_t Size = 0;
    int64_t Changed = 0;
};

/// A file that the package will have, and what it is made of.
struct Part
{
    enum class EKind
    {
        BUNDLE,
        RESOURCES, // the app's own bundle, in no list
        LISTED,    // copied, or made of tables, and listed by its type
        MARK,      // copied as it is
    };
    EKind Kind = EKind::BUNDLE;
    /// In the package, without the hash: "bundles/ui_main.ab". Bundles may have it in common.
    std::string Place;
    std::vector<Source> Sources; // by path

    /// Another one if anything in it may have changed.
    std::string Fingerprint() const;
};

/// When a file was changed; 0 if it is gone.
int64_t ChangeOf(const std::filesystem::path &aFile);

/// What is wrong with the content, a line each that begins with the file's name.
using Faults = std::vector<std::string>;

/// What the package of that folder is to have. Files that it can't have are among the faults.
std::vector<Part> ReadContent(const std::filesystem::path &aFolder, Faults &aFaults);
