#pragma once

#include <filesystem>
#include <functional>
#include <string>
#include <vector>

struct Published
{
    std::string Version;
    /// The asset list's name, which ends with its hash.
    std::string List;
    size_t Files = 0, NewFiles = 0;
    /// What may have been forgotten.
    std::vector<std::string> Doubts = {};
};

/// Lays a package's files out for a content server, as clients fetch them: all in one folder, beside those of earlier
/// versions, whose updates may be under way. Throws `std::runtime_error`; the list comes last, so what a client finds
/// is whole.
///
/// `aProgress` hears now and then which part of the work is done, from 0 to 1.
Published Publish(const std::filesystem::path &aPackage, const std::filesystem::path &aFolder,
                  const std::function<void(double aDone)> &aProgress = {});
