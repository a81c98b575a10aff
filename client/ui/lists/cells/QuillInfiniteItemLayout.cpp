/*
 * Shows a long list by a few items that are reused while it scrolls. `SetParam` and `SetTotalNum`
 * let `Lay` size the content; then `Show` works out the window of indices, hides what has left it,
 * turns `items` round and gives the script, through `Hand`, those not yet filled. `mWindow` and
 * `mFilled` tell which indices the items stand for and which are filled, and changes to them run
 * through `mFilling`. Items with a tweener can wait in `mEntrants`, from where the routine `Enter`
 * starts them step by step until `mEntry` changes.
 */
#include "client/ui/lists/cells/QuillInfiniteItemLayout.h"

#include "client/core/Log.h"
#include "client/lua/LuaGlobalState.h"
#include "client/ui/binding/LuaPart.h"
#include "client/ui/tween/TweenPosition.h"
#include "client/ui/tween/ValueTweens.h"
#include "engine/core/Describe.h"
#include "engine/scene/Routine.h"

#include <algorithm>
#include <array>
#include <cmath>

using namespace Engine;
using Quillmark::Framework::Log;
using Quillmark::Framework::LuaIntegration::LuaGlobalState;

namespace Quillmark::UI
{
using Grid = QuillInfiniteItemLayout;

static const auto animationTypes = Describe<AnimationType>("Quillmark.UI.AnimationType")
                                       .Members<AnimationType::None, AnimationType::Postion, AnimationType::Alpha,
                                                AnimationType::Roation, AnimationType::Scale>();
static const auto modes = Describe<Mode>("Quillmark.UI.Mode").Members<Mode::Single, Mode::Multi>();
static const auto param = Describe<InfiniteLayoutCallBackParam>("Quillmark.UI.InfiniteLayoutCallBackParam")
                              .Members<&InfiniteLayoutCallBackParam::tblParts, &InfiniteLayoutCallBackParam::startIndex,
                                       &InfiniteLayoutCallBackParam::endIndex>()
                              .Constructor();
static const auto description =
    Describe<Grid, Component>("Quillmark.UI.QuillInfiniteItemLayout")
        .Members<&Grid::lua_adapter, &Grid::scrollRect, &Grid::orientation, &Grid::cellSizeWidth, &Grid::cellSizeHeight,
                 &Grid::spacingHeight, &Grid::spacingWidth, &Grid::paddingX, &Grid::paddingY, &Grid::nRawOrColumnNum,
                 &Grid::flexible, &Grid::items, &Grid::leftAffluence, &Grid::rightAffluence>()
        .Members<&Grid::isAnimation, &Grid::isReverseDirection, &Grid::animationType, &Grid::mode, &Grid::duration,
                 &Grid::elementIntervalTime, &Grid::delayTime, &Grid::tweenPostion, &Grid::fromAlpha, &Grid::toAlpha,
                 &Grid::fromRoation, &Grid::toRoation, &Grid::fromScale, &Grid::toScale>()
        .Members<&Grid::SetParam, &Grid::SetTotalNum, &Grid::Refresh, &Grid::JumpToIndex, &Grid::GetDirection,
                 &Grid::setScrollEnable, &Grid::getCurrentRowOrColumnIndex, &Grid::PlayEnterAnimation,
                 &Grid::StopAllAnimation, &Grid::EventDelegateCallBack>();

void Grid::FindView()
{
    if (!scrollRect) scrollRect = Owner().Get<ScrollRect>();
}

RectTransform *Grid::Content() const
{
    SceneObject *content = scrollRect ? scrollRect->Content.Get() : nullptr;
    return content ? &content->MakeRect() : nullptr;
}

bool Grid::HasSizes() const
{
    constexpr float LEAST = 1; // or a view would hold any number of lines
    const Vector2 all = Cell() + Step() + Padding();
    return Way().Along(Step()) >= LEAST && std::isfinite(all.x) && std::isfinite(all.y);
}

// Rounds up, in 64 bits because the sum can pass `int32_t`: 10 items at 3 per line give 12 / 3 = 4
// lines, and no items give 0.
int32_t Grid::Lines() const { return HasSizes() ? int32_t((int64_t(mTotal) + PerLine() - 1) / PerLine()) : 0; }

int32_t Grid::getCurrentRowOrColumnIndex() const
{
    const RectTransform *content = Content();
    const int32_t lines = Lines();
    if (!content || lines == 0) return 0;
    const double start = Way().ViewStart(*content), rounding = 0.01 + start * 1e-7;
    return int32_t(std::clamp((start + rounding) / double(Way().Along(Step())), 0.0, lines - 1.0));
}

Grid::Window Grid::InView() const
{
    const int64_t lines = Lines(), line = getCurrentRowOrColumnIndex();
    if (lines == 0) return {};
    const auto fitting = int64_t(std::ceil(ViewLength() / Way().Along(Step())));
    const int64_t start = std::clamp<int64_t>(line * PerLine() - leftAffluence, 0, mTotal);
    const int64_t end =
        std::clamp<int64_t>(std::min(line + fitting + rightAffluence, lines) * PerLine(), start, mTotal);
    return {int32_t(start), int32_t(end)};
}

int32_t Grid::Checked(int32_t aCount, std::string_view aMethod) const
{
    if (aCount < 0) Log::Warn(CallName(aMethod) + ": there can't be " + std::to_string(aCount) + " items");
    return std::max(aCount, 0);
}

void Grid::SetParam(SceneObject *aObjCopy, const Fill &aFuncCallBack, int32_t aCount, bool)
{
    if (!aObjCopy) return Log::Warn(CallName("SetParam") + ": there is no item to copy");
    if (!aObjCopy->Get<LuaPart>())
        Log::Warn(CallName("SetParam") + ": \"" + aObjCopy->Name() + "\" has no LuaPart, so scripts can't fill it");
    mTotal = Checked(aCount, "SetParam");
    // Has to come before `Refresh`, as the window is worked out from the content's size and the
    // line length set here.
    Lay("SetParam");
    mFilling.Do(
        [this, original = Ref(aObjCopy), aFuncCallBack]
        {
            // `Park` files the items under the old template, so it must run before `mTemplate`
            // changes.
            if (mTemplate != original) Park();
            mTemplate = original;
            mFill = aFuncCallBack;
            mFilling.Renew();
        });
    Refresh(isAnimation);
}

void Grid::SetTotalNum(int32_t aTotalNum)
{
    mTotal = Checked(aTotalNum, "SetTotalNum");
    Lay("SetTotalNum");
    Refresh(isAnimation);
}

// The holder is inactive, so items parked under it stay hidden whatever their own state. One that
// has ended is made again; without content the result is null.
SceneObject *Grid::HolderOf(const Ref<SceneObject> &aTemplate)
{
    Ref<SceneObject> &holder = mHolders[aTemplate];
    RectTransform *content = Content();
    if (!holder && content)
    {
        holder = SceneObject::Make(aTemplate ? aTemplate->Name() : "Items", content);
        holder->SetActive(false);
    }
    return holder.Get();
}

void Grid::Park()
{
    EndEntry();
    mEntrants.clear();
    const auto parked = std::exchange(items, {});
    if (parked.empty()) return;
    SceneObject *holder = HolderOf(mTemplate);
    for (const Ref<RectTransform> &item : parked)
        if (item && holder) item->SetParent(&holder->Transform(), false);
}

void Grid::Lay(std::string_view aMethod)
{
    FindView();
    RectTransform *content = Content();
    if (!content) return Log::Warn(CallName(aMethod) + ": there is no scroll rect with content");
    if (!HasSizes()) Log::Warn(CallName(aMethod) + ": its items have no proper size, so none is shown");

    const auto pins = [content] { return std::array{content->AnchorMin(), content->AnchorMax(), content->Pivot()}; };
    const auto before = pins();
    Way().Prepare(*scrollRect);
    if (pins() != before) Way().SetViewStart(*scrollRect, 0); // its position counted from other anchors
    const float step = Way().Across(Step()), start = Way().ViewStart(*content);
    const int32_t perLine = PerLine();
    if (flexible)
    {
        // A breadth of 350 with a step of 110 gives 3 items in a line. Where not even one fits, or
        // the step is below 1, it is 1.
        const float room = Way().Across(content->Size());
        nRawOrColumnNum = step >= 1 && room >= step ? int32_t(room / step) : 1;
    }
    // The last item has no spacing behind it: 10 lines with a step of 60, a spacing of 10 and no
    // padding take 590.
    const auto extent = [](float aPadding, double aStep, float aSpacing, int32_t aCount)
    { return float(std::max(0.0, aPadding + aStep * aCount - (aCount > 0 ? aSpacing : 0))); };
    const Vector2 spacing{spacingWidth, spacingHeight};
    const float across = flexible ? Way().Across(content->Size())
                                  : extent(Way().Across(Padding()), step, Way().Across(spacing), PerLine());
    content->SetSize(
        Way().Size(extent(Way().Along(Padding()), Way().Along(Step()), Way().Along(spacing), Lines()), across));

    // Whoever turns the phone goes on to see the same items.
    if (flexible && perLine != PerLine() && start > 0)
    {
        const float end = std::max(Way().Along(content->Size()) - ViewLength(), 0.0f);
        Way().SetViewStart(*scrollRect, std::min(start * float(perLine) / float(PerLine()), end));
    }

    scrollRect->OnChanged.Clear();
    scrollRect->OnChanged.Keep(Bind(this, &Grid::OnScrolled));
}

void Grid::Refresh(bool aIsAnimation)
{
    mFilling.Do(
        [this, aIsAnimation]
        {
            mFilled = {};
            Show(true, aIsAnimation);
        },
        aIsAnimation);
}

void Grid::JumpToIndex(int32_t aIndex)
{
    if (aIndex <= 0) return Console::Error("Lua indx start 1 参数索引 = " + std::to_string(aIndex));
    if (aIndex > mTotal) return Console::Error("Lua indx 超出最大数量 = " + std::to_string(mTotal));
    RectTransform *content = Content();
    if (!content || Lines() == 0) return;

    const double step = Way().Along(Step()), length = Way().Along(Cell()), padding = Way().Along(Padding()),
                 view = ViewLength();
    const int32_t line = (aIndex - 1) / PerLine();
    const double start = step * line;
    const double atEnd = padding + start + length - view; // where it is the last in view
    double place = start;
    // Sideways, the item begins in the middle of the view, or nearer to its start if the other
    // half is too short for it. With a step of 60, a cell of 50, a view of 300 and no padding,
    // item 50 gives max(2940 - 150, 2690) = 2790.
    if (!Way().IsVertical()) place = std::min(std::max(start - view / 2, atEnd), padding + start);
    else if (std::max(aIndex / PerLine(), 1) + std::ceil(view / step) - 1 > Lines()) place = atEnd;
    const double end = Way().Along(content->Size()) - view;
    const auto target = float(std::max(std::min(place, end), 0.0));
    if (Way().CanGo(*scrollRect, target))
    {
        scrollRect->StopMovement();
        Way().SetViewStart(*scrollRect, target);
    }
    // Unlike `Refresh`, this keeps `mFilled`, so only items new to the window are filled. Being
    // forced, it also ends movements that still run.
    mFilling.Do([this] { Show(true, false); });
}

void Grid::setScrollEnable(bool aIscanScroll)
{
    if (scrollRect) (Way().IsVertical() ? scrollRect->IsVertical : scrollRect->IsHorizontal) = aIscanScroll;
}

void Grid::EventDelegateCallBack() const { Console::Error("EventDelegateCallBack"); }

void Grid::Show(bool aForced, bool aAnimated)
{
    if (!Content()) return;
    const Window window = InView();
    // The same window is gone through again if its filling was broken off, as `mFilled` is empty
    // then.
    if (window == mWindow && window == mFilled && !aForced) return;
    const bool haveEntry = aAnimated || (!aForced && IsEntering());
    if (aForced) EndEntry();
    if (aAnimated) mEntrants.clear();
    // Must come before `Turn`, while `items` still matches the old `mWindow`.
    for (size_t i = 0; i < mWindow.Size() && i < items.size(); ++i)
        if (RectTransform *item = items[i].Get(); item && !window.Has(mWindow.Start + int32_t(i)))
        {
            Finish(item);
            LuaPart::PutAway(item->Owner());
        }
    Turn(window);

    const size_t most = window.Size(); // at the beginning, all are filled; while it scrolls, usually one line
    LuaTable parts = LuaGlobalState::NewTable(mFilled.Size() == 0 ? most : std::min(most, size_t(PerLine())));
    for (int32_t index = window.Start; index < window.End && !mFilling.IsOver(); ++index)
    {
        const auto place = size_t(index - window.Start);
        if (place >= items.size()) break;
        RectTransform *item = items[place].Get();
        if (item && mFilled.Has(index)) continue;

        if (item) Finish(item);
        else items[place] = item = MakeItem();
        if (!item) break;
        // Before `Join`, which takes the item's present place as the end of its movement.
        Place(*item, index);
        auto *tweener = haveEntry ? item->Owner().Get<UITweener>() : nullptr;
        if (tweener) Join(*item, *tweener);
        item->Owner().SetActive(!tweener);
        auto *part = item->Owner().Get<LuaPart>();
        if (!part) continue;
        mFilling.Begin(item->Owner(), index);
        part->ClearItems();
        parts.Set(std::to_string(index + 1), part->GetLuaTableParts());
    }
    if (mFilling.IsOver())
    {
        // What was gathered is dropped. With `mFilled` empty, the next `Show` doesn't return
        // early, and fills the whole window.
        mFilled = {};
        return mFilling.Do([this, aAnimated] { Show(false, aAnimated); });
    }

    Hand(parts);
    mFilled = window;
    if (aAnimated) BeginEntry();
}

void Grid::Turn(const Window &aWindow)
{
    if (items.size() < aWindow.Size()) items.resize(aWindow.Size());
    const std::ptrdiff_t way = aWindow.Start - mWindow.Start, count = std::ssize(items);
    mWindow = aWindow;
    // From 10 to 12 with 6 items, the first 2 go to the back, for 16 and 17, and the item of 12
    // comes to the front. Back by 1, it turns by (-1 + 6) % 6 = 5, so the last comes first. A jump
    // of `count` or more shares no items and needs no turn; the check also keeps an empty vector
    // from a division by 0.
    if (std::abs(way) < count) std::rotate(items.begin(), items.begin() + (way + count) % count, items.end());
}

RectTransform *Grid::MakeItem() const
{
    RectTransform *content = Content();
    if (!content) return nullptr;
    const auto found = mHolders.find(mTemplate);
    if (found != mHolders.end() && found->second)
        if (Engine::Transform *waiting = found->second->Transform().Child(0))
        {
            waiting->SetParent(content, false);
            return &waiting->Owner().MakeRect();
        }
    if (mTemplate) return &SceneObject::Copy(*mTemplate, content)->MakeRect();
    Log::Warn(CallName("SetParam") + " has given no item to copy, or that has ended");
    return nullptr;
}

void Grid::Place(RectTransform &aItem, int32_t aIndex) const
{
    const RectTransform *content = Content();
    if (!content) return;
    if (aItem.Size() != Cell()) aItem.SetSize(Cell());
    const Vector2 cells = Way().Size(float(aIndex / PerLine()), float(aIndex % PerLine()));
    const Vector2 corner = Padding() + cells * Step() + Cell() * Vector2(aItem.Pivot().x, 1 - aItem.Pivot().y);
    aItem.SetLocalPosition({content->Rect().Position.x + corner.x, content->Rect().Max().y - corner.y, 0});
}

void Grid::Hand(const LuaTable &aParts) const
{
    if (mFill.IsGone()) return;
    mParam->tblParts = aParts;
    // The window from 10 to before 16 becomes 11 to 16 for the script, which counts from 1 and
    // includes the last.
    mParam->startIndex = mWindow.Start + 1;
    mParam->endIndex = mWindow.End;
    Guard([this] { return "the filling of " + ToText(); }, [this] { mFill(mParam); });
    mParam->tblParts = {};
}

int32_t Grid::IndexOf(const Ref<RectTransform> &aItem) const
{
    const auto found = std::ranges::find(items, aItem);
    // An item that isn't found gets the place behind `items`. `Turn` keeps these at least as many
    // as the window holds, so that place fails the check, as those of spare items do.
    const int32_t index = mWindow.Start + int32_t(found - items.begin());
    return index < mWindow.End ? index : -1;
}

void Grid::BeginEntry()
{
    const int32_t entry = ++mEntry;
    for (Entrant &entrant : mEntrants)
    {
        const int32_t index = IndexOf(entrant.Item);
        entrant.IsWaiting = entrant.Item && index >= 0;
        if (!entrant.IsWaiting) continue;
        Place(*entrant.Item, index); // its last movement may not have ended
        Prepare(entrant);
    }
    if (IsActive() && !mEntrants.empty()) Start(Enter(entry)); // a hidden list begins when it is shown
}

void Grid::Join(RectTransform &aItem, UITweener &aTweener)
{
    // Items are reused for other indices, so an older entry of the same item has to go, or it
    // would be started twice.
    std::erase_if(mEntrants, [&](const Entrant &aEntrant) { return aEntrant.Item == Ref(&aItem); });
    Prepare(*mEntrants.insert(isReverseDirection ? mEntrants.begin() : mEntrants.end(), {&aItem, &aTweener, true}));
}

void Grid::Prepare(const Entrant &aEntrant)
{
    // Only a tween whose class fits `animationType` gets the list's values; otherwise it keeps its
    // own, as it does with `None`.
    const auto set = [&]<class T>(AnimationType aType, T *aTween, const auto &aFrom, const auto &aTo)
    {
        if (animationType != aType || !aTween) return;
        aTween->from = aFrom;
        aTween->to = aTo;
        aTween->delay = delayTime;
        aTween->duration = duration;
    };
    UITweener *tweener = aEntrant.Tweener.Get();
    if (tweener) tweener->ignoreTimeScale = true; // a halted game's list would stay empty
    const Vector3 place{aEntrant.Item->AnchoredPosition(), 0};
    set(AnimationType::Postion, dynamic_cast<TweenPosition *>(tweener), place + tweenPostion, place);
    set(AnimationType::Alpha, dynamic_cast<TweenAlpha *>(tweener), fromAlpha, toAlpha);
    set(AnimationType::Roation, dynamic_cast<TweenRotation *>(tweener), fromRoation, toRoation);
    set(AnimationType::Scale, dynamic_cast<TweenScale *>(tweener), fromScale, toScale);
}

Routine Grid::Enter(int32_t aEntry)
{
    // Goes on while the last items still move, not just while some wait, so those that join by
    // scrolling get their turn, too.
    while (aEntry == mEntry && IsEntering())
    {
        mFilling.Do([this] { BeginNext(); });
        co_await RealSeconds(elementIntervalTime > 0 ? elementIntervalTime : 0);
    }
}

void Grid::BeginNext()
{
    constexpr double LATE = 0.1; // a movement ends some frames after its time
    for (int32_t left = mode == Mode::Multi ? PerLine() : 1; left > 0;)
    {
        const auto next = std::ranges::find_if(mEntrants, &Entrant::IsWaiting);
        if (next == mEntrants.end()) return;
        // Cleared before the checks, or an item that has ended would be found again without end.
        // Such an item doesn't use up a place in this step.
        next->IsWaiting = false;
        if (!next->Item) continue;
        --left;
        next->Item->Owner().SetActive(true);
        if (!next->Tweener) continue;
        next->Arrival = Time::UnscaledNow() + next->Tweener->GetTweenTime() + LATE;
        next->Tweener->ResetToBeginning();
        next->Tweener->Play(true, "", true);
    }
}

void Grid::Finish(Entrant &aEntrant)
{
    if (aEntrant.Tweener && aEntrant.IsOnItsWay()) aEntrant.Tweener->ResetToEnd();
    aEntrant.Arrival = 0;
    if (std::exchange(aEntrant.IsWaiting, false) && aEntrant.Item) aEntrant.Item->Owner().SetActive(true);
}

void Grid::Finish(const Ref<RectTransform> &aItem)
{
    const auto entrant = std::ranges::find(mEntrants, aItem, &Entrant::Item);
    if (entrant != mEntrants.end()) Finish(*entrant);
}

void Grid::EndEntry()
{
    // Makes `Enter` stop when it next compares numbers. The entrants stay in their list, from
    // which `PlayEnterAnimation` can start them again.
    ++mEntry;
    for (Entrant &entrant : mEntrants) Finish(entrant);
}

void Grid::OnEnable()
{
    // `OnDisable` ends the entry, so what waits here was prepared while the list was hidden.
    if (std::ranges::any_of(mEntrants, &Entrant::IsWaiting)) PlayEnterAnimation();
}

void Grid::OnDisable() { StopAllAnimation(); }
}
