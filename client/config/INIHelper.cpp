#include "client/config/INIHelper.h"

#include "client/core/Log.h"
#include "client/files/FileUtils.h"
#include "engine/core/Describe.h"
#include "engine/core/Trimmed.h"

#include <algorithm>

using Engine::Describe;
using Engine::Trimmed;

namespace Quillmark::Framework::Config
{
static const auto infos = Describe<ConfInfo>("Quillmark.Framework.Config.ConfInfo")
                              .Members<&ConfInfo::Name, &ConfInfo::Value, &ConfInfo::Annotation>()
                              .Constructor()
                              .Constructor<std::string, std::string, std::string>();
static const auto sections = Describe<SectionData>("Quillmark.Framework.Config.SectionData")
                                 .Members<&SectionData::SectionName, &SectionData::ConfInfoList>()
                                 .Constructor();
static const auto description =
    Describe<INIHelper>("Quillmark.Framework.Config.INIHelper")
        .Constructor<std::string>()
        .Members<&INIHelper::DoParse, &INIHelper::GetValue, &INIHelper::UpdateValue, &INIHelper::DEFAULTSECTION_NAME>()
        .Defaults<&INIHelper::UpdateValue>({""})
        .Derived<&INIHelper::Sections>();

namespace
{
/// What stands in the brackets with which a line begins, or nothing if they hold no name.
std::string_view HeaderOf(std::string_view aLine)
{
    const size_t end = aLine.find(']');
    if (!aLine.starts_with('[') || end == aLine.npos) return {};
    const std::string_view name = aLine.substr(1, end - 1);
    const bool isName = std::ranges::all_of(
        name,
        [](char aLetter) {
            return std::isalnum(uint8_t(aLetter)) || std::string_view(" \t._-").find(aLetter) != std::string_view::npos;
        });
    return isName ? Trimmed(name) : std::string_view();
}
}

void INIHelper::DoParse()
{
    mINIData.clear();
    const std::optional<std::string> text = FileUtils::LoadFile(mINIFilePath);
    if (!text || text->empty()) return Log::Warn("INIHelper: Load File : " + mINIFilePath + " Failed!");

    std::string name(DEFAULTSECTION_NAME), comment;
    for (std::string_view rest = *text; !rest.empty();)
    {
        const size_t end = std::min(rest.find('\n'), rest.size());
        std::string_view line = Trimmed(rest.substr(0, end));
        rest.remove_prefix(std::min(end + 1, rest.size()));
        if (line.starts_with(ANNOTATION_TAG))
        {
            comment += line;
            continue;
        }
        if (const size_t tag = line.find(ANNOTATION_TAG); tag != line.npos)
        {
            comment = line.substr(tag + 1);
            line = Trimmed(line.substr(0, tag));
        }
        if (const std::string_view header = HeaderOf(line); !header.empty())
        {
            name = header;
            Section(name);
            comment.clear();
        }
        else if (const size_t equals = line.find('='); equals != line.npos)
        {
            const std::string_view key = Trimmed(line.substr(0, equals)), value = Trimmed(line.substr(equals + 1));
            Section(name).ConfInfoList.push_back({std::string(key), std::string(value), std::move(comment)});
            comment.clear();
        }
    }
}

SectionData &INIHelper::Section(std::string_view aName)
{
    const auto found = std::ranges::find(mINIData, aName, &SectionData::SectionName);
    return found != mINIData.end() ? *found : mINIData.emplace_back(std::string(aName), std::vector<ConfInfo>());
}

int32_t INIHelper::GetValue(const std::string &aSectionName, const std::string &aConfName,
                            std::string &aConfValue) const
{
    aConfValue.clear();
    const auto section = std::ranges::find(mINIData, aSectionName, &SectionData::SectionName);
    if (section == mINIData.end()) return 1;
    const auto entry = std::ranges::find(section->ConfInfoList, aConfName, &ConfInfo::Name);
    if (entry == section->ConfInfoList.end()) return 1;
    aConfValue = entry->Value;
    return 0;
}

void INIHelper::UpdateValue(const std::string &aSectionName, const std::string &aConfName,
                            const std::string &aConfValue, const std::string &aComment)
{
    auto &entries = Section(aSectionName).ConfInfoList;
    const auto entry = std::ranges::find(entries, aConfName, &ConfInfo::Name);
    if (entry != entries.end()) entry->Value = aConfValue;
    else entries.push_back({aConfName, aConfValue, aComment});
}
}
