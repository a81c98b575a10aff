#pragma once

#include <chrono>
#include <condition_variable>
#include <map>
#include <memory>
#include <mutex>
#include <nlohmann/json.hpp>
#include <thread>

/// What a caller gives. A null pointer is an empty text.
inline std::string TextOf(const char *aText) { return aText ? aText : ""; }

/// The platform, as the settings describe it. From any thread.
class StandIn
{
public:
    using Json = nlohmann::ordered_json;
    /// Takes an answer's number and its JSON.
    using Listener = void (*)(int32_t aType, const char *aJson);

    static StandIn &Instance();
    ~StandIn() { End(); }

    /// Reads the settings anew, and sends all answers to that listener from now on.
    void Begin(Listener aListener);
    void End();
    /// Delivers what is due, where the answers come within frames.
    void Tick();

    /// Somebody calls: the answers that the settings have for it follow. `aType` is for calls that choose their number.
    /// The log names a call for which they have nothing, unless nobody waits for an answer.
    void Call(const std::string &aName, const char *aRequest = nullptr, int32_t aType = 0, bool aIsUnanswered = false);
    /// Also writes the call into the file of reports, if the settings name one.
    void Report(const std::string &aName, const char *aText);

    /// What a call gives at once: null if the settings have nothing.
    Json Result(const std::string &aName, const std::string &aPart = {});
    /// The same as a text that is the caller's until `Free`, or null.
    const char *Text(const std::string &aName, const std::string &aPart = {});
    const char *Give(std::string aText);
    /// Texts that it doesn't know are let pass.
    void Free(const char *aText);

    bool IsLoggedIn();

    /// What the settings say now: they are read anew.
    Json Setting(const std::string &aName);

private:
    StandIn() { Read(); }

    using Clock = std::chrono::steady_clock;
    struct Answer
    {
        int32_t Type;
        std::string Json;
    };

    void Read();
    void Deliver(std::unique_lock<std::mutex> &aLock);
    void Work();

    std::mutex mMutex;
    Json mSettings;
    Listener mListener = nullptr;
    std::multimap<Clock::time_point, Answer> mWaiting;
    std::map<const void *, std::unique_ptr<std::string>> mTexts; // that callers have
    bool mIsLoggedIn = false;

    std::thread mThread; // if the answers come from one
    std::condition_variable mNews;
    bool mIsEnding = false;
};
