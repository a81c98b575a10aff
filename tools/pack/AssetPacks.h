#pragma once

#include <filesystem>

/// Takes the files out of a package that are to come in asset packs, as its mark says: with "OBBSUBCheck" in "respack",
/// with "AndroidAppBundle" in that and in "bundlepack". The folder gets the packs as zip archives, and in "package" the
/// package without those files. Throws `std::runtime_error`.
void MakeAssetPacks(const std::filesystem::path &aPackage, const std::filesystem::path &aFolder);
