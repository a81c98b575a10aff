#pragma once

#include <cstdint>
#include <filesystem>
#include <fstream>
#include <string>
#include <string_view>

/// A file that is on its way: what has come of it, in order. Beside it lies what the server calls that state of the
/// file, so that another run can go on with it. What the disk refuses throws `std::system_error`.
class Draft
{
public:
    /// Beside that place, for its name has an ending of its own: whatever becomes of it, a file that is there stays.
    explicit Draft(const std::string &aPath);
    /// Leaves what another run can go on with.
    ~Draft();
    Draft(const Draft &) = delete;

    /// False while somebody else is loading it.
    bool Open();
    /// Bytes that have come.
    int64_t Size() const { return mSize; }
    /// What the server calls this state of the file. Empty if it can't go on, but has to begin anew.
    const std::string &Version() const { return mVersion; }

    void Begin(const std::string &aVersion);
    /// Throws if the disk has no room for so many more bytes, and leaves to others what it has taken.
    void CheckRoom(int64_t aBytes);
    void Add(std::string_view aBytes);
    /// Has it begin anew.
    void Forget();

    /// False if it has another MD5 than that, in hexadecimal digits. An empty one says nothing.
    bool IsRight(const std::string &aChecksum) const;
    /// Puts it in its place.
    void MoveTo(const std::filesystem::path &aTarget);

    /// Removes those in a folder that nobody has asked for in so many days, and the folders that they leave empty.
    static void RemoveOld(const std::string &aFolder, uint32_t aDays);

private:
    void Cut(int64_t aSize);

    const std::filesystem::path mPath, mVersionPath;
    std::ofstream mFile;
    int64_t mSize = 0;
    std::string mVersion;
};
