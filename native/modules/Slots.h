#pragma once

#include <optional>
#include <utility>
#include <vector>

namespace Native
{
/// Things by number from 0. What is removed leaves the others' numbers as they are, and its own to one that comes
/// later.
template <class T>
class Slots
{
public:
    size_t Add(T aThing)
    {
        if (mFree.empty())
        {
            mThings.push_back(std::move(aThing));
            return mThings.size() - 1;
        }
        const size_t place = mFree.back();
        mFree.pop_back();
        mThings[place] = std::move(aThing);
        return place;
    }
    void Remove(size_t aPlace)
    {
        mThings[aPlace].reset();
        mFree.push_back(aPlace);
    }

    /// None where a thing was removed.
    std::optional<T> &operator[](size_t aPlace) { return mThings[aPlace]; }
    const std::optional<T> &operator[](size_t aPlace) const { return mThings[aPlace]; }
    /// Removed ones count too.
    size_t Size() const { return mThings.size(); }

private:
    std::vector<std::optional<T>> mThings;
    std::vector<size_t> mFree;
};
}
