#include "client/sdk/RetentionDict.h"

#include "client/util/JsonWrapper.h"

#include <algorithm>

namespace SDK
{
const std::string *RetentionDict::Find(const std::string &aKey) const
{
    const auto entry = std::ranges::find(mRetentionDict, aKey, &Entries::value_type::first);
    return entry == mRetentionDict.end() ? nullptr : &entry->second;
}

void RetentionDict::Add(const std::string &aKey, const Engine::Value &aValue)
{
    if (Find(aKey)) throw std::invalid_argument("the event has \"" + aKey + "\" already");
    mRetentionDict.emplace_back(aKey, JsonWrapper::SerializeObject(aValue));
}

bool RetentionDict::ContainsKey(const std::string &aKey) const { return Find(aKey); }

const std::string &RetentionDict::operator[](const std::string &aKey) const
{
    const std::string *value = Find(aKey);
    return value ? *value : throw std::out_of_range("the event has no \"" + aKey + '"');
}
}
