/*
 * Registers UIElementHUD by name, as a component without members.
 */
#include "client/objects/UIElementHUD.h"

#include "engine/core/Describe.h"

namespace Quillmark::Public
{
static const auto description = Engine::Describe<UIElementHUD, Engine::Component>("Quillmark.Public.UIElementHUD");
}
