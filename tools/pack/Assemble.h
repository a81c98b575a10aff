#pragma once

#include "engine/core/Json.h"
#include "tools/pack/Content.h"

#include <map>
#include <nlohmann/json.hpp>

/// A template as the client reads it: what others have in common with it is put in, and references begin at its top.
///
///   {
///     "template": "Assets/Pieces/Button.objtpl", "name": "Sail", "rect": { "AnchoredPosition": [0, 38] },
///     "with": { "Text:Engine.Label": { "Text": "Set sail!" }, "Star": { "active": false } },
///     "components": [{ "type": "Quillmark.UI.LuaPart", "luaParts": [{ "PartName": "text", "ObjPart": "@./Text" }] }]
///   }
///
/// This is a copy of another template, with its own keys on top. "with" changes what is in it, by the paths of objects,
/// or of components on them such as ":Engine.Image". "@." is the object that the reference stands on.
class Assembled
{
public:
    /// Throws `JsonError`, also if one of the others can't be had.
    explicit Assembled(const Source &aSource);

    const Engine::Json &Data() const;
    /// What is wrong at a place of the data, told with the file and the line where that comes from.
    std::string Tell(const Engine::JsonError &aError) const;
    /// The files of all other templates in it.
    std::vector<std::filesystem::path> Others() const;

private:
    class Builder;
    struct Origin
    {
        std::filesystem::path File;
        std::string Place;
    };
    struct Piece
    {
        Engine::Json Data;
        std::map<std::string, Origin> Origins;      // by place, and for all in there too
        std::map<std::string, std::string> Written; // by a reference, how it stands in the file
        bool IsWhole = false;
    };
    std::filesystem::path mFile;
    std::map<std::filesystem::path, Piece> mPieces;
};
