/*
 * Forwards the opening and closing of pages to a script's scheduler object, whose functions
 * SetLuaTable looks up once and keeps. UIScheduler::Init has to come before SetLuaTable, which
 * hands the manager to the script.
 */
#include "client/ui/pages/UIScheduler.h"

#include "client/ui/pages/UIItemManager.h"
#include "engine/core/Console.h"

#include <utility>

using namespace Engine;

namespace Quillmark::UI
{
/// Of the script's object, which may release the scheduler meanwhile.
template <class F, class... Args>
static void Tell(const char *aName, const F &aFunction, LuaTable aScheduler, const Args &...aArgs)
{
    if (!aFunction.IsGone())
        Guard(std::string("a page scheduler's ") + aName, [&] { aFunction(aScheduler, aArgs...); });
}

void UIScheduler::SetLuaTable(const LuaTable &aTable)
{
    m_scheduler = aTable;
    Tell("Init", aTable.Get<Delegate<void(const LuaTable &, const std::shared_ptr<UIItemManager> &)>>("Init"), aTable,
         m_manager);
    // Looked up after the script's Init has run, so functions that Init itself puts into the table
    // are found as well.
    m_pageOpen = aTable.Get<decltype(m_pageOpen)>("OnPageOpen");
    m_pageClsoe = aTable.Get<decltype(m_pageClsoe)>("OnPageClose");
    m_release = aTable.Get<decltype(m_release)>("Release");
}

void UIScheduler::OnPageOpen(const std::shared_ptr<UILayoutSnapshot> &aSnapshot, UIPageBase *aNewPage) const
{
    Tell("OnPageOpen", m_pageOpen, m_scheduler, aSnapshot, aNewPage);
}

UIScheduler::OnUIItemClose UIScheduler::OnPageClose(UIPageBase *aClosePage) const
{
    Tell("OnPageClose", m_pageClsoe, m_scheduler, aClosePage);
    return nullptr;
}

void UIScheduler::Release()
{
    // The members are emptied before the script is told, so a Release called from within the
    // script's own meets an empty scheduler.
    const UIScheduler ended = std::exchange(*this, UIScheduler());
    Tell("Release", ended.m_release, ended.m_scheduler);
}
}
