#pragma once

#include "engine/render/Drawable.h"

namespace Quillmark::Game::Adventure
{
/// Hands the fog of `MistyCore` to the material of its object's mesh, whenever a camera draws it.
class MistyRender : public Engine::Component
{
public:
    /// Whether its object is switched on, whatever those above say.
    bool IsActive() const;

    void OnStart() override;
    void OnDraw(Engine::Component &aCamera) override;

private:
    Engine::Ref<Engine::Drawable> mRenderer;
};
}
