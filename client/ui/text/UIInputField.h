#pragma once

#include "client/ui/text/CharacterPatterns.h"
#include "engine/ui/InputField.h"

/// An input field that takes no emoji, and nothing else that one of its patterns matches. That is for players alone:
/// scripts may set any text.
class UIInputField : public Engine::InputField
{
public:
    ~UIInputField() override; // written once, or the program would hold it for each of its many bases

    /// Regular expressions, which are tried on each typed character.
    std::vector<std::string> patterns;
    void AddPatterns(const std::string &aPattern);
    /// The usual ones too.
    void ClearPatterns() { patterns.clear(); }

    void OnCreate() override;

protected:
    virtual std::vector<std::string> UsualPatterns() const;
    char32_t Validate(const std::string &aText, int32_t aPlace, char32_t aCharacter) const override;

private:
    mutable Quillmark::UI::CharacterPatterns mTests;
};

/// The same for texts that are drawn from distances, whose fonts have fewer letters.
class SdfInputField : public UIInputField
{
protected:
    std::vector<std::string> UsualPatterns() const override;
};
