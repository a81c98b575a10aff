#pragma once

#include "Draft.h"
#include "EDownload.h"
#include "Pace.h"
#include "engine/web/Connections.h"

#include <atomic>
#include <functional>
#include <optional>

/// What scripts may change at any time. 0 is none.
struct Limits
{
    Pace Speed;
    std::atomic<uint32_t> TimeOut = 0;      // seconds without a sign of life
    std::atomic<uint32_t> MinSpeed = 0;     // a host that gives fewer bytes a second
    std::atomic<uint32_t> MinSpeedTime = 0; // for so many seconds is given up
};

/// Hears again and again how much of a file is there, from 0 to 1, and says whether the rest may come.
using Watcher = std::function<bool(float aProgress)>;

/// Loads what is missing of a file, by one connection. Gives why it isn't whole, or `DONE`; nothing if the rest may not
/// come now. What the disk refuses throws `std::system_error`.
std::optional<EDownload> Transfer(const Engine::Connections &aConnections, const std::string &aAddress, Limits &aLimits,
                                  const Watcher &aWatcher, Draft &aDraft);
