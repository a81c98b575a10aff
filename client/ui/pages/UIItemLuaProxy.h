#pragma once

#include "client/ui/pages/UIScheduler.h"

namespace Quillmark::UI
{
/// Lets scripts decide how pages are arranged. Their global table `UIItemProxyIns` has the functions Init(self,
/// manager), which it may lack, and FindScheduler(self, style), which gives the object of a `UIScheduler`.
class UIItemLuaProxy
{
public:
    /// False if the scripts have no such table, which is logged.
    bool Init(UIItemManager &aManager);
    /// The scripts are asked once for each style. Throws `Engine::LuaError`.
    std::shared_ptr<UIScheduler> FindScheduler(int32_t aStyle);
    void Release();

private:
    std::shared_ptr<UIItemManager> m_manager; // scripts take it like this; it doesn't own the manager
    Engine::LuaTable m_table;
    Engine::Delegate<Engine::LuaTable(const Engine::LuaTable &, int32_t)> m_findsched;
    std::map<int32_t, std::shared_ptr<UIScheduler>> m_schedulers;
};
}
