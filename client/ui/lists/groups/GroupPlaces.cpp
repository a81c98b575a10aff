/*
 * Works out where the lines of each group lie along a list, and which line is at a given place.
 * mStarts holds the length of each group, from which their starts follow. Within a group, lines
 * lie at even steps until Learn is given a length; from then on the group keeps a step for each
 * line. Changes go through Measure, which brings mStarts up to date. Assign makes the groups, and
 * Set must give a group its shape before its lines are asked for.
 */
#include "client/ui/lists/groups/GroupPlaces.h"

#include <algorithm>
#include <utility>

namespace Quillmark::Framework::UI
{
void GroupPlaces::Assign(int32_t aGroups, float aSpacing)
{
    mGroups.clear();
    mGroups.resize(size_t(aGroups));
    mStarts.Assign(aGroups, 0);
    mSpacing = aSpacing;
}

// Groups that stay keep their shapes and learned lengths, but their starts are emptied, so each is
// measured again.
void GroupPlaces::Resize(int32_t aGroups)
{
    mGroups.resize(size_t(aGroups));
    mStarts.Assign(aGroups, 0);
    for (int32_t i = 0; i < aGroups; ++i) Measure(i);
}

// The shape is kept by address, so it must outlive its use here.
void GroupPlaces::Set(int32_t aGroup, const GroupShape &aShape, int32_t aFirstId, int32_t aItems)
{
    const Group old = std::exchange(mGroups[size_t(aGroup)],
                                    {.Shape = &aShape, .FirstId = aFirstId, .Items = aItems, .Own = nullptr});
    if (old.Own && aShape.ItemPerLine == 1)
        for (int32_t from = std::max(aFirstId - old.FirstId, 0); from < old.Own->Steps.Count(); ++from)
        {
            const int32_t to = old.FirstId + from - aFirstId;
            if (to >= aItems) break;
            // Steps include the spacing and Learn adds it again, so it is taken off here.
            if (old.Own->AreKnown[size_t(from)]) Learn({aGroup, to}, old.Own->Steps.Length(from) - aShape.Spacing);
        }
    Measure(aGroup);
}

void GroupPlaces::Measure(int32_t aGroup)
{
    const Group &group = mGroups[size_t(aGroup)];
    double length = 0;
    if (group.Items > 0)
    {
        const GroupShape &shape = *group.Shape;
        const double step = double(shape.ItemSize) + double(shape.Spacing);
        length = group.Own ? group.Own->Total : step * shape.Lines(group.Items);
        // No spacing follows the last line, but the space between groups follows the group. 4
        // lines of 100 with spacing 10, paddings of 5 and 20 between groups give 440 + 5 + 5 - 10
        // + 20 = 460. An empty group takes no room, not even its padding.
        length += double(shape.PaddingStart + shape.PaddingEnd - shape.Spacing + mSpacing);
    }
    mStarts.Set(aGroup, float(std::max(length, 0.0)));
}

double GroupPlaces::Total() const
{
    const double total = mStarts.Total();
    // The last group with items has the space between groups after it too, which isn't part of the
    // list.
    return total > 0 ? total - double(mSpacing) : 0;
}

double GroupPlaces::Start(const Line &aLine) const
{
    const Group &group = mGroups[size_t(aLine.Group)];
    const GroupShape &shape = *group.Shape;
    const double before = group.Own ? group.Own->Steps.Start(aLine.Number)
                                    : (double(shape.ItemSize) + double(shape.Spacing)) * aLine.Number;
    return Start(aLine.Group) + double(shape.PaddingStart) + before;
}

float GroupPlaces::Length(const Line &aLine) const
{
    const Group &group = mGroups[size_t(aLine.Group)];
    return group.Own ? group.Own->Steps.Length(aLine.Number) - group.Shape->Spacing : group.Shape->ItemSize;
}

int32_t GroupPlaces::Shown(int32_t aGroup, int32_t aStep) const
{
    while (aGroup >= 0 && aGroup < Groups() && Items(aGroup) <= 0) aGroup += aStep;
    // Going back, the search ends at -1 by itself; going forward past the last group gives -1 as
    // well.
    return aGroup < Groups() ? aGroup : -1;
}

GroupPlaces::Line GroupPlaces::At(double aPlace) const
{
    const int32_t there = mStarts.At(aPlace), before = Shown(there, -1);
    // If no group with items lies at or before the place, the next one after it is taken.
    const int32_t number = before >= 0 ? before : Shown(std::max(there, 0), 1);
    if (number < 0) return {};
    const Group &group = mGroups[size_t(number)];
    const double inside = aPlace - Start({number, 0});
    const int32_t last = group.Shape->Lines(group.Items) - 1;
    if (group.Own) return {number, group.Own->Steps.At(inside)};
    const double line = inside / (double(group.Shape->ItemSize) + double(group.Shape->Spacing));
    return {number, int32_t(std::clamp(line, 0.0, double(last)))};
}

GroupPlaces::Line GroupPlaces::After(const Line &aLine) const
{
    if (aLine.Number + 1 < Shape(aLine.Group).Lines(Items(aLine.Group))) return {aLine.Group, aLine.Number + 1};
    // After the last line the group is -1, which tells callers to stop.
    return {Shown(aLine.Group + 1, 1), 0};
}

GroupPlaces::Line GroupPlaces::Before(const Line &aLine) const
{
    if (aLine.Number > 0) return {aLine.Group, aLine.Number - 1};
    const int32_t group = Shown(aLine.Group - 1, -1);
    return group < 0 ? Line{} : Line{group, Shape(group).Lines(Items(group)) - 1};
}

bool GroupPlaces::IsKnown(const Line &aLine) const
{
    const Group &group = mGroups[size_t(aLine.Group)];
    return !group.Shape->HasOwnSizes || (group.Own && group.Own->AreKnown[size_t(aLine.Number)]);
}

// Returns by how much the group's lines grew. For a size of 100 and spacing 10, a length of 130
// turns the step from 110 into 140 and gives 30.
double GroupPlaces::Learn(const Line &aLine, float aLength)
{
    Group &group = mGroups[size_t(aLine.Group)];
    const GroupShape &shape = *group.Shape;
    if (!shape.HasOwnSizes) return 0;
    if (!group.Own)
    {
        const int32_t lines = shape.Lines(group.Items);
        const float step = shape.ItemSize + shape.Spacing;
        group.Own = std::make_unique<OwnLengths>();
        // Lines that aren't known yet go on with the size from the shape.
        group.Own->Steps.Assign(lines, step);
        group.Own->AreKnown.resize(size_t(lines));
        group.Own->Total = double(step) * lines;
    }
    OwnLengths &own = *group.Own;
    own.AreKnown[size_t(aLine.Number)] = true;
    const float before = own.Steps.Length(aLine.Number);
    if (!own.Steps.Set(aLine.Number, aLength + shape.Spacing)) return 0;
    // Read back from the steps, so that the total follows what they really hold.
    const double more = double(own.Steps.Length(aLine.Number)) - double(before);
    own.Total += more;
    Measure(aLine.Group);
    return more;
}
}
