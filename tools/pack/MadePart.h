#pragma once

#include "engine/core/Json.h"
#include "tools/pack/Content.h"

#include <map>
#include <string_view>

enum class ENeed
{
    PATH,    // in any letter case: "Lua/UI/BagPage.lua"
    ASSET,   // or a sub-asset
    SOUND,   // an event of any sound bank
    PAGE,    // a template that can be opened so
    SECTION, // another
    BOUND,   // a template; if it has bound widgets, the binder module too
};

/// Something that a file counts on, though it isn't loaded along.
struct Need
{
    std::string What;
    ENeed Kind = ENeed::PATH;
    /// 0 if it has to be looked for.
    int32_t Line = 0;
    /// Of a table.
    std::string Column = {};
    /// Of a script, as it is required: "UI.BagPage". Of what is bound, the binder module's file.
    std::string Name = {};
};

/// A file of the content, as others see it.
struct MadeAsset
{
    std::string Path;
    /// The assets that are loaded with it.
    std::vector<std::string> References;
    /// Of its sub-assets, sound events or further scripts.
    std::vector<std::string> Names;
    std::vector<Need> Needs;
    /// As what others may need a template.
    std::vector<ENeed> Serves = {};
};
/// Stands among the names of what can't be known: the file has faults, or is a script that finds modules in its own
/// way.
constexpr const char *ANYTHING = "*";

/// A part of the package as it lies there.
struct MadePart
{
    std::string Fingerprint;
    /// In the package: "bundles/ui_main.9f2c41.ab".
    std::string File;
    int64_t Size = 0;
    std::vector<MadeAsset> Assets;
    /// Files of any part that it was made or checked by too, and when they were changed.
    std::map<std::string, int64_t> Others;
    /// What looks wrong and may be meant, a line each. It is told whenever the part is packed, made anew or not.
    std::vector<std::string> Doubts;

    void CountOn(const std::filesystem::path &aOther) { Others[aOther] = ChangeOf(aOther); }
};

/// Makes the file, in a folder that stands for the package, unless its sources have faults: each is read as the client
/// would read it.
MadePart Make(const Part &aPart, const std::filesystem::path &aFolder, Faults &aFaults);

const Source &SourceOf(const Part &aPart, const MadeAsset &aAsset);
/// "content/Lua/Init.lua:3: ...", for what is wrong in a JSON.
std::string Tell(const std::filesystem::path &aFile, std::string_view aText, const Engine::JsonError &aError);
