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

template <class T>
T Whole(const Value &aValue)
{
    if (const auto *number = aValue.If<int64_t>())
        if (std::in_range<T>(*number)) return T(*number);
    const double rounded = std::nearbyint(aValue.ToDouble()); // half to even, the default mode
    // The upper limit itself is not a double, the power of two above it is.
    if (!(rounded >= double(std::numeric_limits<T>::min()) && rounded < -double(std::numeric_limits<T>::min())))
        throw std::out_of_range(aValue.ToText() + " does not fit " + std::to_string(sizeof(T) * 8) + " bits");
    return T(rounded);
}

template <class T>
std::string Written(T aNumber)
{
    char text[40];
    return {text, std::to_chars(text, text + sizeof text, aNumber).ptr};
}

template <class T>
void Put(void *aTarget, T aValue)
{
    *static_cast<T *>(aTarget) = aValue;
}

template <class T>
bool PutWhole(void *aTarget, int64_t aNumber)
{
    if (!std::in_range<T>(aNumber)) return false;
    Put<T>(aTarget, T(aNumber));
    return true;
}

bool PutNumber(EKind aKind, void *aTarget, const Value &aValue)
{
    try
    {
        if (aKind == EKind::BOOL) return Put<bool>(aTarget, aValue.ToDouble() != 0), true;
        if (aKind == EKind::FLOAT) return Put<float>(aTarget, float(aValue.ToDouble())), true;
        if (aKind == EKind::DOUBLE) return Put<double>(aTarget, aValue.ToDouble()), true;
        const int64_t whole = aValue.ToInt64();
        switch (aKind)
        {
        case EKind::INT8:
            return PutWhole<int8_t>(aTarget, whole);
        case EKind::UINT8:
            return PutWhole<uint8_t>(aTarget, whole);
        case EKind::INT16:
            return PutWhole<int16_t>(aTarget, whole);
        case EKind::UINT16:
            return PutWhole<uint16_t>(aTarget, whole);
        case EKind::INT32:
            return PutWhole<int32_t>(aTarget, whole);
        case EKind::UINT32:
            return PutWhole<uint32_t>(aTarget, whole);
        case EKind::UINT64:
            return Put<uint64_t>(aTarget, uint64_t(whole)), true; // the bits, as Lua keeps them too
        default:
            return Put<int64_t>(aTarget, whole), true;
        }
    }
    catch (const std::exception &)
    {
        return false;
    }
}
}

bool Value::IsNone() const
{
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
            if constexpr (std::is_arithmetic_v<T>)
                return double(aContent);
            else if constexpr (std::is_same_v<T, std::string>)
            {
                double number = 0;
                auto [end, error] = std::from_chars(aContent.data(), aContent.data() + aContent.size(), number);
                if (error == std::errc() && end == aContent.data() + aContent.size()) return number;
            }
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
            if constexpr (std::is_same_v<T, std::monostate>)
                return {};
            else if constexpr (std::is_same_v<T, bool>)
                return aContent ? "True" : "False";
            else if constexpr (std::is_arithmetic_v<T>)
                return Written(aContent);
            else if constexpr (std::is_same_v<T, std::string>)
                return aContent;
            else if constexpr (std::is_same_v<T, Bytes>)
                return {aContent.begin(), aContent.end()};
            else if constexpr (std::is_same_v<T, Ref<Object>>)
                return aContent ? aContent->ToText() : std::string();
            else
                return std::string(aContent.Type->Name);
        },
        mContent);
}

Value Value::From(const Type &aType, const void *aSource)
{
    auto as = [&]<class T>() { return *static_cast<const T *>(aSource); };
    switch (aType.Kind)
    {
    case EKind::NONE:
        return {};
    case EKind::BOOL:
        return as.operator()<bool>();
    case EKind::INT8:
        return int32_t(as.operator()<int8_t>());
    case EKind::UINT8:
        return int32_t(as.operator()<uint8_t>());
    case EKind::INT16:
        return int32_t(as.operator()<int16_t>());
    case EKind::UINT16:
        return int32_t(as.operator()<uint16_t>());
    case EKind::INT32:
        return as.operator()<int32_t>();
    case EKind::UINT32:
        return int64_t(as.operator()<uint32_t>());
    case EKind::INT64:
        return as.operator()<int64_t>();
    case EKind::UINT64:
        return int64_t(as.operator()<uint64_t>());
    case EKind::FLOAT:
        return as.operator()<float>();
    case EKind::DOUBLE:
        return as.operator()<double>();
    case EKind::ENUM:
        return From(*aType.Item, aSource);
    case EKind::TEXT:
        return as.operator()<std::string>();
    case EKind::TEXT_VIEW:
        return as.operator()<std::string_view>();
    case EKind::BYTES:
        return as.operator()<Bytes>();
    case EKind::VALUE:
        return as.operator()<Value>();
    case EKind::TYPE:
        if (const Class *type = as.operator()<const Class *>()) return type->Name;
        return {};
    case EKind::REF:
        return static_cast<const Handle *>(aSource)->Find();
    case EKind::POINTER:
        if (!aType.Element->IsObject) return {};
        Object *object;
        std::memcpy(&object, aSource, sizeof object); // it is stored as a pointer to its own class
        return object;
    case EKind::SHARED:
    {
        auto shared = static_cast<const SharedOperations *>(aType.Operations)->Get(aSource);
        return shared ? Value(Boxed{std::move(shared), aType.Element}) : Value();
    }
    case EKind::CLASS:
    {
        if (!aType.Copy) return {};
        std::shared_ptr<void> copy(operator new(aType.Size),
                                   [&aType](void *aRecord)
                                   {
                                       aType.Destruct(aRecord);
                                       operator delete(aRecord);
                                   });
        aType.Copy(copy.get(), aSource);
        return Boxed{std::move(copy), aType.Element};
    }
    default:
        return {}; // lists, maps and delegates cross by their own operations
    }
}

bool Value::To(const Type &aType, void *aTarget) const
{
    switch (aType.Kind)
    {
    case EKind::TEXT:
        if (If<Ref<Object>>() || If<Boxed>()) return false;
        return Put(aTarget, ToText()), true;
    case EKind::BYTES:
        if (const auto *bytes = If<Bytes>()) return Put(aTarget, *bytes), true;
        if (const auto *text = If<std::string>()) return Put(aTarget, Bytes(text->begin(), text->end())), true;
        return false;
    case EKind::TEXT_VIEW:
        if (const auto *text = If<std::string>()) return Put(aTarget, std::string_view(*text)), true;
        return false;
    case EKind::VALUE:
        return Put(aTarget, *this), true;
    case EKind::ENUM:
        if (const auto *name = If<std::string>())
        {
            const Member *member = aType.Element->Find(*name);
            return member && PutNumber(aType.Item->Kind, aTarget, member->Number);
        }
        return PutNumber(aType.Item->Kind, aTarget, *this);
    case EKind::TYPE:
    {
        const Class *type = Class::Named(ToText());
        if (!type && !IsNone()) return false;
        return Put(aTarget, type), true;
    }
    case EKind::REF:
    case EKind::POINTER:
    {
        const auto *reference = If<Ref<Object>>();
        Object *object = reference ? reference->Get() : nullptr;
        if (!IsNone() && !(object && object->Is(*aType.Element))) return false;
        if (aType.Kind == EKind::REF)
            Put(aTarget, Handle(object));
        else
            std::memcpy(aTarget, &object, sizeof object);
        return true;
    }
    case EKind::SHARED:
    {
        const auto *boxed = If<Boxed>();
        if (!IsNone() && !(boxed && boxed->Type->Is(*aType.Element))) return false;
        static_cast<const SharedOperations *>(aType.Operations)->Set(aTarget, boxed ? boxed->Data : nullptr);
        return true;
    }
    case EKind::CLASS:
    {
        const auto *boxed = If<Boxed>();
        if (!boxed || !boxed->Type->Is(*aType.Element) || !aType.Assign) return false;
        aType.Assign(aTarget, boxed->Data.get());
        return true;
    }
    case EKind::NONE:
    case EKind::LIST:
    case EKind::MAP:
    case EKind::DELEGATE:
    case EKind::FUNCTION:
        return false;
    default:
        return PutNumber(aType.Kind, aTarget, *this);
    }
}
}
