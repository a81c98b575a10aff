/*
 * Holds the root of all screens with its nine layers, and links it to the page manager, the
 * notifications and the scripts. QMUI::Init finds the root object or loads it; UIProxy::Init,
 * which OnCreate also runs, makes it the shared instance and registers its layers with
 * UIItemManager. OnStart remembers the first state of the root, its camera and its layers, and
 * Reset brings that back when a game ends.
 */
#include "client/ui/pages/UIProxy.h"

#include "client/assets/instances/AssetManager.h"
#include "client/lua/LuaGlobalState.h"
#include "client/sdk/QuillMarkSDKManager.h"
#include "client/ui/pages/UIItemManager.h"
#include "engine/core/Call.h"
#include "engine/core/Describe.h"
#include "engine/render/Screen.h"
#include "engine/scene/GameEnd.h"

#include <cmath>

using namespace Engine;
using Quillmark::Framework::LuaIntegration::LuaGlobalState;
using Quillmark::Vesper::LuaEvent;
using Quillmark::Vesper::UIEvent;
using SDK::QuillMarkSDKManager;

namespace Quillmark::UI
{
static const auto uiEvents =
    Describe<UIEvent>("Quillmark.Vesper.UIEvent").Members<UIEvent::Begin, UIEvent::UnsafeChange, UIEvent::Count>();
static const auto luaEvents =
    Describe<LuaEvent>("Quillmark.Vesper.LuaEvent")
        .Members<LuaEvent::Begin, LuaEvent::OnWaitBegin, LuaEvent::OnWaitEnd, LuaEvent::GET_VERSION_STATE,
                 LuaEvent::BUNDLE_NAME_LIST_ERROR, LuaEvent::GET_NEED_DOWNLOAD_SIZE, LuaEvent::UPDATA_OVER,
                 LuaEvent::UPDATA_PROGRESS, LuaEvent::RESTART_GAME, LuaEvent::NET_NOT_REACHABLE,
                 LuaEvent::NET_BACK_TO_REACHABLE, LuaEvent::DOWN_LOAD_CURRENT_SPEED, LuaEvent::Count>();

static bool IsInited(const UIProxy &aProxy) { return aProxy.Inited; } // for scripts to read, not to write

static const auto description =
    Describe<UIProxy, Component>("Quillmark.UI.UIProxy")
        .Members<&UIProxy::uiCamera, &UIProxy::rootUI, &UIProxy::rootScene, &UIProxy::rootMain, &UIProxy::rootFlyTween,
                 &UIProxy::rootPlot, &UIProxy::rootGuider, &UIProxy::rootAttention, &UIProxy::rootNetwork,
                 &UIProxy::rootPlatform, &UIProxy::rootEffect, &UIProxy::canvasScaler, &UIProxy::system, &UIProxy::blur,
                 &UIProxy::selectObj, &UIProxy::IsUILock, &UIProxy::m_debug>()
        .Members<&UIProxy::Init, &UIProxy::ResetDanger, &UIProxy::GetLayRoot, &UIProxy::GetCanvasLayName,
                 &UIProxy::SetCanvasLayer, &UIProxy::GetUIWidth, &UIProxy::GetUIHeight, &UIProxy::GetUICamera,
                 &UIProxy::AddEvent, &UIProxy::RemoveEvent, &UIProxy::FireUIEvent, &UIProxy::FireHostcodeEvent,
                 &UIProxy::FireLuaEvent>()
        .Derived<&IsInited>("Inited")
        .Property<&UIProxy::Instance>();

namespace
{
// The name at an index belongs to the layer at the same index of Layers(), since Init pairs them
// by number. A new layer has to be put at the same place in both, and the array size of Layers()
// has to grow with it.
constexpr const char *LAYERS[] = {"Scene",     "Main",    "FlyTween", "Plot",  "Guider",
                                  "Attention", "Network", "Platform", "Effect"};
Ref<UIProxy> instance;

const bool registered = (GameEnd::On(EGameEnd::PAGES,
                                     []
                                     {
                                         if (UIItemManager *pages = UIItemManager::Existing()) pages->Reset();
                                         if (instance) instance->Reset(); // after the pages: it shows their root again
                                     }),
                         true);

constexpr int32_t LAYER = 5; // of the screens' objects: their camera draws only that

/// Below all screens lies what covers the world, such as its fog.
const bool named = []
{
    // Gives ten names: "UINormal" at 0, "Scene" at 1, and so on up to "Effect" at 9.
    std::vector<std::string> names = UIProxy::LayerNames();
    names.insert(names.begin(), "UINormal");
    SortingLayer::SetNames(std::move(names));
    SceneObject::NameLayer(LAYER, "UI");
    return true;
}();
}

std::vector<std::string> UIProxy::LayerNames() { return {std::begin(LAYERS), std::end(LAYERS)}; }

UIProxy *UIProxy::Instance() { return instance.Get(); }

std::array<Ref<RectTransform>, 9> UIProxy::Layers() const
{
    return {rootScene,     rootMain,    rootFlyTween, rootPlot,  rootGuider,
            rootAttention, rootNetwork, rootPlatform, rootEffect};
}

void UIProxy::Init()
{
    // Both OnCreate and QMUI::Init come here, so a second call must not register the layers again.
    if (Inited) return;
    // While one proxy is the instance, another neither replaces it nor is kept through scene
    // changes.
    if (!instance)
    {
        instance = this;
        Owner().Persist();
    }
    UIItemManager &manager = UIItemManager::Instance();
    manager.Inited = true;
    const auto layers = Layers();
    for (size_t i = 0; i < layers.size(); ++i) manager.RegisterUILay(layers[i].Get(), LAYERS[i]);
    Inited = true;
}

void UIProxy::ResetDanger()
{
    // The danger heights are divided by the canvas scale to get the canvas's own units. They are
    // rounded up, so that the margin does not fall short: 50 pixels at a scale of 1.5 are 33.3,
    // which becomes 34.
    const float pixels = canvasScaler ? canvasScaler->ScaleFor(Screen::Size()) : 1;
    const float bottom = std::ceil(float(QuillMarkSDKManager::BottomDangerHeight()) / pixels),
                top = std::ceil(float(QuillMarkSDKManager::TopDangerHeight()) / pixels);
    for (const Ref<RectTransform> &layer : Layers())
    {
        if (!layer) continue;
        // Just the vertical offsets change; the horizontal ones are written back as they were. The
        // top is negative because it moves the upper edge down, so 34 becomes -34.
        layer->SetOffsetMin({layer->OffsetMin().x, bottom});
        layer->SetOffsetMax({layer->OffsetMax().x, -top});
    }
}

void UIProxy::OnStart()
{
    mFirst.Remember(Owner());
    if (uiCamera) mFirst.Remember(uiCamera->Owner());
    if (rootUI) mFirst.Remember(rootUI->Owner());
    for (const Ref<RectTransform> &layer : Layers())
        if (layer) mFirst.Remember(layer->Owner());
}

void UIProxy::Reset()
{
    mFirst.Restore();
    Owner().SetActive(true); // nothing is remembered of a root that was never active
    // A game may end while input is locked or switched off, and the next one would then start
    // without reacting.
    IsUILock = false;
    if (system) system->SetEnabled(true);
}

RectTransform *UIProxy::GetLayRoot(int32_t aLay) const
{
    // The root is answered by rootUI and not by the array. Other numbers must pass IsLay before
    // they serve as an index, and give null if they do not.
    if (aLay == int32_t(EUILay::UIROOT)) return rootUI.Get();
    return IsLay(aLay) ? Layers()[size_t(aLay)].Get() : nullptr;
}

std::string UIProxy::GetCanvasLayName(int32_t aLay) const
{
    const UILay *lay = UIItemManager::Instance().GetUILay(aLay);
    return lay ? lay->LayName() : "";
}

void UIProxy::SetCanvasLayer(Canvas *aCanvas, const UILay *aLay, int32_t aBaseOrder)
{
    if (!aCanvas) return;
    // Without a layer the canvas stops being sorted alone, and its sorting layer and order stay as
    // they were.
    aCanvas->SetSortedAlone(aLay);
    if (!aLay) return;
    aCanvas->SetSortingLayer(aLay->LayName());
    aCanvas->Order = aBaseOrder;
}

void UIProxy::AddEvent(const Value &aObj, int32_t aEvt, const Selector &aOnEvt)
{
    NotificationCenter::Default().AddObserver(aObj, aOnEvt, aEvt);
}

// Removal goes by the object, without an event number.
void UIProxy::RemoveEvent(const Value &aObj) { NotificationCenter::Default().RemoveObserver(aObj); }

void UIProxy::FireHostcodeEvent(int32_t aEvt, const Value &aParam)
{
    // FireUIEvent ends here too, so both kinds of event share one range of numbers and the same
    // observers.
    NotificationCenter::Default().PostNotification(aEvt, aParam);
}

void UIProxy::FireLuaEvent(int32_t aEvt, const Value &aParam)
{
    // Looked up at each call, so events fired before the scripts have set eventManager are
    // dropped. The table is passed as the first argument because SendEvent expects it as self.
    const auto manager = LuaGlobalState::Globals().Get<LuaTable>("eventManager");
    if (!manager) return;
    manager.Get<Delegate<void(const LuaTable &, int32_t, const Value &)>>("SendEvent")(manager, aEvt, aParam);
}

void UIProxy::OnUpdate()
{
    // selectObj is not cleared here, so the call repeats at each release for as long as it is set.
    // It goes by name, as the field's type is just Component.
    if (selectObj && Input::WentUp(0)) CallByName(*selectObj, "QuillButtonEnable", {true});
}

Ref<UIProxy> QMUI::sMono;

void QMUI::Init()
{
    if (sMono) return;
    SceneObject *root = SceneObject::Find(baseRootName);
    // The loaded object is given the name that Find looks for, so a later search meets it instead
    // of loading another.
    if (!root)
        root = ResourceManager::AssetManager::instance()->SyncLoadObj(
            m_monopath, nullptr, [](SceneObject *aRoot) { aRoot->SetName(baseRootName); });
    // If loading fails or the object has no UIProxy, sMono stays empty and the next call tries
    // again.
    sMono = root ? root->Get<UIProxy>() : nullptr;
    if (sMono) sMono->Init();
}
}
