/*
 * Puts objects named like libcurl's functions into the namespace, where calls written as usual
 * find them before the global ones, so the program needn't be linked with the library. A function
 * without an entry here would still compile, but as the global one, which the linker must then
 * find.
 */
#pragma once

#include "engine/core/Library.h"

#include <curl/curl.h>

namespace Engine
{
/// A function of libcurl under its own name. The library is loaded by the first call of one: it brings some 25 others
/// along, and the program would start later by as many milliseconds as it takes to load them.
template <class F>
class CurlEntry : public Entry<F>
{
public:
    // Must stay constexpr for the constinit below: the entries are then ready before any
    // constructor of a global runs.
    constexpr explicit CurlEntry(const char *aName) : Entry<F>("libcurl.so.4", aName) {}
};

inline constinit const CurlEntry<decltype(::curl_easy_cleanup)> curl_easy_cleanup{"curl_easy_cleanup"};
inline constinit const CurlEntry<decltype(::curl_easy_getinfo)> curl_easy_getinfo{"curl_easy_getinfo"};
inline constinit const CurlEntry<decltype(::curl_easy_header)> curl_easy_header{"curl_easy_header"};
inline constinit const CurlEntry<decltype(::curl_easy_init)> curl_easy_init{"curl_easy_init"};
inline constinit const CurlEntry<decltype(::curl_easy_pause)> curl_easy_pause{"curl_easy_pause"};
// The C function is variadic, so nothing converts a number to what the option reads: hence 0L and
// 1L elsewhere, not 0 and 1.
inline constinit const CurlEntry<decltype(::curl_easy_setopt)> curl_easy_setopt{"curl_easy_setopt"};
inline constinit const CurlEntry<decltype(::curl_easy_strerror)> curl_easy_strerror{"curl_easy_strerror"};
inline constinit const CurlEntry<decltype(::curl_easy_unescape)> curl_easy_unescape{"curl_easy_unescape"};
// OwnFile hands this to a unique_ptr as its deleter, so an entry must convert to a plain function
// pointer too.
inline constinit const CurlEntry<decltype(::curl_free)> curl_free{"curl_free"};
inline constinit const CurlEntry<decltype(::curl_global_cleanup)> curl_global_cleanup{"curl_global_cleanup"};
inline constinit const CurlEntry<decltype(::curl_global_init)> curl_global_init{"curl_global_init"};
inline constinit const CurlEntry<decltype(::curl_multi_add_handle)> curl_multi_add_handle{"curl_multi_add_handle"};
inline constinit const CurlEntry<decltype(::curl_multi_cleanup)> curl_multi_cleanup{"curl_multi_cleanup"};
inline constinit const CurlEntry<decltype(::curl_multi_info_read)> curl_multi_info_read{"curl_multi_info_read"};
inline constinit const CurlEntry<decltype(::curl_multi_init)> curl_multi_init{"curl_multi_init"};
inline constinit const CurlEntry<decltype(::curl_multi_perform)> curl_multi_perform{"curl_multi_perform"};
inline constinit const CurlEntry<decltype(::curl_multi_poll)> curl_multi_poll{"curl_multi_poll"};
inline constinit const CurlEntry<decltype(::curl_multi_remove_handle)> curl_multi_remove_handle{
    "curl_multi_remove_handle"};
inline constinit const CurlEntry<decltype(::curl_multi_wakeup)> curl_multi_wakeup{"curl_multi_wakeup"};
inline constinit const CurlEntry<decltype(::curl_slist_append)> curl_slist_append{"curl_slist_append"};
// A request uses the list without copying it, so free it only after the transfer.
inline constinit const CurlEntry<decltype(::curl_slist_free_all)> curl_slist_free_all{"curl_slist_free_all"};
}
