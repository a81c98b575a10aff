#include "engine/core/PreferencesFile.h"

#include "engine/core/Console.h"
#include "engine/core/Files.h"
#include "engine/core/MainThread.h"

#include <cmath>
#include <nlohmann/json.hpp>

namespace Engine
{
namespace
{
/// With numbers as precise as ours: 0.1 is written so, and read back as the same.
using Json = nlohmann::basic_json<std::map, std::vector, std::string, bool, int64_t, uint64_t, float>;

// JSON has texts in UTF-8 and finite numbers only. Any other text is {"bytes": "..."} with a character for each byte,
// any other number {"number": "inf"}.

bool IsUtf8(const std::string &aText)
{
    try
    {
        return !Json(aText).dump().empty();
    }
    catch (const Json::type_error &)
    {
        return false;
    }
}

Json ToJson(const Value &aValue)
{
    if (const auto *whole = aValue.If<int32_t>()) return *whole;
    if (const auto *number = aValue.If<float>())
        return std::isfinite(*number) ? Json(*number) : Json{{"number", aValue.ToText()}};
    const std::string text = aValue.ToText();
    if (IsUtf8(text)) return text;
    std::string characters;
    for (const uint8_t byte : text)
        if (byte < 0x80) characters += char(byte);
        else characters.append({char(0xC0 | byte >> 6), char(0x80 | (byte & 0x3F))});
    return {{"bytes", characters}};
}

/// None if it is nothing that `ToJson` writes.
Value FromJson(const Json &aJson)
{
    if (aJson.is_number_integer() && std::in_range<int32_t>(aJson.get<int64_t>())) return aJson.get<int32_t>();
    if (aJson.is_number_float()) return aJson.get<float>();
    if (aJson.is_string()) return aJson.get<std::string>();
    if (!aJson.is_object() || aJson.size() != 1 || !aJson.front().is_string()) return {};

    const auto text = aJson.front().get<std::string>();
    if (float number; aJson.contains("number"))
        return Value(text).To(TypeOf<float>(), &number) ? Value(number) : Value();
    if (!aJson.contains("bytes")) return {};
    std::string bytes;
    for (size_t i = 0; i < text.size(); ++i)
    {
        const uint8_t first = uint8_t(text[i]);
        if (first > 0xC3) return {};
        bytes += first < 0x80 ? text[i] : char(first << 6 | (text[++i] & 0x3F));
    }
    return bytes;
}
}

PreferencesFile::Values PreferencesFile::Open(const std::filesystem::path &aPath)
{
    const std::lock_guard writing(mWriting);
    {
        const std::lock_guard lock(mMutex);
        mChanges.clear();
        mHasFailed = false;
    }
    mPath = aPath;
    mLines.clear();
    mIsWritten = true;
    try
    {
        return Load();
    }
    catch (const std::filesystem::filesystem_error &error)
    {
        Console::Error(std::string("preferences can't be read, so none will be saved: ") + error.what());
        mPath.clear();
    }
    return {};
}

/// Each line is a list of key and value, so that of a damaged file all whole lines can still be read.
PreferencesFile::Values PreferencesFile::Load()
{
    Values values;
    if (!std::filesystem::exists(mPath)) return values;
    const std::string text = Files::ReadText(mPath);
    size_t line = 0, damaged = 0, firstDamaged = 0;
    for (size_t begin = 0, end; begin < text.size(); begin = end + 1)
    {
        end = std::min(text.find('\n', begin), text.size());
        ++line;
        const std::string entry = text.substr(begin, end - begin);
        const auto json = Json::parse(entry, nullptr, false);
        const bool isPair = json.is_array() && json.size() == 2;
        const Value key = isPair ? FromJson(json[0]) : Value(), value = isPair ? FromJson(json[1]) : Value();
        if (const auto *name = key.If<std::string>(); name && !value.IsNone())
        {
            values[*name] = value;
            mLines[*name] = entry + "\n";
        }
        else if (!damaged++) firstDamaged = line;
    }
    mIsWritten = damaged == 0;
    if (mIsWritten) return values;

    const std::filesystem::path aside = mPath.string() + ".damaged";
    std::filesystem::copy_file(mPath, aside, std::filesystem::copy_options::overwrite_existing);
    Console::Warn(mPath.string() + ": " + std::to_string(damaged) + " of its lines are damaged, line " +
                  std::to_string(firstDamaged) + " first, and were left out; the file as it was is " + aside.string());
    return values;
}

void PreferencesFile::Keep(Values aChanges)
{
    if (mPath.empty() || aChanges.empty()) return;
    Begin();
    if (Add(aChanges)) mWake.notify_one();
}

bool PreferencesFile::Save(Values aChanges)
{
    if (mPath.empty()) return false; // which `Open` has reported
    Add(aChanges);
    const bool isDone = Write(true);
    if (!isDone) Begin(); // the thread tries again
    return isDone;
}

void PreferencesFile::Begin()
{
    if (!mThread.joinable()) mThread = std::jthread([this](const std::stop_token &aEnd) { Work(aEnd); });
}

bool PreferencesFile::Add(Values &aChanges)
{
    const std::lock_guard lock(mMutex);
    const bool isFirst = mChanges.empty();
    aChanges.merge(mChanges); // of equal keys, the later value stays
    mChanges.swap(aChanges);
    return isFirst;
}

void PreferencesFile::Work(const std::stop_token &aEnd)
{
    // Flash memory bears some writes in a row after a rest, but not more than ten a second in the long run.
    constexpr std::chrono::milliseconds SHARE(100), REST(1000), RETRY(2000);
    using Clock = std::chrono::steady_clock;
    Clock::time_point due;
    const auto hasWork = [&] { return !mChanges.empty() || (mHasFailed && !aEnd.stop_requested()); };
    std::unique_lock lock(mMutex);
    while (mWake.wait(lock, aEnd, hasWork))
    {
        const Clock::time_point now = Clock::now();
        due = mHasFailed ? now + RETRY : std::max(due + SHARE, now + SHARE - REST);
        mWake.wait_until(lock, aEnd, due, [] { return false; });
        lock.unlock();
        const bool isDone = Write(false);
        lock.lock();
        if (!isDone && aEnd.stop_requested()) return;
    }
}

bool PreferencesFile::Write(bool aAlsoIfGone)
{
    Values changes;
    std::string fault;
    try
    {
        const std::lock_guard writing(mWriting);
        if (mPath.empty()) return false;
        {
            const std::lock_guard lock(mMutex);
            changes.swap(mChanges);
        }
        mIsWritten &= changes.empty() && !(aAlsoIfGone && !mLines.empty() && !std::filesystem::exists(mPath));
        if (mIsWritten) return true;

        for (const auto &[key, value] : changes)
            if (value.IsNone()) mLines.erase(key);
            else mLines[key] = Json::array({ToJson(key), ToJson(value)}).dump() + "\n";
        std::string text;
        for (const auto &[key, line] : mLines) text += line;
        Files::Write(mPath, text);
        mIsWritten = true;
        const std::lock_guard lock(mMutex);
        mHasFailed = false;
        return true;
    }
    catch (const std::bad_alloc &) // it is tried again
    {
    }
    catch (const std::filesystem::filesystem_error &error)
    {
        fault = std::string("preferences are not saved: ") + error.what();
    }
    std::unique_lock lock(mMutex);
    mChanges.merge(changes); // of equal keys, the later value stays
    const bool isNew = !std::exchange(mHasFailed, true);
    lock.unlock();
    mWake.notify_one();
    // The file is free again: who listens may want to write it too. The log takes the main thread's lines alone.
    if (!isNew || fault.empty()) return false;
    if (MainThread::IsCurrent()) Console::Error(fault);
    else MainThread::Post([fault] { Console::Error(fault); });
    return false;
}
}
