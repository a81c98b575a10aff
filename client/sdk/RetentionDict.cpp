/*
 * Keeps an event's details as pairs in a vector, which holds their order at the price of a search
 * through all of them. Values become JSON texts on the way in, so a reader can join them as they
 * are.
 */
#include "client/sdk/RetentionDict.h"

#include "client/sdk/SDKHelper.h"

#include <algorithm>
#include <nlohmann/json.hpp>

namespace SDK
{
// The pointer holds only until the next `Add` or `Clear`.
const std::string *RetentionDict::Find(const std::string &aKey) const
{
    const auto entry = std::ranges::find(mRetentionDict, aKey, &Entries::value_type::first);
    return entry == mRetentionDict.end() ? nullptr : &entry->second;
}

void RetentionDict::Add(const std::string &aKey, const Engine::Value &aValue)
{
    if (Find(aKey)) throw std::invalid_argument("the event has \"" + aKey + "\" already");
    const auto *text = aValue.If<std::string>();
    mRetentionDict.emplace_back(aKey, text ? SDKHelper::Write(*text) : JsonWrapper::SerializeObject(aValue));
}

bool RetentionDict::ContainsKey(const std::string &aKey) const { return Find(aKey); }

const std::string &RetentionDict::operator[](const std::string &aKey) const
{
    const std::string *value = Find(aKey);
    return value ? *value : throw std::out_of_range("the event has no \"" + aKey + '"');
}
}
