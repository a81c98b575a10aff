/*
 * Grows an Aho-Corasick automaton in one array, in which the children of different nodes may
 * interleave to save space. Each level is made from ranges of the sorted words: Grow splits a
 * range by the next letter, has FindRoom pick free slots and links each child to its fallback.
 */
#include "native/modules/WordTrie.h"

#include <algorithm>

namespace Native
{
WordTrie::WordTrie(std::vector<std::u32string> aWords, uint32_t aEnd)
    : mWords(std::move(aWords)), mNodes(aEnd), mEnd(aEnd)
{
    // Words with a common beginning now lie side by side, and one that is just that beginning
    // comes first, which isWord in Grow relies on.
    std::ranges::sort(mWords);
    mNodes[START].Parent = START;
    std::vector<Branch> level{{START, 0, mWords.size()}}, next;
    // Level by level, since a node's fallback is always in one above it.
    for (uint32_t depth = 0; !level.empty(); ++depth)
    {
        next.clear();
        for (const Branch &branch : level) Grow(branch, depth, next);
        level.swap(next);
    }
    mWords = {};
    mNodes.shrink_to_fit();
}

void WordTrie::Grow(const Branch &aBranch, uint32_t aDepth, std::vector<Branch> &aChildren)
{
    std::u32string letters;
    const size_t firstChild = aChildren.size();
    for (size_t i = aBranch.First; i < aBranch.End; ++i)
    {
        if (mWords[i].size() == aDepth) continue;
        const char32_t letter = mWords[i][aDepth];
        if (letters.empty() || letters.back() != letter)
        {
            letters += letter;
            aChildren.push_back({START, i, i});
        }
        aChildren.back().End = i + 1;
    }
    if (letters.empty()) return;

    const uint32_t place = aBranch.Place, room = FindRoom(letters);
    mNodes[place].Children = room;
    for (size_t i = 0; i < letters.size(); ++i)
    {
        Branch &child = aChildren[firstChild + i];
        child.Place = room + letters[i];
        const uint32_t fallback = place == START ? START : Next(mNodes[place].Fallback, letters[i]);
        const bool isWord = mWords[child.First].size() == aDepth + 1;
        mNodes[place].Letters |= Mark(letters[i]);
        // Without a word of its own, a node takes the length from its fallback: with "abcd" and
        // "bc", "abc" gets 2.
        mNodes[child.Place] = {0, 0, place, fallback, isWord ? aDepth + 1 : WordLength(fallback)};
    }
}

uint32_t WordTrie::FindRoom(const std::u32string &aLetters)
{
    constexpr uint32_t MANY_TRIES = 200;
    const uint32_t first = aLetters.front(), start = std::max(mFront, first);
    for (uint32_t place = start;; ++place)
    {
        const uint32_t room = place - first;
        // Next may look up room plus any letter below mEnd without a check of the size, so the
        // array must reach beyond the last child.
        if (mNodes.size() < size_t(room) + mEnd) mNodes.resize(room + mEnd);
        const auto isFree = [&](char32_t aLetter) { return mNodes[room + aLetter].Parent == NONE; };
        if (!std::ranges::all_of(aLetters, isFree)) continue;
        // Crowded slots are given up for good, which may waste free ones but keeps later searches
        // short.
        if (place - start > MANY_TRIES) mFront = place;
        return room;
    }
}
}
