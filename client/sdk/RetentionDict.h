#pragma once

#include "engine/core/Value.h"

#include <vector>

namespace SDK
{
/// What an analytics event says beside its name: values as JSON texts, in the order in which they came.
class RetentionDict
{
public:
    using Entries = std::vector<std::pair<std::string, std::string>>;

    /// Throws `std::invalid_argument` if the key is there already.
    void Add(const std::string &aKey, const Engine::Value &aValue);
    bool ContainsKey(const std::string &aKey) const;
    void Clear() { mRetentionDict.clear(); }

    /// Throws `std::out_of_range` if there is no such key.
    const std::string &operator[](const std::string &aKey) const;
    const Entries &retentionDict() const { return mRetentionDict; }

private:
    const std::string *Find(const std::string &aKey) const;

    Entries mRetentionDict;
};
}
