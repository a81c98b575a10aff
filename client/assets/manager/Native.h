/*
 * Binds the native library's local file and SQLite functions as typed entries, with their
 * signatures taken from `native/Native.h`.
 */
#pragma once

#include "engine/core/Library.h"
#include "native/Native.h"

namespace Quillmark::AssetManager
{
/// What bundles and asset packs need of the native library.
struct Native
{
// One name gives the signature, the member and the text to look up, so the three can't differ.
#define NATIVE(name)                                                                                                   \
    static inline const Engine::Entry<decltype(::name)> name { "native", #name }
    NATIVE(OpenLocalFile);
    NATIVE(CloseLocalFile);
    NATIVE(ReadLocalFile);
    NATIVE(SeekLocalFile);
    NATIVE(FileSizeLocalFile);
    NATIVE(CloseAllLocalFile);
    NATIVE(FreeAllLocalFileHandler);
    NATIVE(GetOpenedFileNum);
    NATIVE(GetOpeningFileNum);
    NATIVE(GetFileSystemLastError);
    NATIVE(PrintFileSystemState);
    NATIVE(SQLiteSetUseObb);
    NATIVE(SQLiteSetUpdates);
#undef NATIVE
    // Written out because the member's name differs from the entry's.
    static inline const Engine::Entry<decltype(::SetObbPath)> SetObbPathForFileSystem{"native", "SetObbPath"};
};
}
