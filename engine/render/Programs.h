#pragma once

#include "engine/render/Program.h"
#include "engine/render/ShaderText.h"

namespace Engine
{
/// All that the graphics card has made of one shader's source, each compiled when it is first needed. It outlives the
/// shader: a game that begins anew, or loads a bundle again, finds it there.
class Programs
{
public:
    /// What a program is made for, beside its keywords: bits, which stand in the lists of games.
    enum EForm : uint64_t
    {
        FLAT = 1,    // no triangle has corners of different colours: faster
        CUT = 2,     // nothing is drawn where it is transparent: for masks
        SOLID = 4,   // the surface of a mesh
        CASTING = 8, // only its depth counts: for shadows
        UNLIT = 16,  // light changes nothing
        SHADOWED = 32,
        LIGHTMAPPED = 64,
        LAMPLIT = 128, // there are more lights than the sun
        FOGGED = 256,
        FADED = 512, // all that it draws, by the material's "_Transparency"
        GRAY = 1024, // without its colours
        FIRST_KEYWORD = 1ull << 32,
    };

    /// What is drawn without a shader of its own.
    static std::shared_ptr<Programs> Standard();
    /// The same for all of that source. The name is the shader's path; the engine's own have none.
    static std::shared_ptr<Programs> Of(const std::string &aName, const std::string &aSource, ShaderText aText);
    /// Nothing outlives the card.
    static void Forget();
    Programs(const std::string &aName, const std::string &aSource, ShaderText aText);

    const std::string &Source() const { return mSource; }
    const ShaderText &Text() const { return mText; }
    /// Whether that pass asks for light.
    static bool KnowsLight(const ShaderText::Pass &aPass, uint64_t aForm);
    /// With the keywords of all values. What isn't there yet is compiled, and the log names it as a `ProgramList` does.
    /// Where the card refuses, the log tells why, and a stand-in draws in magenta.
    Program &Get(size_t aPass, uint64_t aForm, std::initializer_list<const ShaderValues *> aValues);

private:
    std::unique_ptr<Program> Make(const ShaderText::Pass &aPass, uint64_t aForm) const;

    std::string mName, mSource;
    ShaderText mText;
    std::map<std::pair<size_t, uint64_t>, std::unique_ptr<Program>> mPrograms; // by pass, and form and keywords as bits
};
}
