/*
 * Runs Lua scripts against the pb module and checks the bytes it writes, the tables it reads back,
 * its descriptions of messages and its error texts. The fixture first defines global Lua helpers:
 * hex and bytes translate between binary strings and readable digits, and same compares nested
 * tables. Many checks encode, decode and encode again, because a default that the decoder fills in
 * must not turn into bytes the second time.
 */
#include "Module.h"

#include "native/Native.h"

namespace
{
class ProtocolModule : public ModuleTest
{
protected:
    ProtocolModule() : ModuleTest("pb", "luaopen_pb")
    {
        // These are globals because a local would be gone in the next Run. hex cuts off the last
        // space, so an empty string stays empty. The parentheses round gsub drop its second
        // result, the count, which would otherwise slip into the caller's arguments. same needs
        // its second loop to find keys that only right has.
        Run(R"lua(
            function hex(bytes) return (bytes:gsub(".", function(byte) return ("%02X "):format(byte:byte()) end):sub(1, -2)) end
            function bytes(hex) return (hex:gsub("%s*(%x%x)", function(byte) return string.char(tonumber(byte, 16)) end)) end
            function same(left, right)
                if type(left) ~= "table" or type(right) ~= "table" then return left == right end
                for key, value in pairs(left) do if not same(value, right[key]) then return false end end
                for key in pairs(right) do if left[key] == nil then return false end end
                return true
            end
        )lua");
    }
};
}

TEST_F(ProtocolModule, WritesWhatServersExpectToTheByte)
{
    // A field starts with its number times 8 plus its wire type: 18 02 is field 3, a varint of
    // value 2, and AD 02 is 301, field 37 with four bytes, such as 00 00 C0 3F for 1.5. Varints
    // carry 7 bits a byte, low ones first, so -1 as 64 bits takes ten bytes. -2 differs only in
    // the first of them, so FE is joined to minusOne without its first two digits.
    Run(R"lua(
        local minusOne = "FF FF FF FF FF FF FF FF FF 01"
        for _, case in ipairs({
            { "TMailData", {}, "" },
            { "TRefPos", {}, "08 00 10 00 18 00" },                                 -- required, so written
            { "THallMemberInfo", { ReadyStatus = 1 }, "" },                         -- its default
            { "THallMemberInfo", { ReadyStatus = "HALL_MEMBER_STATUS_READY" }, "18 02" },
            { "TCheckActivityRsp", { ValueErrCode = -1 }, "10 " .. minusOne },
            { "TExtraOption", { NeedDoStatistics = false }, "40 00" },
            { "TExchangeRecord", { ShopTid = 5, BuyNum = 1 }, "10 05 18 01" },
            { "GuardInfo", {}, "18 00" },                                           -- 0 is no member, but not set yet
            { "TSceneInfo", {}, "10 00 18 00" },                                    -- a required text may be absent
            { "TRequest", { Method = "" }, "0A 00" },                               -- or empty
            { "pb_vesper.TRequest", { Method = "", Args = "" }, "12 00" },          -- a byte string is there, or not
            { "SkillData", { ID = 7 }, "08 07" },
            { "SkillBaseData", { IsDisplayOnClient = false }, "E0 05 00" },
            { "SkillBaseData", { ScenePos = { 1.5, 2 } }, "AD 02 00 00 C0 3F AD 02 00 00 00 40" },
            { "SkillTargetPriority", { Front = 0, Middle = 2, Back = 0 }, "10 02" },
            { "SkillDamageData", { SpecialAdjust = {} }, "A2 01 00" },
            { "BuffData", { DisPlayIcon = false }, "F0 03 00" },
            { "BuffData", { BuffModFreezeConfig = {} }, "5A 00" },
            { "BuffModPropertyConfig", { Type = 2 }, "20 02" },
            { "TBuffOnStack", { Stack = 3, BuffArr = { 7, 8 } }, "08 03 10 07 10 08" },
            { "PbVector2", {}, "0D 00 00 00 00 15 00 00 00 00" },
            { "PbVector2_Int", { x = -1 }, "08 " .. minusOne },
            { "PbVector3_Int", { x = 3, y = -2, z = 0 }, "08 03 10 FE" .. minusOne:sub(3) },
            { "PbRect", { MinPoint = { x = 0, y = 0 }, MaxPoint = { x = 1, y = 1 } },
              "0A 0A 0D 00 00 00 00 15 00 00 00 00 12 0A 0D 00 00 80 3F 15 00 00 80 3F" },
            { "ZManifest", { assetMap = { { key = "k", assetInfo = { key = "k", bundleName = "b", path = "p" } } },
                             bundleMap = { { key = "b", bundleInfo = { key = "b", hash = "h" } } } },
              "0A 0E 0A 01 6B 12 09 0A 01 6B 12 01 62 1A 01 70 12 0F 0A 01 62 12 0A 0A 01 62 12 01 68 20 00 28 00" },
            { "TaskNpc", { ViewElementType = "TASK_NPC" }, "28 D9 01" },
            { "AdventureMap", { Id = math.mininteger }, "08 80 80 80 80 80 80 80 80 80 01" },  -- 2^63
            { "TriggerEvent", { StartTime = 0.5 }, "11 00 00 00 00 00 00 E0 3F 19 00 00 00 00 00 00 00 00 20 00" },
            { "SheepMapData", { limitNum = 0, mapNxm = { 8, 10 }, cellSize = { 1.5 } }, "20 08 20 0A 2D 00 00 C0 3F 38 00" },
        }) do
            local message, content, expected = table.unpack(case)
            local encoded = hex(pb.encode(message, content))
            assert(encoded == expected, message .. ": " .. encoded .. ", not " .. expected)
            assert(hex(pb.encode(message, pb.decode(message, bytes(encoded)))) == encoded, message)
        end
    )lua");
}

TEST_F(ProtocolModule, ReadsWhatServersSend)
{
    // The list forms are single entries, one packed block, and a mix with an empty block. In the
    // walk over the messages, full loses each field that pairs meets, so a name left over was
    // skipped; that could happen if reading an absent list added a key in mid-walk. MinPoint comes
    // as x = 5, then as x = 6, y = 7: x is replaced and y joins it. The unknown bytes are field
    // 100 with value 1 and field 101 with two bytes, one of them zero.
    Run(R"lua(
        local status = pb.enum("EHallMemberReadyStatus")
        local member = pb.decode("THallMemberInfo", "")
        assert(member.ReadyStatus == status.HALL_MEMBER_STATUS_NOREADY and member.ServerId == "" and not member.InfoData)
        assert(pb.decode("TDrawArg", "").ConsumeType == pb.enum("TDrawArg.EConsumeType").FreeTime)
        assert(pb.decode("TBattleArgs", "").BattleType == 0)
        assert(pb.decode("TSkillTriggerDeath", "").AnimName == nil)

        -- Lists, packed or not, are there in any case, and each is one's own.
        for _, form in ipairs({ "10 07 10 08", "12 02 07 08", "10 07 12 00 12 01 08" }) do
            assert(same(pb.decode("TBuffOnStack", bytes(form)).BuffArr, { 7, 8 }), form)
        end
        local empty = pb.decode("TBuffOnStack", "")
        empty.BuffArr[1] = 5
        assert(#pb.decode("TBuffOnStack", "").BuffArr == 0 and hex(pb.encode("TBuffOnStack", empty)) == "10 05")

        -- Whoever reads absent lists on the way still meets all fields.
        for _, name in ipairs(pb.messages()) do
            local full, lists = {}, {}
            for _, field in ipairs(pb.fields(name)) do
                if field.label == "repeated" then lists[#lists + 1] = field.name
                elseif field.type == "uint32" then full[field.name] = 77 end
            end
            local message = pb.decode(name, pb.encode(name, full))
            for key, value in pairs(message) do
                for _, list in ipairs(lists) do assert(#message[list] == 0) end
                full[key] = nil
            end
            assert(not next(full), name)
        end

        -- Numbers stay whole: Lua shows those of 64 bits with a sign.
        local largest = -1
        assert(pb.decode("TArgUserLogin", pb.encode("TArgUserLogin", { Uid = largest })).Uid == largest)
        assert(pb.decode("TBuffOnStack", bytes("08 FF FF FF FF 0F")).Stack == 4294967295)

        -- What comes twice is one: the last of numbers, the union of messages.
        local rect = pb.decode("PbRect_Int", bytes("0A 02 08 05 0A 04 08 06 10 07"))
        assert(rect.MinPoint.x == 6 and rect.MinPoint.y == 7 and not rect.MaxPoint)
        -- Also within such messages, and with others between them.
        local area = pb.decode("SceneConfGamePlay",
            bytes("22 07 0A 05 0D 00 00 80 3F 08 07 22 07 12 05 0D 00 00 40 40 22 07 0A 05 15 00 00 00 40")).CameraMoveArea
        assert(area.MinPoint.x == 1 and area.MinPoint.y == 2 and area.MaxPoint.x == 3)

        -- What the game doesn't know goes on unchanged, behind the rest.
        local newer = pb.decode("TAwakenFormulaList", bytes("A0 06 01 AA 06 02 00 41"))
        assert(hex(pb.encode("TAwakenFormulaList", newer)) == "A0 06 01 AA 06 02 00 41")

        -- In a coroutine, too.
        assert(coroutine.wrap(function() return pb.decode("SkillData", "\8\7").ID end)() == 7)
    )lua");
}

TEST_F(ProtocolModule, TellsWhatThereIs)
{
    // The part of a name before its first dot is the package; a third package would fail at the
    // addition, as count has no number for it. The totals are exact and change with the set of
    // messages. fresh holds its defaults as real entries, as rawget shows, yet encodes to nothing.
    Run(R"lua(
        local count = { pb = 0, pb_vesper = 0 }
        for _, name in ipairs(pb.messages()) do
            local package = name:match("^[^.]+")
            count[package] = count[package] + 1
            assert(#pb.fields(name) >= 0 and pb.defaults(name))
        end
        assert(count.pb == 1289 + 235 and count.pb_vesper == 2, count.pb)

        local fields = pb.fields("THallTeamNotifyMemberReady")
        assert(same(fields[3], { number = 3, name = "ReadyStatus", type = "pb.EHallMemberReadyStatus", label = "optional" }))
        local fresh = pb.defaults("TModuleTime")
        assert(fresh.ModuleId == 1 and rawget(fresh, "UpdateTime") == 0 and pb.encode("TModuleTime", fresh) == "")
    )lua");
}

TEST_F(ProtocolModule, NamesWhatIsWrong)
{
    // Backslashes are doubled so that Lua sees the escapes. \8 announces field 1 as a varint
    // without a value, \10\5ab promises five bytes and has two, \11 is field 1 of wire type 3, \0
    // gives field number 0, and eleven bytes of \255 exceed the ten that a 64-bit varint can take.
    // 1 << 31 is one above the highest signed 32-bit number. The table that is its own child would
    // recurse without end but for a limit on depth.
    ExpectErrors({
        {"pb.encode('TNothing', {})", "there is no message \"TNothing\""},
        {"pb.enum('TArgLogin')", "there is no enumeration \"TArgLogin\""},
        {"pb.encode('TArgLogin', { pid = '1' })", "pb.TArgLogin has no field \"pid\""},
        {"pb.encode('TArgLogin', { 'a' })", "pb.TArgLogin has no field \"1\""},
        {"pb.encode('TArgLogin', { Pid = 1 })", "pb.TArgLogin.Pid must be a string, not a number"},
        {"pb.encode('TArgLogin', { Timestamp = '1' })", "pb.TArgLogin.Timestamp must be a number, not a string"},
        {"pb.encode('TArgLogin', { Timestamp = 1.5 })", "pb.TArgLogin.Timestamp must be a whole number"},
        {"pb.encode('TArgLogin', { Timestamp = 1 << 31 })", "pb.TArgLogin.Timestamp can't hold 2147483648"},
        {"pb.encode('TArgLogin', { SampleInfo = 1 })", "pb.TArgLogin.SampleInfo must be a table, not a number"},
        {"pb.encode('TBuffOnStack', { BuffArr = 1 })", "pb.TBuffOnStack.BuffArr must be a list, not a number"},
        {"pb.encode('TRefPos', { UnknownFields = 5 })", "pb.TRefPos.UnknownFields must be a string, not a number"},
        {"pb.encode('THallMemberInfo', { ReadyStatus = 'Ready' })", "ReadyStatus has no value \"Ready\""},
        {"getmetatable(pb.decode('TBuffOnStack', '')).__index('text', 'BuffArr')", "table expected, got string"},
        {"pairs(pb.defaults('TBuffOnStack'))('text')", "table expected, got string"},
        {"local t = { Child = {} } t.Child[1] = t pb.encode('BehaviorTreeData', t)", "lies too deep"},
        {"pb.decode('SkillData', '\\8')", "pb.SkillData ends too early"},
        {"pb.decode('TArgLogin', '\\10\\5ab')", "pb.TArgLogin ends too early"},
        {"pb.decode('TArgLogin', '\\11')", "pb.TArgLogin has a field of an unknown kind"},
        {"pb.decode('TArgLogin', '\\0\\0')", "pb.TArgLogin has a field without a proper number"},
        {"pb.decode('TArgLogin', '\\8' .. ('\\255'):rep(11))", "pb.TArgLogin has a number that doesn't end"},
    });

    const Engine::Entry<decltype(InitCLog)> listen{"native", "InitCLog"};
    // Static, so that the lambda can use it without a capture; a lambda with captures wouldn't
    // turn into a plain function pointer.
    static std::string told;
    listen([](int32_t, const char *aText) { told += aText + std::string("\n"); }, 2);
    Run("local login = pb.decode('TArgLogin', '')\nfor _ = 1, 2 do assert(login.pid == nil and login[1] == nil) end\n"
        "assert(login.SampleInfo == nil and login.UnknownFields == nil and login.Pid == '')");
    // Takes the callback away before the check, so that what is logged later doesn't reach told.
    listen(nullptr, 2);
    EXPECT_EQ(told, "test:2: pb.TArgLogin has no field \"pid\"\n");
}

TEST_F(ProtocolModule, OutlivesDamagedMessages)
{
    // Five levels each hold the one below twice, so the leaf is written 2^5 = 32 times and lengths
    // lie within lengths. Each round replaces one byte with zero to three copies of a random one,
    // which shortens, alters or shifts the rest. The fixed seed repeats the same damage. What
    // still decodes must also encode, here without pcall, and over 1000 failures show that the
    // error paths were reached.
    Run(R"lua(
        math.randomseed(4)
        local tree = { ID = 1, Data = { { Key = "a", Value = "b" } } }
        for i = 1, 5 do tree = { ID = i, Child = { tree, tree }, PreNodeIDs = { 1, 2, 300 } } end
        local whole, damaged = pb.encode("BehaviorTreeData", tree), 0
        for _ = 1, 20000 do
            local at = math.random(#whole)
            local piece = string.char(math.random(0, 255)):rep(math.random(0, 3))
            local ok, message = pcall(pb.decode, "BehaviorTreeData", whole:sub(1, at - 1) .. piece .. whole:sub(at + 1))
            if ok then pb.encode("BehaviorTreeData", message) else damaged = damaged + 1 end
        end
        assert(damaged > 1000)
    )lua");
}

TEST_F(ProtocolModule, TakesNoLongerForWhatComesInPieces)
{
    // The first MinPoint has x = 5 and an unknown field; 600000 more bring just that field.
    // Copying all the text gathered so far for each piece would move hundreds of gigabytes, too
    // much for 5 s. Then x comes 600000 times in one message, after which a small decode must take
    // less than 10 KB. The collector runs twice because objects with finalizers are freed only in
    // a second cycle.
    Run(R"lua(
        local COUNT, before = 600000, os.clock()
        local field = bytes("A0 06 01") -- which the game doesn't know
        local rect = pb.decode("PbRect_Int", "\10\5\8\5" .. field .. ("\10\3" .. field):rep(COUNT))
        assert(rect.MinPoint.x == 5 and rect.MinPoint.UnknownFields == field:rep(COUNT + 1))
        pb.decode("PbVector2_Int", ("\8\5"):rep(COUNT))
        collectgarbage() collectgarbage()
        local memory = collectgarbage("count")
        local next = pb.decode("PbVector2_Int", "\8\5")
        assert(next.x == 5 and collectgarbage("count") - memory < 10, "room for fields that there are not")
        assert(os.clock() - before < 5, os.clock() - before .. " seconds")
    )lua");
}

TEST_F(ProtocolModule, ServesFinalizersInTheMidstOfACall)
{
    // The collector starts a new cycle at once and goes in small steps, so that finalizers run
    // while an outer call is at work. Each one encodes, decodes in a coroutine and fails on a
    // message cut short, then arms its successor until isDone. Whatever the module keeps across
    // allocations must bear such nested calls, including one that ends in an error; overwritten
    // bytes would show in the comparison of the two encodings.
    Run(R"lua(
        collectgarbage("incremental", 100, 1000, 8)
        local isDone
        local function arm()
            setmetatable({}, { __gc = function()
                assert(hex(pb.encode("TRefPos", { x = 1 })) == "08 01 10 00 18 00")
                assert(coroutine.wrap(function() return pb.decode("TBuffOnStack", "\16\7").BuffArr[1] end)() == 7)
                assert(not pcall(pb.decode, "PbRect", "\10\0\10"))
                if not isDone then arm() end
            end })
        end
        for _ = 1, 50 do arm() end
        -- Each message is new to the module, so it makes tables while it writes.
        for _, name in ipairs(pb.messages()) do
            local content = {}
            for _, field in ipairs(pb.fields(name)) do
                if field.label == "repeated" and field.type:find("^pb%.T") then content[field.name] = { {}, {} } end
            end
            local first = pb.encode(name, content)
            assert(first == pb.encode(name, pb.decode(name, first)), name)
        end
        isDone = true
    )lua");
}
