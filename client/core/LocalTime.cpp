/*
 * Formats a moment in local time; text over 63 characters comes back empty.
 */
#include "client/core/LocalTime.h"

std::string Quillmark::Framework::LocalTime(const char *aForm, time_t aTime)
{
    char text[64];
    tm local{};
    localtime_r(&aTime, &local);
    return {text, std::strftime(text, sizeof text, aForm, &local)};
}
