/*
 * Builds an animation clip from JSON through the engine's own reader, so a test needs no asset
 * file. It returns a raw pointer, which the caller has to keep alive.
 */
#pragma once

#include "engine/animation/AnimationClip.h"
#include "engine/assets/DataAsset.h"

#include <nlohmann/json.hpp>

/// A clip in which a number of a transform goes evenly from one value to another.
inline Engine::AnimationClip *Ramp(const std::string &aName, const std::string &aPath, const std::string &aMember,
                                   float aFrom, float aTo, float aSeconds)
{
    // The slope is per second: 0 to 60 in 0.2 seconds gives 300. A clip without length would
    // divide by zero.
    const float slope = aSeconds > 0 ? (aTo - aFrom) / aSeconds : 0;
    const nlohmann::json keys = {{0, aFrom, slope, slope}, {aSeconds, aTo, slope, slope}};
    const nlohmann::json track = {
        {"Path", aPath}, {"Type", "Engine.Transform"}, {"Member", aMember}, {"Curve", {{"Keys", keys}}}};
    auto *clip = static_cast<Engine::AnimationClip *>(
        Engine::ReadObject({{"type", "Engine.AnimationClip"}, {"Tracks", nlohmann::json::array({track})}},
                           [](std::string_view, const Engine::Class &) { return nullptr; }));
    clip->SetName(aName);
    return clip;
}
