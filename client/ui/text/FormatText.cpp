/*
 * Looks up a text and colours by id through the scripts and writes them into a label. Refresh
 * picks the formater that fits textType, then applies the colour, the gradient and the text, each
 * only if its ids are set. GetColor and Format can also be called alone, but Format needs the
 * formater that an earlier Refresh made.
 */
#include "client/ui/text/FormatText.h"

#include "client/core/Log.h"
#include "client/lua/HostcodeToLuaFunc.h"
#include "client/ui/binding/LuaPart.h"
#include "client/ui/widgets/QuillToggleGroup.h"
#include "engine/core/Describe.h"

using namespace Engine;
using Quillmark::Framework::Log;
using Quillmark::Lua::HostcodeToLuaFunc;

namespace Quillmark::UI
{
static const auto types = Describe<TextType>("Quillmark.UI.TextType").Members<TextType::UIText, TextType::SdfText>();
static const auto description =
    Describe<FormatText, Component>("Quillmark.UI.FormatText")
        .Members<&FormatText::textType, &FormatText::m_target, &FormatText::m_target_pro, &FormatText::m_outline,
                 &FormatText::lid, &FormatText::args, &FormatText::cid, &FormatText::topCid, &FormatText::bottomCid>()
        .Members<&FormatText::Refresh, &FormatText::GetColor, &FormatText::Format>()
        .Derived<&FormatText::_formater>();

namespace
{
constexpr const char *NO_LABEL = "文本组件未找到";
}

void FormatText::OnCreate()
{
    const bool isTab = Owner().GetAbove<QuillToggleGroup>() && Owner().GetAbove<LuaPart>();
    if (!isTab) Refresh();
}

void FormatText::Refresh()
{
    // A new formater each time looks for the label again and follows a changed textType.
    if (textType == TextType::UIText) mFormater = std::make_shared<NormalFormater>(Owner());
    else if (textType == TextType::SdfText) mFormater = std::make_shared<ProFormater>(Owner());
    if (!mFormater || mFormater->Invalid()) return Log::Warn(NO_LABEL);

    // The label may end with any call into the scripts.
    const std::shared_ptr<IFormater> formater = mFormater;
    // Judges the step just done: a message is logged, and a label that has gone meanwhile stops
    // the write. Later steps are still tried.
    const auto isFine = [&](const std::string &aMsg)
    {
        if (!aMsg.empty()) Log::Warn(CallName("Refresh") + ": " + aMsg);
        return aMsg.empty() && !formater->Invalid();
    };
    std::string msg;
    if (cid > 0)
        if (const Color color = GetColor(cid, msg); isFine(msg)) formater->SetTextColor(color);
    // Both ids are needed: 5 at the top and 0 at the bottom set no gradient.
    if (topCid > 0 && bottomCid > 0)
    {
        const Color top = GetColor(topCid, msg), bottom = GetColor(bottomCid, msg);
        if (isFine(msg)) formater->SetGradientColor(top, bottom);
    }
    // Format leaves either the text or a complaint in msg, so isFine may see it only after a
    // failure; otherwise it would log the text as a warning.
    if (!lid.empty() && lid != "0" && !Format(lid, args, msg)) isFine(msg);
}

Color FormatText::GetColor(int32_t aId, std::string &aMsg) const
{
    constexpr Color WHITE;
    aMsg = aId == 0 ? "未设置颜色值id" : "";
    if (aId == 0) return WHITE;
    try
    {
        return HostcodeToLuaFunc::GetColor(aId, aMsg);
    }
    catch (const std::exception &error)
    {
        Log::Fatal("set color failure, name " + Name() + "  " + error.what());
        aMsg.clear();
        return WHITE;
    }
}

bool FormatText::Format(const std::string &aId, const std::vector<std::string> &aArgs, std::string &aRes)
{
    // This copy keeps the formater alive if a script calls Refresh during the lookup and mFormater
    // is replaced.
    const std::shared_ptr<IFormater> formater = mFormater;
    const auto hasLabel = [&]
    {
        const bool has = formater && !formater->Invalid();
        if (!has) aRes = NO_LABEL;
        return has;
    };
    // The label is checked on both sides of the lookup, because the scripts that run in it can
    // destroy the label. The second check then puts the complaint in place of the text.
    if (!hasLabel() || !HostcodeToLuaFunc::FormatText(aId, aArgs, aRes) || !hasLabel()) return false;
    formater->SetText(aRes);
    return true;
}
}
