/*
 * Lays out sections, each a separator object with a grid of items behind it, and fills only the
 * items near the view. Scripts add, resize and remove sections by their separator. A pass in Show
 * places the separators if it is forced or the number of sections has changed, then Look turns the
 * view into stretches of items in mInView, and these are filled in order. Look needs at least one
 * section and up-to-date mSections, so Show leaves early without sections and places them first.
 */
#include "client/ui/lists/items/ScrollViewAutoWithSeparator.h"

#include "engine/core/Console.h"
#include "engine/core/Describe.h"

#include <cmath>

using namespace Engine;

namespace Quillmark::Framework::UI_v2
{
static const auto description =
    Describe<ScrollViewAutoWithSeparator, ItemScroll>("Quillmark.Framework.UI_v2.ScrollViewAutoWithSeparator")
        .Members<&ScrollViewAutoWithSeparator::mArrangeType, &ScrollViewAutoWithSeparator::mGroupItemCount,
                 &ScrollViewAutoWithSeparator::mSpacingHorizontal, &ScrollViewAutoWithSeparator::mSpacingVertical>()
        .Members<&ScrollViewAutoWithSeparator::SetUpdateFunction, &ScrollViewAutoWithSeparator::CreateSeparator,
                 &ScrollViewAutoWithSeparator::SetSeparatorItemCount, &ScrollViewAutoWithSeparator::DestroySeparator,
                 &ScrollViewAutoWithSeparator::UpdateItem, &ScrollViewAutoWithSeparator::Clear,
                 &ScrollViewAutoWithSeparator::Clean>();

void ScrollViewAutoWithSeparator::OnCreate()
{
    for (const int32_t child : {0, 1})
        if (Engine::Transform *templete = Content ? Content->Transform().Child(child) : nullptr)
            templete->Owner().SetActive(false);
}

bool ScrollViewAutoWithSeparator::SetUp()
{
    if (!HasContent()) return false;
    RectTransform *item = FindTemplate(&Content->Transform()),
                  *separator = item ? FindTemplate(&Content->Transform(), 1) : nullptr;
    if (!separator) return false;
    // At least 1, because LinesOf and Show divide by it.
    mColumns = Checked(mGroupItemCount, "mGroupItemCount", 1, 1000);
    mSpacing = {Quillmark::UI::Finite(mSpacingHorizontal), Quillmark::UI::Finite(mSpacingVertical)};
    mItemSpaceSize = Pin(*item, mSpacing, LEAST_ROOM);
    mSeparatorSize = Pin(*separator, mSpacing);
    mSeparatorTemplete = &separator->Owner();
    Run(mArrangeType, mItemSpaceSize * 2.0f);
    mItems.Use(ItemPool(&item->Owner(), &Content->MakeRect()));
    return true;
}

void ScrollViewAutoWithSeparator::SetUpdateFunction(const UpdateItemFunction &aFunc, bool aUpdate)
{
    mUpdateItemFunction = aFunc;
    mFilling.Renew();
    if (aUpdate) UpdateContent(true);
}

SceneObject *ScrollViewAutoWithSeparator::CreateSeparator(int32_t aItemCount)
{
    if (!IsReady()) return nullptr;
    SceneObject *separator = SceneObject::Copy(*mSeparatorTemplete, &Content->Transform());
    // The number is never used again, even after a section is destroyed, so items of an old
    // section can't be taken for those of a new one. The name below only counts the sections there
    // are now and may repeat.
    mSeparatorInfos.push_back({separator, Checked(aItemCount, "CreateSeparator"), ++mLastNumber});
    separator->SetName("Separator_" + std::to_string(mSeparatorInfos.size()));
    mFilling.Begin(*separator, mLastNumber);
    Place(*separator, mSpacing);
    separator->SetActive(true);
    return separator;
}

std::vector<ScrollViewAutoWithSeparator::SeparatorInfo>::iterator
ScrollViewAutoWithSeparator::Find(const SceneObject *aSeparator)
{
    // Without the test for null, a null argument would match a section whose separator object no
    // longer exists.
    return std::ranges::find_if(mSeparatorInfos, [&](const SeparatorInfo &aInfo)
                                { return aSeparator && aInfo.Separator.Get() == aSeparator; });
}

void ScrollViewAutoWithSeparator::SetSeparatorItemCount(const SceneObject *aSeparator, int32_t aCount)
{
    const auto info = Find(aSeparator);
    if (info == mSeparatorInfos.end()) return;
    info->ItemCount = Checked(aCount, "SetSeparatorItemCount");
    UpdateContent(true);
}

void ScrollViewAutoWithSeparator::DestroySeparator(const SceneObject *aSeparator)
{
    const auto info = Find(aSeparator);
    if (info == mSeparatorInfos.end()) return;
    if (mSeparatorInfos.size() == 1) return Clear();
    // Copied because erase makes the iterator invalid, while the object is still needed below.
    const Ref<SceneObject> separator = info->Separator;
    mSeparatorInfos.erase(info);
    separator->SetActive(false);
    Destroy(separator);
    UpdateContent(true);
}

void ScrollViewAutoWithSeparator::UpdateItem() { UpdateContent(true); }

void ScrollViewAutoWithSeparator::SetContentPosition(float aPosition)
{
    if (mSeparatorInfos.empty()) return;
    MoveTo(aPosition);
    UpdateContent(true);
}

void ScrollViewAutoWithSeparator::Clear()
{
    // The list is emptied before the first object goes, so whatever runs during the loop finds no
    // sections.
    for (const SeparatorInfo &info : std::exchange(mSeparatorInfos, {}))
        if (info.Separator)
        {
            info.Separator->SetActive(false);
            Destroy(info.Separator);
        }
    ShowNothing();
    UpdateContent(true);
}

bool ScrollViewAutoWithSeparator::Clean()
{
    mUpdateItemFunction = nullptr;
    Clear();
    return true;
}

// A section is as long as its header and its lines, and its start follows from those before it, so
// lengths are set in order. With a header of 50, lines of 110, two columns and a margin of 10,
// sections of 5 and 3 items have 3 and 2 lines, are 380 and 270 long, and their separators lie at
// 10 and 390.
void ScrollViewAutoWithSeparator::PlaceSeparators()
{
    const float header = mAxis.Along(mSeparatorSize), line = mAxis.Along(mItemSpaceSize);
    const auto count = int32_t(mSeparatorInfos.size());
    mSections.Assign(count, header);
    for (int32_t i = 0; i < count; ++i)
    {
        const SeparatorInfo &info = mSeparatorInfos[size_t(i)];
        mSections.Set(i, header + line * float(LinesOf(info)));
        const double start = mAxis.Along(mSpacing) + mSections.Start(i);
        if (info.Separator) Place(*info.Separator, mAxis.PositionOf(float(start), mAxis.Across(mSpacing)));
    }
}

void ScrollViewAutoWithSeparator::Look()
{
    const double margin = mAxis.Along(mSpacing), header = mAxis.Along(mSeparatorSize),
                 length = mAxis.Along(mItemSpaceSize);
    // The player can go half a line either way before the next pass.
    const double from = ViewStart() - length / 2, to = ViewStart() + ViewLength() + length * 2;
    auto section = size_t(std::max(mSections.At(from - margin), 0));
    double place = margin + mSections.Start(int32_t(section)) + header;
    // An empty section has no last line, so the limit is held at 0 to keep the clamp's range
    // valid.
    const double most = std::max(LinesOf(mSeparatorInfos[section]) - 1, 0);
    auto line = int32_t(std::clamp((from - place) / length, 0.0, most));
    // Limits how many lines a pass shows, whatever the sections look like: a view of 400 with
    // lines of 110 gives 4 + 2 = 6.
    int32_t left = int32_t(std::ceil(ViewLength() / length)) + 2;
    place += line * length;

    mInView.clear();
    bool isAtEnd = false;
    while (true)
    {
        const SeparatorInfo &info = mSeparatorInfos[section];
        // Takes the lines that begin before the far limit, but no more than the section or the
        // allowance has left. In the example of PlaceSeparators, with a view of 400 at 0, the
        // limit is 620: section 0 gives 3 lines from 60 to 390, section 1 starts its lines at 440
        // and gives 2 up to 660.
        const int32_t all = LinesOf(info) - line,
                      lines = std::min(left, int32_t(std::clamp(std::ceil((to - place) / length), 0.0, double(all))));
        const int32_t first = line * mColumns;
        if (lines > 0) mInView.push_back({section, first, std::min(first + lines * mColumns, info.ItemCount), place});
        place += lines * length;
        left -= lines;
        isAtEnd = lines == all && section + 1 == mSeparatorInfos.size();
        if (isAtEnd || lines < all || left == 0 || place > to) break;
        ++section;
        line = 0;
        place += header;
    }
    // Short of the list's end, the content reaches just one line beyond the lines found, and
    // mRoomBehind holds what is still to come. At the end only the margin is added: 660 + 10 =
    // 670, and nothing is left behind.
    const double end = place + (isAtEnd ? margin : length);
    mAxis.SetLength(Content->MakeRect(), float(end));
    mRoomBehind = float(std::max(margin + mSections.Total() + margin - end, 0.0));
}

bool ScrollViewAutoWithSeparator::Show(bool aForce)
{
    if (mSeparatorInfos.empty()) mItems.HideAll();
    if (mSeparatorInfos.empty() || !IsReady()) return true;
    const float length = mAxis.Along(mItemSpaceSize);
    const bool isOrphaned = mUpdateItemFunction && mUpdateItemFunction.IsGone();
    if (!aForce && (isOrphaned || !HasMoved(length / 2))) return true;
    if (aForce) mItems.Outdate();
    NoteView();
    // A section made by CreateSeparator shows up here as a differing count, even in a pass that
    // isn't forced.
    if (aForce || size_t(mSections.Count()) != mSeparatorInfos.size()) PlaceSeparators();
    Look();
    if (mInView.empty())
    {
        mItems.HideAll();
        return true;
    }

    const Stretch &last = mInView.back();
    // One range is enough for several sections, since the section's number sits above the lower 32
    // bits and grows along the list: any item of section 2 comes before item 0 of section 3.
    mItems.Keep(NumberOf(mSeparatorInfos[mInView.front().Section], mInView.front().First),
                NumberOf(mSeparatorInfos[last.Section], last.End));
    if (IsOver()) return false;
    for (const Stretch &stretch : mInView)
    {
        // A copy, since the callback may add or remove sections and so move the vector's elements.
        const SeparatorInfo info = mSeparatorInfos[stretch.Section];
        for (int32_t index = stretch.First; index < stretch.End; ++index)
        {
            // Stretches start at the start of a line, so this division counts whole lines: with
            // two columns and First 2, item 5 lies one line further on, in column 1.
            const double place = stretch.Start + double((index - stretch.First) / mColumns) * length;
            const float across = mAxis.Across(mSpacing) + float(index % mColumns) * mAxis.Across(mItemSpaceSize);
            ShowItem(mItems, NumberOf(info, index), index, mAxis.PositionOf(float(place), across),
                     [&](SceneObject *aItem) { mUpdateItemFunction(info.Separator.Get(), index, aItem); });
            if (IsOver()) return false;
        }
    }
    mItems.Settle();
    return !IsOver();
}
}
