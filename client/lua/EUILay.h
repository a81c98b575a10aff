#pragma once

#include <cstdint>

namespace Quillmark::UI
{
/// The layers that pages lie in, the lowest first.
enum class EUILay : int32_t
{
    SCENE,
    MAIN,
    FlyTween,
    PLOT,
    GUIDER,
    ATTENTION,
    NETWORK,
    PLATFORM,
    EFFECT,
    UIROOT, // no layer: what they all lie on
};
}
