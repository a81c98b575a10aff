/*
 * Registers a component without behaviour, so that it can be found by name.
 */
#include "client/world/scene/NotificationMono.h"

#include "engine/core/Describe.h"

using NotificationCenterDebug::NotificationMono;

static const auto description =
    Engine::Describe<NotificationMono, Engine::Component>("NotificationCenterDebug.NotificationMono");
