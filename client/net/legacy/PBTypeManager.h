#pragma once

#include <google/protobuf/message.h>
#include <map>
#include <string>

namespace Quillmark::Net
{
/// Message types by names of one's own choosing. The first that takes a name keeps it.
class PBTypeManager
{
public:
    using Type = const google::protobuf::Descriptor *;

    static void RegisterType(const std::string &aKey, Type aType) { name2Type.emplace(aKey, aType); }
    static bool hasKey(const std::string &aKey) { return name2Type.contains(aKey); }
    /// Throw `std::out_of_range` for a name that nobody has taken.
    static Type getType(const std::string &aKey);
    static Type getInstance(const std::string &aKey) { return getType(aKey); }

private:
    static std::map<std::string, Type> name2Type;
};
}
