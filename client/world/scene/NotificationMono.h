#pragma once

#include "engine/scene/Component.h"

namespace NotificationCenterDebug
{
/// Does nothing; templates may have it.
class NotificationMono : public Engine::Component
{
};
}
