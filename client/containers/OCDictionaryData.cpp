/*
 * Files a value under a kind when it is set, and lets the number getters choose by that kind
 * between converting it and giving the default.
 */
#include "client/containers/OCDictionaryData.h"

using Engine::Value;

Quillmark::Common::ObjectPool<OCDictionaryData> OCDictionaryData::pool;

// The kind follows the type held. A nil given here becomes Refrence, so the number getters return
// their default, whereas a fresh entry stays Int and reads as 0.
void OCDictionaryData::ChangeValue(Value aNewData)
{
    mValue = std::move(aNewData);
    mKind = mValue.If<int32_t>()   ? DataType::Int
            : mValue.If<int64_t>() ? DataType::Long
            : mValue.If<float>()   ? DataType::Float
            : mValue.If<double>()  ? DataType::Double
            : mValue.If<bool>()    ? DataType::Bool
                                   : DataType::Refrence;
}

const Value &OCDictionaryData::Number() const
{
    // Outlives the call, since a reference to it is returned.
    static const Value zero = 0;
    return mValue.IsNone() ? zero : mValue;
}

int32_t OCDictionaryData::GetInt(int32_t aDefaultValue) const
{
    return IsNumber() ? Number().ToInt32() : aDefaultValue;
}
int64_t OCDictionaryData::GetLong(int64_t aDefaultValue) const
{
    return IsNumber() ? Number().ToInt64() : aDefaultValue;
}
float OCDictionaryData::GetFloat(float aDefaultValue) const
{
    return IsNumber() ? float(Number().ToDouble()) : aDefaultValue;
}
double OCDictionaryData::GetDouble(double aDefaultValue) const
{
    return IsNumber() ? Number().ToDouble() : aDefaultValue;
}

bool OCDictionaryData::GetBool(bool aDefaultValue) const
{
    const bool *value = mValue.If<bool>();
    return value ? *value : aDefaultValue;
}
