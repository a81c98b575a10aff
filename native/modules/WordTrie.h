#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <vector>

namespace Native
{
/// Follows a text letter by letter and knows at each which words end there: the automaton of Aho and Corasick. The time
/// does not depend on how many words there are.
class WordTrie
{
public:
    static constexpr uint32_t START = 0;

    /// Words of letters from 1 to below aEnd.
    WordTrie(std::vector<std::u32string> aWords, uint32_t aEnd);

    /// Where the letter leads to.
    uint32_t Next(uint32_t aPlace, uint32_t aLetter) const
    {
        while (true)
        {
            const Node &node = mNodes[aPlace];
            const uint32_t next = node.Children + aLetter;
            if (node.Letters & Mark(aLetter) && mNodes[next].Parent == aPlace) return next;
            if (aPlace == START) return START;
            aPlace = node.Fallback;
        }
    }
    /// The length of the longest word that ends here, or 0.
    uint32_t WordLength(uint32_t aPlace) const { return mNodes[aPlace].WordLength; }

private:
    static constexpr uint32_t NONE = UINT32_MAX;

    /// A beginning of words.
    struct Node
    {
        /// A child stands at this place plus its letter.
        uint32_t Children = 0;
        /// A mark for each child's letter. Most letters that lead nowhere are told by it, without a look at far memory.
        uint32_t Letters = 0;
        /// None where the place is free.
        uint32_t Parent = NONE;
        /// The longest other beginning that this one ends with.
        uint32_t Fallback = START;
        uint32_t WordLength = 0;
    };
    static uint32_t Mark(uint32_t aLetter) { return uint32_t(1) << aLetter % 32; }

    /// A node, and the sorted words that begin with it.
    struct Branch
    {
        uint32_t Place;
        size_t First, End;
    };

    void Grow(const Branch &aBranch, uint32_t aDepth, std::vector<Branch> &aChildren);
    uint32_t FindRoom(const std::u32string &aLetters);

    std::vector<std::u32string> mWords; // while the trie grows
    std::vector<Node> mNodes;
    uint32_t mEnd;
    /// Before it, room is no longer looked for.
    uint32_t mFront = START + 1;
};
}
