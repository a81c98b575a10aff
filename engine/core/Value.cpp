#include "engine/core/Trimmed.h"
#include "engine/core/TypeOf.h"

#include <charconv>
#include <cmath>
#include <cstring>
#include <limits>

namespace Engine
{
namespace
{
[[noreturn]] void NoNumber(const Value &aValue)
{
    throw std::invalid_argument("\"" + aValue.ToText() + "\" is no number");
}

/// The number that a text holds, with blanks around it at most; none if it holds another thing.
template <class T>
std::optional<T> Read(std::string_view aText)
{
    aText = Trimmed(aText);
    // `from_chars` takes no plus sign, so one is dropped here. "+5" gives 5, but "+-5" keeps its
    // plus and is refused.
    if (aText.size() > 1 && aText[0] == '+' && aText[1] != '-') aText.remove_prefix(1);
    T number;
    const auto [end, error] = std::from_chars(aText.data(), aText.data() + aText.size(), number);
    // All of the text must be used: "12abc" stops early and gives none. Empty text stops at its
    // own end, so only the error code tells that it holds no number.
    if (end != aText.data() + aText.size() || error == std::errc::invalid_argument) return {};
    if (error != std::errc()) throw std::out_of_range(std::string(aText) + " is out of range");
    return number;
}

template <class T>
T Whole(const Value &aValue)
{
    // Integers and integer texts go round the double: "9007199254740993" would come back from one
    // as 9007199254740992. A text such as "2.5" is no `int64_t`, so it takes the way through the
    // double below.
    std::optional<int64_t> exact; // a double holds no more than 53 bits
    if (const auto *number = aValue.If<int64_t>()) exact = *number;
    if (const auto *text = aValue.If<std::string>()) exact = Read<int64_t>(*text);
    // An exact number that is too big for `T` falls through to the range check below, which
    // throws.
    if (exact && std::in_range<T>(*exact)) return T(*exact);

    // 2.5 becomes 2 and 3.5 becomes 4. The check that follows is a negated one so that NaN, for
    // which each comparison is false, throws too instead of reaching the cast.
    const double rounded = std::nearbyint(aValue.ToDouble()); // half to even, the default mode
    // The upper limit itself is not a double, the power of two above it is.
    if (!(rounded >= double(std::numeric_limits<T>::min()) && rounded < -double(std::numeric_limits<T>::min())))
        throw std::out_of_range(aValue.ToText() + " does not fit " + std::to_string(sizeof(T) * 8) + " bits");
    return T(rounded);
}

// Writes the shortest digits that read back as the same number of that type, so a float 0.1 is
// "0.1" and not the longer digits of its double.
template <class T>
std::string Written(T aNumber)
{
    char text[40];
    auto end = text + sizeof text;
    if constexpr (std::is_floating_point_v<T>)
    {
        const double size = std::abs(aNumber);
        // Bounds the length as well as the looks: written out in full, 1e300 would need 301 digits
        // and overrun the buffer. Infinities and NaN fail these comparisons and go the scientific
        // way.
        const bool isPlain = size == 0 || (size >= 1e-5 && size < 1e15);
        end = std::to_chars(text, end, aNumber, isPlain ? std::chars_format::fixed : std::chars_format::scientific).ptr;
    }
    else end = std::to_chars(text, end, aNumber).ptr;
    return {text, end};
}

// Assigns, so a living `T` must already be at the target, and `T` must be exactly its type. The
// result is always true so that callers can chain it after their conditions.
template <class T>
bool Put(void *aTarget, T aValue)
{
    *static_cast<T *>(aTarget) = std::move(aValue);
    return true;
}

template <class T>
bool PutWhole(void *aTarget, int64_t aNumber)
{
    // The range is tested first, so a number that doesn't fit leaves the target alone: 300 for a
    // `uint8_t` gives false.
    return std::in_range<T>(aNumber) && Put<T>(aTarget, T(aNumber));
}

// Each conversion is finished before its write, so one that throws leaves the target as it was.
bool PutNumber(EKind aKind, void *aTarget, const Value &aValue)
{
    try
    {
        if (aKind == EKind::BOOL)
        {
            const auto *text = aValue.If<std::string>();
            // Only the two words that `ToText` writes for bools are known here. Other text has to
            // be a number: "0.5" is true, "0" is false, and "true" is refused.
            const bool isWord = text && (*text == "True" || *text == "False");
            return Put<bool>(aTarget, isWord ? *text == "True" : aValue.ToDouble() != 0);
        }
        if (aKind == EKind::FLOAT) return Put<float>(aTarget, float(aValue.ToDouble()));
        if (aKind == EKind::DOUBLE) return Put<double>(aTarget, aValue.ToDouble());
        const int64_t whole = aValue.ToInt64();
        switch (aKind)
        {
        case EKind::INT8: return PutWhole<int8_t>(aTarget, whole);
        case EKind::UINT8: return PutWhole<uint8_t>(aTarget, whole);
        case EKind::INT16: return PutWhole<int16_t>(aTarget, whole);
        case EKind::UINT16: return PutWhole<uint16_t>(aTarget, whole);
        case EKind::INT32: return PutWhole<int32_t>(aTarget, whole);
        case EKind::UINT32: return PutWhole<uint32_t>(aTarget, whole);
        // -1 is written as 18446744073709551615, and `From` reads that as -1 again.
        case EKind::UINT64: return Put<uint64_t>(aTarget, uint64_t(whole)); // the bits, as Lua keeps them too
        default: return Put<int64_t>(aTarget, whole);
        }
    }
    catch (const std::exception &)
    {
        return false;
    }
}

// Makes a copy on the heap that belongs to the box. The deleter keeps a reference to the type, so
// the type must outlive every share of the copy.
Boxed Copied(const Type &aType, const void *aSource)
{
    void *copy = operator new(aType.Size);
    aType.Copy(copy, aSource);
    auto end = [&aType](void *aCopy)
    {
        aType.Destruct(aCopy);
        operator delete(aCopy);
    };
    return {std::shared_ptr<void>(copy, end), aType.Element};
}
}

bool Boxed::operator==(const Boxed &aOther) const
{
    // The same address is equal without a look at the contents, and null equals only null. Past
    // this line both hold something, so their types can be used.
    if (Data == aOther.Data || !Data || !aOther.Data) return Data == aOther.Data;
    const Class &callable = ClassOf<Callable>();
    // Functions are compared by `Equals` even if their classes differ. Other things need the very
    // same class, and one that has an `Equal`; without it, two copies are different.
    if (Type->Is(callable) && aOther.Type->Is(callable))
        return static_cast<const Callable *>(Data.get())->Equals(*static_cast<const Callable *>(aOther.Data.get()));
    return Type == aOther.Type && Type->Equal && Type->Equal(Data.get(), aOther.Data.get());
}

Value::Value(const Value &aOther) = default;
Value::Value(Value &&aOther) noexcept = default;
Value &Value::operator=(const Value &aOther) = default;
Value &Value::operator=(Value &&aOther) noexcept = default;
Value::~Value() = default;

bool Value::IsNone() const
{
    // An object that has ended leaves its `Ref` in the variant, so a test for `monostate` alone
    // would miss it.
    if (const auto *object = If<Ref<Object>>()) return !*object;
    return If<std::monostate>() != nullptr;
}

int32_t Value::ToInt32() const { return Whole<int32_t>(*this); }

int64_t Value::ToInt64() const { return Whole<int64_t>(*this); }

double Value::ToDouble() const
{
    return std::visit(
        [this](const auto &aContent) -> double
        {
            using T = std::decay_t<decltype(aContent)>;
            // A bool counts as 1 or 0. A large `int64_t` may lose its lowest bits here, which is
            // why `Whole` looks for integers first.
            if constexpr (std::is_arithmetic_v<T>) return double(aContent);
            else if constexpr (std::is_same_v<T, std::string>)
                if (const auto number = Read<double>(aContent)) return *number;
            // None, bytes, objects, boxed things and texts without a number end here.
            NoNumber(*this);
        },
        mContent);
}

std::string Value::ToText() const
{
    return std::visit(
        [](const auto &aContent) -> std::string
        {
            using T = std::decay_t<decltype(aContent)>;
            // The order matters: bool is an arithmetic type too, and would be written as a number
            // if that branch came first. An ended object gives empty text like none, and a boxed
            // thing gives the label of its class, not its contents.
            if constexpr (std::is_same_v<T, std::monostate>) return {};
            else if constexpr (std::is_same_v<T, bool>) return aContent ? "True" : "False";
            else if constexpr (std::is_arithmetic_v<T>) return Written(aContent);
            else if constexpr (std::is_same_v<T, std::string>) return aContent;
            else if constexpr (std::is_same_v<T, Bytes>) return {aContent.begin(), aContent.end()};
            else if constexpr (std::is_same_v<T, Ref<Object>>) return aContent ? aContent->ToText() : std::string();
            else return std::string(aContent.Type->Label());
        },
        mContent);
}

Value Value::From(const Type &aType, const void *aSource)
{
    // `T` can't be deduced from an argument, hence the calls by `operator()`. The source must
    // really hold a `T`.
    auto as = [&]<class T>() { return *static_cast<const T *>(aSource); };
    switch (aType.Kind)
    {
    case EKind::NONE: return {};
    case EKind::BOOL: return as.operator()<bool>();
    // `Content` has no integer narrower than `int32_t`, so the small kinds are widened to it.
    case EKind::INT8: return int32_t(as.operator()<int8_t>());
    case EKind::UINT8: return int32_t(as.operator()<uint8_t>());
    case EKind::INT16: return int32_t(as.operator()<int16_t>());
    case EKind::UINT16: return int32_t(as.operator()<uint16_t>());
    case EKind::INT32: return as.operator()<int32_t>();
    // Half of its range, such as 3000000000, doesn't fit an `int32_t`.
    case EKind::UINT32: return int64_t(as.operator()<uint32_t>());
    case EKind::INT64: return as.operator()<int64_t>();
    case EKind::UINT64: return int64_t(as.operator()<uint64_t>());
    case EKind::FLOAT: return as.operator()<float>();
    case EKind::DOUBLE: return as.operator()<double>();
    // Read as the integer that the enumeration is stored as, so the value holds a number and not
    // the member's name.
    case EKind::ENUM: return From(*aType.Item, aSource);
    case EKind::TEXT: return as.operator()<std::string>();
    // The characters are copied into a string, so the value doesn't depend on what the view looks
    // at.
    case EKind::TEXT_VIEW: return as.operator()<std::string_view>();
    case EKind::BYTES: return as.operator()<Bytes>();
    case EKind::VALUE: return as.operator()<Value>();
    case EKind::TYPE:
        if (const Class *type = as.operator()<const Class *>()) return type->Name;
        return {};
    case EKind::REF: return static_cast<const Handle *>(aSource)->Find();
    case EKind::POINTER:
    {
        void *pointer; // copied as bytes: its real type is a pointer to some class
        std::memcpy(&pointer, aSource, sizeof pointer);
        if (aType.Element->IsObject) return static_cast<Object *>(pointer);
        // What the pointer leads to is read by the class's own type. A null pointer, or a class
        // without such a type, gives none.
        return pointer && aType.Element->Self ? From(*aType.Element->Self, pointer) : Value();
    }
    case EKind::SHARED:
    {
        const auto &shared = *static_cast<const std::shared_ptr<void> *>(aSource);
        // The box becomes one more owner of the same thing; nothing is copied, and changes are
        // seen on both sides.
        return shared ? Value(Boxed{shared, aType.Element}) : Value();
    }
    // A box holds its data without const, so it is cast away here; `To` hands the function out as
    // const again.
    case EKind::FUNCTION: return std::const_pointer_cast<Callable>(as.operator()<std::shared_ptr<const Callable>>());
    case EKind::CLASS:
    case EKind::LIST:
    case EKind::MAP:
    case EKind::DELEGATE: return aType.Copy ? Value(Copied(aType, aSource)) : Value();
    }
    return {};
}

bool Value::To(const Type &aType, void *aTarget) const
{
    const bool isNone = IsNone();
    const auto *text = If<std::string>();
    const auto *boxed = If<Boxed>();
    // The boxed thing, if its class is the wanted one or derives from it. The cases below rely on
    // this being null for any other content.
    void *thing = boxed && aType.Element && boxed->Type->Is(*aType.Element) ? boxed->Data.get() : nullptr;
    switch (aType.Kind)
    {
    case EKind::NONE: return false;
    // Boxed things and living objects are refused, though `ToText` would give something for them.
    // None writes an empty text.
    case EKind::TEXT: return !boxed && (isNone || !If<Ref<Object>>()) && Put(aTarget, ToText());
    // Numbers are not converted here: the view would look at a temporary text that is gone after
    // the call.
    case EKind::TEXT_VIEW: return (text || isNone) && Put(aTarget, text ? std::string_view(*text) : std::string_view());
    case EKind::BYTES:
        if (const auto *bytes = If<Bytes>()) return Put(aTarget, *bytes);
        return (text || isNone) && Put(aTarget, text ? Bytes(text->begin(), text->end()) : Bytes());
    case EKind::VALUE: return Put(aTarget, *this);
    case EKind::TYPE:
    {
        const Class *type = text ? Class::Named(*text) : nullptr;
        return (type || isNone) && Put(aTarget, type);
    }
    case EKind::ENUM:
    {
        const Member *member = text ? aType.Element->Find(*text) : nullptr;
        int64_t number = member ? member->Number : 0;
        // Text must be the name of a member, so "2" is refused even if there is a member 2. Other
        // values are rounded to a number, and none fails since it has no number.
        if (!member && (text || !PutNumber(EKind::INT64, &number, *this))) return false;
        // The number must belong to the enumeration, and is then written in the width that it is
        // stored in.
        return aType.Element->HasNumber(number) && PutNumber(aType.Item->Kind, aTarget, number);
    }
    case EKind::REF:
    case EKind::POINTER:
    {
        const auto *object = If<Ref<Object>>();
        if (object && !isNone && (*object)->Is(*aType.Element)) thing = object->Get();
        // None writes a null reference or pointer; any other value without a matching object or
        // record is refused.
        if (!thing && !isNone) return false;
        if (aType.Kind == EKind::POINTER) std::memcpy(aTarget, &thing, sizeof thing); // it is a pointer to some class
        else
        {
            const Handle reference(static_cast<Object *>(thing));
            aType.Assign(aTarget, &reference);
        }
        return true;
    }
    case EKind::SHARED:
        if (!thing && !isNone) return false;
        return Put(aTarget, thing ? boxed->Data : std::shared_ptr<void>());
    case EKind::FUNCTION:
    case EKind::DELEGATE:
    {
        const bool isFunction = boxed && boxed->Type->Is(ClassOf<Callable>());
        // A boxed copy of a whole delegate, as `From` makes it, is no `Callable` and goes on to
        // the assignment at the end.
        if (!isFunction && !isNone) break;
        const auto function = std::static_pointer_cast<const Callable>(isFunction ? boxed->Data : nullptr);
        if (aType.Kind == EKind::FUNCTION) return Put(aTarget, function);
        static_cast<const DelegateOperations *>(aType.Operations)->Set(aTarget, function);
        return true;
    }
    case EKind::LIST:
    case EKind::MAP:
        // None empties the container by building it anew in place. Destruction has to come first,
        // or the old elements would never be released.
        if (!isNone) break;
        aType.Destruct(aTarget);
        aType.Construct(aTarget);
        return true;
    case EKind::CLASS: break;
    default: return PutNumber(aType.Kind, aTarget, *this);
    }
    // Reached by boxed records, lists, maps and delegates: the target gets a copy of the contents.
    // None has no `thing`, so a record can't be set to it.
    if (thing && aType.Assign) aType.Assign(aTarget, thing);
    return thing && aType.Assign;
}
}
