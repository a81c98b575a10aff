/*
 * Makes a small texture of four tiles and a shader that shows it unchanged.
 */
#pragma once

#include "engine/render/Picture.h"
#include "engine/render/Shader.h"

#include <cmath>

/// Four tiles side by side.
inline Engine::Texture *MakeAtlas()
{
    using namespace Engine;
    Picture picture(256, 32);
    for (int32_t y = 0; y < 32; ++y)
        for (int32_t x = 0; x < 256; ++x)
        {
            // True within a diamond that fills the 64 x 32 tile. In row 15, column 1 gives 0.95 +
            // 0.03 and is inside, column 0 gives 0.98 + 0.03 and is not.
            const bool isInside = std::abs(x % 64 - 31.5f) / 32 + std::abs(y - 15.5f) / 16 <= 1;
            // Red tells the tiles apart, with 0, 64, 128 and 192. Blue falls from 255 to 7 down
            // the rows.
            picture.At(x, y) = Pixel(x / 64 * 64, 153, 255 - y * 8, isInside ? 255 : 0);
        }
    return New<Texture>("tiles", picture);
}

/// Shows a picture as it is.
inline Engine::Shader *MakePlainShader(const std::string &aQueue)
{
    using namespace Engine;
    const std::string source =
        "#pragma queue " + aQueue + "\n#pragma fragment\nvoid main() { result = texture(_MainTex, uv); }";
    return New<Shader>("plain", source, ShaderText::Read(source));
}
