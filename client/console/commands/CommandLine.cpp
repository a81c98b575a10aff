/*
 * Turns what is typed into commands, and keeps the field, the history and the row of keys in step.
 * Enter only sets a flag when the edit ends; OnUpdate then runs the line, and passes on strokes
 * while the field is being written in. History, completion and tapped keys all put their text in
 * through Write, which moves the caret to the end.
 */
#include "client/console/commands/CommandLine.h"

#include "client/console/commands/Commands.h"
#include "client/console/commands/LogHistory.h"
#include "engine/core/Describe.h"
#include "engine/core/Trimmed.h"

using namespace Engine;

namespace Quillmark::RuntimeConsoleLite
{
static const auto description = Describe<CommandLine, Component>("Quillmark.RuntimeConsoleLite.CommandLine")
                                    .Members<&CommandLine::Field, &CommandLine::Choice, &CommandLine::Run,
                                             &CommandLine::Earlier, &CommandLine::Later, &CommandLine::CompleteFirst>();

void CommandLine::OnCreate()
{
    // The key that opens the console doesn't write into it.
    Field->OnValidate = [](const std::string &, int32_t, int32_t aCharacter)
    { return aCharacter == '`' ? 0 : aCharacter; };
    Field->OnChanged.Add(Bind(this, &CommandLine::ShowChoices));
    Field->OnEndEdit.Add(Bind(this, &CommandLine::OnEndEdit));
}

void CommandLine::OnEnable() { ShowChoices(Field->Text()); }

void CommandLine::OnEndEdit(const std::string &)
{
    mIsSubmitted = Input::WentKeyDown(EKey::ENTER); // used a frame later: the field is still ending the input
}

void CommandLine::OnUpdate()
{
    // The exchange clears the flag as it is read, so one Enter runs one line.
    if (std::exchange(mIsSubmitted, false))
    {
        Run();
        // The command may have switched this component off; then the field isn't opened again.
        if (IsActive()) Field->Activate();
    }
    if (!Field->IsWriting()) return;
    for (const Stroke &stroke : std::vector(Input::Strokes())) Obey(stroke);
}

void CommandLine::Obey(const Stroke &aStroke)
{
    // A stroke with text or of a draft is never obeyed as a key. An empty draft ends the drafting;
    // until then arrows and Tab are left to the input method.
    if (aStroke.IsDraft || !aStroke.Text.empty()) mIsDrafting = aStroke.IsDraft && !aStroke.Text.empty();
    else if (mIsDrafting) return;
    else if (aStroke.Key == EKey::UP) Earlier();
    else if (aStroke.Key == EKey::DOWN) Later();
    else if (aStroke.Key == EKey::TAB) CompleteFirst();
}

void CommandLine::Run()
{
    const std::string text = Field->Text();
    if (Trimmed(text).empty()) return;
    if (mEntered.empty() || mEntered.back() != text) mEntered.push_back(text);
    // One behind the newest. After "a" and "b" this is 2: Up shows "b" (1), then "a" (0); Down
    // goes back to "b", then to an empty field (2).
    mPlace = mEntered.size();
    Field->SetText("");
    // Added before the command runs, so that what it logs stands below it.
    if (LogHistory::IsKept()) LogHistory::Add({.Text = text, .IsCommand = true});
    Commands::Run(text);
}

void CommandLine::Earlier()
{
    if (mPlace > 0) Write(mEntered[--mPlace]);
}

void CommandLine::Later()
{
    if (mPlace >= mEntered.size()) return;
    ++mPlace;
    Write(mPlace < mEntered.size() ? mEntered[mPlace] : "");
}

void CommandLine::CompleteFirst()
{
    const std::vector<std::string> lines = Commands::Complete(Field->Text());
    if (!lines.empty()) Write(lines.front());
}

void CommandLine::Write(const std::string &aText)
{
    Field->SetText(aText);
    Field->SetCaretPlace(INT32_MAX);
}

void CommandLine::ShowChoices(const std::string &aText)
{
    const std::vector<std::string> lines = Commands::Complete(aText);
    // Keys are only added here. Those beyond the offers are switched off below and used again
    // later.
    while (mChoices.size() < lines.size())
        mChoices.push_back(SceneObject::Copy(Choice->Owner(), Choice->Transform().Parent())->Get<ConsoleKey>());
    for (size_t i = 0; i < mChoices.size(); ++i)
    {
        ConsoleKey &key = *mChoices[i];
        key.Owner().SetActive(i < lines.size());
        if (i >= lines.size()) continue;
        const std::string &line = lines[i];
        // "coins " is shown whole, but of "coins 100" only "100".
        Ref(key.Owner().GetBelow<Label>(true))->SetText(line.ends_with(' ') ? line : line.substr(line.find(' ') + 1));
        key.OnClick.Set(
            [this, line]
            {
                Write(line);
                Field->Activate();
            });
    }
}
}
