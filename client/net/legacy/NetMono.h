#pragma once

#include "client/net/legacy/NetMixService.h"
#include "engine/scene/Component.h"
#include "engine/scene/Routine.h"

namespace Quillmark::Net
{
/// Has the older socket client take part in the frames of the game.
class NetMono : public Engine::Component
{
public:
    NetMixService netService;

    /// Ends the connection if the device has lost its network.
    void CheckInternet();

    void OnEnable() override;
    void OnUpdate() override;
    void OnPause(bool aPaused) override;
    void OnDestroy() override;

private:
    Engine::Routine WatchInternet();
};
}
