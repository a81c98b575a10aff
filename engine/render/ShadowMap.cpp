#include "engine/render/ShadowMap.h"

#include "engine/render/Camera.h"
#include "engine/render/FrameCost.h"
#include "engine/render/Light.h"
#include "engine/render/LitRenderer.h"
#include "engine/render/MeshRenderer.h"
#include "engine/render/Painter.h"
#include "engine/scene/SceneObject.h"

#include <GLES3/gl3.h>
#include <cmath>

namespace Engine
{
namespace
{
constexpr int32_t SIZE = 2048;

struct Sphere
{
    Vector3 Center;
    float Radius;
};

/// Around what the camera sees up to that distance. However the camera turns, it stays as large.
Sphere Around(const Camera &aCamera, float aDistance)
{
    const float height = aCamera.HeightAt(aDistance) / 2, width = height * aCamera.Shape();
    const float side = height * height + width * width;
    float ahead = aDistance / 2;
    if (aCamera.HasPerspective()) ahead = std::min((aDistance * aDistance + side) / (2 * aDistance), aDistance);
    const float behind = aDistance - ahead;
    // In steps, so that edges don't swim while a camera zooms.
    const float radius = std::exp2(std::ceil(std::log2(std::sqrt(side + behind * behind)) * 4) / 4);
    return {aCamera.Place() + aCamera.Forward() * ahead, radius};
}

/// From the world to a picture of what is around that, as the sun sees it.
Matrix ToPicture(const Sphere &aSphere, const Light &aSun)
{
    const Matrix turn = glm::inverse(glm::mat4_cast(aSun.Transform().Rotation()));
    const float texel = 2 * aSphere.Radius / SIZE;
    Vector3 center = turn * Vector4(aSphere.Center, 1);
    center = glm::round(center / texel) * texel; // texels stay where they are in the world, or edges would swim
    return glm::scale(Matrix(1), Vector3(1 / aSphere.Radius)) * glm::translate(Matrix(1), -center) * turn;
}
}

ShadowMap::~ShadowMap()
{
    if (!mTexture) return;
    glDeleteFramebuffers(1, &mFrame);
    glDeleteTextures(1, &mTexture);
}

void ShadowMap::Target()
{
    if (!mTexture)
    {
        glActiveTexture(GL_TEXTURE0);
        glGenTextures(1, &mTexture);
        glBindTexture(GL_TEXTURE_2D, mTexture);
        glTexStorage2D(GL_TEXTURE_2D, 1, GL_DEPTH_COMPONENT16, SIZE, SIZE);
        const std::pair<GLenum, GLenum> settings[] = {{GL_TEXTURE_MIN_FILTER, GL_LINEAR},
                                                      {GL_TEXTURE_MAG_FILTER, GL_LINEAR},
                                                      {GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE},
                                                      {GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE},
                                                      {GL_TEXTURE_COMPARE_MODE, GL_COMPARE_REF_TO_TEXTURE},
                                                      {GL_TEXTURE_COMPARE_FUNC, GL_LEQUAL}};
        for (const auto &[name, value] : settings) glTexParameteri(GL_TEXTURE_2D, name, GLint(value));
        glGenFramebuffers(1, &mFrame);
        glBindFramebuffer(GL_FRAMEBUFFER, mFrame);
        glFramebufferTexture2D(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_TEXTURE_2D, mTexture, 0);
        constexpr GLenum NONE = GL_NONE;
        glDrawBuffers(1, &NONE);
        glReadBuffer(GL_NONE);
    }
    glBindFramebuffer(GL_FRAMEBUFFER, mFrame);
    glViewport(0, 0, SIZE, SIZE);
}

ShadowPlace ShadowMap::Draw(Painter &aPainter, const Camera &aCamera, const Light &aSun)
{
    const int32_t layers = aSun.Layers; // a game's own code that draws may end it
    const float strength = aSun.Shadow;
    const Sphere around = Around(aCamera, std::min(aSun.ShadowDistance, aCamera.Far));
    const Matrix toPicture = ToPicture(around, aSun);
    aPainter.SetView(toPicture, SIZE / 2 / around.Radius);
    Target();
    aPainter.BeginShadows();

    // What stands before the picture casts its shadow on it too.
    Matrix deep = toPicture;
    constexpr float DEPTH = 100; // how many radii before the picture things still cast a shadow
    for (int i = 0; i < 4; ++i) deep[i].z /= DEPTH;
    deep[3].z += 1 - 1 / DEPTH;
    const View view(deep);
    mFound.clear();
    MeshRenderer::Find(view, mFound);
    for (Drawable *drawable : Drawable::Active(false))
        if (drawable->CastsShadow() && view.Sees(drawable->Bounds())) mFound.push_back(drawable);
    for (Drawable *drawable : mFound)
    {
        const int32_t layer = drawable->Transform().Layer();
        if (!((aCamera.Layers & layers) >> layer & 1)) continue;
        if (!drawable->CastsShadow() || !drawable->IsFor(&aCamera) || !Drawable::IsSolid(drawable->Rank())) continue;
        Guard([&] { return drawable->CallName("Draw"); }, [&] { drawable->Draw(aPainter); });
        ++FrameCost::Now.ShadowCasters;
    }
    aPainter.EndShadows();

    const Matrix toTexture = glm::scale(glm::translate(Matrix(1), Vector3(0.5f)), Vector3(0.5f));
    return {layers, strength, mTexture, SIZE, around.Radius, toTexture * toPicture};
}
}
