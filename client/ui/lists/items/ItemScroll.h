#pragma once

#include "client/lua/Callbacks.h"
#include "client/ui/lists/items/ShownItems.h"
#include "client/ui/lists/rows/Axis.h"
#include "client/ui/lists/rows/Filling.h"

namespace Quillmark::Framework::UI_v2
{
enum class ArrangeType : int32_t
{
    Horizontal,
    Vertical,
};

/// Fills the item of an index; false if there is none.
using ActionBoolIntObject = LuaIntegration::Callback<bool(int32_t aInt, Engine::SceneObject *aItem)>;
using ActionVoidIntObject = LuaIntegration::Callback<void(int32_t aInt, Engine::SceneObject *aItem)>;
using ActionVoidIntIntObject = LuaIntegration::Callback<void(int32_t aInt1, int32_t aInt2, Engine::SceneObject *aItem)>;
using ActionIntInt = LuaIntegration::Callback<int32_t(int32_t aInt2)>;

/// A scroll rect that makes its items as they come into view.
class ItemScroll : public Engine::ScrollRect
{
public:
    /// The content's own coordinate along the list: 0 at the start, and from there up, or down if the list runs to the
    /// right.
    float GetContentPosition() const;
    virtual void SetContentPosition(float aPosition);

    void OnCreate() override { IsReady(); }

    /// The content's child of that number, switched off, to be copied for items. None if there is no such child, or it
    /// has no rect, which is logged.
    static Engine::RectTransform *FindTemplate(const Engine::Transform *aContent, int32_t aChild = 0);

protected:
    using Axis = Quillmark::UI::Axis;
    using ScrollRect::SetContentPosition;
    /// Beyond them, places are too coarse to tell one item from the next.
    static constexpr int32_t MOST_ITEMS = 1'000'000;

    /// Once, before anything is shown. False if that can't be, which is logged; the next call tries again.
    virtual bool SetUp() = 0;
    /// Shows what is in view. With force, a script fills all of it anew; otherwise only what is new, and only if the
    /// view has moved far enough for that.
    void UpdateContent(bool aForce);
    /// The same, as far as it goes: false if scripts have asked for something else meanwhile.
    virtual bool Show(bool aForce) = 0;
    /// What decides how much is in view.
    virtual const Engine::RectTransform &Window() const { return Viewport->MakeRect(); }

    bool IsReady();
    /// For `SetUp`: whether there are a content and a viewport.
    bool HasContent() const;
    /// The least room of an item: without it, a view would hold any number of them.
    static constexpr float LEAST_ROOM = 0.5f;
    /// Has the places of a template and its copies counted from the upper left. Gives the room that each takes.
    Engine::Vector2 Pin(Engine::RectTransform &aTemplate, const Engine::Vector2 &aSpacing, float aLeast = 0) const;
    /// Runs along that axis, with the content's upper left corner at the start.
    void Run(ArrangeType aType, const Engine::Vector2 &aContentSize);
    /// The same, or what is near it and makes sense, with a line about that.
    int32_t Checked(int32_t aCount, const char *aMember, int32_t aLeast = 0, int32_t aMost = MOST_ITEMS) const;

    float ViewStart() const { return mAxis.ViewStart(Content->MakeRect()); }
    float ViewLength() const { return mAxis.ViewLength(Window()); }
    /// Ends a fling; a drag goes on from there.
    void MoveView(float aStart);
    /// By the content's coordinate, as scripts give it.
    void MoveTo(float aPosition);

    /// Goes back to the start, with no room for items.
    void ShowNothing();

    /// Nothing more is to be shown until the view moves from where it is now.
    void NoteView();
    bool IsOver() const { return mFilling.IsOver() || IsGone(); }
    /// Scripts can destroy the list or its content at any time.
    bool IsGone() const { return IsEnding() || !Content || !Viewport; }
    /// Calls the function of a script that fills items or tells about them. What fails is logged: "filling item 3".
    template <class F>
    bool Ask(const char *aWhat, int64_t aIndex, const F &aCall) const
    {
        return Engine::Guard(
            [&] { return CallName("SetUpdateFunction") + ", " + aWhat + " " + std::to_string(aIndex); }, aCall);
    }
    /// Since it was noted.
    bool HasMoved(float aLeast) const;
    /// The next frame goes over the items in any case.
    void Forget() { mLastStart = NEVER; }

    static void Place(Engine::SceneObject &aItem, const Engine::Vector2 &aPosition);
    /// So far from the list's start. Across the list it stays where its template or a script has put it.
    void Place(Engine::SceneObject &aItem, float aStart) const;
    static void Switch(Engine::SceneObject &aItem, bool aIsOn);
    /// Shows the item of that number, and has the function fill it if it doesn't show that yet. The pool files it by
    /// its place; the position is one for `Place`.
    template <class Pool, class Position, class F>
    void ShowItem(ShownItems<Pool> &aItems, int64_t aNumber, typename Pool::Place aPlace, const Position &aPosition,
                  const F &aFill)
    {
        bool isNew;
        Engine::SceneObject &item = aItems.Take(aNumber, aPlace, isNew);
        Place(item, aPosition);
        Switch(item, true);
        if (!isNew) return;
        mFilling.Begin(item, aNumber);
        Ask("filling item", int32_t(aNumber), [&] { aFill(&item); });
    }

    Quillmark::UI::Filling mFilling{*this};
    Axis mAxis{true};
    /// Behind the content's end, for items that it has no room for yet: the player can move on to there.
    float mRoomBehind = 0;

private:
    static constexpr float NEVER = -std::numeric_limits<float>::infinity();

    void Extend(Engine::Rect &aReach) const override;
    void ShowRows() override;

    bool mIsSetUp = false;
    float mLastStart = NEVER, mLastLength = 0;
};
}
