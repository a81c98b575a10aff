#pragma once

#include "engine/input/Input.h"
#include "engine/scene/Event.h"
#include "engine/ui/InputCaret.h"
#include "engine/ui/Label.h"
#include "engine/ui/Selectable.h"

namespace Engine
{
/// Lets the player write a text. Places in it count characters. Where the text is longer than its label, it moves along
/// with the caret, and a mask above is to cut it.
class InputField : public Selectable, public IPointerClick, public IBeginDrag, public IDrag, public IUpdateSelected
{
public:
    enum class EKind : int32_t
    {
        STANDARD,
        INTEGER,
        DECIMAL,
        ALPHANUMERIC,
        EMAIL,
        PASSWORD, // only stars are shown
        PIN,      // the same of digits
    };

    /// Shows the text.
    Ref<Engine::Label> Label;
    /// Is seen while there is none.
    Ref<Graphic> Placeholder;
    EKind Kind = EKind::STANDARD;
    /// Enter begins a new line in place of ending the input.
    bool IsMultiline = false;
    bool IsReadOnly = false;
    /// 0 for any length.
    int32_t CharacterLimit = 0;
    Color CaretColor{1, 1, 1, 0.9f};
    Color SelectionColor{0.4f, 0.6f, 1, 0.45f};

    Event<std::string> OnChanged;
    /// The player has finished, one way or another.
    Event<std::string> OnEndEdit;
    /// In place of the kind's own test: gives the character that is to be put at that place, or 0 for none.
    Delegate<int32_t(const std::string &, int32_t, int32_t)> OnValidate;

    /// Without what an input method has not yet made its mind up about, which is shown underlined at the caret.
    const std::string &Text() const { return mText; }
    void SetText(const std::string &aText);
    /// Without telling.
    void ShowText(const std::string &aText);

    /// Input methods may compose text here, as one does for Chinese; never where it is secret. Otherwise letters come
    /// as they are typed.
    bool TakesDrafts() const { return mTakesDrafts; }
    void SetTakesDrafts(bool aTakesDrafts);

    bool IsWriting() const { return mIsWriting; }
    void Activate();
    void Deactivate();

    int32_t CaretPlace() const { return mCaret; }
    void SetCaretPlace(int32_t aPlace);
    void SelectAll();

    void OnPointerDown(PointerEvent &aEvent) override;
    void OnPointerClick(PointerEvent &aEvent) override;
    void OnBeginDrag(PointerEvent &) override {}
    void OnDrag(PointerEvent &aEvent) override;
    void OnDeselect() override;
    void OnUpdateSelected() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnLateUpdate() override;
    void OnFocus(bool aFocused) override;

protected:
    /// The character to put there, or 0.
    virtual char32_t Validate(const std::string &aText, int32_t aPlace, char32_t aCharacter) const;

private:
    void Obey(const Stroke &aStroke);
    void Write(const std::string &aText);
    void Erase(int32_t aFrom, int32_t aTo);
    void MoveTo(int32_t aPlace, bool aSelects);
    std::string Selected() const;
    int32_t PlaceAt(const PointerEvent &aEvent);
    void Changed(std::string aText);
    bool IsSecret() const { return Kind == EKind::PASSWORD || Kind == EKind::PIN; }
    void TellMachine() const;
    void ShowDraft(const std::string &aDraft);
    /// Drops what an input method has begun, and has that forget it too.
    void DropDraft();
    int32_t ShownCaret() const;
    void ShowLabel();
    void ShowCaret();
    /// Moves the text such that the part around the caret is seen.
    void FollowCaret();

    std::string mText, mBefore;
    int32_t mCaret = 0, mAnchor = 0; // what is between them is selected
    std::string mDraft;              // stands in place of what is selected
    bool mTakesDrafts = true;
    bool mIsWriting = false;
    double mCaretSince = 0;
    Ref<InputCaret> mCaretGraphic;
};
}
