/*
 * Makes a texture and its sprites out of picture files, and sprites out of textures made in code.
 * `ReadPicture` reads the size and the settings at once, lets `Cut` work out and check the
 * sprites, and leaves the decoding of pixels to a task. Its draft carries one function that builds
 * the objects and one that sees the pixels finished. Wrong settings thus fail before the task
 * exists.
 */
#include "engine/render/Sprite.h"

#include "engine/assets/AssetKind.h"
#include "engine/core/AsText.h"
#include "engine/core/Describe.h"

#include <nlohmann/json.hpp>
#include <set>

namespace Engine
{
static const auto description = Describe<Sprite, Asset>("Engine.Sprite")
                                    .Members<&Sprite::Of, &Sprite::Texture, &Sprite::Rect, &Sprite::Pivot,
                                             &Sprite::Border, &Sprite::PixelsPerUnit>()
                                    .Defaults<&Sprite::Of>({100})
                                    .Derived<&Sprite::Size>();
static const auto spriteSettings =
    Describe<SpriteSettings>("Engine.SpriteSettings")
        .Members<&SpriteSettings::Name, &SpriteSettings::Rect, &SpriteSettings::Pivot, &SpriteSettings::Border>();
static const auto pictureSettings =
    Describe<PictureSettings>("Engine.PictureSettings")
        .Members<&PictureSettings::PixelsPerUnit, &PictureSettings::Wrap, &PictureSettings::IsSmooth,
                 &PictureSettings::Pivot, &PictureSettings::Border, &PictureSettings::Columns, &PictureSettings::Rows,
                 &PictureSettings::Sprites>();

// Without a texture the sprite still gets its scale, but keeps an empty name and rect as `New`
// left them.
Sprite *Sprite::Of(Engine::Texture *aTexture, float aPixelsPerUnit)
{
    auto *sprite = New<Sprite>();
    sprite->Texture = aTexture;
    sprite->PixelsPerUnit = aPixelsPerUnit;
    if (!aTexture) return sprite;
    sprite->SetName(aTexture->Name());
    sprite->Rect.Size = {aTexture->Width(), aTexture->Height()};
    return sprite;
}

Sprite *Sprite::Whole(Engine::Texture &aTexture, const Vector2 &aPivot)
{
    Sprite *sprite = nullptr;
    // The cast gives null for empty parts and for assets of other types, so both are passed over.
    // Pivots must match exactly.
    for (const Ref<Asset> &part : aTexture.Parts)
        if (auto *other = dynamic_cast<Sprite *>(part.Get()); other && other->Pivot == aPivot) sprite = other;
    if (!sprite)
    {
        sprite = Of(&aTexture, 100);
        sprite->Pivot = aPivot;
        // Being among the parts is what makes a later call find it again, and what ends it with
        // the texture.
        aTexture.Parts.push_back(sprite);
    }
    sprite->Rect.Size = {aTexture.Width(), aTexture.Height()}; // `Texture::Set` may have changed it
    return sprite;
}

namespace
{
// No settings at all is a normal case and gives the defaults: one sprite of the whole picture at
// 100 pixels per unit.
PictureSettings ReadSettings(const Bytes &aFile)
{
    PictureSettings settings;
    if (aFile.empty()) return settings;
    JsonReader::Plain().Read(ParseJson(AsText(aFile)), TypeOf<PictureSettings>(), &settings);
    // Written as "not above 0" so that NaN is refused too. `Size` divides by this number.
    if (!(settings.PixelsPerUnit > 0)) throw JsonError("must be above 0", "PixelsPerUnit");
    return settings;
}

/// All sprites of a picture, in their order.
std::vector<SpriteSettings> Cut(PictureSettings aSettings, const glm::ivec2 &aSize, const std::string &aName)
{
    // The settings were passed by value, so moving the list out leaves the caller's copy whole. If
    // it has sprites, columns and rows are ignored.
    std::vector<SpriteSettings> sprites = std::move(aSettings.Sprites);
    const int32_t columns = aSettings.Columns, rows = aSettings.Rows;
    if (sprites.empty())
    {
        // The counts are checked first, since a 0 would make the remainders behind them a division
        // by zero.
        if (columns < 1 || rows < 1 || aSize.x % columns || aSize.y % rows)
            throw JsonError("the picture can't be cut into " + std::to_string(columns) + " x " + std::to_string(rows) +
                            " equal parts");
        const int32_t width = aSize.x / columns, height = aSize.y / rows;
        // Cells are counted from the top, but y goes up from the bottom, so the row is turned
        // round. With 64 x 32 pixels in 4 columns and 2 rows, cell 0 lies at (0, 16) and cell 5 at
        // (16, 0). A single cell takes the file's name; others stay unnamed for the loop below.
        for (int32_t i = 0; i < columns * rows; ++i)
            sprites.push_back({columns * rows == 1 ? aName : "",
                               {{i % columns * width, (rows - 1 - i / columns) * height}, {width, height}},
                               aSettings.Pivot,
                               aSettings.Border});
    }
    std::set<std::string> names;
    for (size_t i = 0; i < sprites.size(); ++i)
    {
        SpriteSettings &sprite = sprites[i];
        // The number is the place among all sprites, named ones included: if only the third of
        // "walk" has no name, it becomes "walk_2". This comes before the check for duplicates, so
        // a made-up name can't repeat a given one.
        if (sprite.Name.empty()) sprite.Name = aName + "_" + std::to_string(i);
        const Vector2 end = sprite.Rect.Position + sprite.Rect.Size;
        // A rect may touch the picture's edges but must not be empty. NaN fails these comparisons
        // and is refused as well.
        const bool isInside = sprite.Rect.Position.x >= 0 && sprite.Rect.Position.y >= 0 && sprite.Rect.Size.x > 0 &&
                              sprite.Rect.Size.y > 0 && end.x <= float(aSize.x) && end.y <= float(aSize.y);
        if (!isInside) throw JsonError("the sprite \"" + sprite.Name + "\" is not inside the picture");
        if (!names.insert(sprite.Name).second) throw JsonError("two sprites are called \"" + sprite.Name + "\"");
    }
    return sprites;
}

AssetDraft ReadPicture(AssetFile aFile)
{
    const std::string name(aFile.Stem());
    const glm::ivec2 size = Picture::SizeOf(aFile.Content, aFile.Path);
    PictureSettings settings;
    std::vector<SpriteSettings> sprites;
    try
    {
        settings = ReadSettings(aFile.Settings);
        sprites = Cut(settings, size, name);
    }
    catch (const JsonError &error)
    {
        // Errors from reading and from cutting both pass through here, to be reported as errors of
        // the settings.
        throw SettingsError(error);
    }
    std::vector<std::string> names;
    for (const SpriteSettings &sprite : sprites) names.push_back(sprite.Name);

    // Name, size, settings and priority are all taken out of the file before it is moved into the
    // task.
    const int32_t priority = aFile.Priority;
    const auto pixels = std::make_shared<Task<Mipmaps>>(
        [file = std::move(aFile)] { return Picture::Read(file.Content, file.Path); }, priority);
    // Captures copies, since it runs after this function has returned. The texture comes first,
    // then the sprites in the order of `names`. The texture gets the same task that `rest` looks
    // at, so it can exist before its pixels do.
    const auto make = [=](const AssetFinder &)
    {
        auto *texture = New<Texture>(name, size, pixels);
        texture->Wrap = settings.Wrap;
        texture->IsSmooth = settings.IsSmooth;
        std::vector<Object *> objects{texture};
        for (const SpriteSettings &one : sprites)
        {
            Sprite *sprite = Sprite::Of(texture, settings.PixelsPerUnit);
            sprite->SetName(one.Name);
            sprite->Rect = one.Rect;
            sprite->Pivot = one.Pivot;
            sprite->Border = one.Border;
            objects.push_back(sprite);
        }
        return objects;
    };
    // Asked without waiting, it answers false while the task is unfinished, and so doesn't block.
    // Otherwise it goes on to the result and answers true.
    const auto rest = [pixels](bool aWaiting)
    {
        if (!aWaiting && !pixels->IsDone()) return false;
        pixels->Result();
        return true;
    };
    return {{}, make, names, rest};
}

const AssetKind pictures({".png", ".jpg", ".jpeg"}, &ReadPicture);
}
}
