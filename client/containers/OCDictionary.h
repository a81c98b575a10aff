#pragma once

#include "client/containers/CDictionary.h"
#include "client/containers/OCDictionaryData.h"

#include "engine/core/TypeOf.h"

/// A bag of named values, such as a page gets when it is opened. Scripts make, fill and read them too. Keys keep the
/// order in which they came. The getters give the default if there is no such key, and otherwise what
/// `OCDictionaryData` says.
class OCDictionary : public Quillmark::Common::IObjectPoolable
{
public:
    OCDictionary() = default;
    /// Keys and values by turns. Throws if a value is missing.
    explicit OCDictionary(const Engine::Rest &aParamKeyValue);

    void Insert(const std::string &aKey, const Engine::Value &aValue);
    /// The same with an entry from the pool.
    void InsertObject(const std::string &aKey, const Engine::Value &aValue);
    /// As `Insert`, but an entry that is there stays and gets the value.
    void Change(const std::string &aKey, const Engine::Value &aValue);

    bool Contains(const std::string &aKey) const { return mData.ContainsKey(aKey); }
    std::vector<std::string> GetParamNameList() const;
    /// The entry, or none.
    std::shared_ptr<OCDictionaryData> GetDataItem(const std::string &aKey) const;

    Engine::Value GetObject(const std::string &aKey, const Engine::Value &aDefaultValue = {}) const;
    int32_t GetInt(const std::string &aKey, int32_t aDefaultValue) const;
    int64_t GetLong(const std::string &aKey, int64_t aDefaultValue) const;
    float GetFloat(const std::string &aKey, float aDefaultValue) const;
    double GetDouble(const std::string &aKey, double aDefaultValue) const;
    bool GetBool(const std::string &aKey, bool aDefaultValue) const;
    std::string GetString(const std::string &aKey, const std::string &aDefaultValue) const;
    template <class M>
    M GetData(const std::string &aKey, M aDefaultValue) const
    {
        const Entry *entry = mData.TryGet(aKey);
        return entry ? (*entry)->GetData(std::move(aDefaultValue)) : aDefaultValue;
    }

    void OnDeathToPool() override;

    static Quillmark::Common::ObjectPool<OCDictionary> pool;

private:
    using Entry = std::shared_ptr<OCDictionaryData>;

    template <auto Getter, class T>
    T Get(const std::string &aKey, T aDefaultValue) const;

    Quillmark::Generic::CDictionary<std::string, Entry> mData;
};
