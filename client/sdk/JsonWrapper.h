#pragma once

#include "engine/core/Json.h"
#include "engine/core/TypeOf.h"

/// Described records as JSON texts, and back. Such texts come from other programs, so they are read leniently: see
/// `JsonReader::Lenient`. Where there is no record for it, `Engine::Json` holds whatever a text says. From any thread.
class JsonWrapper
{
public:
    /// What can't be written is logged, and gives an empty text.
    template <class T>
    static std::string SerializeObject(const T &aValue)
    {
        return Serialize(Engine::TypeOf<T>(), &aValue);
    }
    static std::string SerializeObject(const Engine::Json &aValue);

    /// Throws `Engine::JsonError`.
    template <class T>
    static T DeserializeObject(std::string_view aValue)
    {
        T object{};
        Deserialize(aValue, Engine::TypeOf<T>(), &object);
        return object;
    }
    /// Throws too if the class is none that could be made from data.
    static Engine::Value DeserializeObject(std::string_view aValue, const Engine::Class &aType);

private:
    static std::string Serialize(const Engine::Type &aType, const void *aValue);
    static void Deserialize(std::string_view aValue, const Engine::Type &aType, void *aObject);
};

template <>
Engine::Json JsonWrapper::DeserializeObject<Engine::Json>(std::string_view aValue);
