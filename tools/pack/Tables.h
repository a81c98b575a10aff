#pragma once

#include "tools/pack/MadePart.h"

/// The database of all tables, as the package knows it without its hash.
constexpr const char *TABLES = "sqlite/tables.db";

/// Makes the database of these files; the same ones give the same bytes. What is wrong is among the faults, and then
/// there is none.
std::vector<MadeAsset> MakeTables(const std::vector<Source> &aSources, const std::filesystem::path &aDatabase,
                                  Faults &aFaults);
