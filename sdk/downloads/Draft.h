#pragma once

#include <algorithm>
#include <cstdint>
#include <optional>
#include <stop_token>
#include <string>
#include <string_view>
#include <vector>

/// A file that is on its way. It may come in several parts at a time, and notes behind its content which of them are
/// missing: so it goes on there when the program was ended meanwhile. What the disk refuses throws `std::system_error`.
class Draft
{
public:
    /// A part of the file that is missing.
    struct Part
    {
        int64_t At = 0, End = 0;
        bool IsLoading = false; // some connection is at it
        bool IsMissing() const { return At < End; }
    };
    static constexpr size_t MOST_PARTS = 8;
    /// The end of a file whose length the server doesn't tell.
    static constexpr int64_t UNKNOWN = INT64_MAX;

    /// Beside that place, for its name has an ending of its own: whatever becomes of it, a file that is there stays.
    explicit Draft(const std::string &aPath);
    ~Draft() { Leave(); }
    Draft(const Draft &) = delete;

    enum class EState
    {
        OPEN,
        BUSY, // somebody else is loading it
        DONE, // somebody else was, and the file is where it belongs
    };
    /// Begins to write the file, or tells why not; to be asked again while it is busy.
    EState Open(const std::string &aTarget);

    int64_t Size() const { return mSize; }
    /// What the server calls this state of the file; empty if the file can't go on after a break.
    const std::string &Version() const { return mVersion; }
    const std::vector<Part> &Parts() const { return mParts; }
    /// Bytes that are there.
    int64_t Received() const;
    bool IsMissing() const { return std::ranges::any_of(mParts, &Part::IsMissing); }

    /// A part that is missing and that nobody loads, or none.
    std::optional<size_t> NextPart() const;
    void SetLoading(size_t aPart, bool aIsLoading) { mParts[aPart].IsLoading = aIsLoading; }
    /// How many parts are being loaded.
    int64_t Connections() const { return std::ranges::count_if(mParts, &Part::IsLoading); }
    /// Whether a part that is being loaded may become two.
    bool IsDivisible() const;
    /// Makes a part of its own of what comes from there on, to be loaded by who asks for it. None if that is there.
    std::optional<size_t> Divide(int64_t aAt);
    /// From now on, one connection at a time loads it.
    void KeepWhole() { mIsWhole = true; }
    bool IsWhole() const { return mIsWhole; }

    /// Begins anew, with a single part.
    void Begin(int64_t aSize = UNKNOWN, std::string aVersion = {});
    /// Adds to a part, and gives how many bytes belonged there: the others are the next one's.
    size_t Write(size_t aPart, std::string_view aBytes);
    /// Tells that this was all, where the length is unknown.
    void End();

    /// False if the content has another MD5, in hexadecimal digits, or if it was told to stop.
    bool IsRight(const std::string &aChecksum, std::stop_token aStop) const;
    /// Puts it in its place.
    void MoveTo(const std::string &aTarget);
    /// Ends the work on it. The file stays if it can go on.
    void Leave();
    /// Removes those in a folder that nobody has opened in so many days. Whatever else is there stays, and so does what
    /// somebody is loading.
    static void RemoveOld(const std::string &aFolder, uint32_t aDays);

private:
    void Read();
    void Note();
    void Await(int64_t aBytes);
    void AwaitRest();
    void CheckRoom(int64_t aBytes) const;
    void Close();

    const std::string mPath;
    int mFile = -1;
    int64_t mSize = UNKNOWN;
    std::string mVersion;
    std::vector<Part> mParts{{0, UNKNOWN}};
    bool mIsNoted = false;
    bool mIsOurs = false; // nobody else is loading it
    bool mIsWhole = false;
    bool mHasBegunAnew = false; // and lost what was there
    size_t mDisk = 0;           // where it lies
    int64_t mAwaited = 0;       // bytes for which that must still have room
};
