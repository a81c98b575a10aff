#include "client/console/commands/RuntimeConsole.h"

#include "client/console/commands/ClientConsoleCmdHandler.h"
#include "client/sdk/QuillMarkSDKManager.h"
#include "engine/assets/Resources.h"
#include "engine/core/Describe.h"
#include "engine/render/Screen.h"
#include "engine/ui/EventSystem.h"

using namespace Engine;
using SDK::QuillMarkSDKManager;

namespace Quillmark::RuntimeConsoleLite
{
static const auto description = Describe<RuntimeConsole, Component>("Quillmark.RuntimeConsoleLite.RuntimeConsole")
                                    .Members<&RuntimeConsole::Screen, &RuntimeConsole::Room, &RuntimeConsole::Top,
                                             &RuntimeConsole::Log, &RuntimeConsole::Line, &RuntimeConsole::Close>()
                                    .Property<&RuntimeConsole::Visible, &RuntimeConsole::SetVisible>();

void RuntimeConsole::Init()
{
    auto *original = sInstance ? nullptr : Resources::Load<SceneObject>("Console");
    if (!original) return;
    LogHistory::Begin();
    ClientConsoleCmdHandler::Register();
    SceneObject *console = SceneObject::Copy(*original);
    console->Persist();
    sInstance = console->Get<RuntimeConsole>();
}

bool RuntimeConsole::Visible() { return sInstance && sInstance->Screen->Owner().Active(); }

void RuntimeConsole::SetVisible(bool aVisible)
{
    if (!sInstance || aVisible == Visible()) return;
    sInstance->Fit();
    sInstance->Screen->Owner().SetActive(aVisible);
    // On a phone, its keyboard would cover half of the log.
    if (aVisible && !Input::KeyboardHeight()) sInstance->Line->Field->Activate();
}

/// A script's or a page's field takes the key as any other letter.
static bool IsGameWriting()
{
    const EventSystem *events = EventSystem::Current();
    const auto *field = events && events->Selected() ? events->Selected()->Get<InputField>() : nullptr;
    return field && field->IsWriting();
}

void RuntimeConsole::OnUpdate()
{
    const bool isVisible = Visible();
    if (Input::WentKeyDown(EKey('`')) && (isVisible || !IsGameWriting())) return SetVisible(!isVisible);
    if (!isVisible) return;
    if (Input::WentKeyDown(EKey::ESCAPE) && !Log->Return()) return Close();
    Fit();
}

void RuntimeConsole::Fit() const
{
    constexpr float SHORT_SIDE = 720; // in units: letters are as large whichever way a phone is held
    const Vector2 size = Engine::Screen::Size();
    const float scale = std::min(size.x, size.y) / SHORT_SIDE;
    Screen->Factor = scale;
    using Platform = QuillMarkSDKManager;
    const float keyboard = Input::KeyboardHeight().value_or(0);
    RectTransform &room = Room->MakeRect();
    room.SetOffsetMin(Vector2(Platform::LeftDangerWidth(), std::max(keyboard, float(Platform::BottomDangerHeight()))) /
                      scale);
    room.SetOffsetMax(Vector2(-Platform::RightDangerWidth(), -Platform::TopDangerHeight()) / scale);
    const bool hasTop = room.Size().y > SHORT_SIDE * 0.7f;
    Top->SetActive(hasTop);
    Log->List->Rect().SetOffsetMax({0, hasTop ? -Top->MakeRect().Size().y : 0});
}
}
