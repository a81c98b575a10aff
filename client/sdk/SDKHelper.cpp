/*
 * Reads entries of the platform's JSON answers and finds the words for its error codes. `TextOf`
 * forgives a missing entry, while `PartOf` throws `JsonError`, so the choice between them says
 * whether an entry is required. Codes that the table doesn't know are reported as well as put into
 * words.
 */
#include "client/sdk/SDKHelper.h"

#include "client/core/Log.h"
#include "client/sdk/NetworkStateSender.h"
#include "client/sdk/SDKRecords.h"
#include "engine/coding/ParseNumber.h"
#include "engine/core/Console.h"

#include <nlohmann/json.hpp>

using Quillmark::Framework::Log;

namespace
{
struct Words
{
    const char *Error;
    int32_t Type; // 0 for any
    const char *Message;
};
// A row with a type counts for that callback alone: "301" is known for `VERSION`, but an unknown
// error for `INIT`.
constexpr Words KNOWN[] = {
    {"-1", 0, "尊敬的指挥官，网络检测失败，请检查网络环境后重试"},
    {"-2", 0, "尊敬的指挥官，网络后台异常，请联系客服"},
    {"500", 0, "尊敬的指挥官，服务器异常，请联系客服"},
    {"1", SDK::INIT, "尊敬的指挥官，网络初始化失败，请检查网络环境后重试。如果多次重试仍失败请联系客服"},
    {"301", SDK::VERSION, "尊敬的指挥官，客户端版本错误，请联系客服"},
    {"302", SDK::VERSION, "尊敬的指挥官，获取平台信息失败，请尝试重新登录游戏。如果多次重试仍失败请联系客服"},
    {"303", SDK::VERSION, "尊敬的指挥官，获取平台参数失败，请尝试重新登录游戏。如果多次重试仍失败请联系客服"},
    {"304", SDK::VERSION, "尊敬的指挥官，获取新版本失败，请尝试重新登录游戏。如果多次重试仍失败请联系客服"},
    {"306", SDK::VERSION, "尊敬的指挥官，更新文件错误，服务器异常，请联系客服"},
    {"701", SDK::REVIEW, "尊敬的指挥官，客户端出现错误异常，参数不正确，请联系客服"},
};
}

// Broken UTF-8 is replaced, since `dump` would otherwise throw on it.
std::string SDKHelper::Write(const Engine::Json &aJson)
{
    return aJson.dump(-1, ' ', false, Engine::Json::error_handler_t::replace);
}

// The number 301 and the text "301" both give "301", so callers need not care how a code was sent.
// No object, no entry and null all give an empty text.
std::string SDKHelper::TextOf(const Engine::Json &aAnswer, const char *aKey)
{
    const auto entry = aAnswer.is_object() ? aAnswer.find(aKey) : aAnswer.end();
    if (entry == aAnswer.end() || entry->is_null()) return {};
    return entry->is_string() ? entry->get<std::string>() : entry->dump();
}

// The result refers into the answer, which must outlive it.
const Engine::Json &SDKHelper::PartOf(const Engine::Json &aAnswer, const char *aKey)
{
    const auto entry = aAnswer.is_object() ? aAnswer.find(aKey) : aAnswer.end();
    if (entry == aAnswer.end() || entry->is_null()) throw Engine::JsonError("is missing", aKey);
    return *entry;
}

int32_t SDKHelper::NumberOf(const Engine::Json &aAnswer, const char *aKey)
{
    const auto number = Engine::ParseNumber<int32_t>(TextOf(aAnswer, aKey));
    if (!number) throw Engine::JsonError("must be a whole number", aKey);
    return *number;
}

std::string SDKHelper::GetErrorMsg(const Engine::Json &aTable, int32_t aType)
{
    const std::string type = std::to_string(aType);
    const auto report = [](const std::string &aMessage)
    {
        Log::SendLog_CS(aMessage, 1);
        return aMessage;
    };
    // An answer that is no object ends here too, as `contains` is false for it.
    if (!aTable.contains("errornu")) return report("SDK:不含errornu " + type);

    const std::string error = TextOf(aTable, "errornu");
    for (const Words &words : KNOWN)
        if (error == words.Error && (words.Type == 0 || words.Type == aType)) return words.Message;
    NetworkStateSender::GetInst().AddToBuffer(type + "接口遇到问题" + error);
    // Names both numbers: error 999 of type 111111 ends in "111111-999".
    return report("尊敬的指挥官，平台发生未知错误，请联系客服 错误码：" + type + "-" + error);
}

std::string SDKHelper::WhyNotStarted(const Engine::Json &aAnswer)
{
    const std::string message = GetErrorMsg(aAnswer, SDK::INIT);
    Engine::Console::Error("the platform has not started: " + message);
    return message;
}
