/*
 * Takes one UIItemLuaProxy through its life against a scripted `UIItemProxyIns`: it is set up,
 * asked for schedulers, told of pages, released, and set up again with parts of the script
 * missing. The script functions write down their calls with `hear`, and the test compares that
 * record stage by stage, so the order of the calls counts as well as their arguments.
 */
#include "client/ui/pages/UIItemLuaProxy.h"
#include "tests/client/ui/pages/Screens.h"
#include "tests/support/Console.h"

using namespace Quillmark::UI;

TEST_F(Screens, LetScriptsArrangePages)
{
    const std::string page = R"({ "components": [{ "type": "Quillmark.UI.UILuaPage" }] })";
    Begin({{"Cove", page}}, R"lua(
        classes.Cove = {}
        UIItemProxyIns = {
            Init = function(self, manager) assert(self == UIItemProxyIns and manager == pages) hear("proxy") end,
            FindScheduler = function(self, style)
                hear("find" .. style)
                if style == 9 then return end
                return {
                    Init = function(self, manager) assert(manager == pages) self.style = style end,
                    OnPageOpen = function(self, snapshot, page)
                        hear(self.style, page.Id, #snapshot.LayoutData[1], snapshot:PrintSnapshot())
                    end,
                    OnPageClose = function(self, page) error("no page " .. page.Id) end,
                    Release = function(self) hear("release" .. self.style) end,
                }
            end,
        })lua");
    UIItemLuaProxy proxy;
    ASSERT_TRUE(proxy.Init(Pages()));
    Open(1, 0);
    const int32_t first = Open(1);
    // The snapshot is taken between two openings on layer 1, so it holds one page there, `first`,
    // although `second` is open by the time the scheduler hears of it. The page opened on layer 0
    // got its number just before, hence `first - 1` in the printed text.
    const auto before = std::make_shared<UILayoutSnapshot>();
    before->Update(Pages());
    UIPageBase *second = Pages().GetPage(Open(1));
    const std::shared_ptr<UIScheduler> scheduler = proxy.FindScheduler(2);
    EXPECT_EQ(proxy.FindScheduler(2), scheduler);
    scheduler->OnPageOpen(before, second);
    EXPECT_EQ(Heard(), "proxy find2 2 " + std::to_string(second->Id()) + " 1 0\n\t" + std::to_string(first - 1) +
                           "\n1\n\t" + std::to_string(first) + "\n2\n3\n4\n5\n6\n7\n8\n ");
    {
        const ExpectedLine error("no page " + std::to_string(second->Id()));
        EXPECT_FALSE(scheduler->OnPageClose(second));
    }
    {
        const ExpectedLine missing("UIItemProxyIns has no scheduler for pages of style 9");
        // A style without a script scheduler still yields an object that can be called. The record
        // afterwards has "release2" alone, so nothing is released for style 9.
        proxy.FindScheduler(9)->OnPageOpen(before, second);
    }
    proxy.Release();
    scheduler->OnPageOpen(before, second); // nobody hears of it any more
    EXPECT_EQ(Heard(), "find9 release2 ");

    Run("UIItemProxyIns.FindScheduler = nil");
    const ExpectedLine lacking("ui lua proxy sched find init exception");
    EXPECT_FALSE(proxy.Init(Pages()));
    Run("UIItemProxyIns = nil");
    const ExpectedLine none("ui lua proxy init exception");
    EXPECT_FALSE(proxy.Init(Pages()));
}
