/*
 * Turns a typed popup request into the plain numbers that the script function takes, and describes
 * both enums to the engine under their full names.
 */
#include "client/lua/UIPopupHelper.h"

#include "engine/core/Describe.h"

namespace Quillmark::UI
{
static const auto layers =
    Engine::Describe<EUILay>("Quillmark.UI.EUILay")
        .Members<EUILay::SCENE, EUILay::MAIN, EUILay::FlyTween, EUILay::PLOT, EUILay::GUIDER, EUILay::ATTENTION,
                 EUILay::NETWORK, EUILay::PLATFORM, EUILay::EFFECT, EUILay::UIROOT>();
static const auto popups =
    Engine::Describe<EUIPopup>("Quillmark.UI.EUIPopup").Members<EUIPopup::ONE, EUIPopup::TWO, EUIPopup::THREE>();

void UIPopupHelper::ShowOneButtonBox(const std::string &aContent, const Lua::HostcodeToLuaFunc::Void_Int &aAction,
                                     const std::string &aButton, EUILay aLay)
{
    // The popup's kind and the list of labels must agree: `ONE` goes with a single label.
    Lua::HostcodeToLuaFunc::ShowPopup(aContent, int32_t(EUIPopup::ONE), aAction, {aButton}, int32_t(aLay), {});
}
}
