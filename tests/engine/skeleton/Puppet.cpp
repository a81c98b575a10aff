/*
 * Sets up a camera and five coloured sprites, turns shorthand JSON into skeleton data and puts a
 * figure that has it into the scene. Show passes its text through Read, whose lookup resolves the
 * names of pictures to the sprites that the constructor has made.
 */
#include "Puppet.h"

#include <nlohmann/json.hpp>

using namespace Engine;

Puppet::Puppet()
{
    AddCamera()->Height = 100;
    Picture sheet(16, 4);
    int32_t x = 0;
    for (const auto &[name, color] : {std::pair("red", RED), {"green", GREEN}, {"blue", BLUE}, {"white", WHITE}})
    {
        for (int32_t i = 0; i < 16; ++i) sheet.At(x + i % 4, i / 4) = color;
        Sprite *sprite = mColors[name] = New<Sprite>();
        sprite->Rect = {{x + 1, 1}, {2, 2}}; // with a border that filtering may reach into
        sprite->PixelsPerUnit = 1;
        x += 4;
    }
    auto *texture = New<Texture>("sheet", sheet);
    Keep(texture);
    for (const auto &[name, sprite] : mColors)
    {
        sprite->Texture = texture;
        Keep(sprite);
    }
    mColors["grey"] = ToSprite(Picture(2, 2, GREY));
}

SkeletonData *Puppet::Read(std::string aJson)
{
    // Apostrophes inside of names become quotation marks too, so the text can't contain them as
    // letters.
    std::ranges::replace(aJson, '\'', '"');
    auto *data = static_cast<SkeletonData *>(
        ReadObject(ParseJson("{ \"type\": \"Engine.SkeletonData\", " + aJson + " }"),
                   [this](std::string_view aName, const Class &) { return mColors.find(aName)->second; }));
    Keep(data);
    return data;
}

SkeletonRenderer *Puppet::Show(const std::string &aJson, const std::string &aFirstAnimation)
{
    auto *figure = SceneObject::Make("Figure")->Add<SkeletonRenderer>();
    figure->FirstAnimation = aFirstAnimation;
    figure->SetData(Read(aJson));
    return figure;
}

Pixel Puppet::At(const Picture &aPicture, Vector2 aPlace)
{
    // Rounding down keeps the pixels beside the middle apart: -0.5 gives -1 and 0.5 gives 0, while
    // a bare cast gives 0 for both.
    return aPicture.At(aPicture.Width() / 2 + int32_t(std::floor(aPlace.x)),
                       aPicture.Height() / 2 + int32_t(std::floor(aPlace.y)));
}
