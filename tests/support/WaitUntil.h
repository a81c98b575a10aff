#pragma once

#include <functional>

/// Waits for what a disk, a server or another thread is at work on, and meanwhile does the other thing again and again,
/// such as a frame. Where it never comes, that fails the test and gives false.
bool WaitUntil(const std::function<bool()> &aIsSo, const std::function<void()> &aMeanwhile = {});
