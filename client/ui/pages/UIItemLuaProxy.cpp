/*
 * Hands out one scheduler for each page style, asking the scripts for its table the first time
 * that style is wanted. `Init` has to succeed first, since it fetches both the global table and
 * its `FindScheduler` function. `Release` empties the object and ends the schedulers it handed
 * out.
 */
#include "client/ui/pages/UIItemLuaProxy.h"

#include "client/core/Log.h"
#include "client/lua/LuaGlobalState.h"
#include "client/ui/pages/UIItemManager.h"
#include "engine/core/Console.h"

#include <utility>

using namespace Engine;
using Quillmark::Framework::Log;

namespace Quillmark::UI
{
bool UIItemLuaProxy::Init(UIItemManager &aManager)
{
    Release();
    // An empty owner with the manager's address: the pointer is usable, but its end deletes
    // nothing.
    m_manager = {std::shared_ptr<void>(), &aManager};
    m_table = Framework::LuaIntegration::LuaGlobalState::Globals().Get<LuaTable>("UIItemProxyIns");
    if (!m_table)
    {
        Log::Fatal("ui lua proxy init exception");
        return false;
    }
    const auto init = m_table.Get<Delegate<void(const LuaTable &, const std::shared_ptr<UIItemManager> &)>>("Init");
    Guard("UIItemProxyIns.Init", [&] { init(m_table, m_manager); });
    m_findsched = m_table.Get<decltype(m_findsched)>("FindScheduler");
    if (!m_findsched) Log::Fatal("ui lua proxy sched find init exception");
    return bool(m_findsched);
}

std::shared_ptr<UIScheduler> UIItemLuaProxy::FindScheduler(int32_t aStyle)
{
    if (const auto found = m_schedulers.find(aStyle); found != m_schedulers.end()) return found->second;
    const auto scheduler = std::make_shared<UIScheduler>();
    scheduler->Init(m_manager);
    const LuaTable table = m_findsched.IsGone() ? LuaTable() : m_findsched(m_table, aStyle);
    if (!table) Log::Warn("UIItemProxyIns has no scheduler for pages of style " + std::to_string(aStyle));
    scheduler->SetLuaTable(table);
    // Stored last, so a style whose script call throws is asked for again next time.
    return m_schedulers[aStyle] = scheduler;
}

void UIItemLuaProxy::Release()
{
    // The members are emptied first, so the loop runs over a local map that calls back into this
    // object can't change.
    const UIItemLuaProxy ended = std::exchange(*this, UIItemLuaProxy());
    for (const auto &[style, scheduler] : ended.m_schedulers) scheduler->Release();
}
}
