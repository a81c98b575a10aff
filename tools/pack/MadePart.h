#pragma once

#include "tools/pack/Content.h"

#include <memory>

/// An asset that a part of the package has, and the assets that it refers to, each with the line where it does.
struct MadeAsset
{
    std::string Path;
    std::vector<std::string> References;
    std::vector<int32_t> Lines;
    /// Of its sub-assets.
    std::vector<std::string> Names;
};

/// A part of the package as it lies there.
struct MadePart
{
    std::string Fingerprint;
    /// In the package: "bundles/ui_main.9f2c41.ab".
    std::string File;
    int64_t Size = 0;
    std::vector<MadeAsset> Assets;
};

/// Makes the file, in a folder that stands for the package, unless its sources have faults: each is read as the client
/// would read it.
MadePart Make(const Part &aPart, const std::filesystem::path &aFolder, Faults &aFaults);
