#pragma once

#include "engine/core/Library.h"
#include "engine/core/Value.h"

#include <algorithm>
#include <atomic>
#include <shared_mutex>

namespace SDK
{
using Text = const std::string &;
/// What scripts give for a text. None is a null pointer to the platform's library.
using TextOrNone = const Engine::Value &;
/// The address of a text that belongs to the platform's library until `freeStr`.
using RawText = int64_t;

/// Remembers a text that the library gave out: no other address is ever read or handed back.
RawText Lend(const char *aText);

/// Gives the text as scripts know it, none for a null pointer, and hands it back to the library.
Engine::Value TakeText(RawText aText);

/// The same as the library takes it, for the length of a call.
class SentText
{
public:
    /// Throws if it can't be a text.
    explicit SentText(TextOrNone aText);
    ~SentText();
    SentText(const SentText &) = delete;
    operator const char *() const { return mPointer; }

private:
    std::string mText;
    const char *mPointer;
};

/// Whether the library has the entry. A publisher's own may lack some.
bool HasEntry(const char *aLibrary, const char *aEntry);

/// An entry of a publisher's library, looked up at its first call. One that the library lacks does nothing and gives
/// nothing, which is logged once: all else goes on.
class AnyPublishersEntry
{
protected:
    constexpr AnyPublishersEntry(const char *aLibrary, const char *aName) : mLibrary(aLibrary), mName(aName) {}
    /// Its address, or none.
    void *Find() const;

private:
    const char *mLibrary;
    const char *mName;
    mutable std::atomic<void *> mAddress = nullptr;
    mutable std::atomic<bool> mIsMissing = false;
};

template <class F>
class PublishersEntry;

template <class R, class... Args>
class PublishersEntry<R(Args...)> : AnyPublishersEntry
{
public:
    constexpr PublishersEntry(const char *aLibrary, const char *aName) : AnyPublishersEntry(aLibrary, aName) {}

    R operator()(Args... aArgs) const
    {
        auto *entry = reinterpret_cast<R (*)(Args...)>(Find());
        return entry ? entry(aArgs...) : R();
    }
};

/// For as long as a library's thread tells something: the program doesn't end before. None once it ends, since nobody
/// is left then who could hear it.
std::shared_lock<std::shared_timed_mutex> Listen();

template <size_t N>
struct EntryName
{
    constexpr EntryName(const char (&aText)[N]) { std::copy_n(aText, N, Text); }
    char Text[N];
};

/// An entry of the platform's library as a function of the same name: `SdkEntry<"login", void()>::Call`. Of one that
/// gives a text, `const char *()`, this gives the `RawText`.
template <EntryName Name, class F>
struct SdkEntry;

template <EntryName Name, class R, class... Args>
struct SdkEntry<Name, R(Args...)>
{
    template <class T>
    using Given = std::conditional_t<std::is_same_v<T, Text>, TextOrNone, T>;
    using Result = std::conditional_t<std::is_same_v<R, const char *>, RawText, R>;
    static Result Call(Given<Args>... aArgs)
    {
        static constinit const PublishersEntry<Native<R>(Native<Args>...)> entry{"new_sdk", Name.Text};
        if constexpr (std::is_void_v<R>) entry(Cross(aArgs)...);
        else if constexpr (std::is_same_v<R, const char *>) return Lend(entry(Cross(aArgs)...));
        else return R(entry(Cross(aArgs)...));
    }
    /// If the library lacks the entry, the answer is the neutral one, or else an empty one.
    template <auto... Neutral>
    static Result CallOr(Given<Args>... aArgs)
    {
        return HasEntry("new_sdk", Name.Text) ? Call(aArgs...) : Result(Neutral...);
    }
    /// As a value of its own, for entries that give texts.
    static Engine::Value Copy(Given<Args>... aArgs) { return TakeText(Call(aArgs...)); }

private:
    template <class T>
    using Native = std::conditional_t<std::is_same_v<T, bool>, int32_t,
                                      std::conditional_t<std::is_same_v<T, Text>, const char *, T>>;

    static SentText Cross(TextOrNone aText) { return SentText(aText); }
    template <class T>
        requires std::is_arithmetic_v<T>
    static T Cross(T aNumber) { return aNumber; }
};
}
