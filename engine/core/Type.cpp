/*
 * Builds and searches the run-time descriptions of classes. The `Add` methods append members,
 * functions and constructors to one `Class`, and `Enter` puts it under its name in a table that
 * all classes share, where `Named` finds it. `Member::Takes` and `Member::Write` then work from
 * what was added, counting on a property's getter coming first and its setter second.
 */
#include "engine/core/TypeOf.h"

#include <algorithm>

namespace Engine
{
namespace
{
auto &Names()
{
    // Made on first use, so static initialisers of other source files can enter classes in any
    // order, and never destroyed. The keys are views: their text must last as long.
    static auto &names = *new std::unordered_map<std::string_view, const Class *>;
    return names;
}
}

static_assert(std::is_trivially_destructible_v<Class>, "each source file would end all classes that it names");

const Type &Member::Takes() const
{
    return Kind == EMember::PROPERTY ? *Functions[1].Signature->Parameters[0].Type : *Type;
}

void Member::Write(void *aThing, void *aValue) const
{
    if (Kind != EMember::PROPERTY)
        return Type->Assign(Kind == EMember::FIELD ? static_cast<std::byte *>(aThing) + Offset : Address, aValue);
    const bool byReference = Functions[1].Signature->Parameters[0].Pass == EPass::REFERENCE;
    // For REFERENCE the value is itself a pointer to the object, while the invoker wants the
    // object's address, so one level is taken off.
    void *argument = byReference ? *static_cast<void **>(aValue) : aValue;
    Functions[1].Invoker(aThing, &argument, nullptr);
}

// Without a dot `rfind` gives `npos`, and adding 1 wraps to 0: the whole name.
std::string_view Class::ShortName() const { return Name.substr(Name.rfind('.') + 1); }

bool Class::HasNumber(int64_t aNumber) const
{
    return std::ranges::any_of(Members, [&](const Member &aMember)
                               { return aMember.Kind == EMember::CONSTANT && aMember.Number == aNumber; });
}

const Member *Class::Find(std::string_view aName) const
{
    // Own members come before those of the base, so they hide inherited ones of the same name.
    for (const Class *type = this; type; type = type->Base)
        for (const Member &member : type->Members)
            if (member.Name == aName) return &member;
    return nullptr;
}

const Class *Class::Named(std::string_view aName)
{
    auto found = Names().find(aName);
    return found == Names().end() ? nullptr : found->second;
}

const std::unordered_map<std::string_view, const Class *> &Class::Known() { return Names(); }

void Class::Add(const MemberForm &aMember)
{
    Members.push_back({aMember});
    Members.back().Owner = this;
}

void Class::AddField(std::string_view aName, const Engine::Type &aType, size_t aOffset, bool aIsConstant,
                     bool aIsStored)
{
    Add({.Name = aName, .Stored = aIsStored, .IsConstant = aIsConstant, .Type = &aType, .Offset = aOffset});
}

void Class::Add(std::string_view aName, const FunctionForm &aFunction)
{
    const EMember kind = aFunction.Static ? EMember::STATIC_METHOD : EMember::METHOD;
    auto member = std::ranges::find_if(Members, [&](const Member &aMember)
                                       { return aMember.Name == aName && aMember.Kind == kind; });
    if (member == Members.end())
    {
        Add({.Name = aName, .Kind = kind});
        // Appending may have moved the members, so the iterator from the search can't be used any
        // more.
        member = Members.end() - 1;
    }
    member->Functions.push_back({aFunction, {}});
}

void Class::AddProperty(const MemberForm &aMember, std::initializer_list<FunctionForm> aFunctions)
{
    Add(aMember);
    Member &member = Members.back();
    for (const FunctionForm &function : aFunctions) member.Functions.push_back({function, {}});
    member.Type = member.Functions[0].Signature->Result.Type;
}

void Class::AddConstructor(const FunctionForm &aFunction) { Constructors.push_back({aFunction, {}}); }

bool Class::SetDefaults(Engine::Invoker aFunction, const std::vector<Value> &aDefaults)
{
    bool isKnown = false;
    const auto give = [&](auto &aFunctions)
    {
        for (Function &function : aFunctions)
            if (function.Invoker == aFunction)
            {
                // Overloads are told apart by the address of their invoker; inherited functions
                // are not searched.
                function.Defaults = aDefaults;
                isKnown = true;
            }
    };
    for (Member &member : Members) give(member.Functions);
    give(Constructors);
    return isKnown;
}

void Class::Enter(std::string_view aName)
{
    Name = aName;
    AlsoEnter(aName);
}

// A name entered again goes to the latest class.
void Class::AlsoEnter(std::string_view aName) { Names()[aName] = this; }
}
