#pragma once

#include "engine/render/Material.h"

namespace Engine
{
/// The picture of particles that have none: bright in the middle, fading outwards. It is there as long as anybody
/// holds one of these.
class SoftDot
{
public:
    SoftDot() { ++sHolders; }
    SoftDot(const SoftDot &) = delete;
    ~SoftDot();

    Texture &Get() const;

private:
    static int sHolders;
    static Ref<Texture> sTexture;
};

/// The material's "_MainTex", or none.
Texture *PictureOf(const Material *aMaterial);
/// Whether trails with it are as soft as the dot: it says nothing about how they look.
bool IsSoft(const Material *aMaterial);
}
