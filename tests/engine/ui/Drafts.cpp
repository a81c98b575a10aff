/*
 * Plays an input method against one text field and checks how drafts, text that is still being
 * composed, differ from text that has been entered. Strokes go in through the input and a frame is
 * run; the results are read from the field's text, its label, the drawn underline and what the
 * field told the device. The fixture's device writes its calls down in mTold and mPlace, so tests
 * clear mTold just before the step they examine.
 */
#include "Desk.h"

#include "engine/ui/InputField.h"

using namespace Engine;

namespace
{
/// A field on a machine whose input method the test plays.
class Drafts : public Desk
{
protected:
    Drafts()
    {
        Input::SetDevice(&mDevice);
        mField = Add(R"({ "rect": { "AnchorMin": [0, 0], "AnchorMax": [0, 0], "Pivot": [0, 0], "SizeDelta": [200, 40] },
            "components": [{ "type": "Engine.InputField", "Label": "@Text", "Placeholder": "@Hint", "CaretColor": "#ff0000" },
                           { "type": "Engine.Image", "Color": "#000000" }],
            "children": [{ "name": "Hint", "components": [{ "type": "Engine.Label", "Text": "name?" }] },
                         { "name": "Text", "rect": { "AnchorMin": [0, 0], "AnchorMax": [1, 1], "SizeDelta": [0, 0] },
                           "components": [{ "type": "Engine.Label", "Size": 20, "IsTarget": false }] }] })")
                     ->Get<InputField>();
        mField->OnEndEdit.Add([this](const std::string &aText) { mEnded.push_back(aText); });
    }
    // The field is destroyed here and not left to the base class: its callback and the device's
    // write to members of this class, which are gone once this destructor has finished. The device
    // is taken away only afterwards, since the field may still call it as it ends.
    ~Drafts() override
    {
        DestroyNow(&mField->Owner()); // it tells of its end
        Input::SetDevice(nullptr);
    }

    void Compose(const std::string &aDraft) { Do({.Text = aDraft, .IsDraft = true}); }
    // The key is released before the frame runs, so none stays held from one stroke to the next.
    void Do(const Stroke &aStroke)
    {
        Input::Tell(aStroke);
        Input::ReleaseKey(aStroke.Key);
        Frame::Run(0.02);
    }
    const std::string &Shown() const { return mField->Label->Text(); }

    /// The columns that are underlined, from the first to the last.
    std::pair<int, int> Underlined()
    {
        // Looks along one row of pixels just above the bottom of the first line, for the red of
        // the caret. The caret crosses that row too and counts as underlined. Without any red both
        // columns are -1, and gaps between the first and last column go unnoticed.
        const Picture picture = Draw();
        const TextLayout::Line layout = mField->Label->Layout().Lines().front();
        const auto y = int32_t(mField->Label->Transform().PointToWorld({0, layout.Top - layout.Height, 0}).y) + 1;
        std::pair<int, int> columns(-1, -1);
        for (int32_t x = 0; x < 200; ++x)
            if (picture.At(x, y) == RED) columns = {columns.first < 0 ? x : columns.first, x};
        return columns;
    }
    // Where the pen stands before a character. In "anihaob" 1 is the left edge of the draft and 6,
    // before the "b", its right edge.
    int PenAt(size_t aCharacter)
    {
        const Vector2 pen = mField->Label->Layout().Characters()[aCharacter].Position;
        return int(mField->Label->Transform().PointToWorld({pen, 0}).x);
    }

    InputField *mField;
    std::vector<std::string> mEnded;
    std::string mTold; // to the machine
    Rect mPlace;

private:
    // Each call adds a word with a space behind it, so a comparison also notices calls too many:
    // switched off twice, mTold is "off off " and not "off ".
    const Input::Device mDevice{.SetTyping = [this](bool aTyping, bool aWithDrafts)
                                { mTold += !aTyping      ? "off "
                                           : aWithDrafts ? "drafts "
                                                         : "letters "; },
                                .SetDraftPlace = [this](const Rect &aCaret) { mPlace = aCaret; }};
};
}

TEST_F(Drafts, AreShownUntilTheyAreText)
{
    Click({100, 20});
    Compose("ni");
    EXPECT_FALSE(mField->Placeholder->Enabled());
    Do({.Text = "ab"});
    Do({.Key = EKey::LEFT});
    // The caret stands between "a" and "b" now, so the label shows the draft there while the
    // field's text stays as it was.
    Compose("nihao");
    EXPECT_EQ(Shown(), "anihaob");
    EXPECT_EQ(mField->Text(), "ab");
    const auto [from, to] = Underlined();
    EXPECT_NEAR(from, PenAt(1), 1);
    EXPECT_NEAR(to, PenAt(6), 1);
    EXPECT_NEAR(mPlace.Position.x, PenAt(6), 1.5f);
    EXPECT_GT(mPlace.Size.y, 15);

    Do({.Key = EKey::BACKSPACE}); // the input method's own
    Do({.Key = EKey::ENTER});
    EXPECT_EQ(Shown(), "anihaob");
    // All in one frame.
    Input::Tell(Stroke{.Text = "你好"});
    // The text takes the place of the old draft and the new draft starts behind it: "a", "你好",
    // "ma", "b".
    Input::Tell(Stroke{.Text = "ma", .IsDraft = true});
    Frame::Run(0.02);
    EXPECT_EQ(mField->Text(), "a你好b");
    EXPECT_EQ(Shown(), "a你好mab");
    Compose("");
    // An empty draft ends the composing. The caret is two pixels wide, hence a last column one
    // after the first.
    EXPECT_EQ(Underlined().first, Underlined().second - 1) << "the caret alone";
    // With no draft open the key works on the text again and takes a whole character, not one
    // byte.
    Do({.Key = EKey::BACKSPACE});
    EXPECT_EQ(Shown(), "a你b");

    // What is selected waits for the text that replaces it.
    mField->SelectAll();
    Compose("x");
    EXPECT_EQ(Shown(), "x");
    // A draft that ends with no text gives back what was selected, as nothing has replaced it yet.
    Compose("");
    EXPECT_EQ(Shown(), "a你b");
    Compose("x");
    // Text set while a draft is open must not leave the draft on screen; after the next stroke,
    // label and text have to agree.
    mField->SetText("by a script");
    EXPECT_EQ(mField->Text(), "by a script");
    Do({.Text = "!"});
    EXPECT_EQ(Shown(), mField->Text());
}

TEST_F(Drafts, EndWithTheirFocus)
{
    // Every way to end a draft, with what the device must hear: "off " where the typing stops,
    // "drafts " where it goes on with drafts, "letters " where it goes on without. The last row
    // has to stay last, because the loop doesn't turn drafts on again.
    const std::pair<const char *, std::function<void()>> ends[] = {
        {"off ",
         [&] {
             Click({100, 80});
         }},
        {"off ", [&] { mField->SetEnabled(false); }},
        {"drafts ", [&] { Application::Focus(false); }},
        {"drafts ",
         [&] {
             Click({3, 20});
         }},
        {"drafts ", [&] { mField->SetCaretPlace(1); }},
        {"letters ", [&] { mField->SetTakesDrafts(false); }},
    };
    mField->SetText("ab");
    for (const auto &[told, end] : ends)
    {
        mField->SetEnabled(true);
        mField->Activate();
        mField->SetCaretPlace(2);
        Compose("ni");
        EXPECT_EQ(Shown(), "abni");
        // Forgets what activating and composing told, so that only the end itself is compared.
        mTold.clear();
        end();
        EXPECT_EQ(mTold, told);
        EXPECT_EQ(Shown(), "ab");
    }
    // Two of the six rounds ended the edit, as many as told "off ". The draft is in neither text.
    EXPECT_EQ(mEnded, std::vector<std::string>(2, "ab"));
}

TEST_F(Drafts, AreTakenOnlyWhereTheyCanBecomeText)
{
    // What the device hears on activation, and what the label shows after a draft of "ni". The
    // limit of 2 is already used up by "ab", so that field asks for drafts but has no room to show
    // one.
    const std::tuple<const char *, std::function<void()>, const char *> fields[] = {
        {"letters ", [&] { mField->Kind = InputField::EKind::PASSWORD; }, "**"},
        {"letters ", [&] { mField->SetTakesDrafts(false); }, "ab"},
        {"off ", [&] { mField->IsReadOnly = true; }, "ab"},
        {"drafts ", [&] { mField->CharacterLimit = 2; }, "ab"},
    };
    for (const auto &[told, set, shown] : fields)
    {
        // Undoes what earlier rows have set, except for the character limit. That one is in the
        // last row, and the checks after the loop need it.
        mField->Kind = InputField::EKind::STANDARD;
        mField->SetTakesDrafts(true);
        mField->IsReadOnly = false;
        set();
        mField->ShowText("ab");
        mTold.clear();
        mField->Activate();
        EXPECT_EQ(mTold, told);
        Compose("ni");
        EXPECT_EQ(Shown(), shown);
        mField->Deactivate();
    }
    mField->Activate();
    mField->SelectAll();
    Compose("ni"); // there is room for what takes the place of others
    EXPECT_EQ(Shown(), "ni");
    // The limit counts characters: two of the three are kept, though each takes three bytes in
    // UTF-8.
    Do({.Text = "你好吗"});
    EXPECT_EQ(mField->Text(), "你好");
}
