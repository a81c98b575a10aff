/*
 * Sets up the developer's console once and shows or hides it. Init builds one lasting object that
 * carries this component, the recognizer and the command handler. The screen is copied from its
 * template at the first opening; later calls open and close that same copy. The key goes through
 * SetVisible too, which acts only if the wish differs from what Visible tells.
 */
#include "client/console/commands/RuntimeConsole.h"

#include "client/console/commands/ClientConsoleCmdHandler.h"
#include "client/console/commands/ConsoleRecognizer.h"
#include "client/console/commands/LogicConsoleCmdHandler.h"
#include "engine/assets/Resources.h"
#include "engine/core/Describe.h"

using namespace Engine;

namespace Quillmark::RuntimeConsoleLite
{
static const auto description = Describe<RuntimeConsole, Component>("Quillmark.RuntimeConsoleLite.RuntimeConsole")
                                    .Property<&RuntimeConsole::Visible, &RuntimeConsole::SetVisible>();

static constexpr const char *SCREEN = "Console";

void RuntimeConsole::Init()
{
    if (sInstance || !Resources::Has(SCREEN)) return;
    LogHistory::Begin();
    ClientConsoleCmdHandler::Register();
    SceneObject *console = SceneObject::Make("Console");
    console->Persist();
    sInstance = console->Add<RuntimeConsole>();
    console->Add<ConsoleRecognizer>();
    console->Add<LogicConsoleCmdHandler>();
}

bool RuntimeConsole::Visible() { return sInstance && sInstance->mScreen && sInstance->mScreen->Owner().Active(); }

void RuntimeConsole::SetVisible(bool aVisible)
{
    if (!sInstance || aVisible == Visible()) return;
    Ref<ConsoleScreen> &screen = sInstance->mScreen;
    // If the template can't be loaded, the reference stays empty, nothing opens, and the next call
    // tries again.
    if (!screen)
        if (const auto *original = Resources::Load<SceneObject>(SCREEN))
            screen = SceneObject::Copy(*original, &sInstance->Transform())->Get<ConsoleScreen>();
    if (screen) aVisible ? screen->Open() : screen->Close();
}

void RuntimeConsole::OnUpdate()
{
    // A field of the game takes the key as any other letter.
    if (Input::WentKeyDown(EKey('`')) && (Visible() || !Input::IsTyping())) SetVisible(!Visible());
}
}
