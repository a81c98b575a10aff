#pragma once

#include "engine/core/Json.h"

#include <nlohmann/json.hpp>

/// A glTF file in the making, of squares that look along z.
class Drawing
{
public:
    using Json = Engine::Json;

    /// All that is in it, to be changed at will.
    Json All = {{"asset", {{"version", "2.0"}}}, {"scenes", {{{"nodes", Json::array()}}}}};

    /// Of "SCALAR", "VEC3" and the like; small whole ones if T is such. Gives its number.
    template <class T = float>
    int AddNumbers(const std::vector<T> &aNumbers, const char *aKind)
    {
        const std::string_view bytes(reinterpret_cast<const char *>(aNumbers.data()), aNumbers.size() * sizeof(T));
        return AddBytes(bytes, sizeof(T) > 1 ? 5126 : std::is_signed_v<T> ? 5120 : 5121, sizeof(T), aKind);
    }
    /// Gives the number of its object. What `aMore` has is added to the mesh's one part.
    int AddSquare(float aX, float aY, float aZ, float aHalf, Json aMore = Json::object());
    /// With a colour as amounts of light, and whatever else is in the JSON.
    int AddMaterial(float aRed, float aGreen, float aBlue, const char *aMore = "{}");
    /// Puts an object at the top of the scene.
    int AddNode(Json aNode);
    /// Moves an object: "translation", "rotation", "scale" or "weights".
    void AddClip(const char *aName, int aNode, const char *aWhat, const std::vector<float> &aTimes,
                 const std::vector<float> &aValues, const char *aWay = "LINEAR");

    std::string ToText() const;

private:
    int AddBytes(std::string_view aBytes, int aType, size_t aSize, const std::string &aKind);

    std::string mData;
};
