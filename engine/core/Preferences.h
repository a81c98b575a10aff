#pragma once

#include "engine/core/Value.h"

#include <filesystem>
#include <string>

namespace Engine
{
/// What the player's device remembers between runs: numbers and texts by key, texts of any bytes. Main thread only.
class Preferences
{
public:
    /// Reads the file; a damaged one is reported, set aside under another name, and what could be read is kept. One
    /// that can't be read at all is reported and left as it is.
    static void Open(const std::filesystem::path &aFile);
    /// The file, also one that can't be read.
    static bool Owns(const std::filesystem::path &aFile);
    /// The frame loop calls it. What the frame has changed may belong together, so it is written in one, beside the
    /// next frames: at once, unless there is more to write than flash memory bears. Then it may take a tenth of a
    /// second.
    static void EndFrame();
    /// Writes at once what isn't written yet, and the file if somebody has deleted it. The frame loop calls it on pause
    /// and at the end. False if it can't be written, which is reported once.
    static bool Save();

    /// A missing key gives the default; so does one that holds a text in place of a number, or the other way round. A
    /// number is rounded to a whole one where that is asked for.
    static int32_t GetInt(const std::string &aKey, int32_t aDefault = 0);
    static float GetFloat(const std::string &aKey, float aDefault = 0);
    static std::string GetText(const std::string &aKey, const std::string &aDefault = {});

    static void SetInt(const std::string &aKey, int32_t aValue);
    static void SetFloat(const std::string &aKey, float aValue);
    static void SetText(const std::string &aKey, const std::string &aValue);

    static bool Has(const std::string &aKey);
    static void Delete(const std::string &aKey);
    static void DeleteAll();
};
}
