#pragma once

#include "engine/core/Json.h"
#include "engine/scene/SceneObject.h"

#include <functional>
#include <string_view>

namespace Engine
{
/// Finds the asset that a template names, of the class that the field wants. Where it gives none, the field stays
/// empty.
using AssetFinder = std::function<Object *(std::string_view aName, const Class &aType)>;

/// Reads an object template from its text. Throws `std::runtime_error` that names the file, the place in it, and what
/// is wrong.
///
///   {
///     "name": "Ship", "active": true, "layer": 5,
///     "position": [0, 1, 0], "rotation": [0, 90, 0], "scale": [1, 1, 1],
///     "components": [
///       { "type": "Sample.Sailor", "Speed": 2.5, "Mast": "@Deck/Mast", "Flag": "pictures/flag.png",
///         "Ports": ["Lisbon", "Goa"], "Arrived": [{ "Target": "@:Sample.Sailor", "Method": "Rest", "Argument": 3 }] }
///     ],
///     "children": [
///       { "name": "Deck", "children": [ { "name": "Mast" } ] },
///       { "name": "Title", "rect": { "AnchorMin": [0, 1], "AnchorMax": [1, 1], "SizeDelta": [0, 40] } }
///     ]
///   }
///
/// All may be left out. What is under "rect" are fields of `Engine.RectTransform`; the values are those of
/// `JsonReader`.
/// "@path" is an object of the same template, from its top; "@path:Class" a component on it. A field that wants a
/// component takes the path alone. `//` starts a comment.
SceneObject *ReadTemplate(std::string_view aText, const std::string &aFile, const AssetFinder &aAssets = nullptr);
/// From a text that has been parsed; throws `JsonError`.
SceneObject *ReadTemplate(const Json &aJson, const AssetFinder &aAssets);

/// All that is wrong in a template: also what can be read, but won't work. The assets that it names are taken for good.
std::vector<JsonError> FaultsInTemplate(const Json &aJson);
}
