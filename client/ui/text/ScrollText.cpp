/*
 * Moves an overlong label through its rect by changing the label's scroll, not its text. Arrange
 * decides: it calls Begin when the text overflows and End when it doesn't, and Begin starts the
 * Run routine, which raises the value frame by frame through SetValue. While it runs, the label
 * has another anchor, and End gives back the old one. Change widens the letters' quads meanwhile,
 * so that they can stand between whole pixels.
 */
#include "client/ui/text/ScrollText.h"

#include "client/ui/text/LetterSpacing.h"
#include "engine/core/AsPart.h"
#include "engine/core/Describe.h"
#include "engine/core/Time.h"
#include "engine/ui/Canvas.h"

#include <algorithm>
#include <cmath>
#include <ranges>

using namespace Engine;

namespace Quillmark::UI
{
static const auto description =
    Describe<ScrollText, MeshEffect>("Quillmark.UI.ScrollText")
        .Members<&ScrollText::START_DELAY, &ScrollText::FINISH_DELAY, &ScrollText::mLabel, &ScrollText::mAnchor>()
        .Property<&ScrollText::Orientation, &ScrollText::SetOrientation>("orientation")
        .Derived<&ScrollText::value, &ScrollText::SetValue>();

namespace
{
/// The same along the other axis, but where the text starts along this one.
ETextAnchor StartOf(ETextAnchor aAnchor, Orientation aOrientation)
{
    // Anchors count in rows of three: 5 becomes 3 for a horizontal run, the same row at its start,
    // and 2 for a vertical one, the same column in the first row.
    const int anchor = int(aAnchor);
    return ETextAnchor(aOrientation == Orientation::Horizontal ? anchor / 3 * 3 : anchor % 3);
}

/// All but their numbers is the same: one reads on while a clock in it counts.
bool IsAlike(std::string_view aLeft, std::string_view aRight)
{
    // "0:59" and "1:00" both leave ":" and so are alike.
    const auto words = std::views::filter([](char aLetter) { return aLetter < '0' || aLetter > '9'; });
    return std::ranges::equal(aLeft | words, aRight | words);
}
}

void ScrollText::SetOrientation(UI::Orientation aOrientation)
{
    if (mOrientation == aOrientation) return;
    if (mRun) End(); // a copy may not have its label's fields yet
    mOrientation = aOrientation;
    MarkLayout();
}

void ScrollText::SetValue(float aValue)
{
    mValue = AsPart(aValue);
    if (!mRun || !mLabel) return;
    const float way = mValue * mLength;
    mLabel->SetScroll(mOrientation == UI::Orientation::Horizontal ? Vector2(-way, 0) : Vector2(0, way));
}

float ScrollText::Overflow(Label &aLabel) const
{
    const Vector2 &size = Rect().Size();
    if (mOrientation == UI::Orientation::Vertical) return aLabel.PreferredHeight() - size.y;
    const auto *spacing = Owner().Get<LetterSpacing>();
    const float spread = spacing && spacing->IsActive() ? spacing->MaxLineOffset() : 0;
    return aLabel.PreferredWidth() + spread - size.x;
}

void ScrollText::Arrange(int32_t aAxis)
{
    if (aAxis != int32_t(mOrientation)) return;
    auto *label = Owner().Get<Label>();
    if (mRun && label && !IsAlike(mText, label->Text())) End(); // another text begins anew
    if (label && Overflow(*label) > MOVE_THRESHOULD) Begin(*label);
    else End();
}

void ScrollText::Begin(Label &aLabel)
{
    if (!mRun)
    {
        if (!mLabel) mAnchor = aLabel.Anchor(); // else it was copied, with the anchor, from one that runs
        mLabel = &aLabel;
        mText = aLabel.Text();
        MarkMesh();
    }
    aLabel.SetAnchor(StartOf(aLabel.Anchor(), mOrientation));
    if (mOrientation == UI::Orientation::Horizontal) aLabel.SetWraps(false);
    else aLabel.SetCut(false);
    // At the end, letters stand on whole pixels as they do at the start.
    const float pixels = Canvas::PixelsPerUnitAt(Owner());
    // With 2 pixels a unit, an overflow of 20.3 units is 40.6 pixels, rounded up to 41, so the way
    // is 20.5 units. It is measured anew whenever Arrange comes here, as changing numbers may
    // change the length.
    mLength = std::ceil(Overflow(aLabel) * pixels) / pixels;
    // Before SetValue, which moves nothing as long as mRun is 0.
    if (!mRun) mRun = Start(Run());
    SetValue(mValue);
}

void ScrollText::End()
{
    // A copy can have a label without a routine; it still has to give back the anchor.
    if (!mRun && !mLabel) return;
    Stop(std::exchange(mRun, 0));
    mValue = 0;
    MarkMesh();
    const Ref<Label> label = std::exchange(mLabel, nullptr);
    if (!label) return;
    label->SetScroll({});
    label->SetAnchor(mAnchor);
}

Routine ScrollText::Run()
{
    for (;;)
    {
        co_await Seconds(START_DELAY);
        while (mValue < 1)
        {
            // The step is a part of the way, so the speed is the same for long and short texts: 30
            // units take 2 seconds.
            SetValue(mValue + Time::Delta() * MOVE_SPEED / mLength);
            co_await NextFrame();
        }
        co_await Seconds(FINISH_DELAY);
        SetValue(0);
    }
}

void ScrollText::OnEnable()
{
    MeshEffect::OnEnable();
    MarkLayout();
}

void ScrollText::OnDisable()
{
    MeshEffect::OnDisable();
    End();
}

void ScrollText::Change(UIMesh &aMesh, bool aHasDistances)
{
    const Texture *sheet = Font::Sheet();
    if (!mRun || aHasDistances || !sheet) return;
    // Between whole pixels, a letter reaches into one more on each side.
    const Vector2 texels(sheet->Width(), sheet->Height());
    for (size_t i = 0; i < aMesh.QuadVertices(); i += 4)
    {
        Vertex *corners = &aMesh.Vertices()[i];
        const Vector2 size(corners[1].Position - corners[3].Position), part = (corners[1].Uv - corners[3].Uv) * texels;
        // An empty or mirrored quad is left out; a part of 0 would be a divisor below.
        if (!(part.x > 0 && part.y > 0)) continue;
        constexpr Vector2 WAYS[] = {{-0.5f, 0.5f}, {0.5f, 0.5f}, {0.5f, -0.5f}, {-0.5f, -0.5f}};
        for (size_t j = 0; j < 4; ++j)
        {
            // Half a texel outwards, on the screen and in the sheet alike, so that the letter
            // keeps its size: with 20 texels on 10 units, a corner moves by 0.25 units.
            corners[j].Position += Vector3(WAYS[j] * size / part, 0);
            corners[j].Uv += WAYS[j] / texels;
        }
    }
}
}
