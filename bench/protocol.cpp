/*
 * Compares the scripts' "pb" module with the generated Protobuf classes, on the same message of
 * 100 heroes. The script encodes it once and leaves the bytes and two functions as globals. main
 * takes the bytes over, parses them into a message to write again, and exits with 1 if reading or
 * writing misses its aim.
 */
#include "engine/core/Library.h"
#include "engine/lua/LuaEnvironment.h"
#include "protocol/messages/heroes.pb.h"
#include "support/Compare.h"

using namespace Engine;

namespace
{
// The heroes that a player hears of at login.
constexpr const char *SCRIPT = R"lua(
    local pb = require("pb")
    local heroes = {}
    for i = 1, 100 do
        heroes[i] = {
            HeroId = i, TemplateId = 100000 + i, Combination = i % 5, Lvl = 60 + i, AwakenLvl = i % 7, FashionId = 3,
            IsLock = true, Power = 1234567 * i, SkillSlots = { 1, 2, 3, 4 }, CreateTime = 1700000000 + i,
            Equips = { { Type = 1, Id = i }, { Type = 2, Id = i + 1000 }, { Type = 3, Id = i + 2000 } },
        }
    end
    bytes = pb.encode("THeroInfo", { HeroInfo = heroes, HeroBreakStages = { 1, 2, 3 } })
    local answer = pb.decode("THeroInfo", bytes)
    function decode() for _ = 1, 100 do pb.decode("THeroInfo", bytes) end end
    function encode() for _ = 1, 100 do pb.encode("THeroInfo", answer) end end
)lua";
}

int main()
{
    LuaEnvironment lua;
    lua.AddModule("pb", Entry<int(lua_State *)>{"native", "luaopen_pb"}.Get());
    lua.Run(SCRIPT, "protocol");
    const auto script = [&](const char *aName) { return lua.Globals().Get<Delegate<void()>>(aName); };

    const auto bytes = lua.Globals().Get<std::string>("bytes");
    pb::THeroInfo answer;
    // The partial forms skip the check for required fields, here and in both loops.
    answer.ParsePartialFromString(bytes);
    const auto parse = [&]
    {
        for (int i = 0; i < 100; ++i)
        {
            // A new message in each turn makes its allocations part of the time.
            pb::THeroInfo message;
            message.ParsePartialFromString(bytes);
            Keep(message);
        }
    };
    const auto serialize = [&]
    {
        for (int i = 0; i < 100; ++i) Keep(answer.SerializePartialAsString());
    };

    bool reached = true;
    // Each function does its work 100 times per call, so with a count of 100 the printed times are
    // for one whole message, not for one hero. An aim of 0.5 asks the script to write in half the
    // time of the classes.
    for (const Comparison &comparison :
         {Comparison{"100 heroes read by a script", script("decode"), "by the client's own classes", parse, 2, 100},
          Comparison{"100 heroes written by a script", script("encode"), "by the client's own classes", serialize, 0.5,
                     100}})
        reached &= Compare(comparison);
    return reached ? 0 : 1;
}
