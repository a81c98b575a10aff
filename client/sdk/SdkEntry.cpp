#include "client/sdk/SdkEntry.h"

#include "engine/core/Console.h"

#include <chrono>
#include <cstdlib>
#include <mutex>
#include <set>

using namespace Engine;

namespace SDK
{
static std::mutex mutex; // of the texts that the library gave out and hasn't got back
static std::multiset<RawText> lent;

bool HasEntry(const char *aLibrary, const char *aEntry)
{
    try
    {
        return FindEntry(aLibrary, aEntry);
    }
    catch (const MissingEntry &)
    {
        return false;
    }
}

void *AnyPublishersEntry::Find() const
{
    void *address = mAddress.load(std::memory_order_acquire);
    if (address || mIsMissing) return address;
    try
    {
        address = FindEntry(mLibrary, mName);
        mAddress.store(address, std::memory_order_release);
    }
    catch (const MissingEntry &error)
    {
        if (!mIsMissing.exchange(true)) Console::Error(error.what());
    }
    return address;
}

std::shared_lock<std::shared_timed_mutex> Listen()
{
    static auto &ending = *new std::shared_timed_mutex;
    // Not for ever: who still tells something may wait for the thread that ends the program, or be it. By this clock,
    // as the thread sanitizer overlooks locks by the steady one.
    [[maybe_unused]] static const int atExit =
        std::atexit([] { (void)ending.try_lock_until(std::chrono::system_clock::now() + std::chrono::seconds(1)); });
    return {ending, std::try_to_lock};
}

SentText::SentText(TextOrNone aText)
{
    if (!aText.To(TypeOf<std::string>(), &mText)) throw std::invalid_argument("the platform takes texts");
    mPointer = aText.IsNone() ? nullptr : mText.c_str();
}

SentText::~SentText() = default; // not inline: eighty entries would have a copy each

RawText Lend(const char *aText)
{
    const auto text = reinterpret_cast<RawText>(aText);
    const std::lock_guard lock(mutex);
    if (text) lent.insert(text);
    return text;
}

Value TakeText(RawText aText)
{
    static constinit const PublishersEntry<void(const char *)> release{"new_sdk", "freeStr"};
    {
        const std::lock_guard lock(mutex);
        const auto found = lent.find(aText);
        if (found != lent.end()) lent.erase(found);
        else if (aText) throw std::invalid_argument("the platform gave no such text, or has it back already");
    }
    const auto *text = reinterpret_cast<const char *>(aText);
    const Value value = text ? Value(text) : Value();
    release(text);
    return value;
}
}
