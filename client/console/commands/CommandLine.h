#pragma once

#include "client/console/commands/ConsoleKey.h"
#include "engine/ui/InputField.h"

namespace Quillmark::RuntimeConsoleLite
{
/// Where commands are entered: with those before this one at the arrow keys, and what could be meant in a row of keys
/// to tap, the first of them also by Tab.
class CommandLine : public Engine::Component
{
public:
    Engine::Ref<Engine::InputField> Field;
    /// Switched off: copied for all that could be meant.
    Engine::Ref<ConsoleKey> Choice;

    void Run();
    // Through what was entered.
    void Earlier();
    void Later();
    void CompleteFirst();

    void OnCreate() override;
    void OnEnable() override;
    void OnUpdate() override;

private:
    void OnEndEdit(const std::string &aText);
    void Obey(const Engine::Stroke &aStroke);
    void Write(const std::string &aText);
    void ShowChoices(const std::string &aText);

    std::vector<std::string> mEntered;
    size_t mPlace = 0; // among the entered lines
    std::vector<Engine::Ref<ConsoleKey>> mChoices;
    bool mIsSubmitted = false;
    bool mIsDrafting = false; // keys are for the input method
};
}
