#pragma once

#include "engine/core/Json.h"

/// Puts the platform's errors into words for players.
class SDKHelper
{
public:
    /// Of an answer with that number. What has no words of its own is reported.
    static std::string GetErrorMsg(const Engine::Json &aTable, int32_t aType);
};
