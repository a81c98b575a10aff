#pragma once

#include "engine/particles/ParticleSystem.h"
#include "tests/engine/render/Stage.h"

/// Systems as templates have them, seen by a camera for which a unit is a pixel.
class Harbour : public Stage
{
protected:
    Harbour() { AddCamera(); }

    /// The fields are those of the template. "white", "red" and "green" are sprites of one colour.
    Engine::ParticleSystem *Add(const std::string &aFields);
    /// A single white square of 2 x 2 that stands still for ten seconds.
    Engine::ParticleSystem *AddOne(const std::string &aFields = "");

    /// What is seen so many seconds later, in so many frames.
    Engine::Picture After(double aSeconds, int aFrames = 1);
    /// The middle of all that is seen, from the middle of the picture.
    static Engine::Vector2 Middle(const Engine::Picture &aPicture);
    static int Lit(const Engine::Picture &aPicture);

    Engine::Sprite *mWhite = ToSprite(Engine::Picture(1, 1, WHITE)), *mRed = ToSprite(Engine::Picture(1, 1, RED)),
                   *mGreen = ToSprite(Engine::Picture(1, 1, GREEN));
};
