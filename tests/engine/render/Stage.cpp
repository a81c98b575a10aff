/*
 * Builds the small scenes that the drawing tests share, runs their frames and clears up after
 * them.
 */
#include "Stage.h"

using namespace Engine;

Stage::~Stage()
{
    for (const Ref<Asset> &asset : mAssets) DestroyNow(asset);
    Application::End();
    // Counted after assets and scene are gone, so what a test left behind shows up here. Fewer
    // than at the start is fine, as leftovers of earlier tests may go too.
    EXPECT_LE(Objects::Count(), mObjects);
}

Camera *Stage::AddCamera(Vector3 aPosition)
{
    SceneObject *object = SceneObject::Make("Camera");
    object->Transform().SetPosition(aPosition);
    auto *camera = object->Add<Camera>();
    camera->Height = 20;
    return camera;
}

Material *Stage::MaterialOf(const std::string &aShader)
{
    auto *shader = New<Shader>("test", aShader, ShaderText::Read(aShader));
    Material *material = Material::Of(shader);
    Keep(shader);
    Keep(material);
    return material;
}

Sprite *Stage::ToSprite(const Picture &aPicture, float aPixelsPerUnit)
{
    auto *texture = New<Texture>("texture", aPicture);
    Sprite *sprite = Sprite::Of(texture, aPixelsPerUnit);
    // Both are noted for the destructor, so callers need not call Keep().
    mAssets.insert(mAssets.end(), {texture, sprite});
    return sprite;
}

SpriteRenderer *Stage::AddSprite(Vector3 aPosition, const Picture &aPicture)
{
    SceneObject *object = SceneObject::Make("Sprite");
    object->Transform().SetPosition(aPosition);
    auto *sprite = object->Add<SpriteRenderer>();
    sprite->Sprite = ToSprite(aPicture);
    return sprite;
}

SpriteRenderer *Stage::AddSprite(Vector3 aPosition, Pixel aColor, int32_t aSize)
{
    return AddSprite(aPosition, Picture(aSize, aSize, aColor));
}

Picture Stage::Draw()
{
    Frame::Run(0.01);
    // Read after the frame has run, so it holds what that frame drew.
    return mSurface->Read();
}
