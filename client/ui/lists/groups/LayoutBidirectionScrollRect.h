#pragma once

#include "client/ui/lists/groups/GroupedList.h"

namespace Quillmark::Framework::UI
{
/// A feed, such as the messages of a chat: it grows at its end, follows what is new there, and loses what is oldest at
/// its start. Scripts drive it as a `LayoutScrollRect`, with two differences: the ids of a group's items begin with its
/// `StartId`, so that the others keep theirs when the first ones go; and the content holds only what is alive.
class LayoutBidirectionScrollRect : public GroupedList<LayoutBidirectionScrollRect>
{
public:
    /// On its way to the end, by a step in each frame, until the player touches it.
    bool mIsInScroll = false;

    /// The first item of the first group leaves for a new one at the group's end.
    void ReplaceItem(int32_t aGroup);

    /// The last of all items is alive.
    bool HadShowEndItem() const { return Live().HasEnd(); }
    /// The end is in view.
    bool IsScrollEnd() const;

    void ScrollToEnd();
    /// In units for each frame.
    void SetScrollVelocity(float aStep);
    /// At once.
    void FastScrollToEnd();
    void StopMovement() override
    {
        mIsInScroll = false;
        GroupedList::StopMovement();
    }

protected:
    bool HasOwnSizes() const override { return true; }
    Engine::Transform &MakeStore() override { return Transform(); }
    double BeginFor(double aDistance) const override { return -aDistance; }
    bool KeepsHead() const override { return HadShowEndItem(); }
    void Settle(double aGrown) override;
    void Advance() override;

private:
    float mDeltaScrollPos = 10;
};
}

namespace Quillmark::Framework::LuaIntegration
{
using ActionBidirectionItem = UI::LayoutBidirectionScrollRect::ItemAction;
}
