#pragma once

#include "engine/ui/EventSystem.h"

namespace Quillmark::UI
{
/// What of the screens lies under the mouse or the first finger.
class UnderPointer
{
public:
    /// False where nothing reacts to pointers at all.
    static bool IsPointerOnUI();
    /// The same, but true there: whoever asks this lets the world react otherwise.
    static bool IsOverUI();
    /// What the last call of `IsOverUI` found, from front to back.
    static std::vector<Engine::Ref<Engine::Graphic>> RaycastResultArr;

    /// What lies in front where an event happened, or none.
    static Engine::SceneObject *GetPointerUISceneNode(const Engine::PointerEvent *aEvent);
    /// Its edges included.
    static bool IsMouseInScreen();
};
}
