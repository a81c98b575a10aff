#pragma once

#include <filesystem>

namespace Engine
{
/// Where the app's files are. Whoever starts it says so first; empty means that there is no such place.
struct Folders
{
    /// What the app brought with it.
    static inline std::filesystem::path App;
    /// The content packed with it, which can only be read.
    static inline std::filesystem::path Package;
    /// Where it keeps its own files between runs.
    static inline std::filesystem::path Persistent;
    /// An archive of more content, which the app store has brought.
    static inline std::filesystem::path Pack;

    /// Whether a path is a place or below it, if it has no links or `..`.
    static bool IsIn(std::filesystem::path aResolved, const std::filesystem::path &aPlace);
};
}
