/*
 * Reads objects from JSON texts and checks both outcomes: the fields that a good template fills
 * in, and the exact place and reason told for a bad one. ReadTemplate builds a template object and
 * throws at a fault, while FaultsInTemplate takes the parsed JSON and returns a list, so that one
 * text can show several faults. Both name a place by its path, such as
 * children[1].components[0].Age. Templates that were built are destroyed at the end of their test.
 */
#include "engine/scene/Template.h"

#include "Recorder.h"
#include "Sailor.h"

#include <nlohmann/json.hpp>

using namespace Engine;

namespace
{
using Templates = SceneTest;
}

TEST_F(Templates, FillInFieldsOfAllKinds)
{
    SceneObject *ship = ReadTemplate(SHIP, "ship.objtpl");
    EXPECT_TRUE(ship->IsTemplate());
    ExpectShip(*ship);
    DestroyNow(ship);
}

TEST_F(Templates, AskForAssetsByNameAndClass)
{
    SceneObject *flag = SceneObject::MakeTemplate("Flag");
    // Answers only if both the name and the class fit, so a lookup for another type would come
    // back empty even under the right name.
    auto find = [&](std::string_view aName, const Class &aType) -> Object *
    { return aName == "flag.objtpl" && &aType == &ClassOf<SceneObject>() ? flag : nullptr; };
    auto read = [&](const std::string &aName) {
        // The quotes around the name are part of the two raw strings, so aName goes in bare.
        return ReadTemplate(R"({"components": [{"type": "Test.Sailor", "Mast": ")" + aName + R"("}]})", "a.objtpl",
                            find);
    };
    SceneObject *ship = read("flag.objtpl");
    EXPECT_EQ(ship->Get<Sailor>()->Mast.Get(), flag);
    SceneObject *bare = read("fleg.objtpl");
    EXPECT_FALSE(bare->Get<Sailor>()->Mast) << "what isn't there stays empty";
    DestroyNow(bare);
    DestroyNow(ship);
    DestroyNow(flag);
}

TEST_F(Templates, SayWhereTheyAreWrong)
{
    // Puts the sailor into the second child, so its faults must carry a path through both levels,
    // with indexes counted from 0.
    auto sailor = [](const std::string &aFields)
    { return R"({"children": [{}, {"components": [{"type": "Test.Sailor", )" + aFields + "}]}]}"; };
    const std::string at = "children[1].components[0].";
    // The syntax error counts from 1: in the second line two spaces, "name" in its quotes, a colon
    // and a space fill columns 1 to 10, so oops starts at 11. Age turns 200 down because a signed
    // 8-bit number ends at 127, and Number turns -1 down because it has no sign.
    const std::pair<std::string, std::string> cases[] = {
        {"{\n  \"name\": oops }", "line 2, column 11: syntax error"},
        {"[]", "must be an object"},
        {R"({"nme": "Ship"})", "nme: objects have no such key"},
        {R"({"name": 5})", "name: must be a text"},
        {R"({"children": {}})", "children: must be a list"},
        {R"({"position": [1, 2]})", "position: must be a list of 3"},
        {R"({"rect": {"Anchor": 1}})", "rect.Anchor: Engine.RectTransform has no such field"},
        {R"({"components": ["Test.Sailor"]})", "components[0]: must be an object with a \"type\""},
        {R"({"components": [{"type": "Test.Sailer"}]})", "components[0].type: there is no class \"Test.Sailer\""},
        {R"({"components": [{"type": null}]})", "components[0].type: must be the name of a class"},
        {R"({"components": [{"type": "Test.Order"}]})", "components[0].type: Test.Order can't be added"},
        {sailor(R"("Speeed": 1)"), at + "Speeed: Test.Sailor has no such field"},
        {sailor(R"("Rest": 1)"), at + "Rest: Test.Sailor has no such field"},
        {sailor(R"("IsActive": true)"), at + "IsActive: can only be read"},
        {sailor(R"("Speed": "fast")"), at + "Speed: must be a number"},
        {sailor(R"("Awake": 1)"), at + "Awake: must be true or false"},
        {sailor(R"("Age": 2.5)"), at + "Age: must be a whole number"},
        {sailor(R"("Age": 200)"), at + "Age: 200 does not fit 8 bits"},
        {sailor(R"("Number": -1)"), at + "Number: -1 does not fit 64 bits"},
        {sailor(R"("Mood": "ANGRY")"), at + "Mood: there is no Test.EMood \"ANGRY\""},
        {sailor(R"("Coat": "#ff000")"), at + "Coat: must be a colour"},
        {sailor(R"("Ports": ["Goa", 5])"), at + "Ports[1]: must be a text"},
        {sailor(R"("First": {"Then": [{"Txt": ""}]})"), at + "First.Then[0].Txt: Test.Order has no such field"},
        {sailor(R"("First": 5)"), at + "First: must be an object"},
        {sailor(R"("Posts": {"bow": "@Keel"})"), at + "Posts.bow: \"@Keel\" leads to no object of the template"},
        {sailor(R"("Mate": "@")"), at + "Mate: \"@\" leads to no such component"},
        {sailor(R"("Mate": "@:Engine.Transform")"), at + "Mate: must be a Test.Sailor"},
        {sailor(R"("Mast": "sail.objtpl")"), at + "Mast: there is no Engine.SceneObject \"sail.objtpl\""},
        {sailor(R"("Called": "Rest")"), at + "Called: can only be set by code"},
    };
    for (const auto &[text, message] : cases) try
        {
            ReadTemplate(text, "ship.objtpl");
            ADD_FAILURE() << text << " was let pass";
        }
        catch (const std::runtime_error &error)
        {
            // Position 0 means that the message must begin with the file's name and the place;
            // more text after the expected part is allowed.
            EXPECT_EQ(std::string(error.what()).find("ship.objtpl: " + message), 0u) << text << "\n" << error.what();
        }
}

TEST_F(Templates, TellAllThatWontWork)
{
    // An empty reason stands for no fault. Without an "Argument" the method gets what the event
    // gives, which is why Fly is looked up with 1 argument. A target named as an asset gets no
    // complaint about its method.
    const std::pair<const char *, const char *> cases[] = {
        {R"({"Target": "@:Test.Sailor", "Method": "Rest"})", ""},
        {R"({"Target": "@:Test.Sailor", "Method": "Wave"})", ""}, // it needs none of what the event gives
        {R"({"Target": "@:Test.Sailor", "Method": "Fly"})", "Test.Sailor has no method \"Fly\" with 1 argument"},
        {R"({"Target": "@:Test.Sailor", "Method": "Rest", "Argument": 3})", ""},
        {R"({"Target": "@", "Method": "Rest"})", "Engine.SceneObject has no method \"Rest\" with 1 argument"},
        {R"({"Target": "Assets/a.objtpl", "Method": "Sail"})", ""},
    };
    for (const auto &[listener, reason] : cases)
    {
        const std::string sailor = R"({"type": "Test.Sailor", "Arrived": [)" + std::string(listener) + "]}";
        const auto faults = FaultsInTemplate(ParseJson(R"({"components": [)" + sailor + "]}"));
        const std::string told = faults.empty() ? "" : faults.front().what();
        EXPECT_EQ(told, *reason ? "components[0].Arrived[0].Method: " + std::string(reason) : "") << listener;
    }

    std::string all;
    for (const JsonError &fault : FaultsInTemplate(ParseJson(R"({"nme": 1, "layer": "x", "components": [5, {"type": 5},
             {"type": "Test.Sailor", "Age": 2.5, "Mood": 1, "Ports": [1, "Goa", 2],
             "Arrived": [{"Target": "@Keel", "Method": "Wave"}, {"Target": "@", "Method": "Wave"}]}], "children": [{"name": 5}, 5, {"children": 5}]})")))
        all += fault.Place() + " ";
    // The fields of a known component come after the faults of the whole tree, children included,
    // although "components" stands before "children" in the text. Ports[1] is missing since "Goa"
    // is valid. Where a target leads nowhere its method isn't judged; where it leads to an object
    // without Wave, the fault is told under Method.
    EXPECT_EQ(all, "nme layer components[0] components[1].type children[0].name children[1] children[2].children "
                   "components[2].Age components[2].Mood components[2].Ports[0] components[2].Ports[2] "
                   "components[2].Arrived[0].Target components[2].Arrived[1].Method ");
}
