/*
 * Keeps the table of slots through which references find their objects, and takes objects through
 * their ending. The constructor enters an object in a slot; End calls OnEnd, empties the slot and
 * puts the object on a list. EndAtFrameEnd only queues a reference, which Sweep passes to
 * DestroyNow before it frees what is on the list.
 */
#include "engine/core/Object.h"

#include "engine/core/Blocks.h"
#include "engine/core/Console.h"
#include "engine/core/Describe.h"

namespace Engine
{
static constexpr auto DESTROY = static_cast<void (*)(Object *)>(&Destroy);
static constexpr auto DESTROY_NOW = static_cast<void (*)(Object *)>(&DestroyNow);

static const auto description = Describe<Object>("Engine.Object")
                                    .Property<&Object::Name, &Object::SetName>()
                                    .Property<&Object::InstanceId>()
                                    .Members<&Object::ToText, DESTROY, DESTROY_NOW>();

namespace
{
// The table lives for the whole process, so that references in static objects stay sound to the last.
auto &slots = *new std::vector<Objects::Slot>(1);
auto &freeSlots = *new std::vector<uint32_t>;
auto &endingWithFrame = *new std::vector<Ref<Object>>;
auto &ended = *new std::vector<Object *>;
auto &memory = *new Blocks<64, 512>;
size_t living = 0;
int32_t lastId = 0;
Objects::Slot none;
}

// Points at an empty slot until the first object enters, so that an empty handle can be looked up
// even before the table is made.
constinit Objects::Slot *Objects::sSlots = &none;

Object::Object() : mType(&ClassOf<Object>()), mSlot(Objects::Enter(*this)), mInstanceId(++lastId) {}

Object::~Object()
{
    if (mSlot) Objects::Leave(*this); // its constructor failed
}

void *Object::operator new(size_t aSize)
{
    if (void *place = memory.Take(aSize)) return place;
    throw std::bad_alloc();
}

void Object::operator delete(void *aObject, size_t aSize) { memory.Give(aObject, aSize); }

bool Object::Is(const Class &aType) const { return mType->Is(aType); }

std::string Object::ToText() const { return Name() + " (" + std::string(mType->Label()) + ")"; }

uint32_t Objects::Enter(Object &aObject)
{
    if (freeSlots.empty())
    {
        freeSlots.push_back(uint32_t(slots.size()));
        // Generations start at 1 and slot 0 is never handed out, so the (0, 0) of an empty handle
        // matches no object. Growing may move the table, hence the new sSlots.
        slots.push_back({nullptr, 1});
        sSlots = slots.data();
    }
    const uint32_t slot = freeSlots.back();
    freeSlots.pop_back();
    slots[slot].Target = &aObject;
    ++living;
    return slot;
}

void Objects::Leave(Object &aObject)
{
    Slot &slot = slots[aObject.mSlot];
    slot.Target = nullptr;
    if (++slot.Generation != 0) freeSlots.push_back(aObject.mSlot); // one without further generations isn't used again
    aObject.mSlot = 0;
    --living;
}

bool Objects::IsKept(const Object &aObject)
{
    if (aObject.mShared)
        Console::Warn(aObject.ToText() +
                      " can't be destroyed, since others may use it too: give back the reference to it");
    return aObject.mShared;
}

void Objects::EndAtFrameEnd(Object &aObject)
{
    // Queued as a Ref: an object ended in the meantime, or queued twice, is simply not found any
    // more.
    if (!IsKept(aObject)) endingWithFrame.push_back(&aObject);
}

void Objects::End(Object &aObject)
{
    if (aObject.mEnding || IsKept(aObject)) return; // `OnEnd` may lead here once more
    aObject.mEnding = true;
    Guard([&] { return aObject.ToText() + ", ending"; }, [&] { aObject.OnEnd(); });
    // Has to follow OnEnd: from here on, a handle (5, 1) meets generation 2 in slot 5 and finds
    // nothing.
    Leave(aObject);
    ended.push_back(&aObject);
}

// Both must still live. With the old one in slot 3 and the new one in 7, handles to 3 now find the
// new one; the old one lives on in 7 and still has to be ended.
void Objects::Replace(Object &aOld, Object &aNew)
{
    std::swap(slots[aOld.mSlot].Target, slots[aNew.mSlot].Target);
    std::swap(aOld.mSlot, aNew.mSlot);
    std::swap(aOld.mInstanceId, aNew.mInstanceId);
}

void Objects::Sweep()
{
    // An object's last words may end further ones.
    for (size_t i = 0; i < endingWithFrame.size(); ++i) DestroyNow(endingWithFrame[i]);
    endingWithFrame.clear();
    // In the order in which they ended, mostly the last made first: so the next ones come to lie in theirs again.
    for (size_t i = 0; i < ended.size(); ++i) delete ended[i];
    ended.clear();
}

size_t Objects::Count() { return living; }

std::vector<Object *> Objects::All()
{
    std::vector<Object *> all;
    for (const Slot &slot : slots)
        if (slot.Target) all.push_back(slot.Target);
    return all;
}

MissingReference::MissingReference(const Class &aType)
    : std::runtime_error("a reference to " + std::string(aType.Label()) + " holds nothing, or an object that has ended")
{
}
}
