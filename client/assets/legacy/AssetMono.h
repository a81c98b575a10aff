#pragma once

#include "client/assets/legacy/IApproach.h"
#include "engine/scene/Component.h"

namespace Quillmark::Asset
{
/// Runs the older asset system as long as its scene object is there.
class AssetMono : public Engine::Component
{
public:
    /// What to request assets from. None before the object was first active.
    IApproach *Approach() const { return mApproach.get(); }

    void OnCreate() override;
    void OnUpdate() override { mApproach->Update(); }

private:
    std::unique_ptr<IApproach> mApproach;
};
}
