#pragma once

#include <cstdint>
#include <memory>
#include <string>

/// What the platform tells while the client updates itself, and is asked then. What is missing stays empty.
namespace Quillmark::Game
{
/// What the platform tells of its start: "0" if that went well.
struct SDKInitHandle
{
    std::string errordesc, errornu;
};

struct SDKGetLocaleInfoF
{
    std::string CurrencySymbol, DisplayCountry, CurrencyCode, Country, Language, TimeZoneID, Script, Language_Script;
};

struct SDKGetVersionParam
{
    std::string scriptVersion, packageVersion;
};

/// The set of resources to have. They lie under the path on the content servers, with the list `file`.
struct SingleVersion
{
    std::string groupbase, os, path, src_version, tar_version, updateType, file, total_size, forceExit, pl, gn;
};

struct SDKGetVersionPackage
{
    std::string pl, os, gn, path, src_version, tar_version, updateType, filename, packageUrl, updataDes;
};

struct SDKGetVersionBase
{
    /// Not 0 if this app is too old to go on.
    int32_t is_force = 0;
    SDKGetVersionPackage package;
};

struct SDKGetVersionHandle
{
    int32_t error_id = 0;
    std::string error_msg, errornu, static_url, spare_static_url, errordesc;
    std::shared_ptr<SingleVersion> script;
    /// "base" in the JSON.
    std::shared_ptr<SDKGetVersionBase> _base;
};
}
