/*
 * Finds transforms, components and paths around scene objects, and adds or reports what is
 * missing. The GetChecked and AddChecked templates of the header end in the untyped methods here,
 * which work with a Class and leave the cast to the template. The caller is a default argument
 * there and is handed on, so that Warn names the place that asked and not a line in here.
 */
#include "client/objects/EngineExtension.h"

#include "engine/core/Describe.h"

using namespace Engine;

namespace Quillmark
{
static const auto description = Describe<EngineExtension>("Quillmark.EngineExtension")
                                    .Members<&EngineExtension::GetCheck, &EngineExtension::RacastExt>();

namespace
{
void Warn(const Caller &aCaller, const std::string &aText)
{
    const std::string member = aCaller.Member; // of a template, with its arguments
    // A member "GetChecked<Sail>" is cut to "GetChecked". One without '<' stays whole, as find
    // gives npos then.
    Console::Warn(std::string(aCaller.File) + "(" + std::to_string(aCaller.Line) + ")" +
                  member.substr(0, member.find('<')) + ": " + aText);
}
}

SceneObject *EngineExtension::FindSceneObjectChecked(Transform &tr, std::string_view path)
{
    const Transform *child = tr.Find(path);
    return child ? &child->Owner() : nullptr;
}

Component *EngineExtension::GetCheck(SceneObject &aObj, const Class &aType)
{
    Component *component = aObj.Get(aType);
    return component ? component : aObj.Add(aType);
}

void EngineExtension::SetLayerRecursively(SceneObject &aObj, int32_t aNewLayer)
{
    aObj.SetLayer(aNewLayer);
    for (const Transform *child : aObj.Transform().Children()) SetLayerRecursively(child->Owner(), aNewLayer);
}

std::string EngineExtension::FullPath(const Transform &aObj, const Transform *root)
{
    std::string path = aObj.Name();
    const Transform *above = aObj.Parent();
    // Stops below the root, so the root's own name is left out. A null root is met at the top,
    // where there is no parent, and so gives no warning.
    for (; above && above != root; above = above->Parent()) path.insert(0, above->Name() + "/");
    if (above != root) Console::Warn("root not found, full path is returned");
    return path;
}

Transform *EngineExtension::FindExpected(Transform &tr, std::string_view path, const Caller &aCaller)
{
    Transform *child = tr.Find(path);
    if (!child) Warn(aCaller, "Expected child \"" + std::string(path) + "\" not found on " + tr.Name());
    return child;
}

Component *EngineExtension::GetChecked(const Transform &tr, const Class &type, const Caller &aCaller)
{
    if (Component *component = tr.Owner().Get(type)) return component;
    Warn(aCaller, "Expected component of type " + std::string(type.Label()) + " not found on " + tr.Name());
    return tr.Owner().Add(type);
}

Component *EngineExtension::AddChecked(const Transform &tr, const Class &type, bool warn, const Caller &aCaller)
{
    Component *component = tr.Owner().Get(type);
    // An object that has one of this type gets no second, whether or not a warning is asked for.
    if (!component) return tr.Owner().Add(type);
    if (warn) Warn(aCaller, "Trying to add duplicate component of type " + std::string(type.Label()));
    return component;
}
}
