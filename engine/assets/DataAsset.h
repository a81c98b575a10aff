#pragma once

#include "engine/assets/AssetKind.h"

namespace Engine
{
/// Texts in a JSON that refer to other assets: they begin with "Assets/" or "Resources/" and are complete paths, such
/// as "Assets/Ship/hull.png". A sub-asset's name may stand behind it, "Assets/Ship/flags.png[red]"; otherwise it is the
/// first one of the kind that is wanted.
std::vector<std::string> ReferencesIn(const Json &aData);
/// The path, and the sub-asset's name or nothing.
std::pair<std::string_view, std::string_view> SplitReference(std::string_view aReference);

/// Whether the file is a JSON that an asset is made of.
bool IsData(std::string_view aPath);
/// Whether that is one for `ReadTemplate`.
bool IsTemplate(std::string_view aPath);

/// All that is wrong in such a JSON, as `FaultsInTemplate` tells it.
std::vector<JsonError> FaultsInData(std::string_view aPath, const Json &aData);

/// Makes an object of what a JSON says: it has a "type", and its other entries are fields of that class.
///
///   { "type": "Engine.Material", "Shader": "Assets/Shaders/sea.shader", "Colors": { "Foam": "#ffffff" } }
Object *ReadObject(const Json &aData, const AssetFinder &aFinder);
}
