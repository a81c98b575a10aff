/*
 * Drives the containers from Lua, where keys and elements can be of any type. Each test makes its
 * own LuaEnvironment and runs one chunk whose asserts do the checking, so a false one raises a Lua
 * error. The first goes through the members scripts call, the second puts in different kinds of
 * values and compares what comes out, and the third destroys an object that is still a key.
 */
#include "engine/core/Object.h"
#include "engine/lua/LuaEnvironment.h"

#include <gtest/gtest.h>

using namespace Engine;

// Covers what differs between Lua and C++: walks count places from 0, TryGetValue gives its value
// as a second result, and a list given to a constructor can be a table or another container. The
// errors matter as well, since a script has nothing but their text to go by; they are matched as
// Lua patterns.
TEST(ContainerScripts, UseThemAllByName)
{
    LuaEnvironment lua;
    // Some numbers in the script need working out. The set has five elements at places 0 to 4,
    // which add up to 10 only if the walk passes nil. The comparer (a - b) / 10 gives 0.2 for 5
    // and 3, which must count as greater and not be cut to 0. CopyTo from 2147483647 puts the
    // seventh element at 2147483653, beyond 32 bits. The name "containers" given to the chunk is
    // part of an expected message, so the two change together. At the end walk is held without its
    // list, which must survive the collection.
    lua.Run(R"lua(
        local G = Quillmark.Generic
        local function text(container)
            local parts = {}
            for place, element in pairs(container) do parts[#parts + 1] = place .. "=" .. tostring(element) end
            return table.concat(parts, " ")
        end

        local port, set = {}, G.CHashSet()
        assert(set:Add(port) and not set:Add(port) and set:Add(print) and not set:Add(print) and set:Contains(port))
        assert(set:Add(6) and set:Contains(12 / 2) and set:Add(nil) and set:Contains(nil))
        assert(set:Add(Engine.Vector3(1, 2, 3)) and set:Contains(Engine.Vector3(1, 2, 3)))
        assert(set.Count == 5 and tostring(set) == "[CHashSet: Count=5]" and set:Remove(port) and set:Add("new"))
        local places = 0
        for place in pairs(set) do places = places + place end
        assert(places == 10)    -- nil is passed through too
        local changed, message = pcall(function() for _, item in pairs(set) do set:Remove(item) end end)
        assert(not changed and message:find("HashSet have been modified while it was iterated over"))

        local ids = G.CHashSet_Int64()
        assert(ids:Add(1 << 40) and text(ids) == "0=1099511627776" and not pcall(ids.Add, ids, "x"))
        assert(G.CHashSet_Int32():Add(0))

        local dictionary = G.CDictionary()
        dictionary:Item("Count", 1)     -- any text can be a key
        dictionary:Add(port, 2)
        assert(dictionary:Item("Count") == 1 and dictionary:Item(port) == 2 and dictionary.Count == 2)
        local found, value = dictionary:TryGetValue("none")
        assert(found == false and value == nil and not pcall(dictionary.Item, dictionary, "none"))
        for key, value in pairs(dictionary) do assert(value == (key == port and 2 or 1)) end
        local entries = dictionary:GetEnumerator()
        assert(entries:MoveNext() and entries.Current.key == "Count" and tostring(entries.Current) == "[Count, 1]")

        local grid = G.C2KeyDictionary()
        grid:Add(3, 4, "ship")
        for row, column, what in pairs(grid) do assert(row == 3 and column == 4 and what == "ship") end

        local list = G.CList({ 5, 3, 9 })
        list:AddRange(list)
        list:AddRange(ids)
        list:Sort(function(a, b) return (a - b) / 10 end)
        assert(text(list) == "0=3 1=3 2=5 3=5 4=9 5=9 6=1099511627776")
        assert(list:Item(2) == 5 and #list:ToArray() == 7 and G.CList():ToArray() == nil)
        assert(G.CList(function(a, b) return a == b end).Count == 0 and G.CList.IsNilOrEmpty(nil))
        assert(list:Clone():Remove(3) and list.Count == 7)
        local array = {}
        list:CopyTo(array, 1)
        assert(array[7] == 1 << 40)
        list:CopyTo(array, 2147483647)
        assert(array[2147483647] == 3 and array[2147483653] == 1 << 40)

        assert(text(G.CStack(list)) == text(list) and G.CStack({ 1, 2 }):Pop() == 2)
        local queue = G.CLoopQueue({ 1, 2 })
        queue:Enqueue("three")
        assert(queue:Dequeue() == 1 and queue:Item(1) == "three" and text(queue) == "0=2 1=three")
        assert(G.CQueue(queue):Peek() == 2 and not pcall(G.CQueue, 5) and not pcall(G.CQueue, nil))

        -- What would fail without a word elsewhere says what is wrong.
        list = G.CList({ 5, 3, 9 })
        list:Sort(function(a, b) return a < b end) -- as for table.sort
        assert(text(list) == "0=3 1=5 2=9")
        for message, slip in pairs({
            ["CList has no member \"1\""] = function() for _ in ipairs(list) do end end,
            ["containers:%d+: .*CDictionary has no member \"Goa\""] = function() return dictionary.Goa end,
            ["comparer must give"] = function() list:Sort(function(a, b) end) end,
            ["only into a table"] = function() list:CopyTo(nil, 1) end,
            ["nothing to enumerate"] = function() G.CDictionary.__pairs(nil) end,
            ["made without arguments"] = function() G.CHashSet_Int32({ 1, 2 }) end,
        }) do
            local done, why = pcall(slip)
            assert(not done and why:find(message), why)
        end

        local ring = G.RingLinkedList()
        ring:Push("a")
        assert(ring:NextEnumerator() == "a" and ring:Count() == 1 and ring:Pop() == "a")

        local walk = pairs(G.CList({ "kept" })) -- by the walk alone
        collectgarbage()
        assert(select(2, walk()) == "kept")
    )lua",
            "containers");
}

// A table or coroutine has to come back as the very same one, not as a copy, because == compares
// these by identity in Lua.
TEST(ContainerScripts, GiveWhateverWasPutIn)
{
    LuaEnvironment lua;
    // Each thing goes through Item, Dequeue, ToArray and a walk, and serves as both key and value
    // of the dictionary. The walk is called by hand with its state alone, which starts it at the
    // first element; select(2, ...) skips the place before it. The names in the table are there
    // for the assert message, as pairs visits them in no fixed order.
    lua.Run(R"lua(
        local G = Quillmark.Generic
        for name, thing in pairs({
            table = {}, ["function"] = print, coroutine = coroutine.create(print), file = io.stdout,
            object = Engine.SceneObject("Ship"), value = Engine.Vector3(1, 2, 3),
        }) do
            local list, set, dictionary, queue = G.CList(), G.CHashSet(), G.CDictionary(), G.CLoopQueue()
            list:Add(thing)
            queue:Enqueue(thing)
            dictionary:Add(thing, thing)
            local walk, state = pairs(list)
            for way, found in pairs({
                list = list:Item(0), queue = queue:Dequeue(), dictionary = dictionary:Item(thing),
                array = list:ToArray()[1], walk = select(2, walk(state)),
            }) do assert(found == thing, name .. " from " .. way) end
            assert(set:Add(thing) and not set:Add(thing) and set:Contains(thing) and set:Remove(thing), name)
            assert(list:Remove(thing) and list.Count == 0, name)
        end
        Engine.SceneObject.Find("Ship"):DestroyNow()
    )lua",
            "things");
    // The script destroyed the ship as its last act, and lua still exists here, as it goes only at
    // the end of the scope.
    Objects::Sweep();
}

TEST(ContainerScripts, OutliveTheirKeys)
{
    LuaEnvironment lua;
    // The ship is put in before Goa, so the walk must get past the destroyed key to set seen to
    // "Goa2". Both containers must still find the ship in order to remove it, and the emptied set
    // must not take nil for it.
    lua.Run(R"lua(
        local ship = Engine.SceneObject("Ship")
        local ports = Quillmark.Generic.CDictionary()
        ports:Add(ship, 1)
        ports:Add("Goa", 2)
        local fleet = Quillmark.Generic.CHashSet()
        fleet:Add(ship)
        ship:DestroyNow()
        for key, value in pairs(ports) do seen = key .. value end -- a nil key would end the loop too early
        assert(seen == "Goa2")
        assert(ports:Remove(ship) and fleet:Remove(ship) and fleet.Count == 0 and not fleet:Contains(nil))
    )lua",
            "keys");
    Objects::Sweep();
}
