#pragma once

#include "engine/ui/MeshEffect.h"

namespace Quillmark::Framework::UI
{
/// Lets words in colours of their own fade with the label on its object: what tags say of their alpha doesn't count. It
/// stands before shadows, which then fade too.
class TextAlphaUpdater : public Engine::MeshEffect
{
public:
    void Change(Engine::UIMesh &aMesh, bool aHasDistances) override;
};
}
