#pragma once

#include "engine/core/Object.h"

namespace Engine
{
/// Base of what is made to be loaded from a bundle: pictures, sounds, materials. Object templates are `SceneObject`s.
class Asset : public Object
{
public:
    explicit Asset(std::string aName = {}) : mName(std::move(aName)) {}

    const std::string &Name() const override { return mName; }
    void SetName(std::string aName) override { mName = std::move(aName); }

    /// All fields have been read from its file. Throws `JsonError` if they don't go together.
    virtual void OnRead() {}

private:
    std::string mName;
};
}
