#pragma once

#include "client/notifications/NotificationCenter.h"
#include "client/ui/pages/FirstState.h"
#include "client/ui/pages/UILay.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasScaler.h"
#include "engine/ui/EventSystem.h"

namespace Quillmark::Vesper
{
/// Numbers of what the screens tell each other within the client.
enum class UIEvent : int32_t
{
    Begin = 200000,
    UnsafeChange,
    Count,
};

/// Numbers of what the client tells the scripts.
enum class LuaEvent : int32_t
{
    Begin = 300000,
    OnWaitBegin,
    OnWaitEnd,
    GET_VERSION_STATE,
    BUNDLE_NAME_LIST_ERROR,
    GET_NEED_DOWNLOAD_SIZE,
    UPDATA_OVER,
    UPDATA_PROGRESS,
    RESTART_GAME,
    NET_NOT_REACHABLE,
    NET_BACK_TO_REACHABLE,
    DOWN_LOAD_CURRENT_SPEED,
    Count,
};
}

namespace Quillmark::UI
{
/// The root of all screens, "UIBaseRoot" of the first scene: its layers, its camera, and how it reacts to the player.
/// It stays through all scenes.
class UIProxy : public Engine::Component
{
public:
    /// Of the layers, from the lowest up: sorting layers must have them.
    static std::vector<std::string> LayerNames();
    /// None before the first scene has brought it.
    static UIProxy *Instance();
    /// Registers it and its layers, once.
    void Init();
    bool Inited = false;

    Engine::Ref<Engine::Camera> uiCamera;
    Engine::Ref<Engine::RectTransform> rootUI;
    Engine::Ref<Engine::RectTransform> rootScene, rootMain, rootFlyTween, rootPlot, rootGuider, rootAttention,
        rootNetwork, rootPlatform, rootEffect;
    Engine::Ref<Engine::CanvasScaler> canvasScaler;
    /// Switched off, no screen reacts.
    Engine::Ref<Engine::EventSystem> system;
    /// The backdrop that blurs what is behind, for scripts.
    Engine::Ref<Engine::Component> blur;
    /// The button of a list that a drag has switched off. It is switched on again when the player lets go.
    Engine::Ref<Engine::Component> selectObj;
    /// For scripts alone.
    bool IsUILock = false, m_debug = false;

    /// Keeps the layers out of what the screen's shape and the system cover.
    void ResetDanger();
    /// For the next game: the root, its camera and its layers are as at the first start.
    void Reset();

    Engine::RectTransform *GetLayRoot(int32_t aLay) const;
    /// Empty if there is none.
    std::string GetCanvasLayName(int32_t aLay) const;
    /// Lets the canvas lie in the layer at that order; without a layer, with what is around it.
    static void SetCanvasLayer(Engine::Canvas *aCanvas, const UILay *aLay, int32_t aBaseOrder);
    float GetUIWidth() const { return rootUI->SizeDelta().x; }
    float GetUIHeight() const { return rootUI->SizeDelta().y; }
    Engine::Camera *GetUICamera() const { return uiCamera.Get(); }

    void AddEvent(const Engine::Value &aObj, int32_t aEvt, const Selector &aOnEvt);
    void RemoveEvent(const Engine::Value &aObj);
    void FireUIEvent(int32_t aEvt, const Engine::Value &aParam) { FireHostcodeEvent(aEvt, aParam); }
    void FireHostcodeEvent(int32_t aEvt, const Engine::Value &aParam);
    /// To the scripts' `eventManager:SendEvent`; what goes wrong there comes out.
    void FireLuaEvent(int32_t aEvt, const Engine::Value &aParam);

    void OnCreate() override { Init(); }
    void OnStart() override;
    void OnUpdate() override;

private:
    /// In the order of `EUILay`.
    std::array<Engine::Ref<Engine::RectTransform>, 9> Layers() const;

    FirstState mFirst; // the root and its layers before any script has changed them
};

/// Finds the root, or makes it where a scene has none.
class QMUI
{
public:
    static constexpr const char *m_monopath = "Assets/GameResources/UI/Objtpls/UIBaseRoot.objtpl",
                                *baseRootName = "UIBaseRoot";
    static void Init();

private:
    static Engine::Ref<UIProxy> sMono;
};
}
