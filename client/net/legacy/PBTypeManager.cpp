/*
 * Holds the one table from names to protobuf descriptors and looks them up; a missing name throws,
 * with the name in the message.
 */
#include "client/net/legacy/PBTypeManager.h"

#include <stdexcept>

namespace Quillmark::Net
{
std::map<std::string, PBTypeManager::Type> PBTypeManager::name2Type;

PBTypeManager::Type PBTypeManager::getType(const std::string &aKey)
{
    const auto found = name2Type.find(aKey);
    if (found == name2Type.end())
        throw std::out_of_range("want to get the type with the name:" + aKey + ", but not have.");
    return found->second;
}
}
