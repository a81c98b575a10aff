#pragma once

#include "engine/core/Json.h"

/// Reads what the platform tells, and puts its errors into words for players.
class SDKHelper
{
public:
    /// An entry of an answer, however it was written: 0 is "0" too. Empty if there is none.
    static std::string TextOf(const Engine::Json &aAnswer, const char *aKey);
    /// Of an answer with that number. What has no words of its own is reported.
    static std::string GetErrorMsg(const Engine::Json &aTable, int32_t aType);
};
