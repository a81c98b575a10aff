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
        .Members<&LogView::List, &LogView::Names, &LogView::Whole, &LogView::Text, &LogView::Show, &LogView::Clear,
                 &LogView::Step, &LogView::Copy, &LogView::Return>();

namespace
{
const Color TEXT(1, 0.945f, 0.839f), QUIET(0.725f, 0.706f, 0.816f), ACCENT(1, 0.812f, 0.541f),
    WARNING(1, 0.706f, 0.369f), ERROR(1, 0.478f, 0.439f);

const Color &ColorOf(const LogHistory::Line &aLine)
{
    if (aLine.IsCommand) return QUIET;
    return aLine.IsError() ? ERROR : aLine.Kind == ELine::WARNING ? WARNING : TEXT;
}
}

void LogView::OnEnable()
{
    List->SetUpdateFunction(Bind(this, &LogView::Fill), false);
    Return();
    Show(mShown);
}

void LogView::OnUpdate()
{
    if (Whole->Active()) return;
    const Vector2 size = List->Rect().Size();
    const bool isResized = std::exchange(mSize, size) != size; // a keyboard has come, or the phone was turned
    if (!isResized) mFollows = IsAtEnd();
    const bool isMoving = Input::IsDown(0) || List->Velocity != Vector2(0);
    if (mFollows && (isResized || (mVersion != LogHistory::Version() && !isMoving))) Refresh();
    else if (isResized) List->UpdateItem(true);
}

bool LogView::IsAtEnd() const
{
    constexpr float NEAR = 20;
    const RectTransform &content = List->Content->MakeRect();
    return content.Size().y - List->Viewport->MakeRect().Size().y - content.AnchoredPosition().y < NEAR;
}

void LogView::Show(EShown aShown)
{
    mShown = aShown;
    Refresh();
}

void LogView::Refresh()
{
    mVersion = LogHistory::Version();
    mLines.clear();
    size_t counts[] = {0, 0, 0};
    for (const Line &line : LogHistory::Lines())
    {
        const EShown grade = line->IsError()                ? EShown::ERRORS
                             : line->Kind == ELine::WARNING ? EShown::WARNINGS
                                                            : EShown::ALL;
        for (int32_t i = 0; i <= int32_t(grade); ++i) ++counts[i];
        if (grade >= mShown) mLines.push_back(line);
    }
    constexpr const char *NAMES[] = {"All ", "Warnings ", "Errors "};
    for (size_t i = 0; i < std::min(Names.size(), std::size(NAMES)); ++i)
    {
        Names[i]->SetText(NAMES[i] + std::to_string(counts[i]));
        Names[i]->SetColor(int32_t(i) == int32_t(mShown) ? ACCENT : QUIET);
    }
    List->JumpTo(int32_t(mLines.size()));
}

bool LogView::Fill(int32_t aIndex, SceneObject *aRow)
{
    if (aIndex < 0 || aIndex >= std::ssize(mLines)) return false;
    const Line line = mLines[size_t(aIndex)];
    aRow->MakeRect().SetSize({List->Rect().Size().x, aRow->MakeRect().Size().y}); // phones are turned
    const std::vector<Label *> labels = aRow->GetAllBelow<Label>(true);
    constexpr size_t LONGEST = 200; // characters: there is no room for more
    std::string text((line->IsCommand ? "> " : "") + std::string(line->Message()));
    text.resize(std::min(text.find("\nstack traceback:"), FindCharacter(text, LONGEST)));
    std::ranges::replace_if(
        text, [](char aLetter) { return aLetter == '\n' || aLetter == '\r'; }, ' ');
    labels.at(0)->SetText(text);
    labels.at(0)->SetColor(ColorOf(*line));
    labels.at(1)->SetText(line->Count > 1 ? "×" + std::to_string(line->Count) : "");
    const Ref button = aRow->Get<Button>();
    button->OnClick.Clear();
    button->OnClick.Add([this, aIndex] { Open(aIndex); });
    return true;
}

void LogView::Open(int32_t aIndex)
{
    if (mLines.empty()) return;
    mOpen = std::clamp(aIndex, 0, int32_t(mLines.size()) - 1);
    const LogHistory::Line &line = *mLines[size_t(mOpen)];
    Text->SetText(line.Trace.empty() ? line.Text : line.Text + "\n\n" + line.Trace);
    Text->SetColor(ColorOf(line));
    Text->Rect().SetAnchoredPosition({}); // from its beginning on
    Whole->SetActive(true);
}

void LogView::Copy() { Input::SetClipboard(Text->Text()); }

bool LogView::Return()
{
    const bool wasOpen = Whole->Active();
    Whole->SetActive(false);
    return wasOpen;
}
}
