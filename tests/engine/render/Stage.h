#pragma once

#include "engine/render/Camera.h"
#include "engine/render/Renderer.h"
#include "engine/render/SpriteRenderer.h"
#include "engine/scene/Frame.h"
#include "engine/scene/SceneObject.h"

#include <gtest/gtest.h>

constexpr Engine::Pixel BLACK(0, 0, 0, 255), WHITE(255), RED(255, 0, 0, 255), GREEN(0, 255, 0, 255),
    BLUE(0, 0, 255, 255), CLEAR(0);

/// A surface of 40 x 20 pixels off screen. Cameras see it such that a unit of the world is a pixel, with the origin in
/// the middle.
class Stage : public testing::Test
{
protected:
    ~Stage() override;

    static Engine::Camera *AddCamera(Engine::Vector3 aPosition = {0, 0, -10});
    Engine::SpriteRenderer *AddSprite(Engine::Vector3 aPosition, const Engine::Picture &aPicture);
    Engine::SpriteRenderer *AddSprite(Engine::Vector3 aPosition, Engine::Pixel aColor, int32_t aSize = 2);
    /// Until the end of the test.
    void Keep(Engine::Asset *aAsset) { mAssets.push_back(aAsset); }
    Engine::Material *MaterialOf(const std::string &aShader);
    Engine::Sprite *ToSprite(const Engine::Picture &aPicture, float aPixelsPerUnit = 1);

    /// Runs a frame and gives what it drew.
    Engine::Picture Draw();

    std::unique_ptr<Engine::Surface> mSurface =
        Engine::Surface::Open({.Width = 40, .Height = 20, .Kind = Engine::Surface::EKind::OFF_SCREEN});
    Engine::Renderer mRenderer{*mSurface};

private:
    const size_t mObjects = Engine::Objects::Count(); // other tests of the program may have left some
    std::vector<Engine::Ref<Engine::Asset>> mAssets;
};
