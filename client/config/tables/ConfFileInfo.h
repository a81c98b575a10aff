#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace Quillmark::Tools
{
/// How rows are written.
enum class AdapterType : int32_t
{
    CsvAdapter = 0, // a line of text
    PbAdapter = 1,  // a message of the protocol
};

/// Where and how the records of a type are kept.
struct ConfFileInfo
{
    /// The table's name, which is the type's.
    std::string ConfName;
    /// The path of the database.
    std::string ConfFile;
    /// Members with a column of their own, by which records can be found; and those of them that no two records share.
    std::vector<std::string> IndexColumnNameArray;
    std::vector<std::string> UniqueIndexArray;
    /// 1: records with the id 0 get the next free one.
    int32_t PrimaryKeyAutoInc = 0;
    int32_t AdapterType = int32_t(Tools::AdapterType::CsvAdapter);
};
}
