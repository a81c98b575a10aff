#pragma once

#include "client/assets/legacy/IApproach.h"

namespace Quillmark::Asset
{
/// Loads what belongs to the app itself, by paths below `Resources/` without extension. That stays in memory.
class ResourceApproach : public IApproach
{
public:
    Engine::Object *RequestSync(const std::string &aPath, const Engine::Class &aType) override;
    /// Answers two frames later.
    void RequestAsync(const std::string &aPath, const Response &aResponse) override;
    void Return(const std::string &, int32_t) override {}
    bool IsAssetExist(const std::string &aPath) override;
    void UnloadUnused() override {}
    void Update() override {}
};
}
