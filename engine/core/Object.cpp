#include "engine/core/Describe.h"

#include <vector>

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
int32_t lastId = 0;
Objects::Slot none;
}

constinit Objects::Slot *Objects::sSlots = &none;

Object::Object() : mInstanceId(++lastId) {}

bool Object::Is(const Class &aType) const { return mType->Is(aType); }

std::string Object::ToText() const { return Name() + " (" + std::string(mType->Name) + ")"; }

void Objects::Enter(Object &aObject, const Class &aType)
{
    aObject.mType = &aType;
    if (freeSlots.empty())
    {
        freeSlots.push_back(uint32_t(slots.size()));
        slots.push_back({nullptr, 1});
        sSlots = slots.data();
    }
    aObject.mSlot = freeSlots.back();
    freeSlots.pop_back();
    slots[aObject.mSlot].Target = &aObject;
}

void Objects::Leave(Object &aObject)
{
    Slot &slot = slots[aObject.mSlot];
    slot.Target = nullptr;
    ++slot.Generation;
    freeSlots.push_back(aObject.mSlot);
    aObject.mSlot = 0;
}

void Objects::EndAtFrameEnd(Object &aObject) { endingWithFrame.push_back(&aObject); }

void Objects::End(Object &aObject)
{
    if (aObject.mEnding) return; // asked again from its own last words
    aObject.mEnding = true;
    aObject.OnEnd();
    Leave(aObject);
    ended.push_back(&aObject);
}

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
    while (!ended.empty())
    {
        Object *object = ended.back();
        ended.pop_back();
        delete object;
    }
}

size_t Objects::Count() { return slots.size() - 1 - freeSlots.size(); }

MissingReference::MissingReference(const Class &aType)
    : std::runtime_error("a reference to " + std::string(aType.Name.empty() ? "an object" : aType.Name) +
                         " holds nothing, or an object that has ended")
{
}
}
