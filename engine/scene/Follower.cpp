/*
 * Gives each Follower one bit, whose number is also its index in `all`. A transform keeps two
 * masks: who follows it, and in whose list it already stands. List fills the lists by the
 * difference between them, and TakeMoved hands one list out and clears its bit.
 */
#include "engine/scene/Follower.h"

#include <array>
#include <bit>

namespace Engine
{
namespace
{
constexpr size_t MOST = 16; // a transform has a bit for each
constinit std::array<Follower *, MOST> all{};
constinit size_t count = 0;
}

Follower::Follower() : mBit(uint16_t(1u << count))
{
    if (count == MOST) throw std::length_error("transforms have no more followers than " + std::to_string(MOST));
    all[count++] = this;
}

void Follower::Follow(Transform &aTransform)
{
    aTransform.mFollowers |= mBit;
    List(aTransform);
}

std::vector<Ref<Transform>> Follower::TakeMoved()
{
    // While the bit is set, List passes this follower over, so it has to go along with the list.
    for (const Ref<Transform> &transform : mMoved)
        if (transform) transform->mListedBy &= uint16_t(~mBit);
    return std::exchange(mMoved, {});
}

void Follower::List(Transform &aTransform)
{
    // Each round clears the lowest set bit. With followers 0b0110, of which 0b0010 has it listed,
    // rest is 0b0100 and only all[2] gets the transform.
    for (unsigned rest = aTransform.mFollowers & ~aTransform.mListedBy; rest; rest &= rest - 1)
    {
        std::vector<Ref<Transform>> &moved = all[size_t(std::countr_zero(rest))]->mMoved;
        if (moved.size() == moved.capacity()) std::erase(moved, nullptr); // nobody may ask for long: ended ones go
        moved.push_back(&aTransform);
    }
    aTransform.mListedBy = aTransform.mFollowers;
}
}
