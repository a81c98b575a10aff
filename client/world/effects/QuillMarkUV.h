#pragma once

#include "engine/render/Drawable.h"

namespace Quillmark::Art
{
/// Lets the texture of a mesh flow, such as a river's. All that show the same material flow with it.
class QuillMarkUV : public Engine::Component
{
public:
    /// How fast the texture moves: so many times its size in a second.
    float USpeed = 0, VSpeed = 0;

    void OnStart() override;
    void OnUpdate() override;

private:
    Engine::Ref<Engine::Drawable> mRenderer;
    glm::dvec2 mOffset{}; // what flows slowly takes steps too small for a float
};
}
