#pragma once

#include "engine/core/Type.h"
#include "engine/core/TypeOf.h"

#include <filesystem>
#include <string>
#include <string_view>

namespace Quillmark::Framework::Enviornment
{
/// A path as text, joined by one rule: one slash between two parts, none before a part that begins with a dot, and
/// blank parts are left out. Main thread only, for the joins share their builder.
class EnvPathString
{
public:
    EnvPathString() = default;
    EnvPathString(std::string aPath) : mRelative(std::move(aPath)) {}
    EnvPathString(const char *aPath) : mRelative(aPath) {}
    static EnvPathString From(std::string aPath) { return aPath; }

    const std::string &ToString() const { return mRelative; }
    operator const std::string &() const { return mRelative; }
    operator std::filesystem::path() const { return mRelative; }
    bool operator==(const EnvPathString &) const = default;

    /// This path with parts behind it, or before it.
    EnvPathString Suffixed(std::string_view aPath0, std::string_view aPath1 = {}, std::string_view aPath2 = {},
                           std::string_view aPath3 = {}) const;
    EnvPathString Prefix(std::string_view aPath0, std::string_view aPath1 = {}, std::string_view aPath2 = {},
                         std::string_view aPath3 = {}) const;

    /// Behind one of the roots that `EnvPath` names.
    EnvPathString FromAssets() const;
    EnvPathString FromAppData() const;
    EnvPathString FromPersist() const;
    EnvPathString FromStreaming() const;

    /// In this very path; gives the result too.
    std::string Replace(std::string_view aOld, std::string_view aNew);
    EnvPathString ToFixedSep() const;
    /// In characters.
    int32_t Length() const;

    /// Joins by hand: begin, append, end.
    static void BeginCombine();
    static void Append(std::string_view aStr);
    void AppendSelf() const { Append(mRelative); }
    static EnvPathString EndCombine();

private:
    std::string mRelative;
};
}

template <>
inline constexpr bool Engine::IS_VALUE<Quillmark::Framework::Enviornment::EnvPathString> = true;
