#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace Quillmark::Framework::Config
{
/// "Name = Value", and the comment beside or above it.
struct ConfInfo
{
    std::string Name, Value, Annotation;
};

struct SectionData
{
    std::string SectionName;
    std::vector<ConfInfo> ConfInfoList;
};

/// A file of entries in sections:
///
///   ; a comment
///   [Net]
///   Timeout = 5 ; seconds
///
/// What comes before the first "[" is in the section "Default". Sections of the same name are one.
class INIHelper
{
public:
    static constexpr char ANNOTATION_TAG = ';', TYPE_NEST_SEPARATOR = '.';
    static constexpr std::string_view DEFAULTSECTION_NAME = "Default";

    explicit INIHelper(std::string aINIFilePath) : mINIFilePath(std::move(aINIFilePath)) { DoParse(); }

    /// Reads the file, also one of the app package. It has no sections if it can't be read, which is logged.
    void DoParse();

    /// 0, or 1 and an empty text if there is no such entry.
    int32_t GetValue(const std::string &aSectionName, const std::string &aConfName, std::string &aConfValue) const;
    /// Changes an entry in memory, not in the file. The comment goes with a new entry.
    void UpdateValue(const std::string &aSectionName, const std::string &aConfName, const std::string &aConfValue,
                     const std::string &aComment);

    /// The sections in the file's order.
    const std::vector<SectionData> &Sections() const { return mINIData; }
    const std::string &Path() const { return mINIFilePath; }

private:
    SectionData &Section(std::string_view aName);

    std::string mINIFilePath;
    std::vector<SectionData> mINIData;
};
}
