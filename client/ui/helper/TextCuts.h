#pragma once

#include "engine/ui/Label.h"

namespace Quillmark::UI
{
/// Cuts texts to the room that a label has for them. Without a label, nothing is left.
class TextCuts
{
public:
    /// The beginning of its text that fits into so many rows of that width, written without a break. Tags count as the
    /// characters that they consist of, all in the font's plain letters.
    static std::string InterceptTextLength(const Engine::Label *aText, int32_t aWidth, int32_t aRow);
    /// The same as the label draws it: tags take no room.
    static std::string InterceptLength(const Engine::Label *aText, float aWidth, int32_t aRow);
    /// The content in parts that the label can show one after the other. From then on, the label follows tags.
    static std::vector<std::string> FlipOver(Engine::Label *aText, const std::string &aContent);

    /// Without tags for colours and styles, and without blanks of any kind.
    static std::string ReplaceRichText(const std::string &aText);
};
}
