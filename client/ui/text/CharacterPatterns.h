#pragma once

#include "engine/core/Object.h"

#include <memory>
#include <string>
#include <vector>

struct pcre2_real_code_16;

namespace Quillmark::UI
{
/// Tests characters by regular expressions, which see them as UTF-16 does: an emoji is two surrogates, and "\p{Cs}"
/// matches each. Each pattern is read when it is first needed.
class CharacterPatterns
{
public:
    /// Whether one of the patterns matches the character. One that can't be used matches nothing, of which the console
    /// hears once; neither does an empty one.
    bool Match(char32_t aCharacter, const std::vector<std::string> &aPatterns, const Engine::Object &aOwner);

private:
    struct Pattern
    {
        std::string Text;
        std::shared_ptr<pcre2_real_code_16> Code;
    };

    std::vector<Pattern> mPatterns;
};
}
