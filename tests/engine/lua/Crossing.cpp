/*
 * Runs Lua scripts against described C++ types and checks what crosses between the two: objects,
 * records, containers, functions, errors and modules. The descriptions at namespace scope give
 * scripts their names, such as Test.Ship, and list the members they can reach. Each test of the
 * fixture starts with a new environment and a global called ship; scripts change that ship, and
 * the host then looks at it through Here(), or the other way round. Some tests open a second
 * environment to see what is left when it closes.
 */
#include "engine/core/Describe.h"
#include "engine/core/Maths.h"
#include "engine/lua/LuaEnvironment.h"

#include "tests/support/Console.h"

#include <gtest/gtest.h>
#include <lua.hpp>

using namespace Engine;

namespace
{
enum class EMood : uint8_t
{
    CALM,
    WILD,
};

// Described with a constructor, so scripts can make one with Test.Cargo(). It is held by value, in
// a list and by shared pointer, which lets the tests tell a part of a ship from a thing of its
// own.
struct Cargo
{
    std::string Goods;
    int Weight = 0;
    std::vector<int> Crates;
};

// Described without a constructor; here the host makes it and scripts only reach it through a
// ship.
struct Anchor
{
    int Weight = 0;
};

// Offers the shapes of member the binding has to cope with: overloads, references, pointers,
// statics, results through parameters, callbacks and containers. Many methods answer with a text
// or number that tells which overload ran or what arrived.
class Ship : public Object
{
public:
    explicit Ship(std::string aName) : mName(std::move(aName)) {}
    // Scripts that call Test.Ship("Vesper") end up here, since the description names this function
    // as the maker.
    static Ship *Make(std::string aName) { return New<Ship>(std::move(aName)); }

    const std::string &Name() const override { return mName; }
    void SetName(std::string aName) override { mName = std::move(aName); }

    float Speed() const { return mSpeed; }
    void SetSpeed(float aSpeed) { mSpeed = aSpeed; }
    const std::vector<std::string> &Crew() const { return mCrew; }

    // Adds to the weight and returns the total, whereas the overload for text replaces the goods,
    // so the result shows which one was chosen.
    int Load(int aWeight) { return Hold.Weight += aWeight; }
    std::string Load(const std::string &aGoods) { return Hold.Goods = aGoods; }
    // The text written to the last parameter reaches scripts as a second result: arrived, report =
    // ship:Sail(to, mood).
    bool Sail(const Vector3 &aTo, EMood aMood, std::string &aReport)
    {
        aReport = aMood == EMood::WILD ? "wild" : "calm";
        return aTo.x > 0;
    }
    void Sink() { throw std::runtime_error("she will not sink"); }
    // Takes a reference, so nil and ended ships must be refused before the call; Follow takes a
    // pointer and accepts both as none.
    void Meet(Ship &aOther) { Friend = &aOther; }
    void Follow(Ship *aOther) { Friend = aOther; }
    void Steer(EMood aMood) { Mood = aMood; }
    int Count(const std::vector<std::string> &aCrew) { return int(aCrew.size()); }
    std::string Take(int aCount) { return "int " + std::to_string(aCount); }
    std::string Take(const std::string &aText) { return "text " + aText; }
    std::string Take(bool aFlag) { return aFlag ? "true" : "false"; }
    std::string Take() { return "nothing"; }
    std::string Hail(const std::string &aName) { return "name " + aName; }
    std::string Hail(const Value &aOther) { return "other " + aOther.ToText(); }
    static std::string Signal(const std::string &aFlag, bool aAtNight) { return aFlag + (aAtNight ? " lit" : ""); }
    // A static function whose first parameter is a ship, so ship:Fleet(2) can pass the ship itself
    // and give 2 + 1 = 3.
    static int Fleet(Ship *aShip, int aMore) { return aMore + (aShip ? 1 : 0); }
    static Cargo Crate(int aWeight) { return {"crate", aWeight, {}}; }
    // Calls back at once with 7; a script that multiplies by 6 leaves 42 in Answer.
    void Call(const Delegate<int(int)> &aWhom) { Answer = aWhom(7); }
    // Rest holds all further arguments, nil among them and at the end. With "-" as the gap, the
    // arguments "a", nil, 2, nil become "a-", "-", "2-" and "-", together "a--2--".
    std::string Hoist(const std::string &aGap, const Rest &aFlags)
    {
        std::string flags;
        for (const Value &flag : aFlags) flags += flag.ToText() + aGap;
        return flags;
    }

    // Does not keep the other ship alive; after that one ends, scripts read nil here.
    Ref<Ship> Friend;
    Cargo Hold;
    std::vector<Cargo> Boats;
    std::map<std::string, int> Log;
    std::shared_ptr<Cargo> Treasure;
    std::shared_ptr<Anchor> Bower;
    Delegate<void(int, Ship *)> Arrived;
    Vector3 Place{1, 2, 3};
    Value Anything;
    Bytes Flags;
    EMood Mood = EMood::CALM;
    int Answer = 0;

    // Shared by all ships and kept between tests, which is why the fixture sets it to 0.
    static inline int Built = 0;
    // Computed from Built, so scripts see a static property with no field behind it: Built = 1
    // reads as 10, and writing 20 makes Built 2.
    static int Docks() { return Built * 10; }
    static void SetDocks(int aDocks) { Built = aDocks / 10; }

private:
    std::string mName;
    float mSpeed = 1.5f;
    std::vector<std::string> mCrew{"Ada", "Bo"};
};

// Spelling out the pointer's type picks one overload of Take; as constants the pointers can then
// be template arguments of the description.
template <class... Args>
using Taking = std::string (Ship::*)(Args...);
constexpr Taking<int> TAKE_INT = &Ship::Take;
constexpr Taking<const std::string &> TAKE_TEXT = &Ship::Take;
constexpr Taking<bool> TAKE_BOOL = &Ship::Take;
constexpr Taking<> TAKE_NOTHING = &Ship::Take;

const auto mood = Describe<EMood>("Test.EMood").Members<EMood::CALM, EMood::WILD>();
const auto cargo =
    Describe<Cargo>("Test.Cargo").Constructor<>().Members<&Cargo::Goods, &Cargo::Weight, &Cargo::Crates>();
const auto anchor = Describe<Anchor>("Test.Anchor").Members<&Anchor::Weight>();
// A property with a getter alone can only be read, as Crew; with a setter it can be written too.
// Overloads listed under one name are chosen between at each call by the arguments given.
const auto ship = Describe<Ship, Object>("Test.Ship")
                      .MadeBy<&Ship::Make>()
                      .Property<&Ship::Speed, &Ship::SetSpeed>()
                      .Property<&Ship::Crew>()
                      .Property<&Ship::Docks, &Ship::SetDocks>()
                      .Members<TAKE_INT, TAKE_TEXT, TAKE_BOOL, TAKE_NOTHING, &Ship::Follow, &Ship::Steer, &Ship::Count,
                               &Ship::Signal, &Ship::Fleet, &Ship::Crate>()
                      .Members<static_cast<std::string (Ship::*)(const std::string &)>(&Ship::Hail),
                               static_cast<std::string (Ship::*)(const Value &)>(&Ship::Hail)>()
                      .Members<static_cast<int (Ship::*)(int)>(&Ship::Load),
                               static_cast<std::string (Ship::*)(const std::string &)>(&Ship::Load), &Ship::Sail,
                               &Ship::Sink, &Ship::Meet, &Ship::Call, &Ship::Friend, &Ship::Hold, &Ship::Boats,
                               &Ship::Log, &Ship::Treasure, &Ship::Bower, &Ship::Hoist, &Ship::Arrived, &Ship::Place,
                               &Ship::Anything, &Ship::Flags, &Ship::Mood, &Ship::Answer, &Ship::Built>();

// Gives each test its own environment with a ship in it. The destructor's body runs before the
// members go, so the environment is still open when Here() looks the ship up for the last time.
class LuaCrossing : public testing::Test
{
protected:
    LuaCrossing()
    {
        Ship::Built = 0;
        mLua.Run(R"lua(ship = Test.Ship("Vesper"))lua", "start");
    }
    ~LuaCrossing() override
    {
        DestroyNow(Ref<Ship>(Here()));
        Objects::Sweep();
    }

    // The cast is unchecked: scripts must leave a Test.Ship in the global called ship, or the
    // tests and the destructor go wrong.
    Ship *Here() { return static_cast<Ship *>(mLua.Globals().Get<Ref<Object>>("ship").Get()); }

    LuaEnvironment mLua;
};
}

TEST_F(LuaCrossing, ScriptsUseObjectsLikeTables)
{
    // Fields that are records or lists are reached in place, so writing to ship.Hold.Crates
    // changes the ship, while a vector is copied: place.x = 100 leaves Place at (1, 2, 3) + (2, 2,
    // 2) = (3, 4, 5). Its length is about 7.07, just above the 7 asked for. Docks goes from 10 to
    // 20 because Built was raised to 1 first.
    mLua.Run(R"lua(
        assert(ship.Name == "Vesper" and tostring(ship) == "Vesper (Test.Ship)")
        ship.Speed = ship.Speed * 2
        assert(ship.Speed == 3 and ship.Nothing == nil)

        assert(ship:Load(5) == 5 and ship:Load("tea") == "tea" and ship.Hold.Weight == 5)
        ship.Hold.Weight = 8            -- the record itself, not a copy
        ship.Hold.Crates = {1, 2}
        ship.Hold.Crates[3] = 30
        assert(#ship.Hold.Crates == 3 and ship.Hold == ship.Hold)

        local arrived, report = ship:Sail(Engine.Vector3(1, 0, 0), Test.EMood.WILD)
        assert(arrived == true and report == "wild")

        local other = Test.Ship("Hesper")
        ship:Meet(other)
        assert(ship.Friend == other and ship.Friend ~= ship)
        ship.Friend = nil
        assert(ship.Friend == nil)
        other:Meet(ship)

        ship.Place = ship.Place + Engine.Vector3(1, 1, 1) * 2
        local place = ship.Place
        place.x = 100                   -- vectors are values
        assert(ship.Place == Engine.Vector3(3, 4, 5) and ship.Place:Length() > 7)

        Test.Ship.Built = Test.Ship.Built + 1
        Test.Ship.Docks = Test.Ship.Docks + 10
        assert(Test.Ship.Docks == 20 and ship.Docks == 20)
        assert(not getmetatable(Test.Ship) and not getmetatable(ship))
        ship.Built = 2
        ship.Flags = "a\0b"
        assert(#ship.Flags == 3)
        ship.Anything = { "kept" }
        assert(ship.Anything[1] == "kept")
        ship.Anything = ship.Hold.Crates
        assert(#ship.Anything == 3 and ship.Anything[3] == 30)
        ship.Anything = print
        assert(ship.Anything == print)
        ship.Anything = place
        place = ship.Anything
        place.x = 0
        assert(ship.Anything.x == 100)

        assert(ship:Hoist("-") == "" and ship:Hoist("-", "a", nil, 2, nil) == "a--2--")
    )lua",
             "objects");
    EXPECT_EQ(Here()->Speed(), 3);
    // Load made it 5 and the write through ship.Hold then made it 8.
    EXPECT_EQ(Here()->Hold.Weight, 8);
    EXPECT_EQ(Here()->Hold.Crates, (std::vector{1, 2, 30}));
    // The zero byte in the middle has to survive, so the length cannot come from a terminator.
    EXPECT_EQ(Here()->Flags, (Bytes{'a', 0, 'b'}));
    EXPECT_EQ(Ship::Built, 2);
}

TEST_F(LuaCrossing, HostContainersStayAlive)
{
    // The map is walked in the order of its keys while it changes: calm, days, fog and ice are
    // there, hail is added during fog and sorts before ice, so it is still met. An item taken from
    // a list is found again by its place: crates works after a hundred insertions have moved the
    // list, but second fails once its item is removed. Lists take copies of boat, while Treasure
    // shares it.
    mLua.Run(R"lua(
        ship.Log.days = 3
        ship.Log["storms"] = 1
        ship.Log.storms = nil
        for key, value in pairs(ship.Log) do assert(key == "days" and value == 3) end
        assert(#ship.Log == 1)
        for _, name in ipairs({ "calm", "fog", "ice" }) do ship.Log[name] = 1 end
        local seen = ""
        for key in pairs(ship.Log) do   -- one that goes, and another that comes meanwhile
            seen = seen .. key .. " "
            ship.Log[key] = nil
            if key == "fog" then ship.Log.hail = 1 end
        end
        assert(seen == "calm days fog hail ice " and #ship.Log == 0)

        local boat = Test.Cargo()
        boat.Goods = "rope"
        ship.Boats[1] = boat
        table.insert(ship.Boats, boat)
        ship.Boats[2].Weight = 4        -- an item in its place
        local second = ship.Boats[2]
        table.remove(ship.Boats)
        assert(#ship.Boats == 1 and not pcall(function() return second.Weight end))

        local crates = ship.Boats[1].Crates
        for _ = 1, 100 do table.insert(ship.Boats, boat) end
        crates[1] = 7                   -- also when the list has moved
        assert(ship.Boats[1].Crates[1] == 7)
        while #ship.Boats > 1 do table.remove(ship.Boats) end

        ship.Treasure = boat            -- shared with the script
        boat.Weight = 9
        assert(ship.Treasure == boat)
        for i, name in pairs(ship.Crew) do assert(name == ({ "Ada", "Bo" })[i]) end
    )lua",
             "containers");
    // Written through the script's own boat after it had been handed over, so both sides hold the
    // same record.
    EXPECT_EQ(Here()->Treasure->Weight, 9);
    EXPECT_EQ(Here()->Boats[0].Goods, "rope");
}

TEST_F(LuaCrossing, FunctionsCrossBothWaysAndStayEqual)
{
    const ExpectedLine slip("Add was given no function: is its name right? (functions:6)");
    // The first call is heard by both functions as "1Vesper" and 1, the second only by the one
    // that was not removed. A function read from Arrived stays what it was when Arrived is written
    // again, so before does not lead back into the function that calls it.
    mLua.Run(R"lua(
        heard = {}
        function listener(port, who) heard[#heard + 1] = port .. who.Name end
        assert(ship.Arrived == nil)     -- so that scripts can ask whether it is set
        ship.Arrived = listener
        ship.Arrived:Add(listenr)
        ship.Arrived:Add(function(port) heard[#heard + 1] = port end)
        ship.Arrived(1, ship)
        ship.Arrived:Remove(listener)
        ship.Arrived:Remove(listener)   -- no longer there
        ship.Arrived(2, ship)
        local before = ship.Arrived     -- as it is, whatever is written there
        ship.Arrived = function(port, who)
            before(port, who)
            heard[#heard + 1] = "then"
        end
        ship:Call(function(number) return number * 6 end)
    )lua",
             "functions");
    // Called from the host, this runs the function kept in before, which adds 3, and then adds
    // "then".
    Here()->Arrived(3, Here());
    mLua.Run(R"lua(assert(table.concat(heard, " ") == "1Vesper 1 2 3 then"))lua", "check");
    EXPECT_EQ(Here()->Answer, 42);
}

TEST_F(LuaCrossing, CallbacksThatCallTheOneBeforeEndWithTheirPage)
{
    Here()->Arrived = [](int, Ship *) {};
    // Each page holds functions that refer back to the page, through both Lua and the host, and
    // only the weak table alive tells whether one is left. Every new callback calls the one before
    // it, so the three calls add 1, then 1 + 2, then 1 + 2 + 3, which makes 10.
    mLua.Run(R"lua(
        alive = setmetatable({}, { __mode = "k" })
        heard = 0
        for number = 1, 3 do
            local page = {}
            alive[page] = true
            ship.Arrived:Add(function() page.port = number end)
            page.before = ship.Arrived          -- the host's function with one, two and three others
            page.before:Add(function() heard = heard + page.port end)
            ship.Arrived = function(port, who) page.before(port, who) end
            page.same = ship.Arrived            -- a single one
            assert(page.same == ship.Arrived and page.same ~= page.before)
            ship.Arrived(1, ship)
        end
        ship.Arrived = nil
    )lua",
             "pages");
    // Lua frees an object with a finalizer only in a collection after the one that ran it, so one
    // pass may not be enough.
    for (int i = 0; i < 2; ++i) mLua.CollectGarbage();
    mLua.Run("assert(heard == 10 and next(alive) == nil)", "check");
}

TEST_F(LuaCrossing, CallbacksTakeTablesAndOtherCallbacks)
{
    mLua.Run(R"lua(
        function ask(question, answer) answer(question.number + 1, ship) end
        function inRoutine(callback) return coroutine.wrap(function() return callback(20) end)() end
    )lua",
             "callbacks");
    // The script's function is called from the host with a table and a C++ function, which the
    // script calls in turn: 4 + 1 = 5. The answer would be -1 if the ship came back as another
    // object.
    const auto ask = mLua.Globals().Get<Delegate<void(LuaTable, Delegate<void(int, Ship *)>)>>("ask");
    LuaTable question = mLua.NewTable();
    question.Set("number", 4);
    int answer = 0;
    ask(question, [&](int aNumber, Ship *aShip) { answer = aShip == Here() ? aNumber : -1; });
    EXPECT_EQ(answer, 5);

    // A table that was never made counts as nil, so setting it leaves no such global.
    const LuaTable none;
    mLua.Globals().Set("none", Value::From(TypeOf<LuaTable>(), &none));
    EXPECT_FALSE(mLua.Globals().Has("none"));

    // From a script's routine through the host back into the script.
    const auto twice = mLua.Globals().Get<Delegate<int(Delegate<int(int)>)>>("inRoutine");
    mLua.Run("function double(n) return n * 2 end", "double");
    // The callback runs while the script's coroutine is active, and it looks up and calls another
    // Lua function from there: 20 * 2 = 40.
    EXPECT_EQ(twice([&](int aNumber) { return mLua.Globals().Get<Delegate<int(int)>>("double")(aNumber); }), 40);
}

TEST_F(LuaCrossing, ScriptsNeedNotBeExact)
{
    // Lets scripts end an object while they still hold it, which the lines on gone need.
    mLua.Globals().Set("destroy", Delegate<void(Object *)>([](Object *aObject) { DestroyNow(aObject); }));
    // Numbers become text without a needless ".0", so 12 / 3, a float in Lua, gives "4". Turned
    // into whole ones they are cut towards zero: 57.9 gives 57 and -57.9 gives -57, unlike Value,
    // which rounds. 1 << 40 does not fit an int, so Take falls back to the overload for text. With
    // a colon on a static, the thing before it is passed only where the first parameter can take
    // it: Fleet gets the ship, Signal does not. The helper raises its error at level 2, which
    // names the line of the failed check.
    mLua.Run(R"lua(
        local function check(got, expected)
            if got ~= expected then error(("%s, not %s"):format(got, expected), 2) end
        end

        ship.Name = nil                         -- what is absent is empty, 0 or false
        check(ship.Name, "")
        ship.Speed = nil
        check(ship.Speed, 0)
        check(ship:Count(), 0)
        check(ship:Count({ "Ada", nil, "Cy" }), 3)
        check(ship.Signal(), "")
        ship.Name = 57
        check(ship.Name, "57")
        ship.Speed = 0.1                        -- a float, of which Lua has more digits
        for number, text in pairs({ [12 / 3 + 0.5] = "4.5", [ship.Speed] = "0.1", [0.1 + 0.2] = "0.3", [1 / 3] = "0.33333333333333",
                                    [1234567.25] = "1234567.25", [-0.00001] = "-0.00001", [1e300] = "1e+300" }) do
            ship.Name = number
            check(ship.Name, text)
        end
        for _, number in ipairs({ 12 / 3, 1e15, -0.0 }) do
            ship.Name = number
            check(ship.Name, ("%d"):format(number))
        end

        ship.Answer = 57.9                      -- numbers are cut to whole ones
        check(ship.Answer, 57)
        ship.Answer = -57.9
        check(ship.Answer, -57)
        check(ship.Signal("red", 1), "red lit") -- what is true for Lua is true
        check(ship.Signal("red", ship), "red lit")

        check(ship:Take(7.5), "int 7")          -- overloads go by what fits best
        check(ship:Take("7"), "text 7")
        check(ship:Take(1 << 40), "text 1099511627776")
        check(ship:Take(true), "true")
        check(ship:Take(), "nothing")
        check(ship:Take("more", "than", "wanted"), "text more")
        check(ship:Hail(5), "name 5")
        check(ship:Hail(nil), "other ")         -- nothing is no text where something else takes it
        check(ship:Hail(), "other ")
        check(Engine.Vector3(1, 2), Engine.Vector3(1, 2, 0))

        check(Test.Ship:Signal("red"), "red")   -- statics with a colon, on the class or on a thing
        check(ship:Signal("red"), "red")
        check(Test.Ship.Fleet(ship, 2), 3)
        check(Test.Ship:Fleet(ship, 2), 3)
        check(ship:Fleet(2), 3)

        ship.Treasure = Test.Ship.Crate(3)      -- what a function gave can be kept by others
        ship.Treasure.Weight = 4
        check(ship.Treasure.Weight, 4)
        ship.Hold.Weight = 9
        ship.Treasure = ship.Hold
        check(ship.Treasure.Weight, 9)

        local gone = Test.Ship("Gone")
        destroy(gone)
        ship:Follow(gone)                       -- an ended object is none
        check(ship.Friend, nil)
        destroy(gone)
        check(Engine.Vector3() == ship, false)

        for _, answer in ipairs({ 6.5, "6" }) do
            ship:Call(function() return answer end)
            check(ship.Answer, 6)
        end
        ship.Arrived = function() return true, "nobody", {} end -- nobody wants it
        ship.Arrived(1, ship)
    )lua",
             "loose");
}

TEST_F(LuaCrossing, WhatIsWrongIsSaidClearly)
{
    // Pairs of a script and a part of the error it must raise. They run in this order in one
    // environment: the case that makes and destroys gone leaves it behind for the next one. The
    // text for 0/0 stops before the number, because platforms print it differently. The last cases
    // fetch metatables through the debug library and call their functions with things of the wrong
    // type.
    const std::pair<const char *, const char *> cases[] = {
        {"ship.Speed = 'fast'", "Speed: argument 1 must be a number, not a string"},
        {"ship.Speeed = 1", "Test.Ship has no field \"Speeed\" to write"},
        {"ship.Crew = {}", "Test.Ship.Crew can only be read"},
        {"ship.Crew[1] = 'Cy'", "this can only be read"},
        {"ship.Mood = 300", "Test.Ship.Mood must be one of Test.EMood, not 300"},
        {"ship:Steer(2)", "Steer: argument 1 must be one of Test.EMood, not 2"},
        {"ship:Steer()", "Steer: argument 1 must be one of Test.EMood, not nothing"},
        {"ship.Answer = 1 << 31", "Test.Ship.Answer must be a whole number of 32 bits, not 2147483648"},
        {"ship.Answer = 0/0", "Test.Ship.Answer must be a whole number of 32 bits, not "},
        {"ship.Name = {}", "Name: argument 1 must be a string, not a table"},
        {"ship.Load(5)", "Test.Ship.Load was called on 5: is it written with a colon?"},
        {"ship.Destroy()", "Engine.Object.Destroy was called on nothing: is it written with a colon?"},
        {"return Engine.Vector3('north', 2, 3)", "Engine.Vector3 can't be called with (a string, 2, 3)"},
        {"return Engine.Vector3() * ship.Sped", "__mul can't be called with (an Engine.Vector3, nothing)"},
        {"return Engine.Vector3() / ship.Sped", "__div can't be called with (an Engine.Vector3, nothing)"},
        {"ship.Crew[nil] = 'Cy'", "this can only be read"},
        {"ship.Log[nil] = 1", "a key must be a string, not nothing"},
        {"ship:Load({})", "Load can't be called with (a table)"},
        {"ship:Meet(nil)", "Meet: argument 1 must be a Test.Ship, not nothing"},
        {"ship:Meet(Test.Cargo())", "Meet: argument 1 must be a Test.Ship, not a Test.Cargo"},
        {"ship:Sink()", "she will not sink"},
        {"Test.EMood()", "Test.EMood can't be made by scripts"},
        {"ship.Hold.Crates = {1, 'two'}", "Test.Cargo.Crates must be a list"},
        {"ship:Call(function() return 'x' end)", "a Lua function gave a string in place of a whole number of 32 bits"},
        {"ship:Call(function() error('deep') end)", "deep"},
        {"gone = Test.Ship('Gone'); destroy(gone); return gone.Speed", "this Test.Ship has ended"},
        {"ship:Meet(gone)", "must be a Test.Ship, not an ended Test.Ship"},
        {"local x = debug.getmetatable(ship).__index('text', 'Speed')", "Test.Ship.Speed was called on a string"},
        {"debug.getmetatable(ship).__newindex(Test.Cargo(), 'Speed', 1)", "Test.Ship.Speed was called on a Test.Cargo"},
        {"debug.getmetatable(ship).__newindex('text', 'Speeed', 1)", "object expected, got string"},
        {"debug.getmetatable(ship).__tostring(io.stdout)", "object expected, got FILE*"},
        {"debug.getmetatable(Test.Ship).__index('text', 'Signal')", "table expected, got string"},
    };
    mLua.Globals().Set("destroy", Delegate<void(Object *)>([](Object *aObject) { DestroyNow(aObject); }));
    // The try block is the whole body of the loop, so one case that fails does not keep the others
    // from running.
    for (const auto &[script, message] : cases) try
        {
            mLua.Run(script, "case.lua");
            // Reached only if the script raised no error.
            ADD_FAILURE() << script << " was let pass";
        }
        catch (const LuaError &error)
        {
            EXPECT_NE(std::string(error.what()).find(message), std::string::npos) << script << "\n" << error.what();
            EXPECT_EQ(std::string(error.what()).find("case.lua:1:"), 0u) << script << "\n" << error.what();
        }
}

TEST_F(LuaCrossing, WhatTheHostKeepsOutlivesItsEnvironment)
{
    // The list starts with a function of the host, which must go on working after the script's
    // function beside it has died.
    Delegate<int(int)> function, list = [](int aNumber) { return aNumber + 1; };
    LuaTable table;
    {
        LuaEnvironment other;
        other.Run("function double(n) return n * 2 end  t = { a = { b = 5 } }", "other");
        function = other.Globals().Get<Delegate<int(int)>>("double");
        table = other.Globals().Get<LuaTable>("t");
        // Fetching the same function twice gives equal delegates, though each came from a lookup
        // of its own.
        EXPECT_EQ(function, other.Globals().Get<Delegate<int(int)>>("double"));
        EXPECT_FALSE(other.Globals().Get<Delegate<int(int)>>("missing"));
        EXPECT_EQ(function(4), 8);
        list += function;
        // A list returns the result of its last function: the host's gives 5, then double gives 8.
        EXPECT_EQ(list(4), 8);
        EXPECT_EQ(table.Get<int>("a.b"), 5);
        // A name with dots is a path, and the missing table c is made on the way. The next line
        // sees it from the globals, so the host holds the script's table itself and no copy.
        table.Set("c.d", 6);
        EXPECT_EQ(other.Globals().Get<int>("t.c.d"), 6);
    }
    EXPECT_EQ(list(4), 5) << "lists pass over it without a word";
    // Adding is the moment when the dead function is removed, so only functions of the host
    // remain.
    list += [](int) { return 6; };
    EXPECT_TRUE(function.IsGone() && !list.HasFunctions()) << "and drop it";
    // Has to exist before the call it waits for. Called directly, a dead function says so and
    // returns 0, whereas the list above stayed silent.
    ExpectedLine line("a Lua function was called after its environment had been closed");
    EXPECT_EQ(function(4), 0);
    // The handle of a closed environment counts as no table, and reading from it gives the
    // default.
    EXPECT_FALSE(table);
    EXPECT_EQ(table.Get<int>("a.b"), 0);
}

TEST_F(LuaCrossing, WhatScriptsShareEndsWithThem)
{
    // This copy and the ship's field are the two owners expected at the end.
    const auto bower = Here()->Bower = std::make_shared<Anchor>();
    {
        LuaEnvironment other;
        // The same ship is now known to two environments, while the function set below belongs to
        // the inner one alone.
        other.Globals().Set("ship", Here());
        other.Run("ship.Bower.Weight = 5  function ship.Arrived() end  assert(ship.Arrived)", "other");
    }
    // The delegate in the ship outlasts the script's function, and to another environment it must
    // look unset.
    mLua.Run("assert(ship.Arrived == nil)", "test");
    EXPECT_EQ(bower->Weight, 5);
    // A third owner would mean that the closed environment had not let go of the anchor.
    EXPECT_EQ(bower.use_count(), 2);
}

TEST_F(LuaCrossing, TellsHowMuchOfTheHostScriptsHold)
{
    Here()->Treasure = std::make_shared<Cargo>();
    // The ship is already counted here, as the fixture's script holds it.
    const size_t before = mLua.HostObjects();
    mLua.Run("found = {ship, ship.Treasure, ship.Treasure, ship.Hold, Test.Ship('Hesper')}", "test");
    // The two are the treasure, counted once though it was asked for twice, and the new ship
    // Hesper.
    EXPECT_EQ(mLua.HostObjects(), before + 2); // a part of a ship is no thing of its own
    // Gives the ship a global name, under which the host can fetch and destroy it.
    mLua.Run("hesper = found[5]", "test");
    DestroyNow(mLua.Globals().Get<Ref<Object>>("hesper"));
    mLua.Run("found, hesper = nil", "test");
    mLua.CollectGarbage();
    // The destroyed ship is no longer counted either, once scripts have dropped it and a
    // collection has run.
    EXPECT_EQ(mLua.HostObjects(), before);
}

TEST_F(LuaCrossing, RequireAsksTheHost)
{
    // The loader may rewrite the name it is given, and errors then use the new one: Game.Broken is
    // reported as Game/Broken. Returning nothing means that it has no such module.
    mLua.AddLoader(
        [](std::string &aName) -> std::optional<Bytes>
        {
            std::replace(aName.begin(), aName.end(), '.', '/');
            // The three bytes in front are the UTF-8 byte order mark, which Lua's parser does not
            // accept in a buffer, so it has to be skipped before the source is compiled.
            const std::string source = aName == "Game/Sea" ? "\xEF\xBB\xBFreturn { depth = 40 }" : "x = = 1";
            if (aName == "Game/None") return std::nullopt;
            return Bytes(source.begin(), source.end());
        });
    // Follows Lua's convention for C functions: push the results, then return how many there are,
    // here the single 7.
    mLua.AddModule("Native", [](lua_State *aState) { return lua_pushinteger(aState, 7), 1; });
    // Lua 5.4's own require returns a second value, which would slip into a call such as
    // f(require(name)) as an extra argument.
    mLua.Run("assert(select('#', require('Game.Sea')) == 1, 'it can be a last argument')", "require");
    mLua.Run("assert(require('Game.Sea').depth == 40 and require('Native') == 7)", "require");
    for (const auto &[module, message] :
         {std::pair("Game.Broken", "Game/Broken:1:"), std::pair("Game.None", "no module 'Game.None'")})
        try
        {
            mLua.Run(std::string("require '") + module + "'", "require");
            ADD_FAILURE();
        }
        catch (const LuaError &error)
        {
            EXPECT_NE(std::string(error.what()).find(message), std::string::npos) << error.what();
            EXPECT_EQ(std::string(error.what()).find("/usr/"), std::string::npos)
                << "the machine's own are not searched";
        }
}
