#pragma once

#include "engine/core/Object.h"
#include "engine/core/Type.h"

#include <memory>
#include <optional>
#include <string>
#include <variant>
#include <vector>

namespace Engine
{
using Bytes = std::vector<uint8_t>;

/// A record, a list, a Lua table or whatever else is none of the plain kinds: shared, with its class.
struct Boxed
{
    std::shared_ptr<void> Data;
    const Class *Type = nullptr;

    /// The same thing; vectors and other plain values, Lua tables and functions also when they are equal.
    bool operator==(const Boxed &aOther) const;
};

/// Any value that crosses between the host, scripts and templates. It keeps the exact kind it was made with.
class Value
{
public:
    using Content =
        std::variant<std::monostate, bool, int32_t, int64_t, float, double, std::string, Bytes, Ref<Object>, Boxed>;

    Value() = default;
    Value(std::nullptr_t) {}
    template <class T>
        requires(std::is_arithmetic_v<T> || std::is_same_v<T, Bytes> || std::is_same_v<T, Boxed>)
    Value(T aValue) : mContent(std::move(aValue)) {}
    Value(std::string aText) : mContent(std::move(aText)) {}
    Value(std::string_view aText) : mContent(std::string(aText)) {}
    Value(const char *aText) : mContent(std::string(aText)) {}
    Value(Object *aObject) : Value(Ref<Object>(aObject)) {}
    /// An object that has ended is none, but still differs from others: what is kept by it can be found and removed.
    template <class T>
    Value(const Ref<T> &aObject)
    {
        if (aObject != Ref<T>()) mContent.emplace<Ref<Object>>(aObject);
    }
    template <class T>
    Value(std::shared_ptr<T> aShared)
    {
        if (aShared) mContent = Boxed{std::move(aShared), &ClassOf<T>()};
    }

    // Not inline: there are hundreds of places that copy or end one.
    Value(const Value &aOther);
    Value(Value &&aOther) noexcept;
    Value &operator=(const Value &aOther);
    Value &operator=(Value &&aOther) noexcept;
    ~Value();

    /// Also true of an object that has ended.
    bool IsNone() const;

    /// The content if it is exactly of that kind, or none.
    template <class T>
    const T *If() const
    {
        return std::get_if<T>(&mContent);
    }
    const Content &Inside() const { return mContent; }

    /// The number, half rounded to even where it becomes an integer. Text is read as a number. Throws
    /// `std::out_of_range` if it does not fit, `std::invalid_argument` if the value is no number.
    int32_t ToInt32() const;
    int64_t ToInt64() const;
    double ToDouble() const;

    /// "True" and "False" for bools, nothing for none, otherwise as one would write it.
    std::string ToText() const;

    /// The value at that address, which is of that type. Records, lists and maps are copied.
    static Value From(const Type &aType, const void *aSource);
    /// An argument as an `Invoker` takes it.
    static Value From(const Parameter &aParameter, const void *aArgument)
    {
        return From(*aParameter.Type, aParameter.Pass == EPass::REFERENCE ? &aArgument : aArgument);
    }
    /// Writes the value where one of that type lives, converting between numbers and between texts and
    /// enumerations. False, with nothing changed, if it doesn't fit. A view of text is one of the value's own, and so
    /// is a pointer to a record.
    bool To(const Type &aType, void *aTarget) const;

    bool operator==(const Value &) const = default;

private:
    Content mContent;
};
}
