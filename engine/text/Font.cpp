/*
 * Turns the outlines in font files into pictures on one sheet that all fonts share, by way of
 * FreeType. `ReadFont` checks a file and leaves behind a step that makes the `Font`; its face is
 * opened when first needed. `Letters` finds or makes the set for a size and style, and that set
 * calls back into `Draw` for what it lacks. A drawing can empty the sheet and raise its version,
 * which `Letters` notices at its next call and then clears this font's sets.
 */
#include "engine/text/Font.h"

#include "engine/assets/DataAsset.h"
#include "engine/core/AsText.h"
#include "engine/core/Console.h"
#include "engine/core/Describe.h"
#include "engine/text/Distances.h"
#include "engine/text/LetterSheet.h"

#include <algorithm>
#include <nlohmann/json.hpp>

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_OUTLINE_H

namespace Engine
{
static const auto styles =
    Describe<EFontStyle>("Engine.EFontStyle")
        .Members<EFontStyle::NORMAL, EFontStyle::BOLD, EFontStyle::ITALIC, EFontStyle::BOLD_AND_ITALIC>();
static const auto description = Describe<Font, Asset>("Engine.Font").Members<&Font::Fallbacks, &Font::Standard>();

Ref<Font> Font::Standard;

namespace
{
LetterSheet sheet;
// Counts the fonts alive, so that the last one to go ends the sheet.
int32_t fonts = 0;

FT_Library Library()
{
    static const FT_Library library = []
    {
        FT_Library made = nullptr;
        FT_Init_FreeType(&made);
        return made;
    }();
    return library;
}

/// From 64ths of a pixel.
float ToPixels(FT_Pos aLength) { return float(aLength) / 64; }

/// Whether the letter is larger than any is in its size. A font that tells a wrong scale has such, and each would take
/// seconds.
bool IsHuge(const FT_Outline &aOutline, int32_t aSize)
{
    // The box holds the outline's control points too, so it may be larger than the letter, but it
    // is quick to get. At size 48 the limit is 12 * 48 * 64 = 36864, which is 576 pixels.
    constexpr FT_Pos MOST = 12; // times the size of the letters
    FT_BBox box;
    FT_Outline_Get_CBox(&aOutline, &box);
    return std::max(box.xMax - box.xMin, box.yMax - box.yMin) > MOST * aSize * 64;
}
}

Font::Font(std::string aName, Bytes aFile) : Asset(std::move(aName)), mFile(std::move(aFile)) { ++fonts; }

Font::~Font()
{
    // The face reads from `mFile` without a copy of its own, so it has to go before the members
    // do.
    if (mFace) FT_Done_Face(mFace);
    if (--fonts == 0) sheet.End();
}

Texture *Font::Sheet() { return sheet.Texture(); }
int32_t Font::SheetVersion() { return sheet.Version(); }
int32_t Font::LargestLetter() { return sheet.LargestLetter(); }

FT_Face Font::Face()
{
    // A failure is remembered like a success: a damaged file is tried once and told of once, and
    // later calls get null.
    if (mFace || mIsBroken) return mFace;
    const FT_Error error = FT_New_Memory_Face(Library(), mFile.data(), FT_Long(mFile.size()), 0, &mFace);
    mIsBroken = error != 0;
    if (mIsBroken) Console::Error(ToText() + " can't be used: its file is damaged");
    return mFace;
}

Letters &Font::Letters(const Letters::Kind &aKind)
{
    // Swaps in the current version and compares the one before. If they differ, the places in the
    // sheet that the glyphs hold may belong to other letters by now. The sets themselves stay in
    // the map, just without glyphs.
    if (std::exchange(mSheetVersion, sheet.Version()) != sheet.Version())
        for (auto &[kind, letters] : mLetters) letters.Clear();
    if (const auto known = mLetters.find(aKind); known != mLetters.end()) return known->second;

    // The set draws with the limited size but is stored under the kind that was asked for. Size 0
    // is thus drawn as 1, and found again under 0 the next time.
    Letters::Kind kind = aKind;
    kind.Size = std::clamp(kind.Size, 1, 512);
    float ascent = float(kind.Size), descent = 0;
    if (const FT_Face face = Face())
    {
        FT_Set_Pixel_Sizes(face, 0, FT_UInt(kind.Size));
        ascent = ToPixels(face->size->metrics.ascender);
        // FreeType counts the descender downwards as negative, while `Descent` goes from 0 up.
        descent = -ToPixels(face->size->metrics.descender);
        // What its fallbacks lend a bold font is to be as bold.
        if (face->style_flags & FT_STYLE_FLAG_BOLD) kind.Style = EFontStyle(int(kind.Style) | int(EFontStyle::BOLD));
    }
    return mLetters.try_emplace(aKind, *this, kind, ascent, descent).first->second;
}

// False sends `Letters::Find` on to the next font. A letter that is blank, huge or without room on
// the sheet still gives true: its corners stay empty, but its advance is set.
bool Font::Draw(char32_t aCode, const Letters::Kind &aKind, bool aBoxIfMissing, Glyph &aGlyph)
{
    const FT_Face face = Face();
    // Index 0 is the font's own picture for missing letters, which is the box when one is wanted.
    const FT_UInt index = face ? FT_Get_Char_Index(face, aCode) : 0;
    if (!face || (index == 0 && !aBoxIfMissing)) return false;

    // All sets of this font share one face, so another may have left a different size in it.
    FT_Set_Pixel_Sizes(face, 0, FT_UInt(aKind.Size));
    // Distances are drawn at all sizes, so there are no pixels to fit the letter to.
    const FT_Int32 fitting = aKind.IsDistance ? FT_LOAD_NO_HINTING : FT_LOAD_TARGET_LIGHT;
    if (FT_Load_Glyph(face, index, FT_LOAD_NO_BITMAP | fitting) != 0) return false;
    const FT_GlyphSlot slot = face->glyph;
    // A face that is bold by itself isn't thickened again, though `Letters` has put the flag into
    // its kind for the fallbacks.
    const bool isBold = (int(aKind.Style) & int(EFontStyle::BOLD)) && !(face->style_flags & FT_STYLE_FLAG_BOLD);
    // In 64ths of a pixel: a 24th of the size, but half a pixel at least. Size 48 gives 128, two
    // pixels; size 10 would give 26 and gets 32.
    const FT_Pos weight = isBold ? std::max<FT_Pos>(aKind.Size * 64 / 24, 32) : 0;
    if (slot->format == FT_GLYPH_FORMAT_OUTLINE)
    {
        FT_Outline_Embolden(&slot->outline, weight);
        // In 16.16 fixed point, 0x3800 is 0.21875: a point 32 pixels above the line moves 7 to the
        // right.
        constexpr FT_Matrix SLANT{0x10000, 0x3800, 0, 0x10000};
        if (int(aKind.Style) & int(EFontStyle::ITALIC)) FT_Outline_Transform(&slot->outline, &SLANT);
    }
    aGlyph.Advance = ToPixels(slot->advance.x + weight);
    // Whole pixels keep every letter as sharp as the first.
    if (!aKind.IsDistance) aGlyph.Advance = std::round(aGlyph.Advance);
    if (slot->format == FT_GLYPH_FORMAT_OUTLINE && IsHuge(slot->outline, aKind.Size)) return true;

    if (FT_Render_Glyph(slot, FT_RENDER_MODE_NORMAL) != 0 || slot->bitmap.width == 0 || slot->bitmap.rows == 0)
        return true; // a blank

    const FT_Bitmap &bitmap = slot->bitmap;
    const int32_t reach = aKind.IsDistance ? Letters::DISTANCE_REACH : 0;
    const int32_t width = int32_t(bitmap.width) + 2 * reach, height = int32_t(bitmap.rows) + 2 * reach;
    int32_t x = 0, y = 0;
    // This may empty the sheet and change its size, so the texture is written and measured only
    // afterwards.
    if (!sheet.Place(width, height, x, y)) return true;
    if (aKind.IsDistance)
    {
        const std::vector<uint8_t> distances =
            ToDistances(bitmap.buffer, int32_t(bitmap.width), int32_t(bitmap.rows), bitmap.pitch);
        sheet.Texture()->Write(x, y, width, height, distances.data(), width);
    }
    else sheet.Texture()->Write(x, y, width, height, bitmap.buffer, bitmap.pitch);
    // `bitmap_top` counts up from the line to the top row. With 12 rows, a top of 12 and a reach
    // of 8, the height is 28, and the corners lie at -8 and 20.
    aGlyph.Min = {slot->bitmap_left - reach, slot->bitmap_top + reach - height};
    aGlyph.Max = aGlyph.Min + Vector2(width, height);
    const Vector2 size(sheet.Texture()->Width(), sheet.Texture()->Height());
    aGlyph.UvMin = Vector2(x, y) / size;
    aGlyph.UvMax = Vector2(x + width, y + height) / size;
    return true;
}

namespace
{
/// What stands in the settings beside a font's file.
struct FontSettings
{
    std::vector<Ref<Font>> Fallbacks;
};
const auto settingsDescription = Describe<FontSettings>("Engine.FontSettings").Members<&FontSettings::Fallbacks>();

FontSettings ReadSettings(const Json &aData, const AssetFinder &aFinder)
{
    FontSettings settings;
    JsonReader(aFinder).Read(aData, TypeOf<FontSettings>(), &settings);
    return settings;
}

AssetDraft ReadFont(AssetFile aFile)
{
    // A file begins with one of these marks, a big-endian count of tables, and 16 bytes about each from the 12th on.
    constexpr std::string_view MARKS[] = {{"\0\1\0\0", 4}, "OTTO", "true", "ttcf"};
    const Bytes &file = aFile.Content;
    const std::string_view text = AsText(file);
    const bool isFont =
        file.size() > 12 && std::ranges::any_of(MARKS, [&](std::string_view aMark) { return text.starts_with(aMark); });
    if (!isFont) throw std::runtime_error("this is no TrueType or OpenType font");
    // The count of tables is in bytes 4 and 5: 18 tables need 12 + 16 * 18 = 300 bytes.
    // Collections, marked "ttcf", have another header and skip this.
    if (!text.starts_with("ttcf") && file.size() < 12u + 16u * (file[4] << 8 | file[5]))
        throw std::runtime_error("the font is cut off");

    const std::string_view settings = AsText(aFile.Settings);
    const auto data = std::make_shared<Json>(Json::object());
    try
    {
        if (!settings.empty()) *data = ParseJson(settings);
        // Read with a finder that finds nothing, just for the errors; the result is dropped. The
        // step below reads again, once the fallbacks can be found.
        ReadSettings(*data, [](std::string_view, const Class &) { return nullptr; }); // throws what is wrong with them
    }
    catch (const JsonError &error)
    {
        throw SettingsError(error);
    }
    return {ReferencesIn(*data),
            [data, name = std::string(aFile.Stem()),
             content = std::make_shared<Bytes>(std::move(aFile.Content))](const AssetFinder &aFinder)
            {
                FontSettings read = ReadSettings(*data, aFinder);
                // The bytes are handed over, not copied, so the step can't count on them a second
                // time.
                auto *font = New<Font>(name, std::move(*content));
                font->Fallbacks = std::move(read.Fallbacks);
                return std::vector<Object *>{font};
            }};
}

const AssetKind kinds({".ttf", ".otf"}, &ReadFont);
}
}
