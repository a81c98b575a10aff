/*
 * Gives scene objects back, either to a delegate that a game may set or to the asset manager, and
 * keeps a table of marks that tells which objects count as recycled. The marks go by instance
 * number and are shared by the whole program. Beside that it turns colours into hexadecimal text
 * and back, and raises the first letters of words.
 */
#include "client/gamecode/Extension.h"

#include "client/assets/instances/AssetManager.h"
#include "client/core/Utf16.h"

#include <cmath>
#include <optional>

using namespace Engine;

// A number doesn't keep its object alive, and an entry stays until CleanRecycled erases it.
std::unordered_map<int32_t, bool> Extension::sceneObjectRecycledDict;

void Extension::Recycle(const Ref<SceneObject> &aGo, const Value &aState)
{
    if (!SceneObjectRecycler) ResourceManager::AssetManager::instance()->DestroyObj(aGo.Get());
    else if (aGo) SceneObjectRecycler(aGo.Get(), aState);
}

void Extension::DefaultSceneObjectRecycler(const Ref<SceneObject> &aGo, const Value &)
{
    // The mark goes first, while the reference still leads to the object: CleanRecycled passes
    // over an empty one and would leave the entry behind.
    CleanRecycled(aGo);
    Destroy(aGo);
}

void Extension::SetRecycled(const Ref<SceneObject> &aGo, bool aRecycled)
{
    if (aGo) sceneObjectRecycledDict[aGo->InstanceId()] = aRecycled;
}

bool Extension::GetRecycled(const Ref<SceneObject> &aGo)
{
    if (!aGo) return true;
    const auto found = sceneObjectRecycledDict.find(aGo->InstanceId());
    // An object without an entry counts as not recycled. Looking it up with find adds none, as the
    // index operator would.
    return found != sceneObjectRecycledDict.end() && found->second;
}

void Extension::CleanRecycled(const Ref<SceneObject> &aGo)
{
    if (aGo) sceneObjectRecycledDict.erase(aGo->InstanceId());
}

Color Extension::ToColor(std::string_view aStr)
{
    std::string digits = Quillmark::ToAscii(aStr); // a byte for each character, since their number counts
    std::erase(digits, '#');
    // The length is judged before the digits, so "#ff8000ff" gives black while "xyz" throws.
    if (digits.size() != 3 && digits.size() != 6) return {0, 0, 0};
    if (const std::optional<Color> color = ParseColor("#" + digits)) return *color;
    throw std::invalid_argument("\"" + std::string(aStr) + "\" is no colour such as \"#ff8000\"");
}

std::string Extension::ToHex(const Color &aColor)
{
    std::string text;
    for (const float channel : {aColor.r, aColor.g, aColor.b})
    {
        // 0.5 gives 127.5, which becomes 128 and so "80"; 1.2 is held at 1 and gives "FF".
        const auto value = int32_t(std::nearbyint(std::fmax(0, std::fmin(channel, 1)) * 255)); // halves become even
        text += {GetHex(value / 16), GetHex(value % 16)};
    }
    return text;
}

// Throws `std::out_of_range` outside 0 to 15; a negative number becomes a huge index.
char Extension::GetHex(int32_t aDec) { return std::string_view("0123456789ABCDEF").at(size_t(aDec)); }

std::string Extension::ToUpperWords(std::string aStr, char aSeparator)
{
    // Beginning with the separator makes the first letter count as the start of a word.
    char last = aSeparator;
    for (char &letter : aStr)
    {
        if (last == aSeparator && letter >= 'a' && letter <= 'z') letter += 'A' - 'a';
        last = letter;
    }
    return aStr;
}

bool Extension::IsZero(const Vector3 &aVector) { return Same(aVector, Vector3(0)); }
