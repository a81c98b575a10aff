#pragma once

#include "client/ui/lists/rows/RowLengths.h"

#include <algorithm>
#include <memory>

namespace Quillmark::Framework::UI
{
/// How items lie in the groups of one style, along the list.
struct GroupShape
{
    int32_t Style = 0;
    int32_t ItemPerLine = 1;
    float PaddingStart = 0, PaddingEnd = 0;
    /// Between lines.
    float Spacing = 0;
    /// Of each line; of those that have sizes of their own, what is reckoned with until one has been seen.
    float ItemSize = 0;
    bool HasOwnSizes = false;

    /// What is reckoned with for a line of that size: each goes on by a unit at least, or a view would have room for
    /// any number of them.
    float Proper(float aSize) const { return Quillmark::UI::Proper(aSize, 1 - std::min(0.0f, Spacing)); }
    int32_t Lines(int32_t aItems) const { return aItems / ItemPerLine + (aItems % ItemPerLine != 0); }
};

/// Where the lines of all groups are, in units from the list's start, whether they are alive or not. Groups without
/// items take no room, and none between them and others.
class GroupPlaces
{
public:
    struct Line
    {
        int32_t Group = -1, Number = 0;

        explicit operator bool() const { return Group >= 0; }
    };

    /// That many groups, still without items, and so much between them. Shapes are to live as long as this.
    void Assign(int32_t aGroups, float aSpacing);
    /// Further ones have no items yet, either.
    void Resize(int32_t aGroups);
    /// Lengths that are known stay with their items, by their ids.
    void Set(int32_t aGroup, const GroupShape &aShape, int32_t aFirstId, int32_t aItems);

    int32_t Groups() const { return int32_t(mGroups.size()); }
    const GroupShape &Shape(int32_t aGroup) const { return *mGroups[size_t(aGroup)].Shape; }
    int32_t FirstId(int32_t aGroup) const { return mGroups[size_t(aGroup)].FirstId; }
    int32_t Items(int32_t aGroup) const { return mGroups[size_t(aGroup)].Items; }
    Line LineOf(int32_t aGroup, int32_t aItem) const
    {
        return {aGroup, (aItem - FirstId(aGroup)) / Shape(aGroup).ItemPerLine};
    }

    double Start(int32_t aGroup) const { return mStarts.Start(aGroup); }
    double Total() const;
    double Start(const Line &aLine) const;
    float Length(const Line &aLine) const;
    /// The line that is there: the first one before the start, the last one beyond the end. None if there are none.
    Line At(double aPlace) const;
    Line Last() const { return Before({Groups(), 0}); }
    Line After(const Line &aLine) const;
    Line Before(const Line &aLine) const;

    /// Whether its length is more than reckoned with.
    bool IsKnown(const Line &aLine) const;
    /// Notes the line's length, and tells by how much it is longer than it was known to be.
    double Learn(const Line &aLine, float aLength);

private:
    struct OwnLengths
    {
        Quillmark::UI::RowLengths Steps; // each with the spacing behind it
        std::vector<bool> AreKnown;
        double Total = 0;
    };
    struct Group
    {
        const GroupShape *Shape = nullptr;
        int32_t FirstId = 0, Items = 0;
        std::unique_ptr<OwnLengths> Own; // none before the first line has been seen
    };

    /// The nearest group with items from there on, in that direction; -1 if there is none.
    int32_t Shown(int32_t aGroup, int32_t aStep) const;
    void Measure(int32_t aGroup);

    std::vector<Group> mGroups;
    Quillmark::UI::RowLengths mStarts; // with the spacing behind each
    float mSpacing = 0;
};
}
