/*
 * Fades the key's picture to grey while it is pressed and back to the default tint on release; a
 * key without a Graphic just stays as it is.
 */
#include "client/console/commands/ConsoleKey.h"

#include "engine/core/Describe.h"
#include "engine/ui/Graphic.h"

using namespace Engine;

namespace Quillmark::RuntimeConsoleLite
{
static const auto description =
    Describe<ConsoleKey, Component>("Quillmark.RuntimeConsoleLite.ConsoleKey").Members<&ConsoleKey::OnClick>();

void ConsoleKey::Show(bool aIsPressed) const
{
    if (auto *picture = Owner().Get<Graphic>()) picture->FadeTint(aIsPressed ? Color(0.7f, 0.7f, 0.7f) : Color(), 0.1f);
}
}
