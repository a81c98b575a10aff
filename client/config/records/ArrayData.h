#pragma once

#include "engine/core/Json.h"

namespace Quillmark::Meta
{
/// A list of loose values, as a JSON array or a table's cell has them: texts, whole numbers of 64 bits, doubles, and
/// what else JSON has. Positions begin with 0.
class ArrayData
{
public:
    using Values = std::vector<Engine::Value>;

    ArrayData() = default;
    explicit ArrayData(Values aValues) { SetValues(std::move(aValues)); }
    /// Empty if it is no array.
    explicit ArrayData(const Engine::Json &aArray);
    /// `[1,2.5,"a"]`; empty without the brackets. Throws `std::invalid_argument` for a part that is neither in quotes
    /// nor a number.
    explicit ArrayData(const std::string &aTableLine);
    /// Without this one, a text in quotes could be meant as a JSON value as well.
    explicit ArrayData(const char *aTableLine) : ArrayData(std::string(aTableLine)) {}

    const Values &GetValues() const { return mValues; }
    void SetValues(Values aValues);
    int32_t Count() const { return int32_t(mValues.size()); }

    /// What can't be read so gives the default.
    int32_t GetInt(int32_t aId, int32_t aDefaultValue) const;
    double GetDouble(int32_t aId, double aDefaultValue) const;
    std::string GetString(int32_t aId, const std::string &aDefaultValue) const;
    /// All values as one type; what can't be read so is empty or 0. They are made once, and again after a change.
    const std::vector<std::string> &GetStringArray() const;
    const std::vector<double> &GetDoubleArray() const;
    const std::vector<int32_t> &GetIntArray() const;
    bool Contain(const std::string &aId) const;
    bool Contain(int32_t aId) const;

    /// Puts another value at the position, which begins with 1 here. Throws `std::out_of_range`.
    void Collect(int32_t aKey, const Engine::Value &aVal);

    /// A text from which the constructor makes the same array.
    std::string ToString() const;
    bool Equals(const ArrayData &aOther) const;
    /// Equal arrays have the same.
    int32_t GetHashCode() const;

private:
    template <class T>
    struct Copies
    {
        std::vector<T> All; // scripts may hold this list, so it is never replaced
        bool AreNew = false;
    };
    template <class T, class F>
    const std::vector<T> &Get(Copies<T> &aCopies, F &&aRead) const;

    Values mValues;
    mutable Copies<std::string> mTexts;
    mutable Copies<double> mDoubles;
    mutable Copies<int32_t> mInts;
};
}
