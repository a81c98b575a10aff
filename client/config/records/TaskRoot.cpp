/*
 * Describes the list of tasks and its entries to the engine during static initialization; the two
 * variables exist for that effect alone.
 */
#include "client/config/records/TaskRoot.h"

#include "engine/core/Describe.h"

using Engine::Describe;

namespace Quillmark::Dungeon::Config
{
static const auto task = Describe<TaskConfigBean>("Quillmark.Dungeon.Config.TaskConfigBean")
                             .Members<&TaskConfigBean::ind, &TaskConfigBean::x, &TaskConfigBean::y>()
                             .Constructor();
static const auto root =
    Describe<TaskRoot, Engine::Component>("Quillmark.Dungeon.Config.TaskRoot").Members<&TaskRoot::configs>();
}
