#pragma once

#include "engine/assets/Asset.h"

#include <memory>

/// An emoji.
struct SpriteInfo
{
    /// Stands in the tag that keeps its place in a text.
    int32_t spriteID = 0;
    /// Of its sprite, or of the first of several: "fire", "fire_2", "fire_3".
    std::string name;
    /// What players write for it, without the brackets.
    std::string show;
    /// Of its sprites, which follow each other every so many seconds.
    int32_t count = 1;
    float interval = 0.2f;
    /// From the start again after the last one.
    bool loop = true;

    /// The name of the sprite with that number, from 1.
    std::string FrameName(int32_t aNumber) const;
};

/// All emoji of a game:
///
///   { "type": "SpriteInfoList", "list": [{ "spriteID": 3, "name": "em_smile", "show": "smile" }] }
class SpriteInfoList : public Engine::Asset
{
public:
    std::vector<std::shared_ptr<SpriteInfo>> list;
};
