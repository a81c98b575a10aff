#include "client/update/SDKVersion.h"

#include "engine/core/Describe.h"

using namespace Engine;

namespace Quillmark::Game
{
static const auto init = Describe<SDKInitHandle>("Quillmark.Game.SDKInitHandle")
                             .Members<&SDKInitHandle::errordesc, &SDKInitHandle::errornu>();
static const auto locale =
    Describe<SDKGetLocaleInfoF>("Quillmark.Game.SDKGetLocaleInfoF")
        .Members<&SDKGetLocaleInfoF::CurrencySymbol, &SDKGetLocaleInfoF::DisplayCountry,
                 &SDKGetLocaleInfoF::CurrencyCode, &SDKGetLocaleInfoF::Country, &SDKGetLocaleInfoF::Language,
                 &SDKGetLocaleInfoF::TimeZoneID, &SDKGetLocaleInfoF::Script, &SDKGetLocaleInfoF::Language_Script>();
static const auto param = Describe<SDKGetVersionParam>("Quillmark.Game.SDKGetVersionParam")
                              .Members<&SDKGetVersionParam::scriptVersion, &SDKGetVersionParam::packageVersion>();
static const auto version =
    Describe<SingleVersion>("Quillmark.Game.SingleVersion")
        .Members<&SingleVersion::groupbase, &SingleVersion::os, &SingleVersion::path, &SingleVersion::src_version,
                 &SingleVersion::tar_version, &SingleVersion::updateType, &SingleVersion::file,
                 &SingleVersion::total_size, &SingleVersion::forceExit, &SingleVersion::pl, &SingleVersion::gn>();
static const auto package =
    Describe<SDKGetVersionPackage>("Quillmark.Game.SDKGetVersionPackage")
        .Members<&SDKGetVersionPackage::pl, &SDKGetVersionPackage::os, &SDKGetVersionPackage::gn,
                 &SDKGetVersionPackage::path, &SDKGetVersionPackage::src_version, &SDKGetVersionPackage::tar_version,
                 &SDKGetVersionPackage::updateType, &SDKGetVersionPackage::filename, &SDKGetVersionPackage::packageUrl,
                 &SDKGetVersionPackage::updataDes>();
static const auto base = Describe<SDKGetVersionBase>("Quillmark.Game.SDKGetVersionBase")
                             .Members<&SDKGetVersionBase::is_force, &SDKGetVersionBase::package>();
static const auto handle =
    Describe<SDKGetVersionHandle>("Quillmark.Game.SDKGetVersionHandle")
        .Members<&SDKGetVersionHandle::error_id, &SDKGetVersionHandle::error_msg, &SDKGetVersionHandle::errornu,
                 &SDKGetVersionHandle::static_url, &SDKGetVersionHandle::spare_static_url,
                 &SDKGetVersionHandle::errordesc, &SDKGetVersionHandle::script, &SDKGetVersionHandle::_base>();
}
