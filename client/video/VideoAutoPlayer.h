#pragma once

#include "engine/video/MovieImage.h"

/// Plays a movie as long as it is enabled, on the `MovieImage` beside it.
class VideoAutoPlayer : public Engine::Component
{
public:
    /// A movie of the game's own, as it lies in the content folder: "movie/harbour.mp4".
    std::string videoPath;

    void OnCreate() override { mDisplay = Owner().Get<Engine::MovieImage>(); }
    void OnEnable() override;
    void OnDisable() override;
    void OnPack(const Complaints &aTell) const override;

private:
    Engine::MoviePlayer *Player() const { return mDisplay ? mDisplay->Player() : nullptr; }

    Engine::Ref<Engine::MovieImage> mDisplay;
};
