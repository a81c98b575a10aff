#pragma once

#include "engine/scene/Transform.h"

namespace Engine
{
/// For what keeps things by their place in the world: tells which of the transforms that it follows have moved since it
/// asked last. There are few of them, and each lives as long as the program.
class Follower
{
public:
    Follower();
    Follower(const Follower &) = delete;

    /// Lists the transform now, and again whenever its place in the world changes.
    void Follow(Transform &aTransform);
    /// The listed ones, each once. Whoever takes them asks for their places, or further changes go unnoticed.
    std::vector<Ref<Transform>> TakeMoved();

private:
    friend class RectTransform;
    friend class Transform;

    /// Lists the transform with all who follow it.
    static void List(Transform &aTransform);

    const uint16_t mBit; // in the transforms' marks
    std::vector<Ref<Transform>> mMoved;
};
}
