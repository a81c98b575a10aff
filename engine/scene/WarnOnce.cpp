/*
 * Puts the names of all parents before the message and warns only if that whole line is new, so a
 * renamed or moved object is told again.
 */
#include "engine/scene/WarnOnce.h"

#include "engine/core/Console.h"
#include "engine/scene/SceneObject.h"

#include <set>

namespace Engine
{
void WarnOnce(const SceneObject &aObject, const std::string &aWhat)
{
    static std::set<std::string> told;
    std::string line = aObject.Name() + ": " + aWhat;
    for (const Transform *above = aObject.Transform().Parent(); above; above = above->Parent())
        line.insert(0, above->Name() + '/');
    if (told.insert(line).second) Console::Warn(line);
}
}
