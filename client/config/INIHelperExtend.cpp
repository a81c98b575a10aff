#include "client/config/INIHelperExtend.h"

#include "client/config/AppConfig.h"
#include "client/core/Log.h"
#include "engine/core/Call.h"
#include "engine/core/Describe.h"

using namespace Engine;

namespace Quillmark::Framework::Config
{
namespace
{
/// A thing and what it is; of a class alone, only its static members can be set.
struct Target
{
    const Class *Type = nullptr;
    void *Thing = nullptr;
    std::shared_ptr<void> Share{};
};

void Write(const Member &aMember, void *aThing, const Value &aValue)
{
    if (!WriteMember(aMember, aThing, aValue)) throw std::invalid_argument('"' + aValue.ToText() + "\" doesn't fit");
}

/// What the member of that name holds, made if there is nothing yet. Without a type if it can hold no such thing.
Target Enter(const Target &aOuter, std::string_view aName)
{
    const Member *member = aOuter.Type->Find(aName);
    if (!member || (member->Kind != EMember::FIELD && member->Kind != EMember::PROPERTY)) return {};
    const Type &type = *member->Type;
    if (type.Kind == EKind::CLASS && member->Kind == EMember::FIELD)
        return {type.Element, static_cast<std::byte *>(aOuter.Thing) + member->Offset, aOuter.Share};

    Value held = ReadMember(*member, aOuter.Thing);
    const Type *self = type.Kind == EKind::SHARED ? type.Element->Self : nullptr;
    if (held.IsNone() && self && self->Construct && self->Copy && member->CanWrite())
    {
        const Space made(*self);
        held = Value::From(*self, made.Get());
        Write(*member, aOuter.Thing, held);
    }
    if (const auto *object = held.If<Ref<Object>>(); object && *object) return {&(*object)->Type(), object->Get()};
    const auto *record = type.Kind == EKind::SHARED ? held.If<Boxed>() : nullptr;
    return record ? Target{record->Type, record->Data.get(), record->Data} : Target();
}

/// What a section's name leads to, from the root on. Without a type, after a line in the log, if there is no such
/// thing.
Target Find(const Target &aRoot, std::string_view aPath)
{
    Target target = aRoot;
    while (!aPath.empty())
    {
        const std::string_view name = aPath.substr(0, aPath.find(INIHelper::TYPE_NEST_SEPARATOR));
        target = Enter(target, name);
        if (!target.Type)
        {
            Log::Warn("Parse INI Err : property not found : " + std::string(name) + "!");
            break;
        }
        aPath.remove_prefix(std::min(name.size() + 1, aPath.size()));
    }
    return target;
}

void DeserializeForScripts(INIHelperExtend &aFile, const Value &aObj)
{
    const auto *object = aObj.If<Ref<Object>>();
    const auto *record = aObj.If<Boxed>();
    if (object && *object)
        aFile.DeserializeObject(object->Get(), (*object)->Type(), &AppConfig::TypeConvert, &AppConfig::TypeLookup);
    else if (record && record->Type->IsDescribed() && !record->Type->IsValue && !record->Type->Is(ClassOf<Callable>()))
        aFile.DeserializeObject(record->Data.get(), *record->Type, &AppConfig::TypeConvert, &AppConfig::TypeLookup);
    else throw std::invalid_argument("only an object or a record can be filled in");
}
}

static const auto description = Describe<INIHelperExtend, INIHelper>("Quillmark.Framework.Config.INIHelperExtend")
                                    .Constructor<std::string>()
                                    .Method<&DeserializeForScripts>("DeserializeObject");

void INIHelperExtend::DeserializeObject(void *aObj, const Class &aObjType, const Converter &aConverter,
                                        const TypeLookup &aTypeLookup) const
{
    for (const SectionData &section : Sections())
    {
        std::string name = section.SectionName;
        Target target{&aObjType, aObj};
        if (name.starts_with(STATIC_PREFIX))
        {
            name = name.substr(STATIC_PREFIX.size());
            target = {aTypeLookup ? aTypeLookup(name) : nullptr};
            if (!target.Type)
                Log::Warn("Parse INI Err : static class not found : " + name.substr(0, name.find(TYPE_NEST_SEPARATOR)) +
                          "!");
        }
        else if (name != DEFAULTSECTION_NAME) target = Find(target, name);
        if (!target.Type) continue;

        for (const ConfInfo &entry : section.ConfInfoList)
        {
            const Member *member = target.Type->Find(entry.Name);
            const bool isStatic = member && member->Kind == EMember::STATIC_FIELD;
            if (!member || !member->CanWrite() || (!target.Thing && !isStatic))
            {
                Log::Warn("Undefined config name: " + entry.Name);
                continue;
            }
            try
            {
                const Value value = aConverter ? aConverter(entry.Value, *member->Type) : Value();
                Write(*member, target.Thing, value.IsNone() ? Value(entry.Value) : value);
            }
            catch (const std::exception &error)
            {
                throw std::invalid_argument(Path() + ": [" + section.SectionName + "] " + entry.Name + ": " +
                                            error.what());
            }
        }
    }
}
}
