/*
 * Each component class that can be made is put on a Widget, given values, and copied together with
 * its tree; the copy must then read like its original. Set fills the members that StoredMembers
 * finds, and Look turns the same members into lines of text, which are compared. The comparison
 * runs twice: with the component in place, and after it is destroyed on both sides, when whatever
 * it had changed on its neighbours has to be given back alike.
 */
#include "engine/core/Call.h"
#include "engine/core/Describe.h"
#include "engine/core/JsonWriter.h"
#include "engine/scene/Template.h"
#include "engine/text/Font.h"
#include "tests/client/app/Host.h"

#include <nlohmann/json.hpp>
#include <set>

using namespace Engine;

namespace
{
/// A widget beside a text that is too long for it, and what it may refer to.
constexpr const char *TREE =
    R"({ "rect": { "SizeDelta": [300, 40] }, "components": [{ "type": "Engine.Canvas" }], "children": [
    { "name": "Others", "rect": { "SizeDelta": [30, 20] }, "components": [{ "type": "Engine.RawImage" }], "children": [
        { "name": "Picture", "rect": {}, "components": [{ "type": "Engine.Image" }] },
        { "name": "Text", "rect": {}, "components": [{ "type": "Engine.Label" }] }] },
    { "name": "Widget", "rect": { "SizeDelta": [30, 20] }, "components": [
        { "type": "Engine.Label", "Text": "All hands on deck", "Anchor": "MIDDLE_CENTER" }] }] })";

/// What copies take over.
std::vector<const Member *> StoredMembers(const Class &aType)
{
    // Goes from the class up through its bases and stops before Component, whose own members are
    // left out.
    std::vector<const Member *> members;
    for (const Class *type = &aType; type && type != &ClassOf<Component>(); type = type->Base)
        for (const Member &member : type->Members)
            if (member.Stored && member.CanWrite() && member.Kind != EMember::STATIC_FIELD) members.push_back(&member);
    return members;
}

/// Gives it numbers, and things to refer to.
void Set(Component &aWidget, const SceneObject &aOthers)
{
    for (const Member *member : StoredMembers(aWidget.Type()))
    {
        // Numbers become 3, and a reference becomes a fitting component below Others. Other kinds
        // leave the value none, and the member keeps what it had.
        const Type &type = member->Takes();
        Value value;
        if (type.Kind == EKind::FLOAT || type.Kind == EKind::INT32) value = 3;
        else if (type.Kind == EKind::REF && type.Element->Is(ClassOf<Component>()))
            value = aOthers.GetBelow(*type.Element);
        const Space space(type);
        // Written only if the conversion succeeds, from a space that has the member's own type.
        if (!value.IsNone() && value.To(type, space.Get())) member->Write(&aWidget, space.Get());
    }
}

std::string TextOf(Component &aThing, const Member &aMember)
{
    // Objects are told by name, so a reference to the original's Picture and one to the copy's
    // read the same.
    static const JsonWriter writer([](const Object &aObject) { return aObject.Name(); });
    if (aMember.Kind == EMember::FIELD)
        return writer.Write(*aMember.Type, reinterpret_cast<std::byte *>(&aThing) + aMember.Offset).dump();
    // The getter is called without arguments; its result has to live until the text is written.
    const Result read(aMember.Functions[0], &aThing, nullptr);
    return writer.Write(read.Type(), read.Get()).dump();
}

std::multiset<std::string> Look(const SceneObject &aTree)
{
    // A multiset, because two components with equal values give equal lines, and their number
    // counts too.
    std::multiset<std::string> look;
    for (Component *one : aTree.GetAllBelow<Component>(true))
        for (const Member *member : StoredMembers(one->Type())) try
            {
                look.insert(one->ToText() + "." + std::string(member->Name) + " " + TextOf(*one, *member));
            }
            catch (const JsonError &) // functions and the like, which stay with the original
            {
            }
    return look;
}

using Copied = Host;
}

TEST_F(Copied, WidgetsGiveBackWhatTheirOriginalsWould)
{
    Open("Quillmark.Vesper.VesperApp");
    Font::Standard = New<Font>("sans", Files::Read(Source("content/Resources/Fonts/standard.ttf")));
    const ExpectedLine any(""); // most of them miss others beside them
    for (const auto &[name, type] : Class::Known())
    {
        const bool isOnlyOne = type->Find("Instance") || type->Find("instance"); // and serves the whole game
        if (!type->Is(ClassOf<Component>()) || type->Is(ClassOf<Transform>()) || !type->Create || isOnlyOne) continue;
        if (name == "AutoRotation") continue; // which goes on turning
        SceneObject *tree = ReadTemplate(TREE, "tree");
        Set(*tree->Transform().Find("Widget")->Owner().Add(*type), tree->Transform().Find("Others")->Owner());
        // The original is itself a copy of the template's tree, and has run once more than its
        // copy when they are compared.
        const Ref<SceneObject> original = SceneObject::Copy(*tree);
        Run(2);
        const Ref<SceneObject> copy = SceneObject::Copy(*original);
        Run(2);
        const auto compare = [&]
        {
            const std::multiset<std::string> look = Look(*original), copied = Look(*copy);
            // A line that the copy has twice must be there twice in the original.
            for (const std::string &line : copied)
                EXPECT_EQ(copied.count(line), look.count(line)) << name << ": " << line;
        };
        compare();
        for (const Ref<SceneObject> &one : {original, copy})
            DestroyNow(one->Transform().Find("Widget")->Owner().Get(*type));
        compare();
        for (const Ref<SceneObject> &one : {original, copy}) DestroyNow(one);
    }
}
