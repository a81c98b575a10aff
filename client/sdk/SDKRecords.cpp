/*
 * Describes the platform's records to the engine: each gets a name that begins with "SDK." and a
 * list of its members. This happens while the program's statics are initialized, from top to
 * bottom, and nothing here reads the constants afterwards. Records that others hold come before
 * their holders. The only logic is the choice of a package's MD5.
 */
#include "client/sdk/SDKRecords.h"

#include "engine/core/Describe.h"

using Engine::Describe;

namespace SDK
{
// `errornu` is a number here and in `AppleReviewInfo`, but a text in `PackageUpdateInfo` and
// `ScriptInfo`, so the same comparison doesn't fit all four.
static const auto hash = Describe<GetHashInfo>("SDK.GetHashInfo")
                             .Members<&GetHashInfo::errornu, &GetHashInfo::pid, &GetHashInfo::serverID,
                                      &GetHashInfo::uuid, &GetHashInfo::plosgn>();
static const auto device =
    Describe<GetDeviceInfo>("SDK.GetDeviceInfo")
        .Members<&GetDeviceInfo::Model, &GetDeviceInfo::Network, &GetDeviceInfo::PackageName,
                 &GetDeviceInfo::AppVersion, &GetDeviceInfo::SystemVersion, &GetDeviceInfo::DeviceType>();
static const auto feature =
    Describe<GetDeviceFeatureInfo>("SDK.GetDeviceFeatureInfo")
        .Members<&GetDeviceFeatureInfo::topDangerHeight, &GetDeviceFeatureInfo::bottomDangerHeight,
                 &GetDeviceFeatureInfo::leftDangerWidth, &GetDeviceFeatureInfo::rightDangerWidth,
                 &GetDeviceFeatureInfo::statusBarHeight, &GetDeviceFeatureInfo::navigationBarHeight>();
static const auto resolution = Describe<GetResolutionInfo>("SDK.GetResolutionInfo")
                                   .Members<&GetResolutionInfo::height, &GetResolutionInfo::width>();
static const auto action = Describe<WebViewAction>("SDK.WebViewAction").Members<&WebViewAction::sdkAction>();

static const auto package =
    Describe<Package>("SDK.Package")
        .Members<&Package::pl, &Package::os, &Package::groupbase, &Package::gn, &Package::istest, &Package::src_version,
                 &Package::tar_version, &Package::updateType, &Package::packageUrl>();
static const auto baseInfo = Describe<BaseInfo>("SDK.BaseInfo").Members<&BaseInfo::is_force, &BaseInfo::package>();
// Names `Package` as its base and lists only what it adds: a new member of `Package` belongs in
// that one's list, not here.
static const auto packageI = Describe<PackageI, Package>("SDK.PackageI").Members<&PackageI::md5>();
static const auto packageInfo =
    Describe<PackageInfo>("SDK.PackageInfo").Members<&PackageInfo::is_force, &PackageInfo::package>();
// The three getters are listed beside the fields. They read from `base.package`, so they have
// nothing of their own to keep in step.
static const auto update = Describe<PackageUpdateInfo>("SDK.PackageUpdateInfo")
                               .Members<&PackageUpdateInfo::errornu, &PackageUpdateInfo::base,
                                        &PackageUpdateInfo::errordesc, &PackageUpdateInfo::GetPackageUrl,
                                        &PackageUpdateInfo::GetTargetVersion, &PackageUpdateInfo::GetMd5Info>();

static const auto version =
    Describe<VersionInfo>("SDK.VersionInfo")
        .Members<&VersionInfo::pl, &VersionInfo::os, &VersionInfo::groupbase, &VersionInfo::gn, &VersionInfo::path,
                 &VersionInfo::src_version, &VersionInfo::tar_version, &VersionInfo::updateType, &VersionInfo::file,
                 &VersionInfo::total_size, &VersionInfo::sizes, &VersionInfo::forceExit, &VersionInfo::forceUpdate>();
static const auto script = Describe<ScriptInfo>("SDK.ScriptInfo")
                               .Members<&ScriptInfo::errornu, &ScriptInfo::script, &ScriptInfo::static_url,
                                        &ScriptInfo::spare_static_url, &ScriptInfo::errordesc>();
static const auto review =
    Describe<AppleReviewInfo>("SDK.AppleReviewInfo")
        .Members<&AppleReviewInfo::ret, &AppleReviewInfo::applereview, &AppleReviewInfo::errornu>();

// Gives a copy, unlike the other two getters, because the empty text for a missing entry is no
// part of the record to refer to.
std::string PackageUpdateInfo::GetMd5Info() const
{
    // With `pl` "android" and an `md5` of "android" to "ab12", this gives "ab12"; with `pl` "ios"
    // it finds nothing and gives an empty text.
    const auto found = base.package.md5.find(base.package.pl);
    return found == base.package.md5.end() ? "" : found->second;
}
}
