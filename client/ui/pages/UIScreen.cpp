/*
 * Moves a page or section through its states and calls the hooks that derived classes fill in. The
 * new state is set before the hook runs, so the hook can already read it. Close and End are
 * separate steps: Close lets go of canvases, id and parameters, and End calls DoDestroy.
 */
#include "client/ui/pages/UIScreen.h"

#include "client/ui/pages/UIProxy.h"
#include "engine/core/Describe.h"

using namespace Engine;

namespace Quillmark::UI
{
static EUIState Null() { return EUIState::NULL_; } // a name that C++ has taken

static const auto states =
    Describe<EUIState>("Quillmark.UI.EUIState")
        .Members<EUIState::INIT, EUIState::SHOW, EUIState::SHOWEND, EUIState::HIDE, EUIState::CLOSE>()
        .Property<&Null>("NULL");
static const auto description = Describe<UIScreen, Pool::UIBase>("Quillmark.UI.UIScreen")
                                    .Members<&UIScreen::ScriptPath, &UIScreen::UICanvas, &UIScreen::CanvasOrder,
                                             &UIScreen::GetParam, &UIScreen::SaveParam>()
                                    .Derived<&UIScreen::Id>()
                                    .Derived<&UIScreen::KeyId>()
                                    .Derived<&UIScreen::State>()
                                    .Derived<&UIScreen::GetParamBag>("Param");

void UIScreen::TakeCanvas(const UILay *aLay)
{
    UICanvas = Owner().GetOrAdd<Canvas>();
    Owner().GetOrAdd<GraphicRaycaster>();
    // Order 0 is a start value; the canvas gets its real place when orders are updated.
    UIProxy::SetCanvasLayer(UICanvas.Get(), aLay, 0);
    CanvasOrder = Owner().GetOrAdd<UICanvasOrderRoot>();
}

void UIScreen::Show(const Param &aParam)
{
    mState = EUIState::SHOW;
    Owner().SetActive(true);
    // Stored before OnShow, so that GetParam already works there.
    mParam = aParam;
    OnShow(aParam);
}

void UIScreen::Hide()
{
    mState = EUIState::HIDE;
    Owner().SetActive(false);
    OnHide();
}

void UIScreen::Close()
{
    mState = EUIState::CLOSE;
    // Whatever goes on there ends while the script can hear of it, and nothing begins any more.
    Owner().SetActive(false);
    // Id and parameters are cleared after this, so OnClose can still use them.
    OnClose();
    if (CanvasOrder) CanvasOrder->ClearComponents();
    mId = 0;
    mParam = nullptr;
}

void UIScreen::End()
{
    mState = EUIState::NULL_;
    DoDestroy();
}

void UIScreen::ChangeParam(const std::string &aKey, const Value &aValue)
{
    // The bag is shared, so a change is seen by whoever else holds it. One is made here if there
    // is none yet.
    if (!mParam) mParam = std::make_shared<OCDictionary>();
    mParam->Change(aKey, aValue);
}
}
