#pragma once

#include "client/lua/EUILay.h"
#include "client/lua/HostcodeToLuaFunc.h"

namespace Quillmark::UI
{
/// How many buttons a popup has.
enum class EUIPopup : int32_t
{
    ONE = 1,
    TWO,
    THREE,
};

/// Has the scripts show a popup for the host.
class UIPopupHelper
{
public:
    /// The action gets the index of the pressed button.
    static void ShowOneButtonBox(const std::string &aContent, const Lua::HostcodeToLuaFunc::Void_Int &aAction,
                                 const std::string &aButton, EUILay aLay);
};
}
