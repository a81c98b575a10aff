/*
 * Collects what is wrong with the content's data and shaders, and goes on after each fault so that
 * one run tells them all. CheckData looks at one part: templates in their assembled form, other
 * data as it is read. What can't work goes to the list of faults, and what may be meant goes to
 * the doubts of the made part. CheckShaders takes many parts at once, because their shaders share
 * one surface.
 */
#include "tools/pack/CheckData.h"

#include "engine/assets/DataAsset.h"
#include "engine/core/Console.h"
#include "engine/core/Files.h"
#include "engine/render/CheckShader.h"
#include "engine/render/Surface.h"
#include "engine/scene/Template.h"
#include "tools/pack/Assemble.h"

#include <nlohmann/json.hpp>

using namespace Engine;
namespace fs = std::filesystem;

namespace
{
/// Shaders take no notice of values that they don't have. That may be meant: a script can give it another shader.
void NoteStrangeValues(const Source &aMaterial, const std::string &aText, const Json &aData, MadePart &aMade)
{
    if (!aMaterial.Path.ends_with(".mat") || !aData.contains("Shader") || !aData["Shader"].is_string()) return;
    const std::string file = aMaterial.File.string(), shader = aData["Shader"];
    // The material's file ends with its path in the content, so cutting that off leaves the
    // content folder, where the shader's path begins.
    const fs::path source = file.substr(0, file.size() - aMaterial.Path.size()) + shader;
    if (!fs::is_regular_file(source)) return; // the reference's own check tells that
    // The doubts below come from the shader's text as much as from the material, so the part
    // depends on that file too.
    aMade.CountOn(source);
    const ShaderText text = ShaderText::Read(Files::ReadText(source));
    std::set<std::string> known = text.Properties;
    // Accepted for each shader, whether its text lists them or not.
    known.insert({"_MainTex", "_MainTex_ST", "_Transparency"});
    if (std::ranges::any_of(text.Passes, [](const auto &aPass) { return aPass.Fragment.empty(); }))
        known.insert({"_Color", "_Cutoff", "_Emission"}); // the usual one knows them
    // The kind and the name make up the place of the doubt: "_Glow" among the "Floats" is told at
    // "Floats._Glow".
    for (const char *kind : {"Colors", "Floats", "Vectors", "Matrices", "Textures"})
        if (aData.contains(kind))
            for (const auto &value : aData[kind].items())
                if (!known.contains(value.key()))
                    aMade.Doubts.push_back(
                        Tell(file, aText, JsonError(shader + " has no such property", kind + ("." + value.key()))));
}

/// A page's script gets one widget for each name.
void NoteDoubleNames(const Assembled &aTemplate, MadePart &aMade)
{
    if (!aTemplate.Data().contains("components")) return;
    const Json &components = aTemplate.Data()["components"];
    for (size_t i = 0; i < components.size(); ++i)
    {
        if (!components[i].contains("keyList")) continue;
        const Json &names = components[i]["keyList"];
        for (auto name = names.begin(); name != names.end(); ++name)
            if (std::find(names.begin(), name, *name) != name)
                aMade.Doubts.push_back(aTemplate.Tell(JsonError(
                    name->dump() + " is there twice: the script gets the last one",
                    "components[" + std::to_string(i) + "].keyList[" + std::to_string(name - names.begin()) + "]")));
    }
}

/// Those of the client. What else is in that folder is the game's own business.
void CheckSettings(const Source &aFile, Faults &aFaults)
{
    if (!aFile.Path.starts_with("misc/app_config_")) return;
    const std::string text = Files::ReadText(aFile.File);
    try
    {
        // The result is dropped: here it only counts whether the text can be parsed.
        ParseJson(text);
    }
    catch (const JsonError &error)
    {
        aFaults.push_back(Tell(aFile.File, text, error));
    }
}
}

// Of listed parts only the client's settings are checked, and of marks nothing. Bundles and the
// app's own resources go through the full check.
void CheckData(const Part &aPart, MadePart &aMade, Faults &aFaults)
{
    if (aPart.Kind == Part::EKind::LISTED)
        for (const Source &source : aPart.Sources) CheckSettings(source, aFaults);
    if (aPart.Kind != Part::EKind::BUNDLE && aPart.Kind != Part::EKind::RESOURCES) return;
    for (const Source &source : aPart.Sources)
    {
        if (!IsData(source.Path)) continue;
        try
        {
            if (IsTemplate(source.Path))
            {
                // Throws if the template or one that it copies can't be put together. The loop
                // then goes on with the next source.
                const Assembled whole(source);
                const std::vector<JsonError> inside = FaultsInTemplate(whole.Data());
                // The places are those of the assembled data, so `whole` has to translate them:
                // the fault may stand in another file than this source.
                for (const JsonError &fault : inside) aFaults.push_back(whole.Tell(fault));
                // Only a template without faults gets here, so the search for double names can
                // rely on the shape of its components.
                if (inside.empty()) NoteDoubleNames(whole, aMade);
                continue;
            }
            const std::string text = Files::ReadText(source.File);
            const Json data = ParseJson(text);
            for (const JsonError &fault : FaultsInData(source.Path, data))
                aFaults.push_back(Tell(source.File, text, fault));
            NoteStrangeValues(source, text, data, aMade);
        }
        catch (const JsonError &)
        {
            // It is no JSON, and that has been told.
        }
    }
    Objects::Sweep();
}

void CheckShaders(const std::vector<std::pair<const Part *, MadePart *>> &aParts, Faults &aFaults)
{
    // Declared outside of the loops so that it lasts for all shaders of the call. It stays empty
    // if there are no shaders to check or a surface is current already.
    std::unique_ptr<Surface> surface; // opened by the first one
    bool canCheck = true;
    for (const auto &[part, made] : aParts)
        for (const Source &source : part->Sources)
        {
            if (!source.Path.ends_with(".shader")) continue;
            const std::string text = Files::ReadText(source.File);
            std::optional<ShaderText> shader;
            try
            {
                shader = ShaderText::Read(text);
            }
            catch (const JsonError &)
            {
                continue; // its own check tells that
            }
            try
            {
                // If no surface can be opened, the error goes to the handlers below like one of
                // the check itself.
                if (!Surface::Current())
                    surface = Surface::Open({.Width = 1, .Height = 1, .Kind = Surface::EKind::OFF_SCREEN});
                CheckShader(*shader);
            }
            catch (const JsonError &error)
            {
                // This is about the shader's own text, so it is a fault of the content. Other
                // runtime errors mean that the check couldn't be done, and blame no file.
                aFaults.push_back(Tell(source.File, text, error));
            }
            catch (const std::runtime_error &error)
            {
                made->Fingerprint += " unchecked"; // no part has that, so it is made anew
                // `std::exchange` gives true the first time only, so there is one warning for each
                // call, however many shaders are left unchecked.
                if (std::exchange(canCheck, false))
                    Console::Warn(std::string("shaders haven't been checked: ") + error.what());
            }
        }
}
