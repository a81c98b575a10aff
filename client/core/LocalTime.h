#pragma once

#include <ctime>
#include <string>

namespace Quillmark::Framework
{
/// A moment by the device's own clock, in a form as `strftime` takes it.
std::string LocalTime(const char *aForm, time_t aTime = std::time(nullptr));
}
