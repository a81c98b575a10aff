#pragma once

#include "engine/core/Value.h"

#include <filesystem>
#include <map>
#include <memory>
#include <string>
#include <vector>

struct zip;

namespace Engine
{
/// A zip archive whose entries are read one by one, in any order. What fails throws `std::runtime_error` with the
/// archive, the entry and the reason. For one thread at a time.
class Archive
{
public:
    /// The archive that holds a package's content, in the package's folder.
    static constexpr const char *CONTENT = "content.zip";

    explicit Archive(const std::filesystem::path &aFile);

    /// In the archive's order.
    std::vector<std::string> Names() const;
    bool Has(const std::string &aName) const;
    Bytes Read(const std::string &aName) const;

    /// Makes an archive of the entries: the same bytes for the same entries. The file is either the old one or the
    /// whole new one, whatever happens meanwhile.
    static void Write(const std::filesystem::path &aFile, const std::map<std::string, Bytes> &aEntries);

private:
    std::string mFile;
    std::unique_ptr<zip, void (*)(zip *)> mZip;
};
}
