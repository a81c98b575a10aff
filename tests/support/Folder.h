#pragma once

#include <filesystem>
#include <string>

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

/// A file or folder of the repository, such as "content/misc".
std::string Source(const std::string &aPath);
