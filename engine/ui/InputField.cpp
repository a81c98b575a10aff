/*
 * Turns strokes and pointer events into edits of a UTF-8 text, whose caret and anchor count
 * characters, and shows the result by a label and a caret graphic. Strokes go from
 * OnUpdateSelected to Obey, which moves the caret or calls Write and Erase; both of these hand a
 * new text to Changed, which stores it, shows it and then raises OnChanged. An input lasts from
 * Activate to Deactivate, which OnDeselect and OnDisable call. The draft of an input method stays
 * out of mText: it is laid over the selection in the label alone, and goes before the caret moves.
 */
#include "engine/ui/InputField.h"

#include "engine/coding/Utf8.h"
#include "engine/core/Describe.h"
#include "engine/core/Time.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/EventSystem.h"
#include "engine/ui/LayoutElement.h"
#include "engine/ui/ScreenPoint.h"

#include <algorithm>
#include <cmath>

namespace Engine
{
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
        .Property<&InputField::TakesDrafts, &InputField::SetTakesDrafts>()
        .Derived<&InputField::IsWriting>()
        .Derived<&InputField::CaretPlace, &InputField::SetCaretPlace>();

namespace
{
// A place past the last character gives the last one. The layout must have at least one, as size()
// - 1 wraps round at 0, and it has to outlive the reference.
const TextLayout::Character &CharacterAt(const TextLayout &aLayout, int32_t aPlace)
{
    return aLayout.Characters()[std::min(size_t(aPlace), aLayout.Characters().size() - 1)];
}

// Gives a copy, since callers pass the temporary from Label->Layout(), into which a reference
// would dangle. Without lines it is a default one.
TextLayout::Line LineAt(const TextLayout &aLayout, int32_t aPlace)
{
    return aLayout.Lines().empty() ? TextLayout::Line() : aLayout.Lines()[size_t(aLayout.LineOf(aPlace))];
}
}

void InputField::SetText(const std::string &aText)
{
    if (aText == mText) return;
    ShowText(aText);
    Announce(OnChanged, mText);
}

void InputField::ShowText(const std::string &aText)
{
    mText = aText;
    mCaret = mAnchor = std::min(mCaret, int32_t(CountCharacters(mText)));
    ShowLabel();
}

void InputField::ShowLabel()
{
    if (Placeholder) Placeholder->SetEnabled(mText.empty() && mDraft.empty());
    if (!Label) return;
    Label->SetMarkup(false); // players may write "<b>"
    Label->SetCut(false);
    if (!IsMultiline) Label->SetWraps(false);
    // One star for each character, not for each byte, so that places in the text and in the label
    // stay the same.
    std::string text = IsSecret() ? std::string(CountCharacters(mText), '*') : mText;
    if (!mDraft.empty())
    {
        // With "abcd" and 1 to 3 selected, a draft "xy" shows "axyd", while mText remains "abcd".
        const auto [from, to] = std::minmax({mCaret, mAnchor});
        const size_t byte = FindCharacter(text, size_t(from));
        text.replace(byte, FindCharacter(text, size_t(to)) - byte, mDraft);
    }
    Label->SetText(text);
    ShowCaret();
}

void InputField::SetTakesDrafts(bool aTakesDrafts)
{
    if (!Store(mTakesDrafts, aTakesDrafts) || !mIsWriting) return;
    ShowDraft("");
    TellMachine();
}

void InputField::TellMachine() const { Input::SetTyping(true, mTakesDrafts && !IsSecret(), !IsReadOnly); }

void InputField::ShowDraft(const std::string &aDraft)
{
    const auto [from, to] = std::minmax({mCaret, mAnchor});
    // What is selected counts as room, as the draft stands in its place: with a limit of 5,
    // "hello" is full, but with two of its letters selected it counts 3 and takes a draft.
    const bool isFull = CharacterLimit > 0 && int32_t(CountCharacters(mText)) - (to - from) >= CharacterLimit;
    const bool canBeText = !isFull && !IsReadOnly && mTakesDrafts && !IsSecret();
    if (!Store(mDraft, canBeText ? aDraft : "")) return;
    // Starts the blinking anew in its lit half, so that ShowLabel leaves a caret rect to be
    // measured below.
    mCaretSince = Time::UnscaledNow();
    ShowLabel();
    if (mDraft.empty() || !Label || !mCaretGraphic || !mCaretGraphic->Caret) return;
    const Camera *camera = Canvas::CameraAt(Label->Owner());
    const auto onScreen = [&](const Vector2 &aPoint) {
        return ScreenPoint::FromWorld(Label->Transform().PointToWorld({aPoint, 0}), camera);
    };
    const Vector2 low = onScreen(mCaretGraphic->Caret->Position);
    Input::SetDraftPlace({low, onScreen(mCaretGraphic->Caret->Max()) - low});
}

void InputField::DropDraft()
{
    if (mDraft.empty()) return;
    ShowDraft("");
    TellMachine();
}

int32_t InputField::ShownCaret() const
{
    return mDraft.empty() ? mCaret : std::min(mCaret, mAnchor) + int32_t(CountCharacters(mDraft));
}

void InputField::Activate()
{
    if (mIsWriting || !IsActive() || !CanInteract()) return;
    EventSystem::Select(&Owner());
    // Whoever heard of the end of another input may have had other plans.
    if (EventSystem::Selected() != &Owner() || !IsActive()) return;
    // Must be set before MoveTo, as ShowCaret makes no caret without it.
    mIsWriting = true;
    mBefore = mText;
    TellMachine();
    MoveTo(int32_t(CountCharacters(mText)), false);
}

void InputField::Deactivate()
{
    // OnDeselect and OnDisable may both come here, and only the first ends the input and raises
    // OnEndEdit. Cleared this early, the flag also keeps ShowLabel below from making a new caret.
    if (!std::exchange(mIsWriting, false)) return;
    Input::SetTyping(false);
    mAnchor = mCaret;
    if (InputCaret *graphic = std::exchange(mCaretGraphic, nullptr).Get())
    {
        graphic->SetEnabled(false); // its object stays until the end of the frame
        Destroy(&graphic->Owner());
    }
    ShowDraft("");
    if (Label) Label->SetShift({});
    OnEndEdit.Raise(mText);
}

void InputField::SetCaretPlace(int32_t aPlace) { MoveTo(aPlace, false); }

void InputField::SelectAll()
{
    mAnchor = 0;
    MoveTo(INT32_MAX, true);
}

int32_t InputField::PlaceAt(const PointerEvent &aEvent)
{
    // Comes first, as the label's layout counts the draft's characters too, and its places would
    // not be those of mText.
    DropDraft();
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
    // During an input the press has already placed the caret, and doing so again would drop what a
    // drag has selected.
    if (!aEvent.IsMain() || mIsWriting) return;
    Activate();
    if (mIsWriting) MoveTo(PlaceAt(aEvent), false);
}

void InputField::OnDrag(PointerEvent &aEvent)
{
    if (mIsWriting && aEvent.IsMain()) MoveTo(PlaceAt(aEvent), true);
}

void InputField::OnDeselect()
{
    Selectable::OnDeselect();
    Deactivate();
}

void InputField::OnEnable()
{
    Selectable::OnEnable();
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
    // Works on a copy and asks before each stroke: a listener that one of them calls may end the
    // input, and the rest must not be written then.
    for (const Stroke &stroke : std::vector(Input::Strokes()))
        if (mIsWriting) Obey(stroke);
}

void InputField::Obey(const Stroke &aStroke)
{
    const int32_t end = int32_t(CountCharacters(mText)), from = std::min(mCaret, mAnchor),
                  to = std::max(mCaret, mAnchor);
    const bool isSelected = from != to;
    if (aStroke.IsDraft) return ShowDraft(aStroke.Text);
    if (!aStroke.Text.empty())
    {
        ShowDraft("");
        return Write(aStroke.Text);
    }
    if (!mDraft.empty()) return; // the key was for the input method
    if (aStroke.Control)
    {
        if (aStroke.Key == EKey('A')) SelectAll();
        else if (aStroke.Key == EKey('V')) Write(Input::Clipboard());
        else if ((aStroke.Key == EKey('C') || aStroke.Key == EKey('X')) && isSelected && !IsSecret())
        {
            Input::SetClipboard(Selected());
            if (aStroke.Key == EKey('X')) Erase(from, to);
        }
        return;
    }
    switch (aStroke.Key)
    {
    // Without a selection, both ends are the caret: at 3 this erases 2 to 3, and at 0 it passes
    // -1, which Erase turns down.
    case EKey::BACKSPACE: return Erase(isSelected ? from : mCaret - 1, to);
    case EKey::DELETE: return Erase(from, isSelected ? to : mCaret + 1);
    // A selection from 2 to 5 collapses to 2 here and to 5 with the right key, without a further
    // step. Shift moves on from the caret and keeps the anchor.
    case EKey::LEFT: return MoveTo(isSelected && !aStroke.Shift ? from : mCaret - 1, aStroke.Shift);
    case EKey::RIGHT: return MoveTo(isSelected && !aStroke.Shift ? to : mCaret + 1, aStroke.Shift);
    case EKey::HOME: return MoveTo(Label ? LineAt(Label->Layout(), mCaret).Begin : 0, aStroke.Shift);
    case EKey::END:
    {
        // A line's End counts its break: in "ab\ncd" the first line ends at 3, and the caret goes
        // to 2. The last line has no break, so there it goes to the end of the text.
        const bool isLast = !Label || Label->Layout().LineOf(mCaret) + 1 >= std::ssize(Label->Layout().Lines());
        return MoveTo(isLast ? end : LineAt(Label->Layout(), mCaret).End - 1, aStroke.Shift); // before the break
    }
    case EKey::UP:
    case EKey::DOWN:
        if (Label && IsMultiline)
        {
            const TextLayout &layout = Label->Layout();
            const float height = LineAt(layout, mCaret).Height;
            const Vector2 place = CharacterAt(layout, mCaret).Position;
            MoveTo(layout.NearestTo(place + Vector2(0, aStroke.Key == EKey::UP ? height : -height)), aStroke.Shift);
        }
        return;
    case EKey::ENTER:
        if (IsMultiline) return Write("\n");
        break;
    case EKey::ESCAPE: SetText(mBefore); break;
    default: return;
    }
    // One of them ends it: whoever hears of that may begin another input.
    if (mIsWriting) EventSystem::Select(nullptr);
}

void InputField::Write(const std::string &aText)
{
    if (IsReadOnly) return;
    const int32_t from = std::min(mCaret, mAnchor), to = std::max(mCaret, mAnchor);
    std::string text = mText;
    size_t byte = FindCharacter(mText, size_t(from));
    text.erase(byte, FindCharacter(mText, size_t(to)) - byte);
    // From here on, byte and place mean the same spot, one in bytes and one in characters, and
    // advance together. The count leaves out what was selected.
    int32_t place = from, count = int32_t(CountCharacters(text));
    const char *const end = aText.data() + aText.size();
    for (const char *at = aText.data(); at != end;)
    {
        const char32_t character = NextCharacter(at, end);
        if (CharacterLimit > 0 && count >= CharacterLimit) break;
        const bool isBreak = character == '\n' || character == '\r';
        // A pasted "\r\n" becomes one break in a field of several lines and nothing in one of a
        // single line. Other control characters, tabs too, are left out.
        if (character == NO_CHARACTER || (isBreak ? !IsMultiline || character == '\r' : character < ' ')) continue;
        // Tests against the text as built so far, so that pasting "1.2.3" into an empty DECIMAL
        // field gives "1.23": the second point finds the first.
        const char32_t valid =
            OnValidate ? char32_t(OnValidate(text, place, int32_t(character))) : Validate(text, place, character);
        if (valid == 0 || valid >= NO_CHARACTER) continue;
        const std::string bytes = ToUtf8(valid);
        text.insert(byte, bytes);
        byte += bytes.size();
        ++place;
        ++count;
    }
    if (place == from) return; // none of it is allowed: what is selected stays
    mCaret = mAnchor = place;
    if (text != mText) Changed(std::move(text));
    else ShowCaret();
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
    // Raised last, when text, label and caret agree, as a listener may set another text at once.
    OnChanged.Raise(mText);
}

void InputField::MoveTo(int32_t aPlace, bool aSelects)
{
    DropDraft();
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
    // The limit comes before the cast, which would turn U+0121 into '!'.
    const auto isOneOf = [&](std::string_view aOthers)
    { return aCharacter < 128 && aOthers.find(char(aCharacter)) != aOthers.npos; };
    const bool isDigit = aCharacter >= '0' && aCharacter <= '9';
    // Nothing goes before a leading minus: in "-5", place 0 takes neither a digit nor another
    // sign.
    const bool isBeforeSign = aPlace == 0 && aText.starts_with('-');
    const bool isLetter = (aCharacter | 32) >= 'a' && (aCharacter | 32) <= 'z';
    const bool isSign = aCharacter == '-' && aPlace == 0;
    bool isValid = true;
    switch (Kind)
    {
    case EKind::INTEGER: isValid = !isBeforeSign && (isDigit || isSign); break;
    case EKind::DECIMAL:
        isValid = !isBeforeSign && (isDigit || isSign || (aCharacter == '.' && aText.find('.') == aText.npos));
        break;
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
    ShowCaret(); // it blinks, and the field may have moved
}

void InputField::OnFocus(bool aFocused)
{
    if (!aFocused) DropDraft();
}

void InputField::FollowCaret()
{
    const TextLayout &layout = Label->Layout();
    if (layout.Lines().empty()) return;
    const TextLayout::Line &first = layout.Lines().front(), &last = layout.Lines().back(),
                           line = LineAt(layout, ShownCaret());
    const float pen = CharacterAt(layout, ShownCaret()).Position.x;
    // From where to where the text and the caret reach: up for several lines, across for one.
    const int axis = IsMultiline ? 1 : 0;
    const Vector2 text = IsMultiline
                             ? Vector2(last.Top - last.Height, first.Top)
                             : Vector2(CharacterAt(layout, 0).Position.x, layout.Characters().back().Position.x);
    const Vector2 part = IsMultiline ? Vector2(line.Top - line.Height, line.Top) : Vector2(pen);

    const Engine::Rect &room = Label->Rect().Rect();
    // The layout's positions contain the present shift, so the room's edges get it too, and their
    // differences are shifts from the unmoved place.
    const float now = Label->Shift()[axis], low = room.Position[axis] + now, high = room.Max()[axis] + now;
    // A room from 0 to 100 and an unmoved text from 0 to 150 allow shifts from -50 to 0. A caret
    // at 120 then makes it -20, by 100 - 120.
    float shift = std::clamp(now, std::min(high - text[1], 0.0f), std::max(low - text[0], 0.0f));
    shift = std::min(shift, high - part[1]);
    shift = std::max(shift, low - part[0]);
    // Letters stand on whole pixels: by anything else, they would go to and fro.
    const float pixels = Canvas::PixelsPerUnitAt(Label->Owner());
    Vector2 wanted{};
    // Rounds down: at 2 pixels to a unit, -20.3 becomes -20.5. The 0.01 keeps a shift that inexact
    // floats put just below a whole pixel from losing one.
    wanted[axis] = std::floor(shift * pixels + 0.01f) / pixels;
    Label->SetShift(wanted);
}

void InputField::ShowCaret()
{
    if (!Label || !mIsWriting) return;
    if (!mCaretGraphic)
    {
        // Stands beside the label under the same parent. It ignores layouts, which might otherwise
        // give it room of its own, and is no target, so that pointers don't meet it.
        SceneObject *object = SceneObject::Make("Caret", Label->Transform().Parent());
        object->SetLayer(Owner().Layer());
        object->Add<LayoutElement>()->SetIgnoresLayout(true);
        mCaretGraphic = object->Add<InputCaret>();
        mCaretGraphic->IsTarget = false;
        object->Transform().SetSiblingIndex(Label->Transform().SiblingIndex()); // behind the letters
    }
    // Comes before the layout is taken, as this may change the shift that its positions contain.
    FollowCaret();
    const TextLayout &layout = Label->Layout();

    const RectTransform &text = Label->Rect();
    InputCaret &graphic = *mCaretGraphic;
    RectTransform &rect = graphic.Rect();
    rect.SetAnchorMin(text.AnchorMin());
    rect.SetAnchorMax(text.AnchorMax());
    rect.SetPivot(text.Pivot());
    rect.SetSizeDelta(text.SizeDelta());
    rect.SetAnchoredPosition(text.AnchoredPosition());

    std::optional<Engine::Rect> caretRect;
    constexpr double BLINK = 0.5;
    constexpr float STROKE = 2;
    const int32_t caret = ShownCaret();
    // Lit for the first half of each second: 0.2 after mCaretSince it is seen, at 0.7 it isn't, at
    // 1.2 it is again.
    if (std::fmod(Time::UnscaledNow() - mCaretSince, 2 * BLINK) < BLINK)
    {
        const TextLayout::Line line = LineAt(layout, caret);
        caretRect =
            Engine::Rect{{CharacterAt(layout, caret).Position.x - 1, line.Top - line.Height}, {STROKE, line.Height}};
    }
    const bool isDraft = !mDraft.empty(); // what an input method hasn't settled yet is underlined, not marked
    std::vector<Engine::Rect> selection;
    for (const TextLayout::Line &line : layout.Lines())
    {
        const int32_t from = std::max(line.Begin, std::min(mCaret, mAnchor)),
                      to = std::min(line.End, isDraft ? caret : std::max(mCaret, mAnchor));
        if (from >= to) continue;
        const TextLayout::Character &last = CharacterAt(layout, to - 1);
        const float left = CharacterAt(layout, from).Position.x, right = last.Position.x + last.Width;
        selection.push_back({{left, line.Top - line.Height}, {right - left, isDraft ? STROKE : line.Height}});
    }
    const auto same = [](const Engine::Rect &aLeft, const Engine::Rect &aRight)
    { return aLeft.Position == aRight.Position && aLeft.Size == aRight.Size; };
    const bool isCaretSame =
        caretRect.has_value() == graphic.Caret.has_value() && (!caretRect || same(*caretRect, *graphic.Caret));
    graphic.SetColor(CaretColor);
    graphic.SelectionColor = isDraft ? CaretColor : SelectionColor;
    // OnLateUpdate comes here again and again, so the mesh is marked only when a rect has changed,
    // such as when the caret goes out.
    if (isCaretSame && std::ranges::equal(selection, graphic.Selection, same)) return;
    graphic.Caret = caretRect;
    graphic.Selection = std::move(selection);
    graphic.MarkMesh();
}
}
