/*
 * Keeps a list of loose values that can come from JSON, from a table's text or from a ready list,
 * and reads them back as whole numbers, doubles or texts. The single getters convert on each call
 * and fall back to a default. The array getters and Contain go through copies of the whole list,
 * made on first use. SetValues and Collect mark those copies as stale, and whatever else comes to
 * change mValues must do the same.
 */
#include "client/config/records/ArrayData.h"

#include "engine/core/Describe.h"

#include <algorithm>
#include <nlohmann/json.hpp>

using namespace Engine;

namespace Quillmark::Meta
{
// Contain has two overloads, so a cast picks each one, and both go under the same name. "__eq" and
// "__tostring" are the names by which Lua finds a type's comparison and text.
static const auto description =
    Describe<ArrayData>("Quillmark.Meta.ArrayData")
        .Constructor<>()
        .Constructor<std::string>()
        .Constructor<ArrayData::Values>()
        .Property<&ArrayData::GetValues, &ArrayData::SetValues>("Values")
        .Derived<&ArrayData::Count>()
        .Members<&ArrayData::GetInt, &ArrayData::GetDouble, &ArrayData::GetString, &ArrayData::GetStringArray,
                 &ArrayData::GetDoubleArray, &ArrayData::GetIntArray, &ArrayData::Collect, &ArrayData::ToString,
                 &ArrayData::Equals, &ArrayData::GetHashCode>()
        .Method<static_cast<bool (ArrayData::*)(int32_t) const>(&ArrayData::Contain)>("Contain")
        .Method<static_cast<bool (ArrayData::*)(const std::string &) const>(&ArrayData::Contain)>("Contain")
        .Method<&ArrayData::Equals>("__eq")
        .Method<&ArrayData::ToString>("__tostring");

namespace
{
/// Arrays and objects within the JSON array.
const Json *JsonIn(const Value &aValue)
{
    // The pointer looks into the box and doesn't own it, so it is good only while the value lives.
    const auto *boxed = aValue.If<Boxed>();
    return boxed && boxed->Type == &ClassOf<Json>() ? static_cast<const Json *>(boxed->Data.get()) : nullptr;
}

std::string TextOf(const Value &aValue)
{
    const Json *json = JsonIn(aValue);
    return json ? json->dump() : aValue.ToText();
}

/// Numbers of one kind are equal in whatever size they came.
Value Widened(const Value &aValue)
{
    // Without this, an int32_t 5 put in by Collect and an int64_t 5 read from a text would be
    // values of different types.
    if (const auto *whole = aValue.If<int32_t>()) return int64_t(*whole);
    if (const auto *number = aValue.If<float>()) return double(*number);
    return aValue;
}

Value FromJson(const Json &aJson)
{
    if (aJson.is_string()) return aJson.get<std::string>();
    if (aJson.is_boolean()) return aJson.get<bool>();
    // This must come before is_number, which is also true for floats and would cut 2.5 to 2.
    if (aJson.is_number_float()) return aJson.get<double>();
    if (aJson.is_number()) return aJson.get<int64_t>();
    // An array or object is copied, so the value doesn't depend on the document it came from.
    return aJson.is_null() ? Value() : Value(std::make_shared<Json>(aJson));
}

Value FromPart(const std::string &aPart)
{
    // The size check keeps a lone quote from counting as both the opening and the closing one.
    if (aPart.size() > 1 && aPart.front() == '"' && aPart.back() == '"') return aPart.substr(1, aPart.size() - 2);
    // The point decides the type: 2.5 becomes a double, 2 a whole number.
    return aPart.find('.') != aPart.npos ? Value(Value(aPart).ToDouble()) : Value(Value(aPart).ToInt64());
}

/// What the function reads of the value at that place, or the default if it can't.
template <class T, class F>
T Read(const ArrayData::Values &aValues, int32_t aId, const T &aDefaultValue, F &&aRead)
{
    // The sign is checked before the cast, which would turn -1 into a huge index.
    if (aId < 0 || size_t(aId) >= aValues.size()) return aDefaultValue;
    try
    {
        return aRead(aValues[size_t(aId)]);
    }
    catch (const std::exception &)
    {
        return aDefaultValue;
    }
}
}

ArrayData::ArrayData(const Json &aArray)
{
    if (aArray.is_array()) std::ranges::transform(aArray, std::back_inserter(mValues), &FromJson);
}

ArrayData::ArrayData(const std::string &aTableLine)
{
    if (aTableLine.size() < 2 || aTableLine.front() != '[' || aTableLine.back() != ']') return;
    for (size_t begin = 1, end; begin < aTableLine.size(); begin = end + 1)
    {
        // Without a further comma, find gives npos, the largest size_t, so the minimum is the
        // closing bracket. In `[1,2.5,"a"]` the parts are 1 to 2, 3 to 6 and 7 to 10; then begin
        // is 11 and the loop ends.
        end = std::min(aTableLine.find(',', begin), aTableLine.size() - 1);
        // Empty parts are dropped, so `[]` gives no values and `[1,,2]` gives two.
        if (end > begin) mValues.push_back(FromPart(aTableLine.substr(begin, end - begin)));
    }
}

void ArrayData::SetValues(Values aValues)
{
    std::ranges::transform(aValues, aValues.begin(), &Widened);
    mValues = std::move(aValues);
    mTexts.AreNew = mDoubles.AreNew = mInts.AreNew = false;
}

int32_t ArrayData::GetInt(int32_t aId, int32_t aDefaultValue) const
{
    return Read(mValues, aId, aDefaultValue, [](const Value &aValue) { return aValue.ToInt32(); });
}
double ArrayData::GetDouble(int32_t aId, double aDefaultValue) const
{
    return Read(mValues, aId, aDefaultValue, [](const Value &aValue) { return aValue.ToDouble(); });
}
std::string ArrayData::GetString(int32_t aId, const std::string &aDefaultValue) const
{
    return Read(mValues, aId, aDefaultValue, &TextOf);
}

// Refills the same vector, so a reference to it stays good after a change and shows the new values
// at the next call, though iterators into it don't. T() is the default: 0 or an empty text. These
// const getters write to the copies, so threads that share an array need a lock of their own.
template <class T, class F>
const std::vector<T> &ArrayData::Get(Copies<T> &aCopies, F &&aRead) const
{
    if (aCopies.AreNew) return aCopies.All;
    aCopies.All.clear();
    for (int32_t i = 0; i < Count(); ++i) aCopies.All.push_back((this->*aRead)(i, T()));
    aCopies.AreNew = true;
    return aCopies.All;
}
const std::vector<std::string> &ArrayData::GetStringArray() const { return Get(mTexts, &ArrayData::GetString); }
const std::vector<double> &ArrayData::GetDoubleArray() const { return Get(mDoubles, &ArrayData::GetDouble); }
const std::vector<int32_t> &ArrayData::GetIntArray() const { return Get(mInts, &ArrayData::GetInt); }

bool ArrayData::Contain(const std::string &aId) const
{
    return std::ranges::find(GetStringArray(), aId) != GetStringArray().end();
}
// A value that can't be read as a whole number is 0 in this list, so a search for 0 finds it too.
bool ArrayData::Contain(int32_t aId) const { return std::ranges::find(GetIntArray(), aId) != GetIntArray().end(); }

void ArrayData::Collect(int32_t aKey, const Value &aVal)
{
    // Key 1 is mValues[0], and Count() is the last one allowed: this replaces values and never
    // appends. The throw comes before any change.
    if (aKey < 1 || aKey > Count())
        throw std::out_of_range("there is no value " + std::to_string(aKey) + " among " + std::to_string(Count()));
    mValues[size_t(aKey - 1)] = Widened(aVal);
    mTexts.AreNew = mDoubles.AreNew = mInts.AreNew = false;
}

std::string ArrayData::ToString() const
{
    std::string text = "[";
    for (const Value &value : mValues)
    {
        // Only the first value has the address of the list's start, so a comma goes before each of
        // the others.
        if (&value != mValues.data()) text += ',';
        text += value.If<std::string>() ? '"' + TextOf(value) + '"' : TextOf(value);
    }
    return text + "]";
}

bool ArrayData::Equals(const ArrayData &aOther) const
{
    return std::ranges::equal(mValues, aOther.mValues,
                              [](const Value &aLeft, const Value &aRight)
                              {
                                  // Nested JSON is compared by its content, not as boxes.
                                  const Json *left = JsonIn(aLeft), *right = JsonIn(aRight);
                                  return left && right ? *left == *right : aLeft == aRight;
                              });
}

int32_t ArrayData::GetHashCode() const
{
    size_t hash = 0;
    for (const Value &value : mValues)
    {
        const auto *number = value.If<double>(); // 0 and -0 are equal
        const Json *json = JsonIn(value);        // and so are 1 and 1.0
        // Two values with hashes h1 and h2 give h1 * 31 + h2, so order matters. For nested JSON
        // the size must do, as its text can differ between equal values: [1] and [1.0] both add 1.
        // Different JSON of equal size collides, which Equals then has to settle.
        hash = hash * 31 + (number ? std::hash<double>()(*number)
                            : json ? json->size()
                                   : std::hash<std::string>()(value.ToText()));
    }
    return int32_t(hash);
}
}
