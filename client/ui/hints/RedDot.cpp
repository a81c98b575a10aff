#include "client/ui/hints/RedDot.h"

#include "client/lua/LuaGlobalState.h"
#include "engine/core/Describe.h"
#include "engine/ui/Image.h"

using namespace Engine;
using Quillmark::Framework::LuaIntegration::LuaGlobalState;

static const auto description =
    Describe<RedDot, Component>("RedDot")
        .Members<&RedDot::redDotId, &RedDot::text, &RedDot::autoRegister, &RedDot::comment, &RedDot::Keys,
                 &RedDot::effectObj>()
        .Members<&RedDot::GetId, &RedDot::GetRedDotId, &RedDot::SetRedDotId, &RedDot::SetComment, &RedDot::SetKeys,
                 &RedDot::GetKeys, &RedDot::Collect, &RedDot::SetTextByNumber, &RedDot::GetImage, &RedDot::GetEffect,
                 &RedDot::SetEffect, &RedDot::SetLuaFunction>();

void RedDot::SetKeys(const LuaTable &aKeys)
{
    mTable = {};
    Keys.assign(size_t(aKeys.Length()), 0);
    for (size_t i = 0; i < Keys.size(); ++i) Keys[i] = aKeys.Get<int32_t>(int64_t(i + 1));
}

LuaTable RedDot::GetKeys()
{
    if (!mTable)
    {
        mTable = LuaGlobalState::NewTable();
        for (size_t i = 0; i < Keys.size(); ++i) mTable.Set(int64_t(i + 1), Keys[i]);
    }
    return mTable;
}

void RedDot::Collect(int32_t aKey, int32_t aValue)
{
    if (aKey < 1 || size_t(aKey) > Keys.size()) throw std::out_of_range("there is no key " + std::to_string(aKey));
    Keys[size_t(aKey) - 1] = aValue;
    if (mTable) mTable.Set(int64_t(aKey), aValue);
}

void RedDot::SetTextByNumber(int32_t aNumber)
{
    const bool isSeen = aNumber > 0;
    if (auto *image = Owner().Get<Image>()) image->SetEnabled(isSeen);
    if (text) text->SetEnabled(isSeen);
    if (!isSeen) return;
    if (text) text->SetText(std::to_string(aNumber));
    else Console::Error("text can not be null, name:" + Name());
}

LuaTable RedDot::GetImage() const
{
    auto *image = Owner().Get<Image>();
    if (!image) return {};
    LuaTable table = LuaGlobalState::NewTable();
    table.Set("image", image);
    return table;
}

void RedDot::OnEnd()
{
    // Scripts know of those that were never seen, too. They may have ended before.
    const auto onEnd = std::exchange(mOnEnd, nullptr);
    if (!onEnd.IsGone()) Guard([this] { return CallName("OnEnd"); }, [&] { onEnd(); });
    Component::OnEnd();
}
