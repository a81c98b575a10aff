#pragma once

#include "client/containers/CommonObjectPool.h"

#include "engine/core/TypeOf.h"

/// A value in an `OCDictionary`, with its kind.
class OCDictionaryData : public Quillmark::Common::IObjectPoolable
{
public:
    enum class DataType : int32_t
    {
        Int,
        Long,
        Float,
        Double,
        Bool,
        Refrence, // everything else, nil among it
    };

    /// Holds nothing, which reads as the number 0.
    OCDictionaryData() = default;
    explicit OCDictionaryData(Engine::Value aNewData) { ChangeValue(std::move(aNewData)); }

    void ChangeValue(Engine::Value aNewData);
    DataType Kind() const { return mKind; }

    const Engine::Value &GetObject() const { return mValue; }
    /// The value as a whole number, half rounded to even; the default if it is no number. Throws `std::out_of_range` if
    /// it doesn't fit.
    int32_t GetInt(int32_t aDefaultValue) const;
    int64_t GetLong(int64_t aDefaultValue) const;
    float GetFloat(float aDefaultValue) const;
    double GetDouble(double aDefaultValue) const;
    bool GetBool(bool aDefaultValue) const;
    /// The value's text, whatever its kind.
    std::string GetString() const { return mValue.ToText(); }
    /// The default if the value is a number, a bool or nothing; a neutral value if it is no M.
    template <class M>
    M GetData(M aDefaultValue) const
    {
        if (mKind != DataType::Refrence || mValue.IsNone()) return aDefaultValue;
        M value{};
        mValue.To(Engine::TypeOf<M>(), &value);
        return value;
    }

    void OnDeathToPool() override { mValue = {}; }

    static Quillmark::Common::ObjectPool<OCDictionaryData> pool;

private:
    bool IsNumber() const { return mKind < DataType::Bool; }
    /// The value as a number; nothing counts as 0.
    const Engine::Value &Number() const;

    Engine::Value mValue;
    DataType mKind = DataType::Int;
};
