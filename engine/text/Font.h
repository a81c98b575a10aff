#pragma once

#include "engine/render/AlphaTexture.h"
#include "engine/text/Letters.h"

#include <map>

struct FT_FaceRec_;

namespace Engine
{
/// A font's file, TrueType or OpenType, and the letters that have been drawn from it.
///
/// "sans.ttf.settings" beside it may name others that help out: { "Fallbacks": ["Assets/Fonts/chinese.ttf"] }
class Font : public Asset
{
public:
    Font(std::string aName, Bytes aFile);
    ~Font() override;

    /// For texts that name none.
    static Ref<Font> Standard;

    const Bytes &File() const { return mFile; }
    /// Asked in turn for letters that this one doesn't have; then `Standard` is, and its own.
    std::vector<Ref<Font>> Fallbacks;

    /// The letters of that kind. They may move with the next call.
    Engine::Letters &Letters(const Letters::Kind &aKind);

    /// The letters of all fonts, in one texture.
    static Texture *Sheet();
    /// Another number than before once the sheet was full and has been emptied: all that shows letters is to be made
    /// anew.
    static int32_t SheetVersion();
    /// In pixels; beyond, letters are scaled.
    static int32_t LargestLetter();

private:
    friend class Engine::Letters;

    /// None if the file can't be used; the log tells why.
    FT_FaceRec_ *Face();
    /// Draws the letter. False if the font doesn't have it.
    bool Draw(char32_t aCode, const Letters::Kind &aKind, bool aBoxIfMissing, Glyph &aGlyph);

    Bytes mFile;
    FT_FaceRec_ *mFace = nullptr;
    bool mIsBroken = false;
    int32_t mSheetVersion = 0;
    std::map<Letters::Kind, Engine::Letters> mLetters;
};
}
