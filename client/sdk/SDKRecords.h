#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <vector>

/// What the platform tells as JSON. Numbers may come as texts; what is missing is 0 or empty.
namespace SDK
{
/// The answer to the request for a login hash.
struct GetHashInfo
{
    int32_t errornu = 0;
    std::string pid, serverID, uuid;
    int32_t plosgn = 0;
};

struct GetDeviceInfo
{
    std::string Model;
    /// "none" without one.
    std::string Network;
    std::string PackageName, AppVersion, SystemVersion;
    /// "1" on a simulator.
    std::string DeviceType;
};

/// Pixels of the screen that something covers, or that its shape cuts off.
struct GetDeviceFeatureInfo
{
    int32_t topDangerHeight = 0, bottomDangerHeight = 0, leftDangerWidth = 0, rightDangerWidth = 0;
    int32_t statusBarHeight = 0, navigationBarHeight = 0;
};

struct GetResolutionInfo
{
    int32_t height = 0, width = 0;
};

struct WebViewAction
{
    /// "open" or "close".
    std::string sdkAction;
};

struct Package
{
    std::string pl, os, groupbase, gn, istest, src_version, tar_version, updateType, packageUrl;
};

struct BaseInfo
{
    int32_t is_force = 0;
    Package package;
};

struct PackageI : Package
{
    /// By platform.
    std::map<std::string, std::string> md5;
};

struct PackageInfo
{
    int32_t is_force = 0;
    PackageI package;
};

/// Whether the app itself is to be updated.
struct PackageUpdateInfo
{
    std::string errornu;
    PackageInfo base;
    std::string errordesc;

    const std::string &GetPackageUrl() const { return base.package.packageUrl; }
    const std::string &GetTargetVersion() const { return base.package.tar_version; }
    /// The MD5 of the package for its platform; empty if there is none.
    std::string GetMd5Info() const;
};

struct VersionInfo
{
    std::string pl, os, groupbase, gn, path, src_version, tar_version, updateType, file;
    int32_t total_size = 0;
    std::vector<int32_t> sizes;
    int32_t forceExit = 0, forceUpdate = 0;
};

/// Updates of the game's resources.
struct ScriptInfo
{
    std::string errornu;
    std::vector<VersionInfo> script;
    std::string static_url, spare_static_url;
    std::string errordesc;
};

struct AppleReviewInfo
{
    int32_t ret = 0;
    /// 1 while the stores look at this version.
    int32_t applereview = 0;
    std::string errornu;
};

/// The platform's answers, as it numbers them.
enum EAnswer : int32_t
{
    INIT = 1,
    LOGIN = 2,
    HASH = 4,
    VERSION = 5,
    NOTHING = 14,
    SPLASH = 15,
    REVIEW = 19,
    SWITCH = 27,
    CAPTURE = 31,
    PROBE = 41,
    DOWNLOAD = 44,
    ORIENTATION = 98,
    NOT_FOUND = 404,
    WEB_CONFIG = 1007,
};

/// What comes on other threads, and the main one hasn't heard yet.
struct SDKCallBackType
{
    int32_t type;
    std::string value;
};
}
