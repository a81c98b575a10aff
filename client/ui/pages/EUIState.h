#pragma once

#include <cstdint>

namespace Quillmark::UI
{
/// Where a page or section is in its life.
enum class EUIState : int32_t
{
    NULL_, // closed, or not made yet
    INIT,
    SHOW,
    SHOWEND, // never
    HIDE,
    CLOSE, // while it closes
};
}
