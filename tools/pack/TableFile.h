#pragma once

#include "client/config/tables/RecordType.h"
#include "tools/pack/MadePart.h"

/// A table as its designer wrote it.
struct TableFile
{
    /// Of "Ship.csv": "Ship".
    std::string Name;
    /// One of them is the id.
    std::vector<Quillmark::Framework::Config::RecordType::Member> Columns;
    /// Its records, with a value for each column.
    std::vector<Quillmark::Framework::Config::RecordType::Plain> Records;
    /// Columns by which scripts find records quickly, and those of them whose values no two records share.
    std::vector<std::string> Index, Unique;
    /// What its paths lead to.
    std::vector<Need> Needs;
};

/// Whether scripts can write it behind a dot: letters, digits and "_".
bool IsName(std::string_view aText);

/// Reads a CSV file: `docs/tables.md` says what is in it. What is wrong is among the faults.
TableFile ReadTable(const Source &aSource, const Source *aSettings, Faults &aFaults);
