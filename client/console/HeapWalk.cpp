/*
 * Walks things that hold each other with a stack of its own instead of recursion, and writes a
 * line for each when it ends. Begin numbers a thing and opens it, Run asks the innermost thing's
 * kind for more, and End closes it and passes its size outwards. Numbers start at 1, and mNumbers
 * pairs them with those of the previous walk, which tells old things from new. What is new is
 * gathered under the nearest older thing around it, and NewsByGrowth finally sets off what has
 * gone.
 */
#include "client/console/HeapWalk.h"

#include <algorithm>
#include <charconv>

namespace Quillmark::Framework
{
namespace
{
constexpr size_t BUFFER = 1 << 18;
/// Beyond this length, names go on from a number: written out, the way through a chain of 100,000 is a million letters
/// long.
constexpr size_t LONGEST_IDENTIFIER = 200;
constexpr uint32_t PASSED = UINT32_MAX;
constexpr int64_t EXPECTED = -1;
}

HeapWalk::HeapWalk(const std::vector<Seen> &aPrevious, Engine::Files::Pieces aWrite)
    : mWrite(std::move(aWrite)), mPrevious(aPrevious), mIsThere(aPrevious.size()), mNumbers(aPrevious.size())
{
    mText.reserve(BUFFER * 2);
    mSeen.reserve(aPrevious.size() + aPrevious.size() / 4);
    for (size_t i = 0; i < mPrevious.size(); ++i)
        if (mPrevious[i].Key) mNumbers[mPrevious[i].Key].Before = uint32_t(i + 1);
}

// The size EXPECTED marks the number as reserved: Begin goes through such a thing only when
// nothing else is open, and otherwise just mentions it.
void HeapWalk::Expect(uint64_t aKey)
{
    uint32_t &number = mNumbers[aKey].Now;
    if (number) return;
    mSeen.push_back({aKey, EXPECTED});
    number = uint32_t(mSeen.size());
}

void HeapWalk::Ignore(uint64_t aKey)
{
    mSeen.push_back({aKey, 0});
    mNumbers[aKey].Now = uint32_t(mSeen.size());
    Write("[" + std::to_string(mSeen.size()) + "]" + Path + " ignore\n");
}

// PASSED takes the place of a number, so that Begin later turns the thing down without a line. It
// must not be used as an index.
bool HeapWalk::Pass(uint64_t aKey)
{
    uint32_t &number = mNumbers[aKey].Now;
    return !number && (number = PASSED);
}

bool HeapWalk::Begin(IHeapKind &aKind, uint64_t aKey, int64_t aSize, std::string_view aType, bool aIsList)
{
    const StructOrClass *around = mOpen.empty() ? nullptr : &mOpen.back();
    auto &[key, number, before] = mNumbers[aKey];
    if (!number)
    {
        mSeen.push_back({aKey, 0, around ? around->ObjIndex : 0});
        number = uint32_t(mSeen.size());
    }
    else if (around || number == PASSED || mSeen[number - 1].Size != EXPECTED)
    {
        // This also ends cycles: if A holds B and B holds A, the second A becomes a line with size
        // 0, as A isn't done yet.
        if (around && number != PASSED)
        {
            Write("[");
            AppendNumber(mText, number);
            Write("]");
            Write(std::string_view(Path).substr(around->Inner));
            Write(" ");
            AppendNumber(mText, std::max<int64_t>(mSeen[number - 1].Size, 0));
            Write(" same\n");
        }
        return false;
    }

    StructOrClass thing{.Kind = &aKind, .ObjIndex = number, .Elder = number, .Own = aSize};
    const bool isInNew = aKey % 2 && around && !around->Previous; // lies where another thing was that has ended
    thing.Previous = isInNew ? 0 : before;
    if (thing.Previous) mIsThere[thing.Previous - 1] = true;
    // If old 1 holds new 2, which holds new 3, both 2 and 3 get 1 as their Elder, so their lines
    // stand together.
    if (!thing.Previous && around) thing.Elder = around->Previous ? around->ObjIndex : around->Elder;
    thing.Identifier = around ? around->Inner : 0;
    if (aIsList) thing.Suffix = aType;
    else if (!aType.empty()) Path.append("[").append(aType).append("]");
    thing.IdentifierEnd = uint32_t(Path.size());
    thing.Inner = thing.Identifier;
    // A thing 57 with a name of 210 letters keeps it in its own line, but names of what is in it
    // begin with "..[57]".
    if (thing.IdentifierEnd - thing.Identifier > LONGEST_IDENTIFIER)
    {
        thing.Inner = thing.IdentifierEnd;
        Path.append("..[").append(std::to_string(number)).append("]");
    }
    thing.InnerName = uint32_t(Path.size());
    thing.Detail = uint32_t(Detail.size());
    mOpen.push_back(thing);
    return true;
}

void HeapWalk::AppendName(std::string &aTo, std::string_view aName)
{
    const size_t from = aTo.size();
    aTo += aName.substr(0, LONGEST_IDENTIFIER);
    // The cast keeps bytes above 127, as in UTF-8, from counting as negative and being blanked.
    std::replace_if(
        aTo.begin() + ptrdiff_t(from), aTo.end(), [](char aLetter) { return uint8_t(aLetter) < ' '; }, ' ');
}

int64_t HeapWalk::Run()
{
    int64_t size = 0;
    while (!mOpen.empty())
        if (!mOpen.back().Kind->Next()) size = End();
    return size;
}

int64_t HeapWalk::End()
{
    StructOrClass thing = mOpen.back();
    mOpen.pop_back();
    thing.Size += thing.Own;
    thing.New += thing.Own;
    Seen &seen = mSeen[thing.ObjIndex - 1];
    seen.Size = thing.Size;
    seen.Own = uint32_t(std::min<int64_t>(thing.Own, UINT32_MAX));

    const size_t line = mText.size();
    mText += '[';
    AppendNumber(mText, thing.ObjIndex);
    mText += ']';
    mText.append(Path, thing.Identifier, thing.IdentifierEnd - thing.Identifier);
    if (!thing.Suffix.empty()) mText.append("[").append(thing.Suffix).append("]");
    const size_t name = mText.size();
    mText.append(" [").append(Detail, thing.Detail).append("] ");
    AppendNumber(mText, thing.Size);
    mText += '\n';
    if (!mPrevious.empty())
    {
        if (!thing.Previous) mNews[thing.Elder].Lines.append(mText, line);
        if (thing.Elder == thing.ObjIndex && thing.New > (thing.Previous ? mPrevious[thing.Previous - 1].Own : 0))
        {
            News &news = mNews[thing.ObjIndex];
            news.Name = mText.substr(line, name - line);
            news.Size = thing.Size;
            news.Growth = thing.New;
            news.Number = thing.ObjIndex;
            news.Previous = thing.Previous;
        }
    }
    Path.resize(thing.IdentifierEnd);
    Detail.resize(thing.Detail);
    CutPath();
    if (!mOpen.empty())
    {
        mOpen.back().Size += thing.Size;
        // An older thing has news of its own, so its new bytes must not count again further out.
        if (!thing.Previous) mOpen.back().New += thing.New;
    }
    // Only at the end, since the offsets into mText that are used above hold until it is emptied.
    if (mText.size() > BUFFER) Flush();
    return thing.Size;
}

void HeapWalk::AppendNumber(std::string &aTo, int64_t aNumber)
{
    char digits[24];
    aTo.append(digits, std::to_chars(digits, std::end(digits), aNumber).ptr);
}

void HeapWalk::Write(std::string_view aText) { mText += aText; }

void HeapWalk::Flush()
{
    mWrite(mText);
    mText.clear();
}

std::vector<const HeapWalk::News *> HeapWalk::NewsByGrowth()
{
    // What is gone has made room for as much. All that was in a thing has higher numbers than that.
    std::vector<int64_t> sizes(mPrevious.size());
    // Backwards, so that a gone thing has the sizes of the gone things in it before it is added to
    // what was around it.
    for (size_t i = sizes.size(); i-- > 0;)
    {
        const Seen &thing = mPrevious[i];
        sizes[i] += thing.Own;
        if (thing.Around && !mIsThere[i]) sizes[thing.Around - 1] += sizes[i];
    }
    std::vector<const News *> all;
    for (auto &[number, news] : mNews)
    {
        // A thing of 100 bytes with 40 new and 30 gone in it has grown by 140 - 130 = 10. Growth
        // is changed in place, so this may run only once per walk.
        if (news.Previous) news.Growth -= sizes[news.Previous - 1];
        all.push_back(&news);
    }
    std::ranges::sort(all, [](const News *aLeft, const News *aRight)
                      { return std::tie(aRight->Growth, aLeft->Name) < std::tie(aLeft->Growth, aRight->Name); });
    return all;
}
}
