/*
 * Lays images over the places that "quad" tags keep free in a label's text, and finds whether a
 * span of that text lies under a point. Show stores the text and its pictures, ShowPictures pairs
 * each picture with an image by index, and Draw sizes and moves those images once the layout is
 * known. Places are bytes of the text, which CharacterAt turns into indices of the layout's
 * characters.
 */
#include "client/ui/text/InlineLabel.h"

#include "engine/core/Describe.h"
#include "engine/ui/ContentFitter.h"
#include "engine/ui/LineGroup.h"

#include <algorithm>

using namespace Engine;

static const auto description = Describe<InlineLabel, Label>("InlineLabel")
                                    .Derived<&InlineLabel::Text, &InlineLabel::SetText>("text")
                                    .Derived<&InlineLabel::preferredWidth>()
                                    .Members<&InlineLabel::OnPointerClick>();

float InlineLabel::preferredWidth() const
{
    const float width = PreferredWidth();
    // A text 500 wide in a rectangle of 300 gives 300 if lines wrap, else 500.
    return Wraps() ? std::min(width, Rect().Size().x) : width;
}

bool InlineLabel::IsFitted() const
{
    // Climbs from the label for as long as the parent is an active group that controls its
    // children's width. A fitter found on the way decides for true; any other parent ends the
    // search.
    for (const Engine::Transform *at = &Transform(); at; at = at->Parent())
    {
        const auto *fitter = at->Owner().Get<ContentFitter>();
        if (fitter && fitter->IsActive() && fitter->Width() != ContentFitter::EFit::NONE) return true;
        const auto *group = at->Parent() ? at->Parent()->Owner().Get<LineGroup>() : nullptr;
        if (!group || !group->IsActive() || !group->ControlsWidth()) break;
    }
    return false;
}

Wish InlineLabel::Wants(int32_t aAxis) const
{
    return aAxis == 0 && IsFitted() ? Wish{-1, preferredWidth(), -1} : Label::Wants(aAxis);
}

void InlineLabel::OnEnable()
{
    Label::OnEnable();
    // A text set while this was off only stored its pictures, so their images catch up here.
    ShowPictures();
}

void InlineLabel::OnDisable()
{
    // The images sit on other objects, so switching off the label alone would leave them visible.
    for (const Ref<Image> &image : mImages)
        if (image) image->SetEnabled(false);
    Label::OnDisable();
}

float InlineLabel::Largest() const
{
    constexpr float LETTERS = 4;
    return Size() * LETTERS;
}

void InlineLabel::Show(const std::string &aText, std::vector<Picture> aPictures)
{
    Label::SetText(aText);
    mPictures = std::move(aPictures);
    ShowPictures();
}

Image *InlineLabel::ImageOf(size_t aPicture) const
{
    return IsActive() && aPicture < mImages.size() ? mImages[aPicture].Get() : nullptr;
}

void InlineLabel::ShowPictures()
{
    if (!IsActive()) return;
    // Images are searched for only while none are known, and before any is made, so that copied
    // ones are used first.
    if (mImages.empty()) FindImages();
    // The list never shrinks: after three pictures, a text with one leaves two spare images, which
    // are disabled below.
    mImages.resize(std::max(mImages.size(), mPictures.size()));
    for (size_t i = 0; i < mImages.size(); ++i)
    {
        Ref<Image> &image = mImages[i];
        const bool isNeeded = i < mPictures.size();
        if (!image && isNeeded) image = MakeImage();
        if (!image) continue;
        image->ScrollWith(*this);
        if (isNeeded && mPictures[i].Sprite) image->SetSprite(mPictures[i].Sprite->Get());
        const bool isShown = isNeeded && image->Sprite(); // without a sprite it would be a white square
        if (image->Enabled() != isShown) image->SetEnabled(isShown);
    }
    // Images are placed only in Draw, so it must run again even if the text stayed the same.
    if (!mPictures.empty()) MarkMesh();
}

/// A copied object has copies of the images, and a template may bring some.
void InlineLabel::FindImages()
{
    if (Transform().Children().empty()) return;
    // Images that belong to another inline label further down are left to that one.
    for (Image *image : Owner().GetAllBelow<Image>())
        if (image->Owner().GetAbove<InlineLabel>() == this && CanUse(*image)) mImages.emplace_back(image);
}

Image *InlineLabel::MakeImage()
{
    SceneObject *object = SceneObject::Make(std::string(IMAGE_NAME), &Transform());
    object->SetLayer(Owner().Layer());
    auto *image = object->Add<Image>();
    image->IsTarget = false;
    return image;
}

int32_t InlineLabel::CharacterAt(const TextLayout &aLayout, size_t aByte)
{
    const auto &characters = aLayout.Characters();
    // Needs characters in rising order of bytes. With characters at bytes 0, 1 and 4, byte 2 gives
    // index 2; a byte past the last one gives the count.
    return int32_t(std::ranges::lower_bound(characters, aByte, {}, &TextLayout::Character::Byte) - characters.begin());
}

std::optional<Rect> InlineLabel::RoomOf(const TextLayout &aLayout, size_t aPlace) const
{
    const auto character = size_t(CharacterAt(aLayout, aPlace));
    if (character >= aLayout.Quads().size()) return {};
    const Quad &quad = aLayout.Quads()[character];
    // A letter takes its corners from different points of the font texture, while a place has one
    // point for all. A letter gets a size of zero, which hides the picture.
    const bool isLetter = quad[0].Uv != quad[2].Uv; // of a tag that the label shows as text
    const Vector2 corner = quad[3].Position;
    return Engine::Rect{corner + Vector2(0, Lift()), isLetter ? Vector2(0) : Vector2(quad[1].Position) - corner};
}

bool InlineLabel::IsAt(const TextLayout &aLayout, const Span &aSpan, const Vector2 &aPoint)
{
    return std::ranges::any_of(aLayout.RoomOf(CharacterAt(aLayout, aSpan.Begin), CharacterAt(aLayout, aSpan.End)),
                               [&](const Engine::Rect &aRect) { return aRect.Contains(aPoint); });
}

void InlineLabel::Draw(const TextLayout &aLayout, UIMesh &aMesh)
{
    Label::Draw(aLayout, aMesh);
    for (size_t i = 0; i < mPictures.size(); ++i)
    {
        Image *image = ImageOf(i);
        if (!image) continue;
        const Engine::Color &color = image->Color();
        // Only the opacity follows the label; the image keeps its own tint.
        image->SetColor({color.r, color.g, color.b, Color().a});
        constexpr Vector2 OUT_OF_SIGHT(99999);
        RectTransform &rect = image->Rect();
        const auto room = RoomOf(aLayout, mPictures[i].Place);
        if (room) rect.SetSize(room->Size == Vector2(0) ? Vector2(0) : mPictures[i].Size.value_or(room->Size));
        // Subtracting the image's own centre makes the pivot irrelevant: if the centre lies 10
        // right of the pivot and the room's centre is at 50, the image goes to 40. The size must
        // be set first, as the centre depends on it.
        const Vector2 place = (room ? room->Center() : OUT_OF_SIGHT) - rect.Rect().Center();
        if (Vector2(rect.LocalPosition()) != place) rect.SetLocalPosition(Vector3(place, 0));
    }
}
