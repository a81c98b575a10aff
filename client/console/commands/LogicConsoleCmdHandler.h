#pragma once

#include "client/net/legacy/Message.h"
#include "engine/scene/Component.h"

namespace Quillmark::RuntimeConsoleLite
{
/// Commands for the running game, as long as this is there; and what a game server answers to its own.
class LogicConsoleCmdHandler : public Engine::Component
{
public:
    /// "camera": lists the cameras in the scene.
    void Camera(const std::string &aText);
    /// "ClearDiskAndQuit": forgets all that the client keeps on the device, and ends it.
    void ClearDiskAndQuit();
    /// "gm": hands the text to the scripts' `Logic.gmLogic:dealGm` as it is.
    void GM(const std::string &aCmd);
    /// "error": fails in one of several ways, which "?" lists, to see what becomes of that. It does no harm.
    void MakeError(const std::string &aText);

    // For messages of the server.
    void OnGMReceive(const Net::Message &aMessage);
    void OnGHReceive(const Net::Message &aMessage);

    void OnCreate() override;
    void OnDestroy() override;
};
}
