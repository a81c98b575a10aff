#pragma once

#include "client/ui/pages/UILayoutSnapshot.h"
#include "client/ui/pages/UIPageBase.h"

#include <memory>

namespace Quillmark::UI
{
/// A script's object that arranges pages of one style. It has the functions Init(self, manager), OnPageOpen(self,
/// snapshot, page), OnPageClose(self, page) and Release(self), as far as it needs them. What goes wrong there is
/// logged.
class UIScheduler
{
public:
    using OnUIItemClose = Engine::Delegate<void()>;

    void Init(const std::shared_ptr<UIItemManager> &aManager) { m_manager = aManager; }
    void SetLuaTable(const Engine::LuaTable &aTable);

    /// The snapshot is of the moment before.
    void OnPageOpen(const std::shared_ptr<UILayoutSnapshot> &aSnapshot, UIPageBase *aNewPage) const;
    /// Gives nothing to call later.
    OnUIItemClose OnPageClose(UIPageBase *aClosePage) const;
    void Release();

private:
    std::shared_ptr<UIItemManager> m_manager;
    Engine::LuaTable m_scheduler;
    Engine::Delegate<void(const Engine::LuaTable &, const std::shared_ptr<UILayoutSnapshot> &, UIPageBase *)>
        m_pageOpen;
    Engine::Delegate<void(const Engine::LuaTable &, UIPageBase *)> m_pageClsoe;
    Engine::Delegate<void(const Engine::LuaTable &)> m_release;
};
}
