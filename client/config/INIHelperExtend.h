#pragma once

#include "client/config/INIHelper.h"

#include "engine/core/TypeOf.h"

#include <functional>

namespace Quillmark::Framework::Config
{
/// Fills things in from a file: the section "Default" the thing itself, "Net.Proxy" what its member `Net` holds under
/// `Proxy`, and "static Log" the class `Log`.
class INIHelperExtend : public INIHelper
{
public:
    static constexpr std::string_view STATIC_PREFIX = "static ";

    /// Makes a value of that type from a text, or none: then numbers, texts, and true or false are read as usual.
    using Converter = std::function<Engine::Value(const std::string &aText, const Engine::Type &aType)>;
    /// The class that a "static" section may set, or none.
    using TypeLookup = std::function<const Engine::Class *(const std::string &aName)>;

    using INIHelper::INIHelper;

    /// What isn't there is logged and passed over. Throws `std::invalid_argument` for a value that doesn't fit. Scripts
    /// name only the thing, and go by what `AppConfig` says.
    void DeserializeObject(void *aObj, const Engine::Class &aObjType, const Converter &aConverter,
                           const TypeLookup &aTypeLookup) const;
    template <class M>
    void DeserializeObject(M &aObj, const Converter &aConverter, const TypeLookup &aTypeLookup) const
    {
        DeserializeObject(&aObj, Engine::ClassOf<M>(), aConverter, aTypeLookup);
    }
};
}
