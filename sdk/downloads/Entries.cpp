/*
 * Gives C callers plain functions over one Downloads object, which make_simple_dl makes and
 * dl_destroy ends. Text goes through TextOf before anything uses it. The speeds and the time limit
 * are written straight into atomics, so they may change while files load. How a file ends is told
 * later, through the function given with its request.
 */
#include "../StandIn.h"
#include "Downloads.h"

// The entries by which the client reaches the downloads. What gives a number gives 0 if all is well, and otherwise 1.
#define ENTRY extern "C" __attribute__((visibility("default")))

using OnEnd = void (*)(void *aContext, const char *aUri, int32_t aResult, const char *aReport);

// The caller owns it and gives it back once, through dl_destroy.
ENTRY Downloads *make_simple_dl() { return new Downloads; }
ENTRY void dl_destroy(Downloads *aDownloads) { delete aDownloads; }

ENTRY int32_t dl_add_cdn_prefix(Downloads *aDownloads, const char *aPrefix, int32_t aSpeed, int32_t aPrice)
{
    aDownloads->Servers.Add(TextOf(aPrefix), aSpeed, aPrice);
    return 0;
}
/// What goes wrong here concerns one file alone.
ENTRY void dl_set_fatal_callback(Downloads *, void (*)(Downloads *)) {}

ENTRY void dl_set_timeout(Downloads *aDownloads, uint32_t aSeconds) { aDownloads->Limit.TimeOut = aSeconds; }
ENTRY void dl_set_max_connections(Downloads *aDownloads, uint32_t aCount) { aDownloads->SetMost(aCount); }
ENTRY void dl_set_max_speed(Downloads *aDownloads, uint32_t aSpeed) { aDownloads->Limit.Speed.Most = aSpeed; }
// A transfer reads both when it begins, so a change holds from the next one on. A speed of 0 turns
// the check off.
ENTRY void dl_set_min_speed(Downloads *aDownloads, uint32_t aSpeed, uint32_t aSeconds)
{
    aDownloads->Limit.MinSpeed = aSpeed;
    aDownloads->Limit.MinSpeedTime = aSeconds;
}

ENTRY int32_t dl_start(Downloads *aDownloads)
{
    aDownloads->Start();
    return 0;
}
ENTRY int32_t dl_exec_request(Downloads *aDownloads, const char *aUri, const char *aDraft, const char *aFile,
                              void *aContext, OnEnd aOnEnd, const char *aChecksum, uint32_t aPriority)
{
    const std::string uri = TextOf(aUri);
    // Copies all it needs, as it is called after this entry has returned. The context has to live
    // until then, and the texts it passes on last for that call alone.
    const auto tell = [=](EDownload aResult, const std::string &aReport)
    { aOnEnd(aContext, uri.c_str(), int32_t(aResult), aReport.c_str()); };
    aDownloads->Take({uri, TextOf(aDraft), TextOf(aFile), TextOf(aChecksum), aPriority, tell});
    return 0;
}
ENTRY int32_t dl_mod_request_prio(Downloads *aDownloads, const char *aUri, uint32_t aPriority)
{
    // True from SetPriority becomes 0, which means that all is well.
    return !aDownloads->SetPriority(TextOf(aUri), aPriority);
}

ENTRY void dl_set_downloading(Downloads *aDownloads, int32_t aIsDownloading)
{
    aDownloads->SetDownloading(aIsDownloading);
}
ENTRY int32_t dl_get_downloading(Downloads *aDownloads) { return aDownloads->IsDownloading(); }
ENTRY int32_t dl_get_current_speed(Downloads *aDownloads) { return aDownloads->Limit.Speed.Speed(); }
ENTRY float dl_get_progress(Downloads *aDownloads, const char *aUri) { return aDownloads->Progress(TextOf(aUri)); }

ENTRY void dl_remove_old_drafts(const char *aFolder, uint32_t aDays) { Draft::RemoveOld(TextOf(aFolder), aDays); }
