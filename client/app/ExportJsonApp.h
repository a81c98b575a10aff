#pragma once

#include "client/app/AppHost.h"

namespace Quillmark::Vesper
{
/// The host of a scene that writes out the game's data: it starts the scripts, and asks them for the export once. It
/// calls none of them in frames.
class ExportJsonApp : public AppHost
{
public:
    static ExportJsonApp *Instance() { return dynamic_cast<ExportJsonApp *>(AppHost::Instance()); }

    void OnStart() override;

    /// Starts the scripts anew, and has them export.
    void Init() override;
    /// `HostcodeToLuaFunction.ExportJson` of the scripts decides what is exported, and where to.
    void ExportJson();

    void RestartGame() override { Init(); }
    /// Does nothing: an export needs what it has loaded.
    void ReleaseMemory(bool /*aCompacting*/) override {}
};
}
