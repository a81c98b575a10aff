#pragma once

#include "client/app/AppHost.h"

namespace Quillmark::Vesper
{
/// The usual host: looks for updates first, lets the platform say when the game begins, and restarts it in place.
class VesperApp : public AppHost
{
public:
    /// The app host of the loaded scenes, or none: asking for it never makes one.
    static VesperApp *Instance() { return dynamic_cast<VesperApp *>(AppHost::Instance()); }

    void OnStart() override;
    void OnUpdate() override;
    void OnPause(bool aPaused) override;

    /// Starts the game, from the next frame on.
    void Init() override;
    /// The platform is ready: the game begins.
    void SDKInitializationComplete() override { BeginGame(); }
    void RestartGame() override;

    /// Gives memory back, at the earliest 301 frames after the last time.
    void ReleaseMemory(bool aCompacting) override;
    void GCCollect(bool aCompacting);

    /// Whether what scripts write by `ParallelTransPlace` is placed in one go after their update.
    bool isParallelTransPlaceOn() const;
    void SetParallelTransPlaceOn(bool aOn);

private:
    Engine::Routine InitImp();

    // A restart.
    void E_RestartGame();
    void OnAssetsReset();

    bool mRestarting = false;
    int32_t mReleaseTickInterval = 0;
};
}
