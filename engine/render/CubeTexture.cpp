/*
 * Builds a cube on the card from six flat textures, by drawing each onto its face, scaled to a
 * common size. This is done again when another texture is put on a side; changes within the same
 * texture don't count.
 */
#include "engine/render/CubeTexture.h"

#include "engine/assets/ScriptAssets.h"
#include "engine/core/Describe.h"
#include "engine/render/FrameBinding.h"

#include <GLES3/gl3.h>

namespace Engine
{
static CubeTexture *Make() { return ScriptAssets::Make<CubeTexture>("cube"); }

static const auto description = Describe<CubeTexture, Texture>("Engine.CubeTexture")
                                    .MadeBy<&Make>()
                                    .Members<&CubeTexture::Right, &CubeTexture::Left, &CubeTexture::Up,
                                             &CubeTexture::Down, &CubeTexture::Front, &CubeTexture::Back>();

void CubeTexture::Upload()
{
    const std::array sides{Right, Left, Up, Down, Front, Back}; // in OpenGL's order
    // The width is 0 until the first upload. Without that test, a cube with no sides would equal
    // the empty `mSides` and never get storage.
    if (Width() > 0 && sides == mSides) return;
    mSides = sides;
    Changed();
    // Faces must be square and equally large, so the largest width or height counts for all; 1 is
    // left if no side is usable.
    int32_t size = 1;
    for (const Ref<Texture> &side : sides)
        if (side && !side->IsCube()) size = std::max({size, side->Width(), side->Height()});
    Resize(size, size);
    const Picture nothing(size, size);
    Occupy(int64_t(nothing.Pixels().size_bytes() * sides.size()));
    GLint place = 0; // the card's for textures that this one is being given to
    glGetIntegerv(GL_ACTIVE_TEXTURE, &place);
    for (uint32_t i = 0; i < sides.size(); ++i)
    {
        const GLenum face = GL_TEXTURE_CUBE_MAP_POSITIVE_X + i;
        glTexImage2D(face, 0, GL_RGBA8, size, size, 0, GL_RGBA, GL_UNSIGNED_BYTE, nothing.Pixels().data());
        Texture *side = sides[i].Get();
        // Such a face keeps the blank picture.
        if (!side || side->IsCube()) continue;
        // Flat textures and cubes have separate bindings on a unit, so the cube stays bound there
        // for the next face.
        side->Use(false, place - GL_TEXTURE0);
        const FrameBinding from(FrameBinding::EUse::READ, side->Number(), GL_TEXTURE_2D);
        const FrameBinding to(FrameBinding::EUse::DRAW, Number(), face);
        // The card has their topmost row first, other than in pictures.
        glBlitFramebuffer(0, 0, side->Width(), side->Height(), 0, size, size, 0, GL_COLOR_BUFFER_BIT, GL_LINEAR);
    }
}
}
