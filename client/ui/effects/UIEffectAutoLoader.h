#pragma once

#include "client/ui/input/UIEventListener.h"
#include "client/ui/widgets/UITimer.h"

namespace Quillmark::UI
{
class UISortEffectComponent;

/// Shows an effect whenever its object is switched on: after a while, and for a while, as the template says. It is
/// drawn by itself, over the page, where a `UISortEffectComponent` on the object or above says so.
class UIEffectAutoLoader : public UITimer
{
public:
    /// Without its ending, and without the folder "Effect/UI/".
    std::string effectPath;
    /// For templates; nobody reads them.
    std::string guid, effectName;
    /// Is called with the object when that is switched off, if there was an effect.
    Lua::UIEventListener::VoidDelegate onEffectFinish;
    /// The effect, once it was loaded. It stays for the next time.
    Engine::Ref<Engine::SceneObject> effectMould;

    void LoadModel();
    void FreshState();
    void BeforeDestroy();

    void OnDestroy() override { BeforeDestroy(); }

protected:
    void OnEnable0() override { LoadModel(); }
    void OnDisable0() override;
    void OnDisShowable() override { FreshState(); }
    void OnShowable() override;
};
}
