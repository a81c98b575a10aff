#pragma once

#include "client/sdk/JsonWrapper.h"

/// Reads what the platform tells, and puts its errors into words for players.
class SDKHelper
{
public:
    /// What the platform tells may be the player's secret: errors don't quote it.
    template <class T = Engine::Json>
    static T ReadAnswer(const std::string &aText)
    {
        try
        {
            return JsonWrapper::DeserializeObject<T>(aText);
        }
        catch (const Engine::JsonError &error)
        {
            const std::string_view reason = error.what();
            throw Engine::JsonError(std::string(reason.substr(0, reason.find("; last read"))));
        }
    }

    /// For the platform. Texts of players may be cut off amid a letter: such bytes are replaced.
    static std::string Write(const Engine::Json &aJson);

    /// An entry of an answer, however it was written: 0 is "0" too. Empty if there is none.
    static std::string TextOf(const Engine::Json &aAnswer, const char *aKey);
    /// These throw `Engine::JsonError` if there is none, or no whole number.
    static const Engine::Json &PartOf(const Engine::Json &aAnswer, const char *aKey);
    static int32_t NumberOf(const Engine::Json &aAnswer, const char *aKey);
    /// Of an answer with that number. What has no words of its own is reported.
    static std::string GetErrorMsg(const Engine::Json &aTable, int32_t aType);
    /// The same of the answer to the platform's start, which also tells the log.
    static std::string WhyNotStarted(const Engine::Json &aAnswer);
};
