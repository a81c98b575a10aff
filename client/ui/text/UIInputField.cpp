/*
 * Refuses typed characters that match a pattern. OnCreate fills the list with the usual patterns
 * of the class, scripts may add to it or clear it, and Validate tries the list on what the base
 * class has let through.
 */
#include "client/ui/text/UIInputField.h"

#include "engine/core/Describe.h"

#include <algorithm>

using namespace Engine;

static const auto description =
    Describe<UIInputField, InputField>("UIInputField")
        .Members<&UIInputField::patterns, &UIInputField::AddPatterns, &UIInputField::ClearPatterns,
                 &UIInputField::OnDeselect>()
        .Derived<&UIInputField::Text, &UIInputField::SetText>("text")
        .Derived<&UIInputField::TakesDrafts, &UIInputField::SetTakesDrafts>("EnableIMECompositionMode")
        .Derived<&UIInputField::TakesDrafts, &UIInputField::SetTakesDrafts>("m_EnableIMECompositionMode");
static const auto sdfDescription = Describe<SdfInputField, UIInputField>("SdfInputField");

UIInputField::~UIInputField() = default;

void UIInputField::OnCreate()
{
    InputField::OnCreate();
    // UsualPatterns is virtual, so an SdfInputField gets its own list here.
    for (const std::string &pattern : UsualPatterns()) AddPatterns(pattern);
}

void UIInputField::AddPatterns(const std::string &aPattern)
{
    if (std::ranges::find(patterns, aPattern) == patterns.end()) patterns.push_back(aPattern); // a copy may have it
}

std::vector<std::string> UIInputField::UsualPatterns() const { return {R"(\p{Cs})", R"([\u2702-\u27B0])"}; }

std::vector<std::string> SdfInputField::UsualPatterns() const
{
    // This replaces the list of the base class and doesn't add to it, so the patterns that both
    // need are repeated.
    return {R"(\p{Cs})", R"(\p{Co})", R"(\p{Cn})", R"([\u2702-\u27B0])", R"([\uD83D])", R"([\uDE01-\uDE4F])"};
}

char32_t UIInputField::Validate(const std::string &aText, int32_t aPlace, char32_t aCharacter) const
{
    const char32_t valid = InputField::Validate(aText, aPlace, aCharacter);
    // The patterns see the character that the base class returned, which need not be the typed
    // one. A 0 means refused and skips them.
    return valid != 0 && mTests.Match(valid, patterns, *this) ? 0 : valid;
}
