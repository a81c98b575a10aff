/*
 * Hands the material of an image a second picture, and the areas to use of both as fractions of
 * their textures. SetImage and SetPivotInfo only store values, which OnUpdate turns into shader
 * properties. OnCreate gives the image its own copy of MaterialTemp, so these properties don't end
 * up in the template, and OnEnd destroys that copy.
 */
#include "client/ui/effects/UIAlphaSprite.h"

#include "client/world/sprites/SpriteOf.h"
#include "engine/core/Describe.h"

using namespace Engine;
using Quillmark::Framework::SpriteAsset::SpriteOf;

namespace Quillmark::Framework::UI
{
static const auto description =
    Describe<UIAlphaSprite, Component>("Quillmark.Framework.UI.UIAlphaSprite")
        .Members<&UIAlphaSprite::MaterialTemp, &UIAlphaSprite::Transform, &UIAlphaSprite::Image,
                 &UIAlphaSprite::ImageSprite, &UIAlphaSprite::ImageTexture, &UIAlphaSprite::Pivot,
                 &UIAlphaSprite::Scale, &UIAlphaSprite::SetImage, &UIAlphaSprite::SetPivotInfo>();

namespace
{
/// What stays the same costs the graphics card nothing.
template <class T>
void Put(PropertyMap<T> &aMap, PropertyName aName, const T &aValue)
{
    if (const T *present = aMap.Find(aName); !present || *present != aValue) aMap[aName] = aValue;
}

// At least 1 each way, so that OnUpdate can divide by it.
Vector2 SizeOf(const Texture &aTexture) { return glm::max(Vector2(aTexture.Width(), aTexture.Height()), Vector2(1)); }
}

void UIAlphaSprite::OnCreate()
{
    if (!Image) Image = Owner().Get<Engine::Image>();
    if (!Image || !MaterialTemp) return;
    mOwnMaterial = Material::Copy(*MaterialTemp);
    Image->SetMaterial(mOwnMaterial.Get());
}

void UIAlphaSprite::OnEnd()
{
    Component::OnEnd();
    DestroyNow(mOwnMaterial);
}

void UIAlphaSprite::SetPivotInfo(const Vector2 &aStart, float aScale)
{
    Pivot = aStart;
    Scale = aScale;
}

void UIAlphaSprite::SetImage(Object *aAsset)
{
    if (aAsset && aAsset->Is(ClassOf<Texture>()))
    {
        ImageTexture = static_cast<Texture *>(aAsset);
        return;
    }
    ImageSprite = SpriteOf(aAsset, {0, 0});
}

void UIAlphaSprite::OnUpdate()
{
    const Sprite *shape = Image ? Image->Sprite() : nullptr;
    // Without a shape, the component switches itself off and gets no more updates until it is
    // enabled again. A missing material or texture only skips this update.
    if (!shape) return SetEnabled(false);
    Material *material = Image->Material();
    Texture *second = ImageSprite ? ImageSprite->Texture.Get() : ImageTexture.Get();
    if (!material || !shape->Texture || !second) return;

    static const PropertyName PICTURE("_ImageTex"), COLOR("_Color"), ALPHA("_UVAlphaRect"), SHOWN("_UVShowRect");
    const Vector2 whole = SizeOf(*shape->Texture), secondWhole = SizeOf(*second);
    // A sprite at (64, 0) of size 32 by 32 in a texture of 128 by 64 gives (0.5, 0) and (0.25,
    // 0.5).
    const Vector2 from = shape->Rect.Position / whole, size = shape->Rect.Size / whole;
    // Pivot counts in pixels from the corner of the sprite, whose place in its texture is added; a
    // plain texture starts at 0.
    const Vector2 start = (Pivot + (ImageSprite ? ImageSprite->Rect.Position : Vector2(0))) / secondWhole;
    // A size of 200 by 100 at scale 0.5, over a texture of 400 by 200, shows a quarter of it each
    // way.
    const Vector2 window = Transform ? Transform->Size() * Scale / secondWhole : Vector2(0);
    Put(material->Textures, PICTURE, Ref<Texture>(second));
    Put(material->Colors, COLOR, Image->Color());
    Put(material->Vectors, ALPHA, Vector4(from, size));
    Put(material->Vectors, SHOWN, Vector4(start, window));
}
}
