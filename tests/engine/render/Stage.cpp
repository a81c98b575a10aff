#include "Stage.h"

using namespace Engine;

Stage::~Stage()
{
    for (const Ref<Texture> &texture : mTextures) DestroyNow(texture);
    Application::End();
    EXPECT_EQ(Objects::Count(), 0u);
}

Camera *Stage::AddCamera(Vector3 aPosition)
{
    SceneObject *object = SceneObject::Make("Camera");
    object->Transform().SetPosition(aPosition);
    auto *camera = object->Add<Camera>();
    camera->Height = 20;
    return camera;
}

Texture *Stage::AddTexture(const Picture &aPicture)
{
    auto *texture = New<Texture>("texture", aPicture);
    mTextures.push_back(texture);
    return texture;
}

SpriteRenderer *Stage::AddSprite(Vector3 aPosition, const Picture &aPicture)
{
    SceneObject *object = SceneObject::Make("Sprite");
    object->Transform().SetPosition(aPosition);
    auto *sprite = object->Add<SpriteRenderer>();
    sprite->Texture = AddTexture(aPicture);
    sprite->PixelsPerUnit = 1;
    return sprite;
}

SpriteRenderer *Stage::AddSprite(Vector3 aPosition, Pixel aColor, int32_t aSize)
{
    return AddSprite(aPosition, Picture(aSize, aSize, aColor));
}

Picture Stage::Draw()
{
    Frame::Run(0.01);
    return mSurface->Read();
}
