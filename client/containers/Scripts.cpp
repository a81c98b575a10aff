/*
 * Offers the containers to scripts, together with the adapters that their signatures need. A walk
 * starts in GetEnumerator, which keeps the container and a cursor, and goes on through MoveNext
 * and Current; Pairs builds on it, while the two dictionaries have walks that give keys. In the
 * other direction, ItemsOf turns a table or a container into a plain vector, from which Filled and
 * AddRange feed new or existing containers. The descriptions at the end tie all this to script
 * names.
 */
#include "client/containers/C2KeyDictionary.h"
#include "client/containers/CDictionary.h"
#include "client/containers/CHashSet.h"
#include "client/containers/CList.h"
#include "client/containers/CLoopQueue.h"
#include "client/containers/CStack.h"
#include "client/containers/RingLinkedList.h"

#include "engine/core/Describe.h"
#include "engine/lua/LuaTable.h"

/// The containers as scripts see them: their elements are whatever values scripts have. `pairs` goes through each;
/// places begin at 0, as everywhere in these classes.
namespace Quillmark::Generic
{
using namespace Engine;

namespace
{
using Set = CHashSet<Value>;
using Dictionary = CDictionary<Value, Value>;
using PairDictionary = C2KeyDictionary<Value, Value, Value>;
using List = CList<Value>;
using Stack = CStack<Value>;
using Queue = CQueue<Value>;
using LoopQueue = CLoopQueue<Value>;
using Ring = RingLinkedList<Value>;

/// A walk that a script takes step by step.
class Enumerator
{
public:
    explicit Enumerator(std::function<bool(Value &)> aNext) : mNext(std::move(aNext)) {}

    // The step function writes the next element into mCurrent and tells whether there was one. At
    // the end of a walk from GetEnumerator mCurrent is left alone, so Current still gives the last
    // element.
    bool MoveNext() { return mNext(mCurrent); }
    const Value &Current() const { return mCurrent; }
    void Reset() { throw std::logic_error("an enumerator can't begin again: get a new one"); }
    void Dispose() {}

private:
    std::function<bool(Value &)> mNext;
    Value mCurrent;
};

// Checked when a walk is made, so the error comes at once and not at the first step.
template <class C>
const std::shared_ptr<C> &Given(const std::shared_ptr<C> &aContainer)
{
    if (aContainer) return aContainer;
    throw std::invalid_argument("there is nothing to enumerate");
}

template <class C>
std::shared_ptr<Enumerator> GetEnumerator(const std::shared_ptr<C> &aContainer)
{
    // The function shares ownership of the container, so the walk stays valid when the script
    // drops its own reference. The cursor lives in the function too, which gives each enumerator a
    // place of its own.
    return std::make_shared<Enumerator>(
        [container = Given(aContainer), cursor = Cursor()](Value &aCurrent) mutable
        {
            typename C::Element element{};
            if (!container->Next(cursor, element)) return false;
            aCurrent = Value::From(TypeOf<typename C::Element>(), &element);
            return true;
        });
}

/// What `pairs` calls again and again: places and elements.
template <class C>
Delegate<Value(Value &)> Pairs(const std::shared_ptr<C> &aContainer)
{
    // The place is the loop's key and is not nil before the end, so a nil element does not stop
    // the walk: a, nil, b come as 0 a, 1 nil, 2 b.
    return [next = GetEnumerator(aContainer), place = 0](Value &aElement) mutable -> Value
    {
        if (!next->MoveNext()) return {};
        aElement = next->Current();
        return place++;
    };
}

/// Scripts take a key that is nil for the end, so entries of ended objects are passed over.
Delegate<Value(Value &)> KeysAndValues(const std::shared_ptr<Dictionary> &aDictionary)
{
    return [dictionary = Given(aDictionary), cursor = Cursor()](Value &aValue) mutable -> Value
    {
        // The comma expression below sets aValue first and then returns the key.
        Dictionary::Element entry;
        while (dictionary->Next(cursor, entry))
            if (!entry.key.IsNone()) return aValue = entry.value, entry.key;
        return {};
    };
}
Delegate<Value(Value &, Value &)> KeyPairsAndValues(const std::shared_ptr<PairDictionary> &aDictionary)
{
    return [dictionary = Given(aDictionary), cursor = Cursor()](Value &aKey2, Value &aValue) mutable -> Value
    {
        // Only the first key decides whether an entry is passed over; a second key that is nil is
        // handed on as it is.
        PairDictionary::Element entry;
        while (dictionary->Next(cursor, entry))
            if (!entry.key1.IsNone()) return aKey2 = entry.key2, aValue = entry.value, entry.key1;
        return {};
    };
}

// Adds the elements if the value is a C, and otherwise returns false with aItems untouched, so
// that the caller can try the next kind. An empty container still returns true.
template <class C>
bool Collect(const Value &aCollection, std::vector<Value> &aItems)
{
    std::shared_ptr<C> container;
    if (!aCollection.To(TypeOf<std::shared_ptr<C>>(), &container) || !container) return false;
    const auto items = GetEnumerator(container);
    while (items->MoveNext()) aItems.push_back(items->Current());
    return true;
}

/// The elements of a table, or of any of these containers.
std::vector<Value> ItemsOf(const Value &aCollection)
{
    std::vector<Value> items;
    LuaTable table;
    // A table is read from place 1 to its length, so named keys are left out. The && chain tries
    // one kind after another and stops at the first that fits; the exception comes when none does.
    if (aCollection.To(TypeOf<LuaTable>(), &table))
        for (int64_t i = 1, count = table.Length(); i <= count; ++i) items.push_back(table.Get<Value>(i));
    else if (!Collect<List>(aCollection, items) && !Collect<Set>(aCollection, items) &&
             !Collect<CHashSet_Int32>(aCollection, items) && !Collect<CHashSet_Int64>(aCollection, items) &&
             !Collect<Stack>(aCollection, items) && !Collect<Queue>(aCollection, items) &&
             !Collect<Dictionary>(aCollection, items) && !Collect<PairDictionary>(aCollection, items))
        throw std::invalid_argument("a collection is a table or a container, not \"" + aCollection.ToText() + "\"");
    return items;
}

template <class C>
std::shared_ptr<C> Filled(const Value &aCollection)
{
    return std::make_shared<C>(ItemsOf(aCollection));
}

// ItemsOf finishes its own vector before the list changes, so a list can be added to itself: 1, 2
// becomes 1, 2, 1, 2.
void AddRange(List &aList, const Value &aCollection) { aList.AddRange(ItemsOf(aCollection)); }
std::shared_ptr<List> Clone(List &aList) { return std::make_shared<List>(aList.Clone()); }
/// Nil if the list is empty.
Value ToArray(List &aList)
{
    const std::vector<Value> items = aList.ToArray();
    return items.empty() ? Value() : Value::From(TypeOf<std::vector<Value>>(), &items);
}
/// The comparer gives a number, or whether the first element comes before the second, as for `table.sort`.
void Sort(List &aList, const Delegate<Value(const Value &, const Value &)> &aComparer)
{
    if (!aComparer) return aList.Sort({});
    aList.Sort(
        [&](const Value &aLeft, const Value &aRight)
        {
            const Value order = aComparer(aLeft, aRight);
            // True becomes -1 and false 0, as false doesn't say whether the elements are equal or
            // the other way round. With a < b, the pair 3 and 5 gives -1, while 5 and 3 gives 0.
            if (const bool *isBefore = order.If<bool>()) return *isBefore ? -1.0 : 0.0;
            double number = 0;
            // None is ruled out before the conversion, so a comparer that forgets to return raises
            // an error and doesn't pass for equal.
            if (order.IsNone() || !order.To(TypeOf<double>(), &number))
                throw std::invalid_argument("a list's comparer must give a number or a boolean");
            return number;
        });
}
/// Into a table, which has all places.
void CopyTo(List &aList, LuaTable aArray, int32_t aArrayIndex)
{
    if (!aArray) throw std::invalid_argument("a list can be copied only into a table");
    // The index is used as given, without a shift from the list's 0 to a table's 1: with
    // aArrayIndex 1, three elements go to places 1 to 3. Widening before the addition keeps a
    // large index from overflowing.
    for (int32_t i = 0; i < aList.Count(); ++i) aArray.Set(int64_t(aArrayIndex) + i, aList.Item(i));
}

const auto enumerator = Describe<Enumerator>("Quillmark.Generic.Enumerator")
                            .Members<&Enumerator::MoveNext, &Enumerator::Reset, &Enumerator::Dispose>()
                            .Property<&Enumerator::Current>();

/// Nil for what is no member would look like an element that isn't there.
template <class C>
void RefuseIndex(C & /*aContainer*/, const Value &aIndex)
{
    throw std::invalid_argument(std::string(ClassOf<C>().Name) + " has no member \"" + aIndex.ToText() +
                                "\": elements are reached by its methods, and by pairs");
}

/// What all containers but the ring have in common.
template <class C, auto P = &Pairs<C>>
Describe<C> DescribeContainer(std::string_view aName)
{
    // A container described here needs Count, Clear, an Element type and Next with a cursor. The
    // dictionaries pass their own P, so that pairs gives their keys instead of places.
    return Describe<C>(aName)
        .template Property<&C::Count>()
        .template Members<&C::Clear>()
        .template Method<&GetEnumerator<C>>("GetEnumerator")
        .template Method<&RefuseIndex<C>>("__index")
        .template Method<P>("__pairs");
}

template <class C>
Describe<C> DescribeSet(std::string_view aName)
{
    return DescribeContainer<C>(aName)
        .template Members<&C::Contains, &C::Add, &C::Remove, &C::ToString>()
        .template Method<&C::ToString>("__tostring");
}
const auto set = DescribeSet<Set>("Quillmark.Generic.CHashSet").Constructor<Set::Comparer>();
const auto set32 = DescribeSet<CHashSet_Int32>("Quillmark.Generic.CHashSet_Int32").Constructor<>();
const auto set64 = DescribeSet<CHashSet_Int64>("Quillmark.Generic.CHashSet_Int64").Constructor<>();

const auto entry =
    Describe<Dictionary::Element>("Quillmark.Generic.CDictionaryEntry")
        .Members<&Dictionary::Element::key, &Dictionary::Element::value, &Dictionary::Element::ToString>()
        .Method<&Dictionary::Element::ToString>("__tostring");
// Item has a reading and a writing overload; the casts choose between them, as the name alone
// would be ambiguous.
const auto dictionary =
    DescribeContainer<Dictionary, &KeysAndValues>("Quillmark.Generic.CDictionary")
        .Constructor<Dictionary::Comparer>()
        .Members<static_cast<const Value &(Dictionary::*)(const Value &) const>(&Dictionary::Item),
                 static_cast<void (Dictionary::*)(const Value &, Value)>(&Dictionary::Item), &Dictionary::Add,
                 &Dictionary::ContainsKey, &Dictionary::ContainsValue, &Dictionary::Remove, &Dictionary::TryGetValue>();

const auto pairEntry = Describe<PairDictionary::Element>("Quillmark.Generic.C2KeyDictionaryEntry")
                           .Members<&PairDictionary::Element::key1, &PairDictionary::Element::key2,
                                    &PairDictionary::Element::value, &PairDictionary::Element::ToString>()
                           .Method<&PairDictionary::Element::ToString>("__tostring");
const auto pairDictionary =
    DescribeContainer<PairDictionary, &KeyPairsAndValues>("Quillmark.Generic.C2KeyDictionary")
        .Constructor<>()
        .Members<&PairDictionary::Add, &PairDictionary::ContainsKey, &PairDictionary::ContainsValue,
                 &PairDictionary::Remove, &PairDictionary::TryGetValue>();

const auto list = DescribeContainer<List>("Quillmark.Generic.CList")
                      .Constructor<List::Comparer>()
                      .MadeBy<&Filled<List>>()
                      .Property<&List::IsReadOnly>()
                      .Members<static_cast<const Value &(List::*)(int32_t) const>(&List::Item),
                               static_cast<void (List::*)(int32_t, Value)>(&List::Item), &List::Add, &List::Insert,
                               &List::IndexOf, &List::Contains, &List::Remove, &List::RemoveAt, &List::Release,
                               &List::ToString, &List::IsNilOrEmpty>()
                      .Method<&List::ToString>("__tostring")
                      .Method<&Sort>("Sort")
                      .Method<&AddRange>("AddRange")
                      .Method<&Clone>("Clone")
                      .Method<&ToArray>("ToArray")
                      .Method<&CopyTo>("CopyTo");

const auto stack = DescribeContainer<Stack>("Quillmark.Generic.CStack")
                       .Constructor<>()
                       .MadeBy<&Filled<Stack>>()
                       .Members<&Stack::Push, &Stack::Pop, &Stack::Peek, &Stack::Contains>();

const auto queue = DescribeContainer<Queue>("Quillmark.Generic.CQueue")
                       .Constructor<>()
                       .MadeBy<&Filled<Queue>>()
                       .Members<&Queue::Enqueue, &Queue::Dequeue, &Queue::Peek, &Queue::Contains>();
// Described with Queue as its base, so only Item is added here. Constants in one source file are
// initialised from top to bottom, so the queue's description is ready first.
const auto loopQueue = Describe<LoopQueue, Queue>("Quillmark.Generic.CLoopQueue")
                           .Constructor<>()
                           .MadeBy<&Filled<LoopQueue>>()
                           .Members<&LoopQueue::Item>();

// The ring has no Clear and no Next with a cursor, so it can't go through DescribeContainer. Its
// one cursor is part of the ring: two walks at once disturb each other, and BeginEnumerator must
// come before a new walk. Count is a method here, not a property.
const auto ring =
    Describe<Ring>("Quillmark.Generic.RingLinkedList")
        .Constructor<>()
        .Members<&Ring::Push, &Ring::Pop, &Ring::Count, &Ring::BeginEnumerator, &Ring::NextEnumerator, &Ring::Peek>();
}
}
