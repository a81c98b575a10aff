/*
 * Loads shared libraries on demand and looks up their entries by name; FindEntry holds the lock
 * over both steps, since the map in Open is shared by all threads.
 */
#include "engine/core/Library.h"

#include <dlfcn.h>
#include <filesystem>
#include <map>
#include <mutex>

namespace Engine
{
namespace
{
std::mutex mutex;

void *Open(const std::string &aLibrary)
{
    static auto &libraries = *new std::map<std::string, void *>; // never ends: threads may use it until the program has
    // A failed load leaves null here, so the next call tries again.
    void *&library = libraries[aLibrary];
    if (library) return library;

    // "native" becomes "libnative.so"; "libcurl.so.4" stays as it is.
    const std::string file = aLibrary.find(".so") == aLibrary.npos ? "lib" + aLibrary + ".so" : aLibrary;
    std::error_code error;
    const auto beside = std::filesystem::read_symlink("/proc/self/exe", error).parent_path() / file;
    const bool isBeside = std::filesystem::exists(beside, error);
    library = dlopen(isBeside ? beside.c_str() : file.c_str(), RTLD_NOW | RTLD_LOCAL);
    if (!library) throw MissingEntry(dlerror());
    return library;
}
}

void *FindEntry(const std::string &aLibrary, const char *aEntry)
{
    std::lock_guard lock(mutex);
    if (void *entry = dlsym(Open(aLibrary), aEntry)) return entry;
    throw MissingEntry(dlerror());
}
}
