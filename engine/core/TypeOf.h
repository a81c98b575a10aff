#pragma once

#include "engine/core/Value.h"

#include <algorithm>
#include <array>
#include <atomic>
#include <map>
#include <new>
#include <type_traits>
#include <unordered_map>

/// From a C++ type to its run-time description. Everything here is constant-initialised, so it can be used from any
/// static initialiser.
namespace Engine
{
class AnyDelegate;
template <class F>
class Delegate;

// What the compiler says of a function's template arguments; the names are cut from that.

template <auto M>
constexpr std::string_view CutName()
{
    // "... [with auto M = &Quillmark::UI::RedDot::Keys; ...]", also with the type in front and in parentheses.
    std::string_view text = __PRETTY_FUNCTION__;
    text = text.substr(text.find("M = ") + 4);
    text = text.substr(0, text.find_first_of(";]"));
    while (text.back() == ')') text.remove_suffix(1);
    if (text.back() == '>') // a template's function: without its arguments
        for (int depth = 0;; text.remove_suffix(1))
        {
            depth += text.back() == '>' ? 1 : text.back() == '<' ? -1 : 0;
            if (depth == 0) break;
        }
    if (text.back() == '<') text.remove_suffix(1);
    return text.substr(text.find_last_of(":& ") + 1);
}

template <class T>
constexpr std::string_view CutSourceName()
{
    std::string_view text = __PRETTY_FUNCTION__; // "... [with T = Sample::Sailor; ...]"
    text = text.substr(text.find("T = ") + 4);
    return text.substr(0, text.find_first_of(";]"));
}

/// A copy of the name alone: the program would else hold, for each one, all that the compiler says around it. Hidden,
/// or it would hold a symbol for each.
template <auto Cut>
[[gnu::visibility("hidden")]] inline constexpr auto LETTERS = []
{
    std::array<char, Cut().size()> letters;
    std::ranges::copy(Cut(), letters.begin());
    return letters;
}();

/// "OnUpdate" for `&Sailor::OnUpdate`.
template <auto M>
consteval std::string_view NameOf()
{
    return {LETTERS<&CutName<M>>.data(), LETTERS<&CutName<M>>.size()};
}

/// "Sample::Sailor"
template <class T>
consteval std::string_view SourceNameOf()
{
    return {LETTERS<&CutSourceName<T>>.data(), LETTERS<&CutSourceName<T>>.size()};
}

/// What its operations point to are functions with names: GCC would write lambdas once more in each source file.
template <class T>
struct TypeMaker;

/// The type's description; for a class, that of the class held by value.
template <class T>
inline constinit const Type theType = TypeMaker<T>::Make();

/// Lists, maps and delegates: nobody describes them, but in a `Value` they go by their class like a record.
template <class T>
inline constexpr const Type *CONTAINER = nullptr;
template <class T>
inline constexpr const Type *CONTAINER<std::vector<T>> = &theType<std::vector<T>>;
template <class K, class T>
inline constexpr const Type *CONTAINER<std::map<K, T>> = &theType<std::map<K, T>>;
template <class K, class T>
inline constexpr const Type *CONTAINER<std::unordered_map<K, T>> = &theType<std::unordered_map<K, T>>;
template <class F>
inline constexpr const Type *CONTAINER<Delegate<F>> = &theType<Delegate<F>>;

template <class T>
inline constinit Class theClass{.SourceName = SourceNameOf<T>(), .Self = CONTAINER<T>};

/// The description of a class, filled in by `Describe`. T may be incomplete.
template <class T>
Class &ClassOf()
{
    return theClass<std::remove_cv_t<T>>;
}

template <class T>
constexpr const Type &TypeOf()
{
    return theType<std::remove_cvref_t<T>>;
}

/// The type that a T may be taken for where it is made, copied and ended: all pointers go by one code, all enumerations
/// of a size, and lists and maps of them too.
template <class T>
struct Likeness
{
    using Type = T;
};
template <class T>
using Like = typename Likeness<T>::Type;

template <class T>
    requires std::is_enum_v<T>
struct Likeness<T>
{
    using Type = std::underlying_type_t<T>;
};
template <class T>
struct Likeness<T *>
{
    using Type = void *;
};
template <class T>
struct Likeness<Ref<T>>
{
    using Type = Handle;
};
template <class T>
struct Likeness<std::shared_ptr<T>>
{
    using Type = std::shared_ptr<void>;
};
template <class F>
struct Likeness<Delegate<F>>
{
    using Type = AnyDelegate;
};
template <class T>
struct Likeness<std::vector<T>>
{
    using Type = std::vector<Like<T>>;
};
template <class K, class T>
struct Likeness<std::map<K, T>>
{
    using Type = std::map<K, Like<T>>;
};
template <class K, class T>
struct Likeness<std::unordered_map<K, T>>
{
    using Type = std::unordered_map<K, Like<T>>;
};

/// How to make, copy and end one, wherever it lies.
template <class T>
struct Life
{
    [[gnu::cold]] static void Construct(void *aTo) { ::new (aTo) T(); }
    [[gnu::cold]] static void Copy(void *aTo, const void *aFrom) { ::new (aTo) T(*static_cast<const T *>(aFrom)); }
    [[gnu::cold]] static void Assign(void *aTo, const void *aFrom)
    {
        *static_cast<T *>(aTo) = *static_cast<const T *>(aFrom);
    }
    [[gnu::cold]] static void Destruct(void *aValue) { static_cast<T *>(aValue)->~T(); }
};

template <class T>
constexpr Type Living(EKind aKind)
{
    using L = Life<Like<T>>;
    Type type{.Kind = aKind, .IsPlain = std::is_trivially_copyable_v<T>, .Size = sizeof(T)};
    if constexpr (std::is_base_of_v<Object, T>) return type; // `New` makes them
    if constexpr (std::is_default_constructible_v<T>) type.Construct = &L::Construct;
    if constexpr (std::is_copy_constructible_v<T>) type.Copy = &L::Copy;
    if constexpr (std::is_copy_assignable_v<T>) type.Assign = &L::Assign;
    type.Destruct = &L::Destruct;
    return type;
}

template <class T>
constexpr EKind NumberKind()
{
    if constexpr (std::is_same_v<T, bool>) return EKind::BOOL;
    if constexpr (std::is_same_v<T, float>) return EKind::FLOAT;
    if constexpr (std::is_same_v<T, double>) return EKind::DOUBLE;
    constexpr EKind whole[] = {EKind::INT8,  EKind::UINT8,  EKind::INT16, EKind::UINT16,
                               EKind::INT32, EKind::UINT32, EKind::INT64, EKind::UINT64};
    return whole[(sizeof(T) == 1 ? 0 : sizeof(T) == 2 ? 2 : sizeof(T) == 4 ? 4 : 6) + std::is_unsigned_v<T>];
}

template <class T>
struct TypeMaker // classes and records
{
    static constexpr Type Make()
    {
        Type type = Living<T>(EKind::CLASS);
        type.Element = &theClass<T>;
        return type;
    }
};

template <>
struct TypeMaker<void>
{
    static constexpr Type Make() { return {}; }
};

template <class T>
    requires std::is_arithmetic_v<T>
struct TypeMaker<T>
{
    static constexpr Type Make() { return Living<T>(NumberKind<T>()); }
};

template <class T>
    requires std::is_enum_v<T>
struct TypeMaker<T>
{
    static constexpr Type Make()
    {
        Type type = Living<T>(EKind::ENUM);
        type.Element = &theClass<T>;
        type.Item = &theType<std::underlying_type_t<T>>;
        return type;
    }
};

template <class T>
struct TypeMaker<std::atomic<T>> : TypeMaker<T> // the same in memory
{
};

template <>
struct TypeMaker<std::string>
{
    static constexpr Type Make() { return Living<std::string>(EKind::TEXT); }
};

template <>
struct TypeMaker<std::string_view>
{
    static constexpr Type Make() { return Living<std::string_view>(EKind::TEXT_VIEW); }
};

template <>
struct TypeMaker<Bytes>
{
    static constexpr Type Make() { return Living<Bytes>(EKind::BYTES); }
};

template <>
struct TypeMaker<Value>
{
    static constexpr Type Make() { return Living<Value>(EKind::VALUE); }
};

template <>
struct TypeMaker<const Class *>
{
    static constexpr Type Make() { return Living<const Class *>(EKind::TYPE); }
};

template <class T>
struct TypeMaker<T *>
{
    static constexpr Type Make()
    {
        Type type = Living<T *>(EKind::POINTER);
        type.Element = &theClass<std::remove_cv_t<T>>;
        return type;
    }
};

template <class T>
struct TypeMaker<Ref<T>>
{
    static constexpr Type Make()
    {
        Type type = Living<Ref<T>>(EKind::REF);
        type.Element = &theClass<T>;
        return type;
    }
};

template <class T>
struct TypeMaker<std::shared_ptr<T>>
{
    static constexpr Type Make()
    {
        Type type = Living<std::shared_ptr<T>>(EKind::SHARED);
        type.Element = &theClass<std::remove_cv_t<T>>;
        return type;
    }
};

template <>
struct TypeMaker<std::shared_ptr<const Callable>>
{
    static constexpr Type Make() { return Living<std::shared_ptr<const Callable>>(EKind::FUNCTION); }
};

template <class List>
struct ListCode
{
    static size_t Count(const void *aList) { return static_cast<const List *>(aList)->size(); }
    [[gnu::cold]] static void Resize(void *aList, size_t aCount) { static_cast<List *>(aList)->resize(aCount); }
    static void *At(void *aList, size_t aIndex) { return static_cast<List *>(aList)->data() + aIndex; }
    static constexpr ListOperations OPERATIONS{&Count, &Resize, &At};
};

template <class T>
struct TypeMaker<std::vector<T>>
{
    static_assert(!std::is_same_v<T, bool>, "a list of bools has no addressable items: use uint8_t or an enumeration");

    static constexpr Type Make()
    {
        Type type = Living<std::vector<T>>(EKind::LIST);
        type.Element = &theClass<std::vector<T>>;
        type.Item = &theType<T>;
        type.Operations = &ListCode<Like<std::vector<T>>>::OPERATIONS;
        return type;
    }
};

template <class Map>
struct MapCode
{
    using K = typename Map::key_type;

    static size_t Count(const void *aMap) { return static_cast<const Map *>(aMap)->size(); }
    [[gnu::cold]] static void *Find(void *aMap, const void *aKey, bool aAdd)
    {
        Map &map = *static_cast<Map *>(aMap);
        const K &key = *static_cast<const K *>(aKey);
        if (aAdd) return &map[key];
        auto found = map.find(key);
        return found == map.end() ? nullptr : &found->second;
    }
    [[gnu::cold]] static bool Remove(void *aMap, const void *aKey)
    {
        return static_cast<Map *>(aMap)->erase(*static_cast<const K *>(aKey)) > 0;
    }
    static const void *Next(const void *aMap, const void *aKey, void **aItem)
    {
        Map &map = *static_cast<Map *>(const_cast<void *>(aMap));
        // An ordered map goes on also where a script has just taken that key out.
        auto entry = aKey ? map.equal_range(*static_cast<const K *>(aKey)).second : map.begin();
        if (entry == map.end()) return nullptr;
        *aItem = &entry->second;
        return &entry->first;
    }
    static constexpr MapOperations OPERATIONS{&Count, &Find, &Remove, &Next};
};

template <class Map>
struct MapMaker
{
    static constexpr Type Make()
    {
        Type type = Living<Map>(EKind::MAP);
        type.Element = &theClass<Map>;
        type.Key = &theType<typename Map::key_type>;
        type.Item = &theType<typename Map::mapped_type>;
        type.Operations = &MapCode<Like<Map>>::OPERATIONS;
        return type;
    }
};

template <class K, class T>
struct TypeMaker<std::map<K, T>> : MapMaker<std::map<K, T>>
{
};
template <class K, class T>
struct TypeMaker<std::unordered_map<K, T>> : MapMaker<std::unordered_map<K, T>>
{
};

/// True of records that are plain values, such as vectors and colours: a function that takes one by reference fills it
/// in, and a script that reads one gets a copy.
template <class T>
inline constexpr bool IS_VALUE = !std::is_class_v<T>;
template <>
inline constexpr bool IS_VALUE<std::string> = true;
template <>
inline constexpr bool IS_VALUE<std::string_view> = true;
template <>
inline constexpr bool IS_VALUE<Value> = true;
template <class T>
inline constexpr bool IS_VALUE<std::vector<T>> = true;
template <class K, class T>
inline constexpr bool IS_VALUE<std::map<K, T>> = true;
template <class K, class T>
inline constexpr bool IS_VALUE<std::unordered_map<K, T>> = true;
template <class T>
inline constexpr bool IS_VALUE<Ref<T>> = true;
template <class T>
inline constexpr bool IS_VALUE<std::shared_ptr<T>> = true;
template <class F>
inline constexpr bool IS_VALUE<Delegate<F>> = true;

/// As a function's last parameter: all further arguments that a script gives, however many.
struct Rest : std::vector<Value>
{
    using vector::vector;
};
template <>
inline constexpr bool IS_VALUE<Rest> = true;

template <class A>
constexpr Parameter ParameterOf()
{
    using T = std::remove_cvref_t<A>;
    if constexpr (std::is_void_v<A>) return {&theType<void>, EPass::VALUE};
    else if constexpr (std::is_same_v<T, Rest>) return {&theType<Rest>, EPass::REST};
    else if constexpr (std::is_same_v<T, Class>) return {&theType<const Class *>, EPass::REFERENCE};
    else if constexpr (std::is_base_of_v<Object, T>) return {&theType<T *>, EPass::REFERENCE};
    else if constexpr (std::is_lvalue_reference_v<A> && !std::is_const_v<std::remove_reference_t<A>>)
    {
        if constexpr (IS_VALUE<T>) return {&theType<T>, EPass::OUT};
        else return {&theType<T *>, EPass::REFERENCE};
    }
    else return {&theType<T>, EPass::VALUE};
}

template <class R>
constexpr Parameter ResultOf()
{
    if constexpr (!std::is_reference_v<R>) return ParameterOf<R>();
    else if constexpr (std::is_same_v<std::remove_cvref_t<R>, Class>)
        return {&theType<const Class *>, EPass::VALUE}; // the address that it gives is such a value
    else if constexpr (IS_VALUE<std::remove_cvref_t<R>>)
        return {&theType<std::remove_cvref_t<R>>, EPass::VIEW, std::is_const_v<std::remove_reference_t<R>>};
    else return {&theType<std::remove_cvref_t<R> *>, EPass::REFERENCE, std::is_const_v<std::remove_reference_t<R>>};
}

template <class F>
struct SignatureOf;

template <class R, class... Args>
struct SignatureOf<R(Args...)>
{
    static_assert(sizeof...(Args) <= Signature::MOST);
    static constexpr std::array<Parameter, sizeof...(Args)> PARAMETERS{ParameterOf<Args>()...};
    static constexpr Signature SIGNATURE{PARAMETERS, ResultOf<R>()};
};

/// Calls aFunction with the arguments found at their addresses.
template <class R, class... Args, class F, size_t... I>
void InvokeAt(F &&aFunction, void *const *aArguments, void *aResult, std::index_sequence<I...>)
{
    auto call = [&]() -> R
    { return aFunction(static_cast<Args>(*static_cast<std::remove_reference_t<Args> *>(aArguments[I]))...); };
    if constexpr (std::is_void_v<R>) call();
    else if constexpr (std::is_reference_v<R>) *static_cast<const void **>(aResult) = &call();
    else new (aResult) R(call());
}

/// The run-time form of a function. Methods are called on a Self, which may have them from any of its bases.
template <auto F, class Self>
struct FunctionMaker;

template <class R, class... Args, R (*F)(Args...), class Self>
struct FunctionMaker<F, Self>
{
    static void Invoke(void *, void *const *aArguments, void *aResult)
    {
        InvokeAt<R, Args...>(F, aArguments, aResult, std::index_sequence_for<Args...>());
    }
    static constexpr FunctionForm Make() { return {&SignatureOf<R(Args...)>::SIGNATURE, &Invoke, true}; }
};

template <class R, class... Args>
struct MethodMaker
{
    template <auto F, class Self>
    static void Invoke(void *aSelf, void *const *aArguments, void *aResult)
    {
        auto call = [&](Args... aArgs) -> R { return (static_cast<Self *>(aSelf)->*F)(std::forward<Args>(aArgs)...); };
        InvokeAt<R, Args...>(call, aArguments, aResult, std::index_sequence_for<Args...>());
    }
    template <auto F, class Self>
    static constexpr FunctionForm Make()
    {
        return {&SignatureOf<R(Args...)>::SIGNATURE, &Invoke<F, Self>, false};
    }
};

template <class T, class R, class... Args>
MethodMaker<R, Args...> MakerOf(R (T::*)(Args...));
template <class T, class R, class... Args>
MethodMaker<R, Args...> MakerOf(R (T::*)(Args...) const);
template <class T, class R, class... Args>
MethodMaker<R, Args...> MakerOf(R (T::*)(Args...) noexcept);
template <class T, class R, class... Args>
MethodMaker<R, Args...> MakerOf(R (T::*)(Args...) const noexcept);

template <auto F, class Self>
    requires std::is_member_function_pointer_v<decltype(F)>
struct FunctionMaker<F, Self>
{
    static constexpr FunctionForm Make() { return decltype(MakerOf(F))::template Make<F, Self>(); }
};
}
