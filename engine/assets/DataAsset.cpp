/*
 * Turns JSON files into assets and templates. ReadJson parses the text and collects its references
 * at once, and returns a function that makes the object later, when a finder can answer for these
 * references. ReadObject fills an asset by the description of its class, and FaultsInData goes the
 * same way to test a JSON.
 */
#include "engine/assets/DataAsset.h"

#include "engine/assets/Asset.h"
#include "engine/core/AsText.h"
#include "engine/core/LowerCase.h"

#include <algorithm>
#include <nlohmann/json.hpp>

namespace Engine
{
namespace
{
// Only values are looked at, not the keys of objects, and a path that occurs twice is listed
// twice.
void Gather(const Json &aData, std::vector<std::string> &aReferences)
{
    if (aData.is_structured())
        for (const Json &part : aData) Gather(part, aReferences);
    else if (aData.is_string())
        if (const auto &text = aData.get_ref<const std::string &>();
            text.starts_with("Assets/") || text.starts_with("Resources/"))
            aReferences.push_back(text);
}

/// For what people write by hand: its text is read beside the main thread, and an object is made of it there.
template <auto Make>
AssetDraft ReadJson(AssetFile aFile)
{
    const std::string_view text = AsText(aFile.Content);
    // Shared, so that copies of the function returned below use one parsed JSON, which outlives
    // aFile.
    auto data = std::make_shared<const Json>(ParseJson(text));
    return {ReferencesIn(*data),
            [data, name = std::string(aFile.Stem())](const AssetFinder &aFinder) -> std::vector<Object *>
            {
                Object *object = Make(*data, aFinder);
                if (!data->contains("name")) object->SetName(name);
                return {object};
            }};
}

const std::initializer_list<std::string_view> OBJECTS = {".asset", ".mat", ".spriteatlas", ".anim", ".controller"},
                                              TEMPLATES = {".objtpl", ".prefab", ".scene"};
const AssetKind data(OBJECTS, &ReadJson<&ReadObject>);
const AssetKind templates(TEMPLATES,
                          &ReadJson<static_cast<SceneObject *(*)(const Json &, const AssetFinder &)>(&ReadTemplate)>);

bool IsOneOf(std::initializer_list<std::string_view> aExtensions, std::string_view aPath)
{
    // Without a dot rfind gives npos, which min turns into the size: the extension is then empty
    // and in neither list. "Sea.MAT" gives ".mat".
    const std::string extension = ToLower(std::string(aPath.substr(std::min(aPath.rfind('.'), aPath.size()))));
    return std::ranges::find(aExtensions, extension) != aExtensions.end();
}
}

bool IsData(std::string_view aPath) { return IsOneOf(OBJECTS, aPath) || IsTemplate(aPath); }
bool IsTemplate(std::string_view aPath) { return IsOneOf(TEMPLATES, aPath); }

std::vector<JsonError> FaultsInData(std::string_view aPath, const Json &aData)
{
    if (IsTemplate(aPath)) return FaultsInTemplate(aData);
    try
    {
        // Each reference is answered with null, so the test needs no other asset, and the object
        // ends at once.
        DestroyNow(ReadObject(aData, [](std::string_view, const Class &) { return nullptr; }));
        return {};
    }
    catch (const JsonError &error)
    {
        return {error};
    }
}

std::vector<std::string> ReferencesIn(const Json &aData)
{
    std::vector<std::string> references;
    Gather(aData, references);
    return references;
}

std::pair<std::string_view, std::string_view> SplitReference(std::string_view aReference)
{
    // In "flags.png[red]", 14 characters long, the bracket is at 9 and the name has 14 - 9 - 2 =
    // 3. Both parts are views into the caller's text.
    const size_t bracket = aReference.ends_with(']') ? aReference.rfind('[') : aReference.npos;
    if (bracket == aReference.npos) return {aReference, {}};
    return {aReference.substr(0, bracket), aReference.substr(bracket + 1, aReference.size() - bracket - 2)};
}

Object *ReadObject(const Json &aData, const AssetFinder &aFinder)
{
    const JsonReader reader(aFinder);
    const Class &type = JsonReader::ReadType(aData);
    if (!type.Is(ClassOf<Asset>()) || !type.Create)
        throw JsonError("no asset can be of the class " + std::string(type.Label()), "type");

    const Ref<Object> object = type.Create();
    try
    {
        for (const auto &entry : aData.items())
            if (const std::string &name = entry.key(); name != "type")
                ReadAt(name, [&] { reader.ReadMember(entry.value(), name, object->Type(), object.Get()); });
        // Comes after the last entry, so that it finds all fields read; the cast holds because the
        // class was tested above.
        static_cast<Asset &>(*object).OnRead();
    }
    catch (...)
    {
        // Nobody else knows of the half-read object yet, so it has to end here.
        DestroyNow(object);
        throw;
    }
    return object.Get();
}
}
