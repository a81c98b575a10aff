/*
 * Lays a text out anew whenever it is drawn, hit or asked for, so that a label holds only its
 * string, style and shift. StyleHere completes the style with what depends on the label's place,
 * and Set lays out with it in the shifted rect, for Fill and Layout alike; the preferred sizes
 * measure with the same style. A point of the screen goes through FindPoint into the space of the
 * layout, where LinkNumberAt looks for the character under it.
 */
#include "engine/ui/Label.h"

#include "engine/core/Describe.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/ScreenPoint.h"

#include <algorithm>
#include <cmath>

namespace Engine
{
static const auto description = Describe<Label, Graphic>("Engine.Label")
                                    .Property<&Label::Text, &Label::SetText>()
                                    .Property<&Label::Font, &Label::SetFont>()
                                    .Property<&Label::Size, &Label::SetSize>()
                                    .Property<&Label::Style, &Label::SetStyle>()
                                    .Property<&Label::Anchor, &Label::SetAnchor>()
                                    .Property<&Label::LineSpacing, &Label::SetLineSpacing>()
                                    .Property<&Label::HasMarkup, &Label::SetMarkup>()
                                    .Property<&Label::Wraps, &Label::SetWraps>()
                                    .Property<&Label::IsCut, &Label::SetCut>()
                                    .Property<&Label::IsAlignedByShape, &Label::SetAlignedByShape>()
                                    .Property<&Label::IsDistance, &Label::SetDistance>()
                                    .Derived<&Label::PreferredWidth>()
                                    .Derived<&Label::PreferredHeight>()
                                    .Members<&Label::LinkAt, &Markup::Plain>();

TextStyle Label::StyleHere() const
{
    TextStyle style = mStyle;
    style.Color = Color();
    style.Largest = Largest();
    // Also of one that is still switched off: who measures a label wants to know how it will be.
    style.PixelsPerUnit = Engine::Canvas::PixelsPerUnitAt(Owner());
    return style;
}

void Label::Set(TextLayout &aLayout) const
{
    const Engine::Rect &rect = Rect().Rect();
    // The shift moves the rect but leaves its size, so lines wrap as they would without it.
    aLayout.Set(mText, StyleHere(), {rect.Position + mShift, rect.Size});
}

TextLayout Label::Layout() const
{
    TextLayout layout;
    Set(layout);
    return layout;
}

void Label::Fill(UIMesh &aMesh)
{
    // All labels share it, so they must be filled on one thread. It is moved out while in use and
    // given back after Draw, which still reads the layout.
    static TextLayout last; // its memory serves the next label
    TextLayout layout = std::move(last);
    Set(layout);
    Draw(layout, aMesh);
    last = std::move(layout);
    // Letters of whole pixels have another size, in units, on a screen of another size.
    const float pixels = StyleHere().PixelsPerUnit, before = std::exchange(mPixelsPerUnit, pixels);
    // At the first drawing, before is 0 and nothing is marked. Later, going from 1 to 2 pixels per
    // unit asks for a new layout.
    if (before > 0 && before != pixels) MarkLayout();
}

bool Label::FindPoint(const Vector2 &aScreenPoint, const Camera *aCamera, Vector2 &aPoint) const
{
    if (!ScreenPoint::ToRect(Rect(), aScreenPoint, aCamera, aPoint)) return false;
    const bool isSeen = !Scroll() || Rect().Rect().Contains(aPoint);
    // Comes after the test against the rect, which needs the point as it is seen; the layout's
    // positions know nothing of the scroll.
    aPoint -= Scroll().value_or(Vector2(0));
    return isSeen;
}

// Rounds up, 40.2 to 41: with less than it measured, the text might wrap.
float Label::PreferredWidth() const { return std::ceil(TextLayout::Measure(mText, StyleHere()).x); }

float Label::PreferredHeight() const
{
    return std::ceil(TextLayout::Measure(mText, StyleHere(), mStyle.Wraps ? Rect().Size().x : 0).y);
}

Wish Label::Wants(int32_t aAxis) const { return {-1, aAxis == 0 ? PreferredWidth() : PreferredHeight(), -1}; }

void Label::OnResized()
{
    MarkMesh();
    if (mStyle.Wraps) MarkLayout(); // another width, another height
}

std::string Label::LinkAt(const Vector2 &aScreenPoint, const Camera *aCamera) const
{
    const int32_t link = LinkNumberAt(aScreenPoint, aCamera);
    // The layout is made a second time, but from the same text and style, so the number still fits
    // its links.
    return link >= 0 ? Layout().Links()[size_t(link)] : "";
}

int32_t Label::LinkNumberAt(const Vector2 &aScreenPoint, const Camera *aCamera) const
{
    Vector2 point;
    if (!FindPoint(aScreenPoint, aCamera, point)) return -1;
    const TextLayout layout = Layout();
    for (const TextLayout::Line &line : layout.Lines())
        for (int32_t i = line.Begin; i < line.End; ++i)
        {
            const TextLayout::Character &character = layout.Characters()[size_t(i)];
            const Engine::Rect room{{character.Position.x, line.Top - line.Height}, {character.Width, line.Height}};
            if (character.Link >= 0 && room.Contains(point)) return character.Link;
        }
    return -1;
}
}
