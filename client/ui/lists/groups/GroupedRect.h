#pragma once

#include "client/ui/lists/groups/FadeIns.h"
#include "client/ui/lists/groups/LiveGroups.h"
#include "client/ui/lists/groups/ScrollViewRect.h"
#include "client/ui/lists/rows/Filling.h"

namespace Engine
{
class LineGroup;
}

namespace Quillmark::Framework::UI
{
/// What scripts tell of a group.
struct GroupRecord
{
    /// Which template it is made from.
    int32_t Style = 0;
    int32_t Count = 0;
    /// It takes no room, and shows nothing.
    bool Fold = false;
    /// The first item's id.
    int32_t StartId = 0;

    virtual ~GroupRecord() = default;
};

/// The base of lists of groups, of which only those items are alive that are in view. The content's children are the
/// templates of groups, and the first child of each is that of its items.
///
/// Places along the list (`Pos`) count from where it begins. Sizes that nobody has seen yet are reckoned with as the
/// templates have them; what is in view doesn't move when it turns out otherwise.
class GroupedRect : public ScrollViewRect
{
public:
    using Step = Engine::Delegate<void()>;
    using ItemStep = LuaIntegration::ActionIntInt;

    /// Items enter with the animations of `FadeIns`: seconds from one to the next in a line, and from line to line. -1
    /// is as long as a line of items takes.
    bool mItemFadein = false;
    float mItemFadeinIntervalTime = 0.04f, mLineFadeinIntervalTime = -1;
    /// Items fade as they leave the view, by their `UIAlphaBatchCtrl`.
    bool mItemMask = false;
    /// Items of a list that runs to the right are in the middle if they don't fill it.
    bool mLessOneLineToCenter = false;

    /// Shows the groups anew, from that item on. Fading out puts all items in their reset look, in which they wait for
    /// a run; fading in begins one.
    void Refresh(bool aPlayFadeIn, bool aPlayFadeOut, const ItemStep &aItemFadeInStart,
                 const ItemStep &aItemFadeInFinish, int32_t aStartGroup, int32_t aStartItem, bool aFadeOnCreateOnly);
    /// Of the last group, or the last that has been reached: this is how a list grows. Others don't change.
    void RefreshGroupCount(int32_t aGroup, int32_t aCount);
    /// Lets go of all items, and of what scripts have handed in.
    virtual void Clear();

    void AddFadeInFinishCallback(const Step &aCallback);
    void RemoveFadeInFinishCallback(const Step &aCallback);
    void PlayFadeInAnim(int32_t aGroup, int32_t aItem, const Step &aThen);
    bool IsFadingIn() const { return mFades.HasEntering(); }
    /// All that it has, which may be nothing.
    bool HasFadedIn() const;

    void OnCreate() override;
    void OnLateUpdate() override;
    void OnDestroy() override;
    void OnPack(const Complaints &aTell) const override;

    /// The groups of its content, each with its item, since it has taken them apart. A copy puts them together again.
    std::vector<Engine::Ref<Engine::RectTransform>> Templates;

protected:
    friend class FadeIns;

    using Line = GroupPlaces::Line;

    bool CanTell() const override;
    void ShowRows() override;

    // What scripts know by types of the list's own.
    virtual ItemPointer NewItem() const = 0;
    virtual void TellNew(const ItemPointer &aItem) = 0;
    virtual void Fill(const GroupRecord &aGroup, const ItemPointer &aItem) = 0;
    virtual void TellUpdated(const ItemPointer &aItem) = 0;
    virtual void ForgetFill(GroupRecord &aGroup) const = 0;

    // How a list keeps its places.
    virtual bool HasOwnSizes() const { return false; }
    /// Below which the templates of items lie.
    virtual Engine::Transform &MakeStore() = 0;
    /// Where the list begins if it is first seen from so far behind its beginning on.
    virtual double BeginFor(double aDistance) const = 0;
    /// Items stay alive above the view.
    virtual bool KeepsHead() const { return false; }
    /// Lines have come, gone, or turned out to be longer: puts the content where they are seen in their places. What is
    /// behind those that have grown by so much stays where it is.
    virtual void Settle(double aGrown) = 0;
    /// Moves by itself, before the lines follow.
    virtual void Advance() = 0;

    /// For the next `Refresh`. Those that haven't been reached yet change at once.
    void SetGroups(std::vector<std::shared_ptr<GroupRecord>> aGroups);
    bool IsOpen() const { return mStock.IsOpen(); }
    /// Throws if there is no such group among so many.
    void CheckGroup(const char *aMethod, int32_t aGroup, int32_t aGroups) const;
    int32_t Groups() const { return mPlaces.Groups(); }
    /// Those that scripts may ask for: they may have handed in more, which are to be shown next.
    int32_t Known() const { return std::max(Groups(), int32_t(mGroups.size())); }
    /// Groups from the first on to which the view has come.
    int32_t Reached() const { return mReached; }
    GroupRecord &Record(int32_t aGroup) const { return *mShown[size_t(aGroup)]; }
    /// As the record says by now. What it has no more leaves, and all behind that.
    void SetItems(int32_t aGroup);
    void ForgetReached(int32_t aFrom) { mReached = aFrom; }

    const Quillmark::UI::Axis &Axis() const { return mAxis; }
    float Spacing() const { return mSpacing; }
    const GroupPlaces &Places() const { return mPlaces; }
    LiveGroups &Live() { return mLive; }
    const LiveGroups &Live() const { return mLive; }

    // Places along the list.
    float ViewLength() const { return mAxis.ViewLength(View()); }
    double ViewStart() const;
    void SetViewStart(double aPlace);
    /// From which the list's end is in view.
    double LastViewStart() const;
    double ListStart() const { return std::min(mBegin, mOrigin); }
    double PlaceOf(const Line &aLine) const { return mBegin + mPlaces.Start(aLine); }

    /// Moves the view by that function. If scripts change the list meanwhile, the function is called once more after
    /// that, unless they have sent the view elsewhere. Without one, the view stays where it is.
    void Go(const Step &aWay);
    /// Brings what is alive in line with what is in view, wherever `Go` has sent that.
    void Follow();
    /// The same after a change of the groups.
    void Adapt();

    // For functions that move the view. False if scripts have asked for something else meanwhile.
    /// Stands there at once, and not beyond the end; or just at the end.
    bool Show(double aPlace, bool aIsEnd = false);
    bool Pass();

    /// Fills an item of the group only to see how long it is.
    void Try(const Line &aLine);
    void FillAgain(const ItemPointer &aItem);
    /// What is behind the line stays where it is, or what is before it.
    void Learn(const Line &aLine, float aLength, bool aStaysBelow);
    /// A finger or a flight that moves the content goes on as if nothing had happened.
    void MoveContent(double aForward);
    void Extend(Engine::Rect &aReach) const override;
    void SetAlong(int aAxis, float aPosition) override;

    Quillmark::UI::Filling mFilling{*this};
    FadeIns mFades{*this};
    /// Where the list begins, and where its content does.
    double mBegin = 0, mOrigin = 0;

private:
    Engine::LineGroup *ContentLine() const;
    /// Why the content can't work; empty if it can.
    std::string FindFault() const;
    bool Open();
    /// The content of a copy, as its template has it.
    void Restore();
    /// How far from the list's start a view begins that shows the item first.
    double StartOf(int32_t aGroup, int32_t aItem) const;
    void ClearLive();
    void ForgetCallbacks();
    int32_t Checked(const char *aMethod, int32_t aCount) const;

    void Settle() { Settle(std::exchange(mGrown, 0)); }
    bool Match();
    void FollowReached();
    bool AddLine(const Line &aLine, bool aFirst);
    ItemPointer AddItem(int32_t aGroup, int32_t aId, bool aFirst);
    ItemPointer TakeFilled(int32_t aGroup, int32_t aId, Engine::RectTransform &aParent);
    void Write(const ItemPointer &aItem);
    bool HaveResized();

    Quillmark::UI::Axis mAxis{true};
    float mSpacing = 0; // between groups
    GroupStock mStock;
    GroupPlaces mPlaces;
    std::vector<std::shared_ptr<GroupRecord>> mGroups, mShown; // as handed in last, and as shown
    LiveGroups mLive{mStock, mPlaces};
    int32_t mReached = 0;
    Step mWay;
    bool mIsBuilding = false, mPlaysReset = false, mPlaysFadeIn = false; // as the last `Refresh` has said
    double mGrown = 0; // how much longer lines above the view are than was known at the last `Settle`
    // What the last pass has seen: from where on, how much, and how far beyond the end.
    double mSeenStart = 0;
    float mSeenLength = 0;
    double mSeenBeyond = 0;
};
}
