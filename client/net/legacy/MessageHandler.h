#pragma once

#include "client/net/legacy/Message.h"
#include "engine/core/Delegate.h"

namespace Quillmark::Net
{
using MessageCallback = Engine::Delegate<void(const Message &aMsg)>;

/// Whom one method's messages go to, before scripts hear of them.
struct MessageHandler
{
    std::string Method;
    bool MuteLua; // then scripts don't hear of them
    MessageCallback notifier;
};
}
