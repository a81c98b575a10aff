#pragma once

#include "client/core/OwnPlace.h"
#include "client/sdk/SdkEntry.h"
#include "engine/core/Delegate.h"

#include <cstdint>
#include <memory>

/// Fetches files from the content network, while the game goes on:
///
///   Downloader downloader;
///   downloader.setVersionInfo(record); // where the hosts are
///   downloader.start();
///   downloader.exec_request("/song.ogg", draft, file, [](const std::string &aUri, int32_t aCode) { ... }, "", 0);
///
/// The platform's library does the work, and says in `sdk/downloads/EDownload.h` what the codes mean. A shared one
/// lives until it has told of all files. Main thread only.
class Downloader : public std::enable_shared_from_this<Downloader>
{
    using Text = const std::string &;
    using TextOrNone = SDK::TextOrNone;

public:
    /// Told on the main thread, once.
    using DownloadCallBackUser = Engine::Delegate<void(Text aUri, int32_t aCode)>;
    using DownloadFatalCallBackUser = Engine::Delegate<void()>;

    Downloader();
    ~Downloader() { End(); }
    Downloader(const Downloader &) = delete;

    /// Takes the hosts from what the platform tells of the version. False if it names none.
    bool setVersionInfo(Text aInfo);
    int32_t add_cdn_prefix(TextOrNone aCdn, int32_t aSpeedRef, int32_t aPriceFactor) const;
    /// Seconds, and bytes a second.
    void set_timeout(int32_t aTo) const;
    void set_max_connections(int32_t aMax) const;
    void set_max_speed(int32_t aMax) const;
    void set_min_speed(int32_t aMin, int32_t aTo) const;
    /// All downloaders share it: told when one can't go on at all.
    void set_fatal_callback(const DownloadFatalCallBackUser &aCallback) const;
    /// 0 if it could.
    int32_t start() const;

    /// Fetches `aFileLoc` by way of `aTmpLoc`, where it goes on if it was broken off, in an earlier run too. The
    /// checksum is its MD5, or empty: then neither may be where the client keeps its own files. Makes their folders.
    int32_t exec_request(TextOrNone aUri, TextOrNone aTmpLoc, TextOrNone aFileLoc, const DownloadCallBackUser &aDlg,
                         TextOrNone aChecksum, int32_t aPrio);
    /// Where drafts may lie, of whatever file.
    static const Quillmark::Framework::OwnPlace Drafts;
    /// Removes the drafts of files that nobody has asked for in so many days.
    static void RemoveOldDrafts(int32_t aDays);
    int32_t mod_request_prio(TextOrNone aUri, int32_t aPrio) const;
    /// Whether there are some that it hasn't told of yet.
    bool HasRequests() const;
    int32_t get_current_speed() const;
    /// How much of a file is there, from 0 to 1.
    float get_progress(TextOrNone aUri) const;
    void set_downloading(bool aDownloading) const;
    int32_t get_downloading() const;

    /// Adds to what the publisher hears of downloads.
    static void customDownloadUploadLog(Text aLine);

    /// Gives up what is under way, and tells nothing any more. Afterwards all else fails, as this does.
    void Dispose();
    /// When the game ends or begins anew.
    static void DisposeAll();
    /// The library's own name for it. Throws once it is disposed.
    uintptr_t Dl() const;

    // The library calls these, on its own threads.
    static void onDownloadCallBack(uintptr_t aContext, Text aUri, int32_t aCode, Text aReportInfo);
    static void onDownloadFatalCallBack(uintptr_t aDl);

private:
    void End();

    uintptr_t _dl;
};
