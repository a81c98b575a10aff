/*
 * Describes the table settings and the two ways of writing rows to the engine during static
 * initialization.
 */
#include "client/config/tables/ConfFileInfo.h"

#include "engine/core/Describe.h"

namespace Quillmark::Tools
{
static const auto adapters = Engine::Describe<AdapterType>("Quillmark.Tools.AdapterType")
                                 .Members<AdapterType::CsvAdapter, AdapterType::PbAdapter>();
// `&ConfFileInfo::AdapterType` is the int32_t member, not the enum of the same name.
static const auto description =
    Engine::Describe<ConfFileInfo>("Quillmark.Tools.ConfFileInfo")
        .Members<&ConfFileInfo::ConfName, &ConfFileInfo::ConfFile, &ConfFileInfo::IndexColumnNameArray,
                 &ConfFileInfo::UniqueIndexArray, &ConfFileInfo::PrimaryKeyAutoInc, &ConfFileInfo::AdapterType>()
        .Constructor();
}
