#pragma once

#include "engine/ui/Image.h"
#include "engine/ui/Label.h"
#include "engine/ui/PointerEvent.h"

/// A label with marks of its own in what it is given: for pictures among the letters, and for links. Its classes turn
/// those into the engine's tags, and tell where in that text they are.
///
/// The pictures are images below its object, as faint as its letters, which serve one text after another. What players
/// write can't make anything larger than a few letters.
class InlineLabel : public Engine::Label, public Engine::IPointerClick
{
public:
    /// As wide as its text, but no wider than it is where lines wrap.
    float preferredWidth() const;
    Engine::Wish Wants(int32_t aAxis) const override;

    void OnEnable() override;
    void OnDisable() override;

protected:
    /// Some of the text's bytes.
    struct Span
    {
        size_t Begin = 0, End = 0;
    };
    struct Picture
    {
        /// The byte of the text at which the "quad" begins that keeps its place.
        size_t Place = 0;
        /// Without one, its image shows what it showed before.
        std::optional<Engine::Ref<Engine::Sprite>> Sprite{};
        /// Without one, it is as large as its place.
        std::optional<Engine::Vector2> Size{};
    };

    /// Takes the text with the engine's tags, and all pictures in it.
    void Show(const std::string &aText, std::vector<Picture> aPictures);
    /// None while this is switched off.
    Engine::Image *ImageOf(size_t aPicture) const;
    /// How far pictures stand above the line.
    virtual float Lift() const = 0;
    /// Whether an image that was below it from the beginning may show its pictures.
    virtual bool CanUse(const Engine::Image & /*aImage*/) const { return true; }

    static int32_t CharacterAt(const Engine::TextLayout &aLayout, size_t aByte);
    /// Where a picture is, or none if lines were left out before it.
    std::optional<Engine::Rect> RoomOf(const Engine::TextLayout &aLayout, size_t aPlace) const;
    /// The first of some spans that is drawn under that point, or none.
    template <class T>
    static const T *FindAt(const Engine::TextLayout &aLayout, const std::vector<T> &aSpans,
                           const Engine::Vector2 &aPoint)
    {
        for (const T &span : aSpans)
            if (IsAt(aLayout, span, aPoint)) return &span;
        return nullptr;
    }

    void Draw(const Engine::TextLayout &aLayout, Engine::UIMesh &aMesh) override;
    float Largest() const override;

    static constexpr std::string_view IMAGE_NAME = "ImageElem";

private:
    /// Whether it gets what width it asks for, as nothing around it has one of its own.
    bool IsFitted() const;
    static bool IsAt(const Engine::TextLayout &aLayout, const Span &aSpan, const Engine::Vector2 &aPoint);
    void FindImages();
    Engine::Image *MakeImage();
    void ShowPictures();

    std::vector<Picture> mPictures;
    std::vector<Engine::Ref<Engine::Image>> mImages; // one for each picture, and spare ones
};
