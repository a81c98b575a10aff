/*
 * Turns JSON into a tree of template objects, or lists what is wrong in it. A first walk makes the
 * objects, rects and components and sets names at once; other fields are only noted, each with a
 * pointer to its JSON value. A second pass over these notes reads the values, as by then whatever
 * an "@path" may lead to exists. Both uses run the same steps: whether a list for faults is set
 * decides if the first JSON error ends the reading, or is written down and passed over.
 */
#include "engine/scene/Template.h"

#include "engine/core/Call.h"
#include "engine/scene/Event.h"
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
    // The finder is kept by reference and the lambda holds `this`, so the finder must outlive the
    // reader, and the reader must stay where it was made.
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
            Attempt([&] { Build(aJson, *mRoot, ""); });
            // Starts only when the tree is whole: "@Deck" may stand in the text before Deck does,
            // and `FindInside` searches by the names that the first round set.
            for (const Field &field : mFields) Attempt([&] { Set(field); });
        }
        catch (...)
        {
            // Else the half-built tree would stay behind, as whoever catches the error gets no
            // pointer to it.
            DestroyNow(mRoot);
            throw;
        }
        return mRoot;
    }

    std::vector<JsonError> FindFaults(const Json &aJson)
    {
        std::vector<JsonError> faults;
        // From here on `Attempt` collects. The list is local and the pointer isn't reset, so a
        // reader serves for one call.
        mFaults = &faults;
        const Ref<Object> root = Read(aJson);
        // Only faults of the reading may silence later ones; what the loop below adds itself
        // doesn't count.
        const auto unread = std::ssize(faults);
        const Object *last = nullptr;
        for (const Field &field : mFields)
        {
            auto *component = dynamic_cast<Component *>(field.Target.Get());
            // `NoteFields` adds the fields of a component in one run, so comparing with the last
            // one seen is enough to check it once.
            if (!component || std::exchange(last, component) == component) continue;
            // Cuts the field's name and its dot: "components[0].Speed" has 19 characters, and 19 -
            // 5 - 1 leaves the 13 of "components[0]".
            const std::string place = field.Place.substr(0, field.Place.size() - field.Name.size() - 1);
            const auto tell = [&](const std::string &aField, const std::string &aReason)
            {
                // If a part of that field couldn't be read, that fault is told already, and says enough.
                const std::string whole = JsonError("", aField.substr(0, aField.rfind('.'))).Within(place).Place();
                // For "Arrived[0].Method" the part up to the last dot counts, so an unreadable
                // "Target" in the same entry silences it too.
                const auto says = [&](const JsonError &aFault) { return aFault.Place().starts_with(whole); };
                if (std::none_of(faults.begin(), faults.begin() + unread, says))
                    faults.push_back(JsonError(aReason, aField).Within(place));
            };
            CheckListeners(*component, tell);
            component->OnPack(tell);
        }
        DestroyNow(root);
        return faults;
    }

private:
    // A value and where it goes. `Name` looks into `KEYS` or a key of the JSON, and `Value` into
    // the JSON, which must therefore live unchanged until the last note has been used.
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

    /// Goes on after a fault if all are wanted.
    template <class F>
    void Attempt(F &&aStep) const
    {
        try
        {
            aStep();
        }
        catch (const JsonError &error)
        {
            if (!mFaults) throw;
            mFaults->push_back(error);
            mFaults->insert(mFaults->end(), error.Others.begin(), error.Others.end());
        }
    }

    static void CheckListeners(Component &aComponent, const Component::Complaints &aTell)
    {
        for (const Member *member : EventsOf(aComponent.Type()))
        {
            const EventBase &event = EventOf(aComponent, *member);
            for (size_t i = 0; i < event.Listeners.size(); ++i)
            {
                const Listener &listener = event.Listeners[i];
                // With an argument of the listener's own, the method must take just that one,
                // however many the event has.
                const size_t arguments = listener.Argument.IsNone() ? event.Arguments().Parameters.size() : 1;
                if (!listener.Target || CanCall(listener.Target->Type(), listener.Method, arguments)) continue;
                const std::string count = arguments ? " with " + std::to_string(arguments) : " without";
                aTell(std::string(member->Name) + "[" + std::to_string(i) + "].Method",
                      std::string(listener.Target->Type().Label()) + " has no method \"" + listener.Method + '"' +
                          count + (arguments == 1 ? " argument" : " arguments"));
            }
        }
    }

    /// Makes the objects and their components, and notes the fields for the second round.
    void Build(const Json &aJson, SceneObject &aObject, const std::string &aPlace)
    {
        if (!aJson.is_object()) throw JsonError("must be an object", aPlace);
        // At the top there is no dot, so places read "layer" there and "children[0].layer" below.
        const std::string within = aPlace.empty() ? aPlace : aPlace + ".";
        for (const auto &item : aJson.items())
            if (item.key() != "children")
                Attempt([&] { ReadKey(item.key(), item.value(), aObject, within + item.key()); });
        // Comes after the other keys, since a "rect" gives the object another transform, and
        // children must hang below that one.
        if (aJson.contains("children"))
            Each(aJson["children"], within + "children",
                 [&](const Json &aChild, const std::string &aAt)
                 { Build(aChild, *SceneObject::Make("Object", &aObject.Transform()), aAt); });
    }

    void ReadKey(const std::string &aKey, const Json &aValue, SceneObject &aObject, const std::string &aPlace)
    {
        const auto *key = std::ranges::find(KEYS, aKey, &Key::Name);
        if (key != std::end(KEYS))
        {
            // The name can't wait for the second round, which searches paths by name.
            if (key->OfTransform) mFields.push_back({&aObject.Transform(), key->Member, &aValue, aPlace});
            else Set({&aObject, key->Member, &aValue, aPlace});
        }
        else if (aKey == "rect") NoteFields(aObject.MakeRect(), aValue, aPlace);
        else if (aKey == "components")
            Each(aValue, aPlace,
                 [&](const Json &aComponent, const std::string &aAt) { AddComponent(aObject, aComponent, aAt); });
        else throw JsonError("objects have no such key", aPlace);
    }

    void AddComponent(SceneObject &aObject, const Json &aJson, const std::string &aPlace)
    {
        Component *component = nullptr;
        ReadAt(aPlace,
               [&]
               {
                   const Class &type = JsonReader::ReadType(aJson);
                   ReadAt("type", [&] { component = aObject.Add(type); });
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
        // In "@Deck/Mast:Sample.Sailor" the colon is at 10 and the path is the 9 characters after
        // '@'. Without a colon the size stands in for it and gives the same path;
        // "@:Sample.Sailor" gives "", which is the root itself.
        const size_t colon = std::min(aText.find(':'), aText.size());
        const Transform *place = mRoot->Transform().Find(std::string_view(aText).substr(1, colon - 1));
        if (!place) throw JsonError("\"" + aText + "\" leads to no object of the template");
        if (colon == aText.size() && !aWanted.Is(ClassOf<Component>())) return &place->Owner();

        const SceneObject &owner = place->Owner();
        Component *component =
            owner.Get(colon == aText.size() ? aWanted : JsonReader::FindClass(aText.substr(colon + 1)));
        if (component) return component;
        std::string there;
        for (const Component *other : owner.Components())
            there.append(there.empty() ? ", only " : ", ").append(other->Type().Label());
        throw JsonError("\"" + aText + "\" leads to no such component" + there);
    }

    Object *FindAsset(const std::string &aText, const Class &aWanted) const
    {
        if (mAssets) return mAssets(aText, aWanted);
        throw JsonError("there is no " + std::string(aWanted.Name) + " \"" + aText + "\"");
    }

    template <class F>
    void Each(const Json &aList, const std::string &aPlace, F &&aRead) const
    {
        if (!aList.is_array()) throw JsonError("must be a list", aPlace);
        for (size_t i = 0; i < aList.size(); ++i)
            Attempt([&] { aRead(aList[i], aPlace + "[" + std::to_string(i) + "]"); });
    }

    SceneObject *mRoot = nullptr;
    const AssetFinder &mAssets;
    JsonReader mReader;
    std::vector<Field> mFields;
    std::vector<JsonError> *mFaults = nullptr;
};
}

SceneObject *ReadTemplate(std::string_view aText, const std::string &aFile, const AssetFinder &aAssets)
{
    try
    {
        // The parsed JSON is a temporary, but it lives until this whole call is over, and so as
        // long as the notes that point into it.
        return ReadTemplate(ParseJson(aText), aAssets);
    }
    catch (const JsonError &error)
    {
        throw std::runtime_error(aFile + ": " + error.what());
    }
}

SceneObject *ReadTemplate(const Json &aJson, const AssetFinder &aAssets) { return TemplateReader(aAssets).Read(aJson); }

std::vector<JsonError> FaultsInTemplate(const Json &aJson)
{
    // With no finder at all `FindAsset` would throw for each asset name; this one gives null, so
    // that no such name counts as a fault.
    const AssetFinder none = [](std::string_view, const Class &) { return nullptr; };
    return TemplateReader(none).FindFaults(aJson);
}
}
