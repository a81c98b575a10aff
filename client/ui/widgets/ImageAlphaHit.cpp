/*
 * Sets the least alpha of the image on the same object; without an image nothing happens.
 */
#include "client/ui/widgets/ImageAlphaHit.h"

#include "engine/core/Describe.h"
#include "engine/ui/Image.h"

using namespace Engine;

static const auto description = Describe<ImageAlphaHit, Component>("ImageAlphaHit");

void ImageAlphaHit::SetLeastAlpha(float aAlpha) const
{
    if (auto *image = Owner().Get<Image>()) image->LeastAlpha = aAlpha;
}
