/*
 * Shows rows of differing heights in a scroll rect, with objects only for those in view. SetParam
 * checks its input and leads to Begin, which asks the script for the heights, sizes the content,
 * goes to its end and calls Show. Scrolling calls Show again, which puts away the rows that left
 * and adds those that came, copying the template only when no row that was put away can serve.
 * Both ways in go through mFilling; its IsOver is looked at after calls into scripts, as these may
 * begin the table anew.
 */
#include "client/ui/lists/cells/QuillTableView.h"

#include "client/core/Log.h"
#include "client/ui/binding/LuaPart.h"
#include "client/ui/lists/rows/Axis.h"
#include "engine/core/Describe.h"

#include <algorithm>
#include <optional>

using namespace Engine;
using Quillmark::Framework::Log;
using Quillmark::UI::Axis;
using Quillmark::UI::LuaPart;
using Quillmark::UI::RowLengths;

namespace Quillmark::Lobby::UI
{
static const auto description =
    Describe<QuillTableView, Component>("Quillmark.Lobby.UI.QuillTableView")
        .Members<&QuillTableView::scrollRect, &QuillTableView::content, &QuillTableView::viewport,
                 &QuillTableView::enableLog, &QuillTableView::minHeight, &QuillTableView::totalCount,
                 &QuillTableView::SetParam>();

static constexpr Axis DOWN(true);

// What a template has set is kept. SetParam calls this again, so a scroll rect that was missing on
// creation can still be found.
void QuillTableView::FindView()
{
    if (!scrollRect) scrollRect = Owner().Get<ScrollRect>();
    if (!scrollRect) return;
    if (!content && scrollRect->Content) content = &scrollRect->Content->MakeRect();
    if (!viewport) viewport = &scrollRect->View();
}

void QuillTableView::SetParam(SceneObject *aItem, int32_t aTotalCount, int32_t aMinHeight, const Fill &aFillItemCB,
                              const GetHeight &aGetHeightCB)
{
    const auto warn = [this](const std::string &aWrong) { Log::Warn(CallName("SetParam") + ": " + aWrong); };
    FindView();
    if (!scrollRect || !content) return warn("there is no scroll rect with content");
    if (!aItem) return warn("there is no row to copy");
    if (!aItem->Get<LuaPart>()) warn("\"" + aItem->Name() + "\" has no LuaPart, so scripts can't fill it");
    constexpr int32_t MOST = 1'000'000; // as the script is asked about each
    // A count of -5 becomes 0, and 2'000'000 becomes 1'000'000; either is warned of, and the table
    // goes on.
    const int32_t count = std::clamp(aTotalCount, 0, MOST);
    if (count != aTotalCount) warn("there can't be " + std::to_string(aTotalCount) + " rows");
    if (aMinHeight <= 0) warn("rows can't be " + std::to_string(aMinHeight) + " units high");

    totalCount = count;
    if (aMinHeight > 0) minHeight = aMinHeight;
    mFilling.Do([this, original = Ref(aItem), aFillItemCB, aGetHeightCB]
                { Begin(original, aFillItemCB, aGetHeightCB); });
}

void QuillTableView::Begin(const Ref<SceneObject> &aItem, const Fill &aFill, const GetHeight &aGetHeight)
{
    // Each index is below 0 or above -1, so all rows leave.
    PutAway(0, -1);
    // The unused rows are copies of the former template, so they can't serve for another one.
    if (mTemplate != aItem)
        for (const Row &item : std::exchange(mUnused, {}))
            if (item) Destroy(&item->Owner()); // at the frame's end: a script may be at work in it
    mTemplate = aItem;
    mFill = aFill;
    mFilling.Renew();
    AskHeights(aGetHeight);
    // The script was just asked for heights and may have begun another table or removed these
    // objects, so all are looked at again.
    if (mFilling.IsOver() || !scrollRect || !content || !viewport) return;

    DOWN.Prepare(*scrollRect);
    const double length = mHeights.Total();
    DOWN.SetLength(*content, float(length));
    scrollRect->StopMovement();
    // With rows of 1000 units in a view of 300, the view starts at 700; rows shorter than the view
    // start at 0.
    DOWN.SetViewStart(*scrollRect, float(std::max(length - DOWN.ViewLength(*viewport), 0.0)));
    scrollRect->OnChanged.Keep(Bind(this, &QuillTableView::OnScrolled));
    mLast = -2; // whatever is in view, it is new
    Show();
}

/// None unless it is one.
static std::optional<float> HeightOf(const Value &aValue)
{
    constexpr double MOST = 1e6;
    float height = 0;
    // Not-a-number fails both comparisons, so it counts as no height. Zero is a valid one: Add
    // makes no object for such a row.
    const bool isNumber = !aValue.IsNone() && aValue.To(TypeOf<float>(), &height);
    return isNumber && height >= 0 && height <= MOST ? std::optional(height) : std::nullopt;
}

// The heights are gathered apart and moved in at the end, so a table that the script begins
// meanwhile isn't overwritten. Rows without a valid height keep minHeight, and one warning covers
// them all.
void QuillTableView::AskHeights(const GetHeight &aGetHeight)
{
    RowLengths heights;
    heights.Assign(totalCount, float(minHeight));
    int32_t wrong = 0;
    std::string first;
    for (int32_t index = 0; index < heights.Count(); ++index)
    {
        Value told;
        try
        {
            told = aGetHeight(index + 1);
        }
        catch (const std::exception &error)
        {
            const std::string_view text = error.what();
            // The first line of the error stands in for the height, so that the warning can show
            // it.
            told = text.substr(0, text.find('\n'));
        }
        if (mFilling.IsOver()) return;
        if (const auto height = HeightOf(told)) heights.Set(index, *height);
        else if (wrong++ == 0)
            first =
                "row " + std::to_string(index + 1) + " has no height, but " + (told.IsNone() ? "nil" : told.ToText());
    }
    if (wrong > 0) Log::Warn(CallName("SetParam") + ": " + first + "; rows like that: " + std::to_string(wrong));
    mHeights = std::move(heights);
}

void QuillTableView::Show()
{
    if (!content || !viewport) return;
    const double start = DOWN.ViewStart(*content), end = start + DOWN.ViewLength(*viewport);
    const int32_t first = std::max(mHeights.At(start), 0);
    int32_t last = mHeights.At(end);
    // A row that begins just where the view ends isn't seen: with a view from 0 to 300, row 3 at
    // 300 is left out.
    if (last > first && mHeights.Start(last) >= end) --last;
    if (first == mFirst && last == mLast) return;
    mFirst = first;
    mLast = last;

    PutAway(first, last);
    // Read before rows are added, as Add changes mUsed. If rows 5 to 8 are there and 3 to 9 are in
    // view, 9 is added, then 4 and 3. Without rows, the first loop adds them all.
    const int32_t head = mUsed.empty() ? first : mUsed.front().index,
                  tail = mUsed.empty() ? first - 1 : mUsed.back().index;
    // What scripts ask for begins the table anew.
    for (int32_t index = tail + 1; index <= last && !mFilling.IsOver(); ++index) Add(index, AddItemPos::TAIL);
    // Goes upwards, as each row is put at the front of mUsed, which has to stay in order of index.
    for (int32_t index = head - 1; index >= first && !mFilling.IsOver(); --index) Add(index, AddItemPos::HEAD);
}

void QuillTableView::PutAway(int32_t aFirst, int32_t aLast)
{
    const auto leaves = [&](const QuillTableViewCell &aCell) { return aCell.index < aFirst || aCell.index > aLast; };
    for (const QuillTableViewCell &cell : mUsed)
        if (cell.item && leaves(cell))
        {
            LuaPart::PutAway(cell.item->Owner());
            mUnused.push_back(cell.item);
        }
    // Cells whose object is gone leave the list too, but don't join the unused rows.
    std::erase_if(mUsed, leaves);
}

QuillTableView::Row QuillTableView::TakeItem(int32_t aIndex)
{
    while (!mUnused.empty())
    {
        const Row item = mUnused.back();
        mUnused.pop_back();
        if (!item) continue;
        item->Owner().SetActive(true);
        return item;
    }
    if (!mTemplate || !content) return nullptr;
    SceneObject &copy = *SceneObject::Copy(*mTemplate, content.Get());
    // The index counts from 0 here, and a row that is used again for another index keeps its name.
    copy.SetName("item" + std::to_string(aIndex));
    RectTransform &rect = copy.MakeRect();
    // Read before the anchors move: once both lie at 1, the size delta is the height itself, so
    // this value is put back.
    const float height = rect.Size().y;
    rect.SetPivot({rect.Pivot().x, 1}); // it may grow, downwards
    rect.SetAnchorMin({rect.AnchorMin().x, 1});
    rect.SetAnchorMax({rect.AnchorMax().x, 1});
    rect.SetSizeDelta({rect.SizeDelta().x, height});
    copy.SetActive(true);
    return &rect;
}

void QuillTableView::Add(int32_t aIndex, AddItemPos aPlace)
{
    if (mHeights.Length(aIndex) <= 0) return;
    const Row item = TakeItem(aIndex);
    if (!item || !content) return;
    const bool isHead = aPlace == AddItemPos::HEAD;
    mUsed.insert(isHead ? mUsed.begin() : mUsed.end(), {aIndex, item});
    item->SetSiblingIndex(isHead ? 0 : content->ChildCount());
    // Up is positive, so a row that starts at 250 lies at -250.
    item->SetAnchoredPosition({item->AnchoredPosition().x, float(-mHeights.Start(aIndex))});
    mFilling.Begin(item->Owner(), aIndex);
    const auto fill = [&]
    {
        auto *part = item->Owner().Get<LuaPart>();
        if (part) part->ClearItems();
        if (!mFill.IsGone()) mFill(aIndex + 1, part ? part->GetLuaTableParts() : LuaTable());
    };
    Guard([this] { return "the filling of " + ToText(); }, fill);
}
}
