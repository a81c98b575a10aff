/*
 * Shows a filtered copy of the history in a list whose rows are filled on demand, and one line as
 * a whole on top of it. OnUpdate compares versions and rebuilds the copy through Refresh while the
 * view follows the end. Rows and the open line are known by their index in mLines, so the copy
 * isn't rebuilt by OnUpdate while a line is open. Show closes that line before it refreshes.
 */
#include "client/console/commands/LogView.h"

#include "engine/coding/Utf8.h"
#include "engine/core/Describe.h"
#include "engine/input/Input.h"
#include "engine/ui/Button.h"

#include <algorithm>

using namespace Engine;

namespace Quillmark::RuntimeConsoleLite
{
static const auto kinds = Describe<LogView::EShown>("Quillmark.RuntimeConsoleLite.LogView.EShown")
                              .Members<LogView::EShown::ALL, LogView::EShown::WARNINGS, LogView::EShown::ERRORS>();
static const auto description =
    Describe<LogView, Component>("Quillmark.RuntimeConsoleLite.LogView")
        .Members<&LogView::List, &LogView::Names, &LogView::Whole, &LogView::Text, &LogView::Trace, &LogView::Show,
                 &LogView::Clear, &LogView::Step, &LogView::Copy, &LogView::Return>();

namespace
{
const Color TEXT(1, 0.945f, 0.839f), QUIET(0.725f, 0.706f, 0.816f), WARNING(1, 0.706f, 0.369f),
    ERROR(1, 0.478f, 0.439f), GROUND(0.149f, 0.165f, 0.322f), CHOSEN(0.271f, 0.29f, 0.502f);
const Color BY_GRADE[] = {TEXT, WARNING, ERROR};

constexpr std::string_view TRACE = "\nstack traceback:";

const Color &ColorOf(const LogHistory::Line &aLine)
{
    return aLine.IsCommand ? QUIET : BY_GRADE[size_t(aLine.Grade())];
}

/// A script's error tells already where it was. Then only the host's part is left.
std::string_view TraceOf(const LogHistory::Line &aLine)
{
    std::string_view trace = aLine.Trace;
    // If the text holds the script's trace too, the heading and the lines with a tab behind it are
    // dropped: "stack traceback:", a line with a tab, then "host" leaves "host".
    if (aLine.Text.find(TRACE) == aLine.Text.npos || !trace.starts_with(TRACE.substr(1))) return trace;
    do trace.remove_prefix(std::min(trace.find('\n'), trace.size() - 1) + 1);
    while (trace.starts_with('\t'));
    return trace;
}

/// What there is room for in a row. Of an exception, that is the place in the script and what is wrong there.
std::string Brief(const LogHistory::Line &aLine)
{
    constexpr size_t LONGEST = 200; // characters
    std::string_view message = aLine.Message();
    message = message.substr(0, message.find(TRACE));
    const size_t script = aLine.Kind == ELine::EXCEPTION ? message.find(".lua:") : message.npos;
    // Starts at the word that holds the script's name: "Error: ship.lua:12: sunk" becomes
    // "ship.lua:12: sunk". Without a blank before it, rfind gives npos, and npos + 1 is 0, so
    // nothing is cut.
    if (script != message.npos) message.remove_prefix(message.rfind(' ', script) + 1);
    std::string text = (aLine.IsCommand ? "> " : "") + std::string(message);
    text.resize(FindCharacter(text, LONGEST));
    std::ranges::replace_if(
        text, [](char aLetter) { return aLetter == '\n' || aLetter == '\r'; }, ' ');
    return text;
}

/// What a label stands on; scripts may have set one that stands on nothing.
SceneObject &GroundOf(const Label &aLabel) { return Ref(aLabel.Transform().Parent())->Owner(); }
}

void LogView::OnEnable()
{
    List->SetUpdateFunction(Bind(this, &LogView::Fill), false);
    // Lines may have come while the view was off.
    Show(mShown);
}

void LogView::OnUpdate()
{
    if (Whole->Active()) return;
    const Vector2 size = List->Rect().Size();
    const bool isResized = std::exchange(mSize, size) != size; // a keyboard has come, or the phone was turned
    // After a change of size the old answer is kept, for the end has moved without anybody
    // scrolling.
    if (!isResized) mFollows = IsAtEnd();
    const bool isMoving = Input::IsDown(0) || List->Velocity != Vector2(0);
    // New lines wait while a finger is down or the list still moves, so it doesn't jump away. The
    // version stays old until then, so they aren't missed.
    if (mFollows && (isResized || (mVersion != LogHistory::Version() && !isMoving))) Refresh();
    else if (isResized) List->UpdateItem(true);
}

bool LogView::IsAtEnd() const
{
    constexpr float NEAR = 20;
    const RectTransform &content = List->Content->MakeRect();
    // With content of 1000, a viewport of 400 and a position of 590, 10 are left, which counts as
    // the end. Content shorter than the viewport is at its end too.
    return content.Size().y - List->Viewport->MakeRect().Size().y - content.AnchoredPosition().y < NEAR;
}

void LogView::Show(EShown aShown)
{
    mShown = aShown;
    Return();
    Refresh();
}

void LogView::Clear()
{
    LogHistory::Clear();
    Show(mShown);
}

void LogView::Refresh()
{
    // Asked for first, since this also moves waiting lines into Lines().
    mVersion = LogHistory::Version();
    mLines.clear();
    size_t counts[] = {0, 0, 0};
    for (const Line &line : LogHistory::Lines())
    {
        const auto grade = EShown(line->Grade());
        // Each button counts its own grade and all graver ones: an error adds to all three, a
        // warning to the first two. This needs EShown and EGrade to have the same order. A
        // repeated line counts once.
        for (int32_t i = 0; i <= int32_t(grade); ++i) ++counts[i];
        if (grade >= mShown) mLines.push_back(line);
    }
    constexpr const char *NAMES[] = {"All ", "Warnings ", "Errors "};
    for (size_t i = 0; i < std::min(Names.size(), std::size(NAMES)); ++i)
    {
        Names[i]->SetText(NAMES[i] + std::to_string(counts[i]));
        Names[i]->SetColor(counts[i] ? BY_GRADE[i] : QUIET);
        Ref(GroundOf(*Names[i]).Get<Graphic>())->SetColor(i == size_t(mShown) ? CHOSEN : GROUND);
    }
    // Goes to the end, which is why OnUpdate refreshes only while the view follows.
    List->JumpTo(int32_t(mLines.size()));
}

bool LogView::Fill(int32_t aIndex, SceneObject *aRow)
{
    if (aIndex < 0 || aIndex >= std::ssize(mLines)) return false;
    const Line line = mLines[size_t(aIndex)];
    aRow->MakeRect().SetSize({List->Rect().Size().x, aRow->MakeRect().Size().y}); // phones are turned
    // The order of the labels in a row matters: the text first, then the count. A row with fewer
    // makes at() throw.
    const std::vector<Label *> labels = aRow->GetAllBelow<Label>(true);
    labels.at(0)->SetText(Brief(*line));
    labels.at(0)->SetColor(ColorOf(*line));
    labels.at(1)->SetText("×" + std::to_string(line->Count));
    GroundOf(*labels.at(1)).SetActive(line->Count > 1);
    const Ref button = aRow->Get<Button>();
    // Set with each fill, because the index belongs to the line and not to the row.
    button->OnClick.Set([this, aIndex] { Open(aIndex); });
    return true;
}

void LogView::Open(int32_t aIndex)
{
    if (mLines.empty()) return;
    // A Step beyond either end stays at the last or first line.
    mOpen = std::clamp(aIndex, 0, int32_t(mLines.size()) - 1);
    const LogHistory::Line &line = *mLines[size_t(mOpen)];
    Text->SetText(line.Text);
    Text->SetColor(ColorOf(line));
    Trace->SetText(std::string(TraceOf(line)));
    GroundOf(*Text).MakeRect().SetAnchoredPosition({}); // from its beginning on
    Whole->SetActive(true);
}

void LogView::Copy() { Input::SetClipboard(Text->Text() + "\n\n" + Trace->Text()); }

bool LogView::Return()
{
    const bool wasOpen = Whole->Active();
    Whole->SetActive(false);
    return wasOpen;
}
}
