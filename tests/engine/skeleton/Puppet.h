#pragma once

#include "engine/assets/DataAsset.h"
#include "engine/skeleton/SkeletonGraphic.h"
#include "engine/skeleton/SkeletonRenderer.h"
#include "tests/engine/ui/Desk.h"

constexpr Engine::Pixel GREY(99, 99, 99, 255);

/// A stage on which a skeleton stands in the middle, a pixel to the unit. Pictures are called "red", "green", "blue"
/// and "white": 2 x 2 units of one colour, all from one sheet; and "grey" from another one.
class Puppet : public Desk
{
protected:
    Puppet();

    /// What stands in the file but for its type. Quotation marks may be single ones.
    Engine::SkeletonData *Read(std::string aJson);
    Engine::SkeletonRenderer *Show(const std::string &aJson, const std::string &aFirstAnimation = {});

    /// The colour where the figure's origin is, or so far from there.
    static Engine::Pixel At(const Engine::Picture &aPicture, Engine::Vector2 aPlace = {});

private:
    std::map<std::string, Engine::Sprite *, std::less<>> mColors;
};
