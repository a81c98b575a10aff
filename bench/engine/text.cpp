/*
 * Times how long a font takes to make its letters, as distances against smooth ones, for a Latin
 * and a Chinese sample.
 */
#include "engine/core/Files.h"
#include "engine/text/Font.h"
#include "support/Compare.h"

using namespace Engine;

/// What letters cost when they are first needed.
int main()
{
    bool reached = true;
    const std::pair<const char *, std::u32string> cases[] = {
        {"standard", U"ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz"},
        {"chinese", U"港口今晚很安静启航船海龙国一二三四五六七八九十金木水火土日月"}};
    for (const auto &[name, text] : cases)
    {
        // Read once out here, so that the disk is not timed.
        const Bytes file = Files::Read(SAMPLE_CONTENT "/Resources/Fonts/" + std::string(name) + ".ttf");
        const auto draw = [&](bool aIsDistance)
        {
            // A new font in every run, or the letters would be there already.
            auto *font = New<Font>(name, file);
            Letters &letters = font->Letters({.Size = Letters::DISTANCE_SIZE, .IsDistance = aIsDistance});
            for (const char32_t letter : text) letters.Get(letter);
            DestroyNow(font); // and their sheet, as it is the only one
        };
        // Unlike &&, this still measures the second font after the first has missed.
        reached &= Compare({std::string("a letter of ") + name + ".ttf as distances", [&] { draw(true); }, "smooth",
                            [&] { draw(false); }, 3, double(text.size())});
    }
    return reached ? 0 : 1;
}
