/*
 * Plays a platform whose answers come from a settings file. A call looks up its answers and queues
 * them by the time they are due; either a thread of its own or the caller's `Tick` then hands them
 * to the listener. Results are looked up at once instead, and texts given out are kept until they
 * are freed. One mutex guards the settings, the queue and the texts; it isn't recursive, so
 * methods that lock it are called without it.
 */
#include "StandIn.h"

#include "Settings.h"

#include <fstream>

namespace
{
/// Null where a part is missing.
StandIn::Json Find(const StandIn::Json &aJson, const std::string &aKey)
{
    const auto found = aJson.is_object() ? aJson.find(aKey) : aJson.end();
    return found == aJson.end() ? StandIn::Json() : *found;
}
}

StandIn &StandIn::Instance()
{
    static StandIn instance;
    return instance;
}

// Except in the constructor, the caller holds the mutex, as this replaces settings that other
// threads look into.
void StandIn::Read() { mSettings = ReadSettings("new_sdk", "VESPER_SDK"); }

void StandIn::Begin(Listener aListener)
{
    // Before the lock, as `End` takes it too and waits for a thread that may need it to finish.
    End();
    const std::lock_guard lock(mMutex);
    Read();
    mListener = aListener;
    mIsEnding = false;
    if (Find(mSettings, "thread") == true) mThread = std::thread(&StandIn::Work, this);
}

void StandIn::End()
{
    {
        const std::lock_guard lock(mMutex);
        mIsEnding = true;
        mWaiting.clear();
    }
    mNews.notify_all();
    if (!mThread.joinable()) return;
    if (mThread.get_id() == std::this_thread::get_id()) mThread.detach(); // its listener ends the platform
    else mThread.join();
}

void StandIn::Work()
{
    std::unique_lock lock(mMutex);
    while (!mIsEnding)
    {
        Deliver(lock);
        // `End` may have come while the listener ran without the lock. Its notification is gone by
        // then, so waiting now could last forever.
        if (mIsEnding) return;
        // A new call notifies, so the loop looks again and an answer that is due earlier shortens
        // the wait.
        if (mWaiting.empty()) mNews.wait(lock);
        else mNews.wait_until(lock, mWaiting.begin()->first);
    }
}

void StandIn::Deliver(std::unique_lock<std::mutex> &aLock)
{
    while (!mWaiting.empty() && mWaiting.begin()->first <= Clock::now())
    {
        // Taken out of the queue before the lock is released, so nobody else delivers it too. The
        // listener's text lives only as long as this copy, that is, until the listener returns.
        const Answer answer = mWaiting.extract(mWaiting.begin()).mapped();
        const Listener listener = mListener;
        aLock.unlock(); // the listener may call again
        if (listener) listener(answer.Type, answer.Json.c_str());
        aLock.lock();
    }
}

void StandIn::Tick()
{
    std::unique_lock lock(mMutex);
    if (!mThread.joinable()) Deliver(lock);
}

void StandIn::Call(const std::string &aName, const char *aRequest, int32_t aType, bool aIsUnanswered)
{
    // Without exceptions, a broken request becomes a value that is no object, in which `Find`
    // finds nothing.
    const Json request = Json::parse(aRequest ? aRequest : "", nullptr, false);
    const std::lock_guard lock(mMutex);
    const double delay = Find(mSettings, "delay").is_number() ? mSettings["delay"].get<double>() : 0;
    const Json answers = Find(Find(mSettings, "answers"), aName);
    if (answers.is_null() && !aIsUnanswered) // the client logs what has this number
        mWaiting.emplace(Clock::now(), Answer{404, aName + " has no answer in sdk/settings.json"});
    for (const Json &answer : answers)
    {
        Json told = Find(answer, "tells");
        // Parts that the request has replace those of the same name in the answer; others keep
        // what the settings tell.
        for (const Json &taken : Find(answer, "takes"))
            if (const Json value = Find(request, taken.get<std::string>()); !value.is_null())
                told[taken.get<std::string>()] = value;
        const Json error = Find(told, "errornu");
        // This counts from the call on, even if the answer is delivered later.
        if (aName == "login" && (error == "0" || error == 0)) mIsLoggedIn = true;
        const Json own = Find(answer, "delay"), type = Find(answer, "type");
        const std::chrono::duration<double> wait(own.is_number() ? own.get<double>() : delay);
        // Delays are in seconds, so 0.5 is half a second; an answer's own goes before the general
        // one. Answers with equal delays keep their order, as the queue puts equal times behind
        // each other.
        mWaiting.emplace(Clock::now() + std::chrono::duration_cast<Clock::duration>(wait),
                         Answer{type.is_number() ? type.get<int32_t>() : aType, told.dump()});
    }
    if (aName == "logout") mIsLoggedIn = false;
    mNews.notify_all();
}

void StandIn::Report(const std::string &aName, const char *aText)
{
    Call(aName, aText, 0, true);
    const std::lock_guard lock(mMutex);
    const Json file = Find(mSettings, "reports");
    if (file.is_string() && file != "")
        std::ofstream(file.get<std::string>(), std::ios::app) << aName << ' ' << (aText ? aText : "") << '\n';
}

StandIn::Json StandIn::Result(const std::string &aName, const std::string &aPart)
{
    const std::lock_guard lock(mMutex);
    const Json result = Find(Find(mSettings, "results"), aName);
    return aPart.empty() ? result : Find(result, aPart);
}

const char *StandIn::Text(const std::string &aName, const std::string &aPart)
{
    const Json result = Result(aName, aPart);
    if (result.is_null()) return nullptr;
    // A string is given without its quotes, anything else as JSON: "on" gives on, and 5 gives 5.
    return Give(result.is_string() ? result.get<std::string>() : result.dump());
}

const char *StandIn::Give(std::string aText)
{
    const std::lock_guard lock(mMutex);
    // The string has a place of its own on the heap, so its characters don't move when the map
    // takes it over, and their address can serve as the key.
    auto text = std::make_unique<std::string>(std::move(aText));
    const char *given = text->c_str();
    mTexts[given] = std::move(text);
    return given;
}

void StandIn::Free(const char *aText)
{
    const std::lock_guard lock(mMutex);
    mTexts.erase(aText);
}

bool StandIn::IsLoggedIn()
{
    const std::lock_guard lock(mMutex);
    return mIsLoggedIn;
}

StandIn::Json StandIn::Setting(const std::string &aName)
{
    const std::lock_guard lock(mMutex);
    // The new settings hold for later calls and results as well, not just for this one.
    Read();
    return Find(mSettings, aName);
}
