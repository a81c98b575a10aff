#pragma once

#include <cstdint>

namespace Quillmark::UI
{
/// Which way something runs.
enum class Orientation : int32_t
{
    Horizontal,
    Vertical,
};
}
