#pragma once

#include <string>

namespace Native
{
/// Levels as `InitCLog` numbers them.
enum class ELevel : int32_t
{
    INFO = 1,
    WARNING = 2,
    FAILURE = 3,
};

/// A line for the client's log. From any thread; nowhere, until the client takes lines.
void Log(ELevel aLevel, const std::string &aText);
}
