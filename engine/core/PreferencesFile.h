#pragma once

#include "engine/core/Value.h"

#include <condition_variable>
#include <filesystem>
#include <map>
#include <mutex>
#include <string>
#include <thread>

namespace Engine
{
/// The file behind `Preferences`. A thread of its own writes it, so that no frame waits for the disk.
class PreferencesFile
{
public:
    /// By key. None means that the key is deleted.
    using Values = std::map<std::string, Value>;

    /// What the file holds. Changes of another one that are still to be written are dropped.
    Values Open(const std::filesystem::path &aPath);
    /// The changes are written together, as soon as it can be.
    void Keep(Values aChanges);
    /// The same now, on the calling thread, and the whole file if somebody has deleted it. False if it fails, which is
    /// reported once.
    bool Save(Values aChanges);

private:
    Values Load();
    void Begin();
    /// True if no others wait.
    bool Add(Values &aChanges);
    bool Write(bool aAlsoIfGone);
    void Work(const std::stop_token &aEnd);

    std::mutex mMutex; // for the next two
    Values mChanges;
    bool mHasFailed = false; // the last writing has failed, and is tried again
    std::condition_variable_any mWake;

    std::mutex mWriting; // of the next three: who writes later has the later changes
    std::filesystem::path mPath;
    std::map<std::string, std::string> mLines; // by key
    bool mIsWritten = true;

    std::jthread mThread; // ends before all else here
};
}
