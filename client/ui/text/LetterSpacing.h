#pragma once

#include "engine/ui/Label.h"
#include "engine/ui/MeshEffect.h"

namespace Quillmark::UI
{
/// Sets the letters of the label on its object further apart, or closer. Each line keeps its alignment.
class LetterSpacing : public Engine::MeshEffect
{
public:
    /// In hundredths of the letters' size.
    float Spacing() const { return mSpacing; }
    void SetSpacing(float aSpacing);

    /// How far the longest line is moved, at most.
    float MaxLineOffset() const;

    void Change(Engine::UIMesh &aMesh, bool aHasDistances) override;

private:
    float mSpacing = 0;
};
}
