#include "engine/ui/InputField.h"

#include "engine/coding/Utf8.h"
#include "engine/core/Describe.h"
#include "engine/core/Time.h"
#include "engine/ui/EventSystem.h"
#include "engine/ui/ScreenPoint.h"

#include <algorithm>
#include <cmath>

namespace Engine
{
static const auto caret = Describe<InputCaret, Graphic>("Engine.InputCaret");
static const auto kinds = Describe<InputField::EKind>("Engine.InputField.EKind")
                              .Members<InputField::EKind::STANDARD, InputField::EKind::INTEGER,
                                       InputField::EKind::DECIMAL, InputField::EKind::ALPHANUMERIC,
                                       InputField::EKind::EMAIL, InputField::EKind::PASSWORD, InputField::EKind::PIN>();
static const auto description =
    Describe<InputField, Selectable>("Engine.InputField")
        .Members<&InputField::Label, &InputField::Placeholder, &InputField::Kind, &InputField::IsMultiline,
                 &InputField::IsReadOnly, &InputField::CharacterLimit, &InputField::CaretColor,
                 &InputField::SelectionColor, &InputField::OnChanged, &InputField::OnEndEdit, &InputField::OnValidate,
                 &InputField::ShowText, &InputField::Activate, &InputField::Deactivate, &InputField::SelectAll>()
        .Property<&InputField::Text, &InputField::SetText>()
        .Derived<&InputField::IsWriting>()
        .Derived<&InputField::CaretPlace, &InputField::SetCaretPlace>();

void InputCaret::Fill(UIMesh &aMesh)
{
    for (const Engine::Rect &part : Selection)
        aMesh.AddRect(part.Position, part.Max(), {}, {}, ToPixel(SelectionColor));
    if (Caret) aMesh.AddRect(Caret->Position, Caret->Max(), {}, {}, ToPixel(Color()));
}

void InputField::SetText(const std::string &aText)
{
    if (aText == mText) return;
    ShowText(aText);
    OnChanged.Raise(mText);
}

void InputField::ShowText(const std::string &aText)
{
    mText = aText;
    mCaret = mAnchor = std::min(mCaret, int32_t(CountCharacters(mText)));
    ShowLabel();
}

void InputField::ShowLabel()
{
    if (Placeholder) Placeholder->SetEnabled(mText.empty());
    if (!Label) return;
    const bool isHidden = Kind == EKind::PASSWORD || Kind == EKind::PIN;
    Label->SetText(isHidden ? std::string(CountCharacters(mText), '*') : mText);
    ShowCaret();
}

void InputField::Activate()
{
    if (mIsWriting || !IsActive() || !CanInteract()) return;
    if (EventSystem *system = EventSystem::Current()) system->Select(&Owner());
    mIsWriting = true;
    mBefore = mText;
    Input::SetTyping(!IsReadOnly);
    MoveTo(int32_t(CountCharacters(mText)), false);
}

void InputField::Deactivate()
{
    if (!std::exchange(mIsWriting, false)) return;
    Input::SetTyping(false);
    mAnchor = mCaret;
    if (mCaretGraphic) Destroy(&mCaretGraphic->Owner());
    if (Label) Label->Rect().SetAnchoredPosition(mLabelPlace);
    mShift = 0;
    OnEndEdit.Raise(mText);
}

void InputField::SetCaretPlace(int32_t aPlace) { MoveTo(aPlace, false); }

void InputField::SelectAll()
{
    mAnchor = 0;
    MoveTo(INT32_MAX, true);
}

int32_t InputField::PlaceAt(const PointerEvent &aEvent) const
{
    Vector2 point;
    const bool isSeen = Label && ScreenPoint::ToRect(Label->Rect(), aEvent.Position, aEvent.Camera.Get(), point);
    return isSeen ? Label->Layout().NearestTo(point) : mCaret;
}

void InputField::OnPointerDown(PointerEvent &aEvent)
{
    const bool wasWriting = mIsWriting;
    Selectable::OnPointerDown(aEvent);
    if (aEvent.IsMain() && wasWriting) MoveTo(PlaceAt(aEvent), false);
}

void InputField::OnPointerClick(PointerEvent &aEvent)
{
    if (!aEvent.IsMain() || mIsWriting) return;
    Activate();
    if (mIsWriting) MoveTo(PlaceAt(aEvent), false);
}

void InputField::OnDrag(PointerEvent &aEvent)
{
    if (mIsWriting) MoveTo(PlaceAt(aEvent), true);
}

void InputField::OnDeselect()
{
    Selectable::OnDeselect();
    Deactivate();
}

void InputField::OnEnable()
{
    Selectable::OnEnable();
    if (Label)
    {
        Label->SetMarkup(false); // the player's text is no markup
        mLabelPlace = Label->Rect().AnchoredPosition();
    }
    ShowLabel();
}

void InputField::OnDisable()
{
    Deactivate();
    Selectable::OnDisable();
}

void InputField::OnUpdateSelected()
{
    if (!mIsWriting) return;
    for (const Stroke &stroke : std::vector(Input::Strokes()))
        if (mIsWriting) Obey(stroke);
}

void InputField::Obey(const Stroke &aStroke)
{
    const int32_t end = int32_t(CountCharacters(mText)), from = std::min(mCaret, mAnchor),
                  to = std::max(mCaret, mAnchor);
    const bool isSelected = from != to;
    if (!aStroke.Text.empty()) return Write(aStroke.Text);
    if (aStroke.Control)
    {
        const bool isSecret = Kind == EKind::PASSWORD || Kind == EKind::PIN;
        if (aStroke.Key == EKey('A')) SelectAll();
        else if (aStroke.Key == EKey('V')) Write(Input::Clipboard());
        else if ((aStroke.Key == EKey('C') || aStroke.Key == EKey('X')) && isSelected && !isSecret)
        {
            Input::SetClipboard(Selected());
            if (aStroke.Key == EKey('X')) Erase(from, to);
        }
        return;
    }
    switch (aStroke.Key)
    {
    case EKey::BACKSPACE: return Erase(isSelected ? from : mCaret - 1, to);
    case EKey::DELETE: return Erase(from, isSelected ? to : mCaret + 1);
    case EKey::LEFT: return MoveTo(isSelected && !aStroke.Shift ? from : mCaret - 1, aStroke.Shift);
    case EKey::RIGHT: return MoveTo(isSelected && !aStroke.Shift ? to : mCaret + 1, aStroke.Shift);
    case EKey::HOME: return MoveTo(0, aStroke.Shift);
    case EKey::END: return MoveTo(end, aStroke.Shift);
    case EKey::UP:
    case EKey::DOWN:
        if (Label && IsMultiline)
        {
            const TextLayout &layout = Label->Layout();
            const auto line = size_t(layout.LineOf(mCaret));
            const float height = layout.Lines().empty() ? 0 : layout.Lines()[line].Height;
            const Vector2 place = layout.Characters()[size_t(mCaret)].Position;
            MoveTo(layout.NearestTo(place + Vector2(0, aStroke.Key == EKey::UP ? height : -height)), aStroke.Shift);
        }
        return;
    case EKey::ENTER:
        if (IsMultiline) return Write("\n");
        break;
    case EKey::ESCAPE: SetText(mBefore); break;
    default: return;
    }
    if (EventSystem *system = EventSystem::Current()) system->Select(nullptr);
    Deactivate();
}

void InputField::Write(const std::string &aText)
{
    if (IsReadOnly) return;
    const int32_t from = std::min(mCaret, mAnchor), to = std::max(mCaret, mAnchor);
    std::string text = mText;
    text.erase(FindCharacter(text, size_t(from)),
               FindCharacter(mText, size_t(to)) - FindCharacter(mText, size_t(from)));
    int32_t place = from;
    const char *const end = aText.data() + aText.size();
    for (const char *at = aText.data(); at != end;)
    {
        const char32_t character = NextCharacter(at, end);
        if (CharacterLimit > 0 && int32_t(CountCharacters(text)) >= CharacterLimit) break;
        const bool isBreak = character == '\n' || character == '\r';
        if (character == NO_CHARACTER || (isBreak ? !IsMultiline || character == '\r' : character < ' ')) continue;
        const char32_t valid =
            OnValidate ? char32_t(OnValidate(text, place, int32_t(character))) : Validate(text, place, character);
        if (valid == 0) continue;
        text.insert(FindCharacter(text, size_t(place)), ToUtf8(valid));
        ++place;
    }
    if (text == mText) return;
    mCaret = mAnchor = place;
    Changed(std::move(text));
}

void InputField::Erase(int32_t aFrom, int32_t aTo)
{
    if (IsReadOnly || aFrom < 0) return;
    const size_t from = FindCharacter(mText, size_t(aFrom)), to = FindCharacter(mText, size_t(aTo));
    if (from == to) return;
    std::string text = mText;
    text.erase(from, to - from);
    mCaret = mAnchor = aFrom;
    Changed(std::move(text));
}

void InputField::Changed(std::string aText)
{
    mText = std::move(aText);
    mCaretSince = Time::UnscaledNow();
    ShowLabel();
    OnChanged.Raise(mText);
}

void InputField::MoveTo(int32_t aPlace, bool aSelects)
{
    mCaret = std::clamp(aPlace, 0, int32_t(CountCharacters(mText)));
    if (!aSelects) mAnchor = mCaret;
    mCaretSince = Time::UnscaledNow();
    ShowCaret();
}

std::string InputField::Selected() const
{
    const size_t from = FindCharacter(mText, size_t(std::min(mCaret, mAnchor)));
    return mText.substr(from, FindCharacter(mText, size_t(std::max(mCaret, mAnchor))) - from);
}

char32_t InputField::Validate(const std::string &aText, int32_t aPlace, char32_t aCharacter) const
{
    const auto isOneOf = [&](std::string_view aOthers)
    { return aCharacter < 128 && aOthers.find(char(aCharacter)) != aOthers.npos; };
    const bool isDigit = aCharacter >= '0' && aCharacter <= '9';
    const bool isLetter = (aCharacter | 32) >= 'a' && (aCharacter | 32) <= 'z';
    const bool isSign = aCharacter == '-' && aPlace == 0 && !aText.starts_with('-');
    bool isValid = true;
    switch (Kind)
    {
    case EKind::INTEGER: isValid = isDigit || isSign; break;
    case EKind::DECIMAL: isValid = isDigit || isSign || (aCharacter == '.' && aText.find('.') == aText.npos); break;
    case EKind::ALPHANUMERIC: isValid = isDigit || isLetter; break;
    case EKind::EMAIL:
        isValid = isDigit || isLetter || isOneOf("!#$%&'*+-/=?^_`{|}~.") ||
                  (aCharacter == '@' && aText.find('@') == aText.npos);
        break;
    case EKind::PIN: isValid = isDigit; break;
    default: break;
    }
    return isValid ? aCharacter : 0;
}

void InputField::OnLateUpdate()
{
    if (mIsWriting) ShowCaret(); // it blinks, and the field may have moved
}

void InputField::ShowCaret()
{
    if (!Label || !mIsWriting) return;
    if (!mCaretGraphic)
    {
        SceneObject *object = SceneObject::Make("Caret", Label->Transform().Parent());
        object->SetLayer(Owner().Layer());
        mCaretGraphic = object->Add<InputCaret>();
        mCaretGraphic->IsTarget = false;
        object->Transform().SetSiblingIndex(Label->Transform().SiblingIndex()); // behind the letters
    }
    const TextLayout &layout = Label->Layout();
    const auto characterAt = [&](int32_t aPlace) -> const TextLayout::Character &
    { return layout.Characters()[std::min(size_t(aPlace), layout.Characters().size() - 1)]; };
    const auto lineAt = [&](int32_t aPlace)
    {
        return layout.Lines().empty()
                   ? TextLayout::Line{.Top = characterAt(0).Position.y + Label->Size(), .Height = Label->Size()}
                   : layout.Lines()[size_t(layout.LineOf(aPlace))];
    };

    RectTransform &text = Label->Rect();
    if (!IsMultiline)
    {
        // Of a long text, the part around the caret is seen.
        const float place = characterAt(mCaret).Position.x - text.Rect().Position.x, width = text.Size().x;
        if (place + mShift > width) mShift = width - place;
        if (place + mShift < 0) mShift = -place;
        const Vector2 wanted = mLabelPlace + Vector2(mShift, 0);
        if (text.AnchoredPosition() != wanted) text.SetAnchoredPosition(wanted);
    }

    InputCaret &graphic = *mCaretGraphic;
    RectTransform &rect = graphic.Rect();
    rect.SetAnchorMin(text.AnchorMin());
    rect.SetAnchorMax(text.AnchorMax());
    rect.SetPivot(text.Pivot());
    rect.SetSizeDelta(text.SizeDelta());
    rect.SetAnchoredPosition(text.AnchoredPosition());

    std::optional<Engine::Rect> caretRect;
    constexpr double BLINK = 0.5;
    if (std::fmod(Time::UnscaledNow() - mCaretSince, 2 * BLINK) < BLINK)
    {
        const TextLayout::Line line = lineAt(mCaret);
        caretRect = Engine::Rect{{characterAt(mCaret).Position.x - 1, line.Top - line.Height}, {2, line.Height}};
    }
    std::vector<Engine::Rect> selection;
    for (int32_t i = std::min(mCaret, mAnchor); i < std::max(mCaret, mAnchor); ++i)
    {
        const TextLayout::Line line = lineAt(i);
        selection.push_back({{characterAt(i).Position.x, line.Top - line.Height}, {characterAt(i).Width, line.Height}});
    }
    const auto same = [](const Engine::Rect &aLeft, const Engine::Rect &aRight)
    { return aLeft.Position == aRight.Position && aLeft.Size == aRight.Size; };
    const bool isCaretSame =
        caretRect.has_value() == graphic.Caret.has_value() && (!caretRect || same(*caretRect, *graphic.Caret));
    graphic.SetColor(CaretColor);
    graphic.SelectionColor = SelectionColor;
    if (isCaretSame && std::ranges::equal(selection, graphic.Selection, same)) return;
    graphic.Caret = caretRect;
    graphic.Selection = std::move(selection);
    graphic.MarkMesh();
}
}
