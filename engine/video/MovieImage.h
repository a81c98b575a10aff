#pragma once

#include "engine/ui/Graphic.h"
#include "engine/video/MoviePlayer.h"

namespace Engine
{
/// Shows what a player plays, in its own shape.
class MovieImage : public Graphic
{
public:
    /// Without one, it is the one on its object.
    MoviePlayer *Player() const { return mPlayer.Get(); }
    void SetPlayer(MoviePlayer *aPlayer);

    /// It covers the whole rect, and what stands over is cut. Otherwise all of it is seen, and the rest stays free.
    bool Covers() const { return mCovers; }
    void SetCovers(bool aCovers) { Remake(mCovers, aCovers); }

    void OnCreate() override;

protected:
    void Fill(UIMesh &aMesh) override;
    Engine::Texture *Picture() const override { return mPlayer ? mPlayer->Texture() : nullptr; }

private:
    Ref<MoviePlayer> mPlayer;
    bool mCovers = false;
};
}
