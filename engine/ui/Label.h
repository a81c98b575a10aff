#pragma once

#include "engine/text/TextLayout.h"
#include "engine/ui/Graphic.h"

namespace Engine
{
/// Shows a text within its rect.
class Label : public Graphic
{
public:
    Label() { VeiledUpTo = 0; } // scripts rely on it: what they write on a grey button stays coloured

    virtual const std::string &Text() const { return mText; }
    virtual void SetText(const std::string &aText) { Resettle(mText, aText); }

    /// None is `Font::Standard`.
    Engine::Font *Font() const { return mStyle.Font.Get(); }
    void SetFont(Engine::Font *aFont) { Resettle(mStyle.Font, aFont); }
    float Size() const { return mStyle.Size; }
    void SetSize(float aSize) { Resettle(mStyle.Size, aSize); }
    EFontStyle Style() const { return mStyle.Style; }
    void SetStyle(EFontStyle aStyle) { Resettle(mStyle.Style, aStyle); }
    ETextAnchor Anchor() const { return mStyle.Anchor; }
    void SetAnchor(ETextAnchor aAnchor) { Remake(mStyle.Anchor, aAnchor); }
    float LineSpacing() const { return mStyle.LineSpacing; }
    void SetLineSpacing(float aSpacing) { Resettle(mStyle.LineSpacing, aSpacing); }
    /// How much further apart its letters stand, in hundredths of their size; none is wrapped or left out for that.
    float LetterSpacing() const { return mStyle.LetterSpacing; }
    void SetLetterSpacing(float aSpacing) { Resettle(mStyle.LetterSpacing, aSpacing); }
    /// Whether tags such as "<b>" count: see `Markup`. Scripts have its `Plain` here.
    bool HasMarkup() const { return mStyle.HasMarkup; }
    void SetMarkup(bool aMarkup) { Resettle(mStyle.HasMarkup, aMarkup); }
    /// Long lines go on below; otherwise they leave the rect.
    bool Wraps() const { return mStyle.Wraps; }
    void SetWraps(bool aWraps) { Resettle(mStyle.Wraps, aWraps); }
    /// Lines below the rect are left out.
    bool IsCut() const { return mStyle.IsCut; }
    void SetCut(bool aCut) { Remake(mStyle.IsCut, aCut); }
    bool IsAlignedByShape() const { return mStyle.IsAlignedByShape; }
    void SetAlignedByShape(bool aByShape) { Remake(mStyle.IsAlignedByShape, aByShape); }
    /// Drawn from distances to the letters' edges: sharp at any size, turned and in the world, with outlines for free.
    bool IsDistance() const { return mStyle.IsDistance; }
    void SetDistance(bool aDistance) { Resettle(mStyle.IsDistance, aDistance); }

    /// How far the text is moved from its place in the rect: by an input field that shows the part around its caret.
    const Vector2 &Shift() const { return mShift; }
    void SetShift(const Vector2 &aShift) { Remake(mShift, aShift); }

    /// How its letters are set where it is: with that colour, and for those pixels.
    TextStyle StyleHere() const;
    /// As it is drawn, or would be now. Labels keep none: it takes far more room than what is seen of it.
    TextLayout Layout() const;
    /// Which point of its text is seen at that one of the screen. False if there is none.
    bool FindPoint(const Vector2 &aScreenPoint, const Camera *aCamera, Vector2 &aPoint) const;
    float PreferredWidth() const;
    /// At its width.
    float PreferredHeight() const;
    /// What stands behind "link=" in the tag around that point of the screen; empty if there is none.
    std::string LinkAt(const Vector2 &aScreenPoint, const Camera *aCamera) const;
    /// Its number in the layout, or -1.
    int32_t LinkNumberAt(const Vector2 &aScreenPoint, const Camera *aCamera) const;

    Wish Wants(int32_t aAxis) const override;
    void OnResized() override;

protected:
    void Fill(UIMesh &aMesh) final;
    /// Adds what is seen of that layout, which is its own.
    virtual void Draw(const TextLayout &aLayout, UIMesh &aMesh) { aMesh.AddLetters(aLayout.Quads()); }
    Texture *Picture() const override { return Engine::Font::Sheet(); }
    bool HasLetters() const override { return true; }
    bool HasDistances() const override { return mStyle.IsDistance; }
    /// Of its letters and pictures, whatever the tags say: what players write is seen by others.
    virtual float Largest() const { return Markup::LARGEST; }

private:
    void Set(TextLayout &aLayout) const;

    std::string mText;
    TextStyle mStyle;
    Vector2 mShift{};
    float mPixelsPerUnit = 0; // when it was last drawn
};
}
