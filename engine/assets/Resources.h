#pragma once

#include "engine/assets/AssetBundle.h"

namespace Engine
{
/// What belongs to the app itself and is there before any other bundle: its first scene, and screens that must work
/// whatever state the others are in.
class Resources
{
public:
    /// For good. Throws if it can't be read.
    static void Open(std::shared_ptr<Stream> aStream);
    static void Close();

    /// Lets the other threads read what will be loaded soon, with all that it refers to.
    static void Begin(std::initializer_list<std::string> aPaths);
    /// Whether there is anything under that path, as `Load` takes it.
    static bool Has(const std::string &aPath);
    /// By the path in their folder, without extension: "image/en/logo". The first object there of that class, or none.
    static Object *Load(const std::string &aPath, const Class &aType);
    template <class T>
    static T *Load(const std::string &aPath)
    {
        return static_cast<T *>(Load(aPath, ClassOf<T>()));
    }
};
}
