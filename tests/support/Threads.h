#pragma once

#include <string_view>

/// The threads of this process, or those of that name. One that has been joined doesn't count, though the system may
/// list it a moment longer.
int CountThreads(std::string_view aName = {});
