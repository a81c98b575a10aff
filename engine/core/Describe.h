#pragma once

#include "engine/core/Delegate.h"

/// Describes a class once, for templates, scripts, events, animation, configuration and reports. For sources, not
/// headers:
///
///   static const auto description = Describe<RedDot, Component>("Quillmark.UI.RedDot")
///       .Members<&RedDot::Keys, &RedDot::Refresh, &RedDot::Find>()
///       .Property<&RedDot::Count, &RedDot::SetCount>();
///
/// Names come from the members themselves. Methods given under one name are overloads.
namespace Engine
{
/// Lets a family of classes mark what their descriptions should note; found by the family's root.
template <class T>
uint32_t MarksOf(const void *)
{
    return 0;
}

template <class T, class Base = void>
class Describe
{
public:
    explicit Describe(std::string_view aName)
    {
        static_assert(!std::is_void_v<Base> || !std::is_base_of_v<Object, T> || std::is_same_v<Object, T>,
                      "the description of an engine object names its base");
        Class &type = ClassOf<T>();
        if constexpr (!std::is_void_v<Base>)
        {
            static_assert(std::is_base_of_v<Base, T>);
            if (static_cast<void *>(static_cast<Base *>(Imagined())) != Imagined())
                throw std::logic_error(std::string(aName) + " must have its described base as the first of its bases");
            type.Base = &ClassOf<Base>();
        }
        type.IsObject = std::is_base_of_v<Object, T>;
        type.IsValue = IS_VALUE<T>;
        if constexpr (IS_VALUE<T> && std::equality_comparable<T>)
            type.Equal = [](const void *aLeft, const void *aRight)
            { return *static_cast<const T *>(aLeft) == *static_cast<const T *>(aRight); };
        type.IsPolymorphic = std::is_polymorphic_v<T>;
        type.Size = sizeof(T);
        if constexpr (!std::is_abstract_v<T>) type.Self = &theType<T>;
        if constexpr (std::is_base_of_v<Object, T> && std::is_default_constructible_v<T> && !std::is_abstract_v<T>)
            type.Create = []() -> Object * { return New<T>(); };
        type.Marks = MarksOf<T>(static_cast<const T *>(nullptr));
        type.Enter(aName);
    }

    /// A further name, by which templates and scripts may know the class.
    const Describe &AlsoNamed(std::string_view aName) const
    {
        ClassOf<T>().AlsoEnter(aName);
        return *this;
    }

    /// Fields, methods, static ones too, and the members of an enumeration.
    template <auto... M>
    const Describe &Members() const
    {
        (Add<M>(), ...);
        return *this;
    }

    /// A second name for a field.
    template <auto M>
    const Describe &Alias(std::string_view aName) const
    {
        Add<M>(aName, false);
        return *this;
    }

    /// A getter with its setter, or a getter alone; scripts read and write it like a field. Its name is the getter's. A
    /// free function of the thing can be a getter too; static ones without a thing make a property of the class.
    template <auto Getter, auto... Setter>
    const Describe &Property(std::string_view aName = NameOf<Getter>()) const
    {
        AddProperty<Getter, Setter...>(aName, sizeof...(Setter) > 0);
        return *this;
    }

    /// A property that only shows other members in another way: copies of an object don't take it over.
    template <auto Getter, auto... Setter>
    const Describe &Derived(std::string_view aName = NameOf<Getter>()) const
    {
        AddProperty<Getter, Setter...>(aName, false);
        return *this;
    }

    /// Further functions under a name of their own, such as "__add". "__index" is asked for what is no member.
    template <auto F>
    const Describe &Method(std::string_view aName) const
    {
        ClassOf<T>().Add(aName, FunctionMaker<F, T>::Make());
        return *this;
    }

    /// What the last parameters of a function, described already, are where the caller leaves them out.
    template <auto F>
    const Describe &Defaults(std::vector<Value> aValues) const
    {
        if (!ClassOf<T>().SetDefaults(FunctionMaker<F, T>::Make().Invoker, aValues))
            throw std::logic_error(std::string(NameOf<F>()) + " has defaults, but no description");
        return *this;
    }

    /// For assets that end when nobody keeps them: what scripts hold lives.
    const Describe &KeptByScripts() const
    {
        ClassOf<T>().CountKeepers = [](Object *aThing, int32_t aMore)
        {
            if (aThing) static_cast<T *>(aThing)->CountKeepers(aMore);
        };
        return *this;
    }

    /// For records: how scripts may make one.
    template <class... Args>
    const Describe &Constructor() const
    {
        ClassOf<T>().AddConstructor(FunctionMaker<&Make<Args...>, T>::Make());
        return *this;
    }

    /// Functions that make one, for what has no constructor that scripts could call: scene objects, for instance.
    template <auto... F>
    const Describe &MadeBy() const
    {
        (ClassOf<T>().AddConstructor(FunctionMaker<F, T>::Make()), ...);
        return *this;
    }

private:
    /// Where one could be: to find out where its parts would lie.
    static T *Imagined()
    {
        alignas(T) static std::byte place[sizeof(T)];
        return reinterpret_cast<T *>(place);
    }

    template <class... Args>
    static auto Make(Args... aArgs)
    {
        if constexpr (IS_VALUE<T>) return T{aArgs...};
        else return std::make_shared<T>(aArgs...);
    }

    template <auto M>
    static void Add(std::string_view aName = NameOf<M>(), bool aIsStored = true)
    {
        using Kind = decltype(M);
        MemberForm member{.Name = aName, .Stored = aIsStored};
        if constexpr (std::is_enum_v<Kind>)
        {
            member.Kind = EMember::CONSTANT;
            member.Number = int64_t(M);
        }
        else if constexpr (std::is_member_object_pointer_v<Kind>)
        {
            using Field = std::remove_reference_t<decltype(std::declval<T &>().*M)>;
            const auto at = reinterpret_cast<const std::byte *>(&(Imagined()->*M));
            return ClassOf<T>().AddField(aName, TypeOf<Field>(), at - reinterpret_cast<const std::byte *>(Imagined()),
                                         std::is_const_v<Field>, aIsStored);
        }
        else if constexpr (std::is_member_function_pointer_v<Kind> || std::is_function_v<std::remove_pointer_t<Kind>>)
            return ClassOf<T>().Add(member.Name, FunctionMaker<M, T>::Make());
        else if constexpr (std::is_function_v<std::remove_pointer_t<std::remove_cv_t<std::remove_pointer_t<Kind>>>>)
            return ClassOf<T>().Add(member.Name, FunctionMaker<*M, T>::Make()); // a constant that names a function
        else
        {
            member.Kind = EMember::STATIC_FIELD;
            member.Type = &TypeOf<decltype(*M)>();
            member.IsConstant = std::is_const_v<std::remove_pointer_t<Kind>>;
            member.Address = const_cast<std::remove_const_t<std::remove_pointer_t<Kind>> *>(M);
        }
        ClassOf<T>().Add(member);
    }

    template <auto Getter>
    static void GetFreely(void *aSelf, void *const *aArguments, void *aResult)
    {
        using R = std::invoke_result_t<decltype(Getter), T &>;
        auto get = [&]() -> R { return Getter(*static_cast<T *>(aSelf)); };
        InvokeAt<R>(get, aArguments, aResult, std::index_sequence<>());
    }

    template <auto Getter, auto... Setter>
    static void AddProperty(std::string_view aName, bool aStored)
    {
        constexpr bool isStatic = std::is_invocable_v<decltype(Getter)>;
        FunctionForm getter;
        if constexpr (std::is_member_function_pointer_v<decltype(Getter)> || isStatic)
            getter = FunctionMaker<Getter, T>::Make();
        else
            getter = {&SignatureOf<std::invoke_result_t<decltype(Getter), T &>()>::SIGNATURE, &GetFreely<Getter>,
                      false};
        ClassOf<T>().AddProperty({.Name = aName,
                                  .Kind = isStatic ? EMember::STATIC_PROPERTY : EMember::PROPERTY,
                                  .Stored = aStored && !isStatic},
                                 {getter, FunctionMaker<Setter, T>::Make()...});
    }
};
}
