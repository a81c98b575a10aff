#pragma once

#include <filesystem>

/// An empty folder of the test's own; it goes with the scope.
class Folder
{
public:
    Folder();
    ~Folder();
    Folder(const Folder &) = delete;

    std::filesystem::path operator/(const std::filesystem::path &aName) const { return mPath / aName; }

private:
    std::filesystem::path mPath;
};
