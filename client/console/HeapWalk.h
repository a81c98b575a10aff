#pragma once

#include "client/console/AddressMap.h"
#include "engine/core/Files.h"

#include <string>
#include <string_view>
#include <unordered_map>

namespace Quillmark::Framework
{
/// Knows what is in things of one kind.
class IHeapKind
{
public:
    virtual ~IHeapKind() = default;
    /// Goes on in the innermost thing until another one has begun inside it. False at its end.
    virtual bool Next() = 0;
};

/// A thing that is being reported, while what is in it is gone through.
struct StructOrClass
{
    IHeapKind *Kind = nullptr;
    uint32_t ObjIndex = 0;
    /// What it was in the previous walk, or 0.
    uint32_t Previous = 0;
    /// The nearest thing around it that was there in the previous walk, or the outermost.
    uint32_t Elder = 0;
    /// In bytes, with all that was first found in it; alone; and of what is new in it.
    int64_t Size = 0, Own = 0, New = 0;
    /// Its identifier in `HeapWalk::Path`, and what stands behind that in its own line alone.
    uint32_t Identifier = 0, IdentifierEnd = 0;
    std::string_view Suffix{};
    /// Where identifiers of what is in it begin, and where those differ from each other.
    uint32_t Inner = 0, InnerName = 0;
    uint32_t Detail = 0;
};

/// Goes through things that hold each other, however long their chains are, and writes a line for each once all in it
/// is done. What there is, `HostHeap` and `LuaHeap` know.
class HeapWalk
{
public:
    struct Seen
    {
        uint64_t Key;
        int64_t Size;
        uint32_t Around = 0; // the number of the thing that it is in, or 0
        uint32_t Own = 0;    // bytes without what is in it; 4 GB at most
    };

    /// Compares with a previous walk, unless that has seen nothing. What has ended since has no key, or one that
    /// nothing else can have got.
    HeapWalk(const std::vector<Seen> &aPrevious, Engine::Files::Pieces aWrite);

    /// Gives a thing its number before its turn. Until then it is only mentioned elsewhere, and not gone through.
    void Expect(uint64_t aKey);
    /// Begins a thing whose name has been put behind `Path`. A key is that of one thing alone; odd ones are those of
    /// parts, which end with the thing around them. False if the thing is known, which a line says.
    bool Begin(IHeapKind &aKind, uint64_t aKey, int64_t aSize, std::string_view aType = {}, bool aIsList = false);
    /// Gives it a number and a line, but doesn't go through it.
    void Ignore(uint64_t aKey);
    /// Knows a thing from now on that has no line. False if it did before.
    bool Pass(uint64_t aKey);
    bool Knows(uint64_t aKey) const { return mNumbers.Get(aKey).Now != 0; }
    /// Adds to the size of the innermost thing.
    void Add(int64_t aSize) { mOpen.back().Own += aSize; }
    /// Goes through all that has begun, and gives the size of the outermost thing.
    int64_t Run();

    /// Names of the way to the innermost thing; and what is to be said of that.
    std::string Path, Detail;
    /// Adds a name that stays in one line, whatever the text holds.
    static void AppendName(std::string &aTo, std::string_view aName);
    static void AppendNumber(std::string &aTo, int64_t aNumber);
    /// Takes back a name behind which nothing has begun.
    void CutPath() { Path.resize(mOpen.empty() ? 0 : mOpen.back().InnerName); }

    void Write(std::string_view aText);
    void Flush();

    /// What has come into a thing since the previous walk.
    struct News
    {
        std::string Name;  // its number and identifier
        std::string Lines; // a line for each thing that is new in it
        int64_t Size = 0, Growth = 0;
        uint32_t Number = 0, Previous = 0; // its number in this walk, and in the previous one, or 0
    };
    /// What is new, beginning with the thing that has grown most. To be called at the end; holds as long as the walk is
    /// there.
    std::vector<const News *> NewsByGrowth();

    /// All things of this walk, by their numbers, from 1.
    std::vector<Seen> TakeSeen() { return std::move(mSeen); }
    /// The number of the innermost thing.
    uint32_t Number() const { return mOpen.back().ObjIndex; }

private:
    int64_t End();

    Engine::Files::Pieces mWrite;
    std::string mText;
    std::vector<StructOrClass> mOpen;
    std::vector<Seen> mSeen;
    const std::vector<Seen> &mPrevious;
    std::vector<bool> mIsThere;               // whether each thing of the previous walk is still there
    AddressMap mNumbers;                      // of this walk and the previous one
    std::unordered_map<uint32_t, News> mNews; // by the number of the thing that they are in
};
}
