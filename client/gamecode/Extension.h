#pragma once

#include "engine/core/Maths.h"
#include "engine/scene/SceneObject.h"

#include <unordered_map>

/// Small operations on scene objects, colours, texts and lists.
class Extension
{
public:
    /// Gives up an object that was made from a template.
    static void Recycle(const Engine::Ref<Engine::SceneObject> &aGo, const Engine::Value &aState = {});
    /// Destroys whatever it is.
    static void DefaultSceneObjectRecycler(const Engine::Ref<Engine::SceneObject> &aGo,
                                           const Engine::Value &aState = {});
    /// Recycles them otherwise, if a game sets it.
    static inline Engine::Delegate<void(Engine::SceneObject *aGo, const Engine::Value &aState)> SceneObjectRecycler;

    /// A mark on objects that wait in a pool. None and destroyed objects count as recycled, and can't be marked.
    static void SetRecycled(const Engine::Ref<Engine::SceneObject> &aGo, bool aRecycled);
    static bool GetRecycled(const Engine::Ref<Engine::SceneObject> &aGo);
    static void CleanRecycled(const Engine::Ref<Engine::SceneObject> &aGo);

    /// The nearest component on the source's object or above it. Among inactive objects too, the source's own counts
    /// only if asked for.
    template <class T>
    static T *GetComponentInParent(const Engine::Component &aSource, bool aIncludeInActive = false,
                                   bool aIncludeSelf = true)
    {
        if (!aIncludeInActive) return aSource.Owner().GetAbove<T>(true);
        const Engine::Transform *first = aIncludeSelf ? &aSource.Transform() : aSource.Transform().Parent();
        return first ? first->Owner().GetAbove<T>() : nullptr;
    }

    /// "#ff8000" or "f80", with or without the "#". Black for any other length; throws `std::invalid_argument` for what
    /// is no hexadecimal digit.
    static Engine::Color ToColor(std::string_view aStr);
    /// "FF8000": without the alpha, and as if all channels were from 0 to 1.
    static std::string ToHex(const Engine::Color &aColor);
    static char GetHex(int32_t aDec);

    /// "Hello World" for "hello world" with a blank as the separator. For the letters a to z.
    static std::string ToUpperWords(std::string aStr, char aSeparator);
    /// Whether a vector is as near to zero as makes no difference.
    static bool IsZero(const Engine::Vector3 &aVector);

    template <class List>
    static std::string JoinToString(const List &aList, std::string_view aSeparator)
    {
        std::string text;
        for (bool isFirst = true; const auto &element : aList)
        {
            if (!std::exchange(isFirst, false)) text += aSeparator;
            text += Engine::Value(element).ToText();
        }
        return text;
    }

private:
    static std::unordered_map<int32_t, bool> sceneObjectRecycledDict;
};
