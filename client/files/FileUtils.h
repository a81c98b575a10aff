#pragma once

#include "client/core/Hook.h"
#include "engine/web/WebRequest.h"

#include <optional>
#include <string>
#include <vector>

namespace Quillmark::Framework
{
/// The client's toolbox for files. A path that is no plain file is looked for in the app package, as `WebRequest` reads
/// it; this blocks, on the main thread only. What else fails is told as each function says, or thrown.
class FileUtils
{
public:
    /// A text's byte-order mark says what it is written in; without one it is UTF-8. None, and a line in the log, if it
    /// can't be read.
    static std::optional<std::string> LoadFile(const std::string &aFilePath);
    static std::optional<Engine::Bytes> LoadBytes(const std::string &aFilePath);
    /// Reads a plain file's text, never one of the package's.
    static std::optional<std::string> LoadFileByPath(const std::string &aPath);
    /// A request that has ended already.
    static std::shared_ptr<Engine::WebRequest> GetFileLoadRequest(const std::string &aFilePath);
    static bool IsFileExist(const std::string &aFilePath, bool aInApk);
    /// Whether a text names a file in whatever folder it is put, and none elsewhere: players may have chosen it.
    static bool IsFileName(const std::string &aName);

    /// False if it can't be written; it is the old file then. Folders are not made.
    static bool WriteBytes(const std::string &aFilePath, const Engine::Bytes &aContent);
    /// What fails is logged, here and below.
    static void CreateDirectory(const std::string &aDirPath);
    /// Makes the folder that the file lies in.
    static void EnsureDir(const std::string &aPath);
    /// Gives what went wrong, or an empty text. The target is lost only to the new file.
    static std::string MoveOverwrite(const std::string &aSrc, const std::string &aTar);
    static void DeleteFile(const std::string &aFilePath);
    /// Empties the folder that the app keeps its own files in, but for the preferences.
    static void ClearDisk();

    /// The files whose names match, with `*` and `?` for what may be anything; none if there is no such folder. Those
    /// of all folders below too, unless only the top is wanted.
    static std::optional<std::vector<std::string>> SearchFor(const std::string &aDir, const std::string &aPattern,
                                                             bool aTop = true);
    /// The files whose extension is in a list such as ".png,.jpg", to the letter.
    static std::vector<std::string> GetFileInfosWithExtensions(const std::vector<std::string> &aFileInfos,
                                                               const std::string &aFileExtensions);
    /// The parts as one path, with slashes; one that begins at the root replaces what came before.
    static std::string FormatPath(const std::vector<std::string> &aPaths);
    /// Where the app keeps a file of its own, or else where the package would have it.
    static std::string ConvertFilePath(const std::string &aFilePath);

    /// Gives what is wrong with the file, or an empty text. Without a size above 0, only the MD5 counts: 32 lower-case
    /// digits.
    static std::string CheckFileIntegrity(const std::string &aPath, int64_t aSize, const std::string &aHash);

    /// The target's name gets ".gz" if it lacks it. Files so named are left alone.
    static void GzipCompress(const std::string &aOrg, const std::string &aTarget);
    static void GzipDecompress(const std::string &aFileName, const std::string &aNewFileName);

    static Hook<bool()> IsDevMode;
};
}

class Utility
{
public:
    /// The parts as one path; one that begins at the root replaces what came before. None without parts.
    static std::optional<std::string> PathCombine(const std::vector<std::string> &aComps);
};

namespace Quillmark::Utils
{
class FileUtils
{
public:
    /// Replaces files of the same names; others stay. Throws what fails.
    static void DirectoryCopy(const std::string &aSourceDirName, const std::string &aDestDirName, bool aCopySubDirs);
};
}
