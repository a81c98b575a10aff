#include "engine/scene/Template.h"

#include "engine/scene/RectTransform.h"

#include <algorithm>
#include <nlohmann/json.hpp>

namespace Engine
{
namespace
{
/// What a template calls a member of the object itself, or of its transform.
struct Key
{
    std::string_view Name, Member;
    bool OfTransform = false;
};
constexpr Key KEYS[] = {{"name", "Name"},
                        {"active", "Active"},
                        {"layer", "Layer"},
                        {"position", "LocalPosition", true},
                        {"rotation", "LocalAngles", true},
                        {"scale", "LocalScale", true}};

/// Reads in two rounds, since a field may name any object of the template.
class TemplateReader
{
public:
    explicit TemplateReader(const AssetFinder &aAssets)
        : mAssets(aAssets),
          mReader([this](const std::string &aText, const Class &aWanted)
                  { return aText.starts_with('@') ? FindInside(aText, aWanted) : FindAsset(aText, aWanted); })
    {
    }

    SceneObject *Read(const Json &aJson)
    {
        mRoot = SceneObject::MakeTemplate("Object");
        try
        {
            Build(aJson, *mRoot, "");
            for (const Field &field : mFields) Set(field);
        }
        catch (...)
        {
            DestroyNow(mRoot);
            throw;
        }
        return mRoot;
    }

private:
    struct Field
    {
        Ref<Object> Target;
        std::string_view Name;
        const Json *Value;
        std::string Place;
    };

    void Set(const Field &aField) const
    {
        Object &target = *aField.Target;
        ReadAt(aField.Place, [&] { mReader.ReadMember(*aField.Value, aField.Name, target.Type(), &target); });
    }

    /// Makes the objects and their components, and notes the fields for the second round.
    void Build(const Json &aJson, SceneObject &aObject, const std::string &aPlace)
    {
        if (!aJson.is_object()) throw JsonError("must be an object", aPlace);
        const std::string within = aPlace.empty() ? aPlace : aPlace + ".";
        for (const auto &item : aJson.items())
        {
            const std::string place = within + item.key();
            const auto *key = std::find_if(std::begin(KEYS), std::end(KEYS),
                                           [&](const Key &aKey) { return aKey.Name == item.key(); });
            if (key != std::end(KEYS))
            {
                if (key->OfTransform) mFields.push_back({&aObject.Transform(), key->Member, &item.value(), place});
                else Set({&aObject, key->Member, &item.value(), place});
            }
            else if (item.key() == "rect") NoteFields(aObject.MakeRect(), item.value(), place);
            else if (item.key() == "components")
                Each(item.value(), place,
                     [&](const Json &aComponent, const std::string &aAt) { AddComponent(aObject, aComponent, aAt); });
            else if (item.key() != "children") throw JsonError("objects have no such key", place);
        }
        if (aJson.contains("children"))
            Each(aJson["children"], within + "children",
                 [&](const Json &aChild, const std::string &aAt)
                 { Build(aChild, *SceneObject::Make("Object", &aObject.Transform()), aAt); });
    }

    void AddComponent(SceneObject &aObject, const Json &aJson, const std::string &aPlace)
    {
        if (!aJson.contains("type")) throw JsonError("must be an object with a \"type\"", aPlace);
        Component *component = nullptr;
        ReadAt(aPlace + ".type",
               [&]
               {
                   const Class *type = nullptr;
                   mReader.Read(aJson["type"], TypeOf<const Class *>(), &type);
                   component = aObject.Add(*type);
               });
        NoteFields(*component, aJson, aPlace);
    }

    void NoteFields(Component &aTarget, const Json &aJson, const std::string &aPlace)
    {
        if (!aJson.is_object()) throw JsonError("must be an object", aPlace);
        for (const auto &item : aJson.items())
            if (item.key() != "type")
                mFields.push_back({&aTarget, item.key(), &item.value(), aPlace + "." + item.key()});
    }

    /// "@Deck/Mast" or "@Deck/Mast:Sample.Sailor".
    Object *FindInside(const std::string &aText, const Class &aWanted) const
    {
        const size_t colon = std::min(aText.find(':'), aText.size());
        const Transform *place = mRoot->Transform().Find(std::string_view(aText).substr(1, colon - 1));
        if (!place) throw JsonError("\"" + aText + "\" leads to no object of the template");
        if (colon == aText.size() && !aWanted.Is(ClassOf<Component>())) return &place->Owner();

        const Class *type = colon == aText.size() ? &aWanted : Class::Named(aText.substr(colon + 1));
        Component *component = type ? place->Owner().Get(*type) : nullptr;
        if (!component) throw JsonError("\"" + aText + "\" leads to no such component");
        return component;
    }

    Object *FindAsset(const std::string &aText, const Class &aWanted) const
    {
        if (mAssets) return mAssets(aText, aWanted);
        throw JsonError("there is no " + std::string(aWanted.Name) + " \"" + aText + "\"");
    }

    template <class F>
    static void Each(const Json &aList, const std::string &aPlace, F &&aRead)
    {
        if (!aList.is_array()) throw JsonError("must be a list", aPlace);
        for (size_t i = 0; i < aList.size(); ++i) aRead(aList[i], aPlace + "[" + std::to_string(i) + "]");
    }

    SceneObject *mRoot = nullptr;
    const AssetFinder &mAssets;
    JsonReader mReader;
    std::vector<Field> mFields;
};
}

SceneObject *ReadTemplate(std::string_view aText, const std::string &aFile, const AssetFinder &aAssets)
{
    try
    {
        return ReadTemplate(ParseJson(aText), aAssets);
    }
    catch (const JsonError &error)
    {
        throw std::runtime_error(aFile + ": " + error.what());
    }
}

SceneObject *ReadTemplate(const Json &aJson, const AssetFinder &aAssets) { return TemplateReader(aAssets).Read(aJson); }
}
