#pragma once

#include "client/ui/lists/rows/Axis.h"
#include "client/ui/lists/rows/Filling.h"
#include "client/ui/tween/UITweener.h"
#include "client/ui/widgets/Orientation.h"
#include "engine/core/Time.h"
#include "engine/lua/LuaTable.h"

#include <algorithm>
#include <unordered_map>

namespace Quillmark::UI
{
/// What changes about items as they appear.
enum class AnimationType : int32_t
{
    None,
    Postion,
    Alpha,
    Roation,
    Scale,
};

/// Whether they appear one by one, or line by line.
enum class Mode : int32_t
{
    Single = 1,
    Multi,
};

/// What scripts fill items by; the same object for all calls of a list.
struct InfiniteLayoutCallBackParam
{
    /// The widgets of the items whose content is missing, by the items' numbers as texts: "1", "2". Gone after the
    /// call.
    Engine::LuaTable tblParts;
    /// The first and the last of all items that are there now.
    int32_t startIndex = 0, endIndex = 0;
};

/// A long list or grid of items of one size, beside a scroll rect: only those in view exist, and a margin. A script
/// fills them, all that need it in one call. Towards scripts, items count from 1.
class QuillInfiniteItemLayout : public Engine::Component
{
public:
    using Fill = Engine::Delegate<void(const std::shared_ptr<InfiniteLayoutCallBackParam> &aParam)>;

    /// For the script.
    Engine::LuaTable lua_adapter;
    /// Without one, that on the same object.
    Engine::Ref<Engine::ScrollRect> scrollRect;

    // These count from the next `SetParam` or `SetTotalNum` on.
    Orientation orientation = Orientation::Vertical;
    float cellSizeWidth = 50, cellSizeHeight = 50;
    float spacingHeight = 10, spacingWidth = 10;
    float paddingX = 0, paddingY = 0;
    /// Items in a line, across the way in which it scrolls.
    int32_t nRawOrColumnNum = 1;
    /// Has as many items in a line as there is room for.
    bool flexible = false;
    /// Items kept before the first line in view, and lines behind the last one.
    int32_t leftAffluence = 0, rightAffluence = 1;

    /// The first ones are those of the window, in its order.
    std::vector<Engine::Ref<Engine::RectTransform>> items;

    /// Whether items appear one after the other when the list begins: by the first `UITweener` of each. Those that come
    /// into view meanwhile join them.
    bool isAnimation = false;
    bool isReverseDirection = false;
    AnimationType animationType = AnimationType::None;
    Mode mode = Mode::Single;
    /// Seconds: of each item's movement, between two steps, and before each movement.
    float duration = 0.5f, elementIntervalTime = 0.5f, delayTime = 1;
    /// Where items come from, seen from their places.
    Engine::Vector3 tweenPostion{0, -150, 0};
    float fromAlpha = 0, toAlpha = 1;
    Engine::Vector3 fromRoation{}, toRoation{};
    Engine::Vector3 fromScale{}, toScale{1, 1, 1};

    /// Begins the list. Items of an earlier template wait until that one comes back.
    void SetParam(Engine::SceneObject *aObjCopy, const Fill &aFuncCallBack, int32_t aCount, bool aIsAni);
    void SetTotalNum(int32_t aTotalNum);
    /// Has all items filled again.
    void Refresh(bool aIsAnimation);
    void JumpToIndex(int32_t aIndex);

    /// As `Orientation` numbers them.
    int32_t GetDirection() const { return int32_t(orientation); }
    void setScrollEnable(bool aIscanScroll);
    /// The first line in view, from 0.
    int32_t getCurrentRowOrColumnIndex() const;

    /// Lets the items of the last beginning appear once more.
    void PlayEnterAnimation()
    {
        mFilling.Do([this] { BeginEntry(); });
    }
    /// Shows them as they are at the end.
    void StopAllAnimation()
    {
        mFilling.Do([this] { EndEntry(); });
    }
    void EventDelegateCallBack() const;

    void OnCreate() override { FindView(); }
    void OnEnable() override;
    void OnDisable() override;

private:
    /// A run of items, from the first to behind the last.
    struct Window
    {
        int32_t Start = 0, End = 0;

        size_t Size() const { return size_t(End - Start); }
        bool Has(int32_t aIndex) const { return aIndex >= Start && aIndex < End; }
        bool operator==(const Window &) const = default;
    };
    /// An item that appears by its movement, which a press may play, too.
    struct Entrant
    {
        Engine::Ref<Engine::RectTransform> Item;
        Engine::Ref<UITweener> Tweener;
        bool IsWaiting = false;
        double Arrival = 0; // in real time

        bool IsOnItsWay() const { return IsWaiting || Engine::Time::UnscaledNow() < Arrival; }
    };

    Axis Way() const { return Axis(orientation == Orientation::Vertical); }
    Engine::Vector2 Cell() const { return {cellSizeWidth, cellSizeHeight}; }
    /// From one item to the next.
    Engine::Vector2 Step() const { return Cell() + Engine::Vector2(spacingWidth, spacingHeight); }
    Engine::Vector2 Padding() const { return {paddingX, paddingY}; }
    int32_t PerLine() const { return std::max(nRawOrColumnNum, 1); }
    bool HasSizes() const;
    /// None without sizes.
    int32_t Lines() const;
    /// Of the view, along the list.
    float ViewLength() const { return Way().ViewLength(scrollRect->View()); }
    Engine::RectTransform *Content() const;
    Window InView() const;

    void FindView();
    int32_t Checked(int32_t aCount, std::string_view aMethod) const;
    /// Gives the content room for all items.
    void Lay(std::string_view aMethod);
    void OnScrolled(Engine::Vector2)
    {
        mFilling.Do([this] { Show(false, false); });
    }
    /// Brings the items to what is in view. If that is what it was, it does so only if forced.
    void Show(bool aForced, bool aAnimated);
    /// Items that stay in view stay what they are.
    void Turn(const Window &aWindow);
    Engine::RectTransform *MakeItem() const;
    void Place(Engine::RectTransform &aItem, int32_t aIndex) const;
    void Hand(const Engine::LuaTable &aParts) const;

    Engine::SceneObject *HolderOf(const Engine::Ref<Engine::SceneObject> &aTemplate);
    void Park();

    bool IsEntering() const { return std::ranges::any_of(mEntrants, &Entrant::IsOnItsWay); }
    /// It waits for its turn.
    void Join(Engine::RectTransform &aItem, UITweener &aTweener);
    void Prepare(const Entrant &aEntrant);
    void BeginEntry();
    Engine::Routine Enter(int32_t aEntry);
    void BeginNext();
    void EndEntry();
    /// It appears at once, or is at its end.
    static void Finish(Entrant &aEntrant);
    void Finish(const Engine::Ref<Engine::RectTransform> &aItem);
    /// None if it isn't in the window.
    int32_t IndexOf(const Engine::Ref<Engine::RectTransform> &aItem) const;

    Filling mFilling{*this};
    Engine::Ref<Engine::SceneObject> mTemplate;
    Fill mFill;
    int32_t mTotal = 0;
    Window mWindow;
    /// What scripts have filled.
    Window mFilled;

    std::shared_ptr<InfiniteLayoutCallBackParam> mParam = std::make_shared<InfiniteLayoutCallBackParam>();
    /// Under each, the items of a template wait that is not in use.
    std::unordered_map<Engine::Ref<Engine::SceneObject>, Engine::Ref<Engine::SceneObject>> mHolders;

    std::vector<Entrant> mEntrants; // in the order in which they appear
    int32_t mEntry = 0;
};
}
