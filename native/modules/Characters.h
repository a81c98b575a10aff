#pragma once

#include "engine/coding/Utf8.h"

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>

namespace Native
{
using Engine::NextCharacter;
using Engine::NO_CHARACTER;

/// None if the text is no proper UTF-8.
std::optional<std::u32string> Characters(std::string_view aText);

/// Characters that count as others: every `Step`th one from the first to the last as the one so much farther on.
struct Folding
{
    char32_t First, Last, Step;
    int32_t Change;
};

/// Capitals fold to small letters, full-width forms to half-width ones, in the order of their numbers.
std::span<const Folding> AllFoldings();

/// What the character counts as; most count as themselves.
char32_t Folded(char32_t aCharacter);
}
