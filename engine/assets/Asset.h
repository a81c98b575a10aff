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

    /// With the last `Kept` that refers to it, since it was made for these alone.
    void EndWithKeepers() { mEndsWithKeepers = true; }
    void CountKeepers(int32_t aMore)
    {
        mKeepers += aMore;
        if (mKeepers == 0 && mEndsWithKeepers) DestroyNow(this);
    }

private:
    bool mEndsWithKeepers = false;
    int32_t mKeepers = 0;
    std::string mName;
};
}
