#pragma once

#include "engine/core/Maths.h"

namespace Quillmark::Game::Adventure
{
/// Something that lifts the fog around it.
class IMistyRevealer
{
public:
    virtual ~IMistyRevealer() = default;
    /// False if it reveals nothing.
    virtual bool IsValid() const = 0;
    /// The place in the world.
    virtual Engine::Vector3 GetPosition() const = 0;
    virtual float GetRadius() const = 0;
    /// Is called in every frame, with the seconds since the last one.
    virtual void Update(float aDelta) = 0;
};

/// A place that whoever holds it decides on.
class MistyRevealer : public IMistyRevealer
{
public:
    Engine::Vector3 GetPosition() const override { return mPosition; }
    float GetRadius() const override { return mRadius; }
    bool IsValid() const override { return mIsValid; }
    void Update(float) override {}

    void SetIsValid(bool aIsValid) { mIsValid = aIsValid; }
    void SetPosition(const Engine::Vector3 &aPosition) { mPosition = aPosition; }
    void SetRadius(float aRadius) { mRadius = aRadius; }

private:
    bool mIsValid = false;
    Engine::Vector3 mPosition{};
    float mRadius = 0;
};
}
