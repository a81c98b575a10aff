/*
 * Puts each value of a list of unlikely JSON into each field of each known object class, one field
 * at a time, and lets FaultsInData judge the result: it may find faults, but each of them needs a
 * reason.
 */
#include "engine/assets/DataAsset.h"
#include "engine/scene/Component.h"

#include <gtest/gtest.h>
#include <nlohmann/json.hpp>

using namespace Engine;

TEST(Templates, CanHoldAnythingInAnyField)
{
    const Json values =
        Json::parse(R"([null, {}, [], "", -1, 1e300, true, [null], [{}], "@", [["@", {}], 0.5], {"": {}},
        {"type": null}, 18446744073709551615])");
    size_t sound = 0;
    for (const auto &[name, type] : Class::Known())
    {
        if (!type->IsObject) continue;
        const bool isComponent = type->Is(ClassOf<Component>());
        // Inherited fields count too, so the walk goes up to the class without a base.
        for (const Class *base = type; base; base = base->Base)
            for (const Member &member : base->Members)
                for (const Json &value : values)
                {
                    const Json object{{"type", name}, {std::string(member.Name), value}};
                    const auto faults =
                        FaultsInData(isComponent ? "a.objtpl" : "a.asset",
                                     isComponent ? Json{{"rect", Json::object()}, {"components", {object}}} : object);
                    sound += faults.empty();
                    for (const JsonError &fault : faults) EXPECT_NE(fault.Reason(), "") << object;
                }
    }
    // Fails if the loops found next to nothing to try.
    EXPECT_GT(sound, 1000u);
    Objects::Sweep();
}
