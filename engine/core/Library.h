#pragma once

#include <atomic>
#include <stdexcept>
#include <string>

namespace Engine
{
/// An entry that no shared library gave.
class MissingEntry : public std::runtime_error
{
public:
    using std::runtime_error::runtime_error;
};

/// The address of a shared library's entry. The library, "native" or "libcurl.so.4", is looked for beside the program,
/// then where the system keeps its own, and stays loaded. Throws `MissingEntry` with the system's reason.
void *FindEntry(const std::string &aLibrary, const char *aEntry);

/// A C function of a shared library, looked up at its first call: `Entry<decltype(Encrypt_SetKey)> SetKey{"native",
/// "Encrypt_SetKey"};`
template <class F>
class Entry
{
public:
    constexpr Entry(const char *aLibrary, const char *aName) : mLibrary(aLibrary), mName(aName) {}

    operator F *() const { return Get(); }

    F *Get() const
    {
        void *address = mAddress.load(std::memory_order_acquire);
        if (!address) mAddress.store(address = FindEntry(mLibrary, mName), std::memory_order_release);
        return reinterpret_cast<F *>(address);
    }

private:
    const char *mLibrary;
    const char *mName;
    mutable std::atomic<void *> mAddress = nullptr;
};
}
