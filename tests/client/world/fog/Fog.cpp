/*
 * Tests the fog over a map from the scripts' side down to the pixels. Lua lays a fog through
 * MistyLogic and sends ships or revealers into it; frames then go by while another thread works,
 * and the tests wait until MistyCore's answers or the drawn picture come out as expected. The fog
 * hangs on singletons rather than on the fixture, so the fixture disposes of it and waits for its
 * assets before its package goes. Lua globals such as `ship` carry over from one script of a test
 * to the next.
 */
#include "client/world/fog/MistyCore.h"
#include "client/world/fog/MistyLogic.h"
#include "engine/core/Files.h"
#include "tests/client/assets/Shop.h"
#include "tests/client/ui/ScriptDesk.h"
#include "tests/support/Console.h"
#include "tests/support/WaitUntil.h"

#include <random>

using namespace Engine;
using Quillmark::Game::Adventure::MistyCore;
using Quillmark::Game::Adventure::MistyLogic;

namespace
{
class Package : public Shop
{
public:
    Package()
    {
        // The template and the mesh come from the content folder, but the material and shader are
        // written here, so that a pixel's colour gives the fog's own numbers. A _BlendFactor of 0
        // shows the texture's red and green, 1 its blue and alpha, and what lies between fades
        // from one pair to the other.
        const auto read = [](const std::string &aFile)
        { return Files::ReadText(Source("content/Assets/GameResources/Chart/" + aFile)); };
        // Red is what is seen, green what has been.
        Pack({{"Chart/Fog.objtpl", read("Fog.objtpl")},
              {"Chart/fog.gltf", read("fog.gltf")},
              {"Chart/fog.mat", R"({ "type": "Engine.Material", "Shader": "Assets/GameResources/Chart/fog.shader",
                                     "TwoSided": true })"},
              {"Chart/fog.shader", R"(#pragma queue 3000
                                      #pragma property float _BlendFactor
                                      #pragma fragment
                                      void main()
                                      {
                                          vec4 fog = texture(_MainTex, uv);
                                          result = vec4(mix(fog.rg, fog.ba, _BlendFactor), 0, 1);
                                      })"}});
        Begin();
    }
    using Shop::Held, Shop::RunUntil;
    // GoogleTest wants a body here before an object can be made; the package is a member of a
    // fixture and is not run as a test.
    void TestBody() override {}
};

/// A world of 400 x 200 units around (100, 0), a pixel each, with fog over it.
class Fog : public ScriptDesk
{
protected:
    Fog()
    {
        SortingLayer::SetNames({"UINormal"});
        // With a camera 200 units high around x = 100, the picture spans x from -100 to 300 and y
        // from -100 to 100. A place's pixel is therefore the place plus 100 both ways: (60, 30) is
        // seen at (160, 130).
        mSurface->Resize(400, 200);
        AddCamera({100, 0, -10})->Height = 200;
        // `lay` starts a fog of 400 x 200 units unless told otherwise, and may be called again
        // over an older one. `sail` leaves a ship with a radius in the fog's care and returns it,
        // so that a test can move or destroy it.
        Run(R"(Misty = Quillmark.Game.Adventure
               logic, core = Misty.MistyLogic.Instance, Misty.MistyCore.Instance
               map = Engine.SceneObject("Map").Transform
               V = Engine.Vector3
               function lay(explored, width, height)
                   logic:Init(nil, map, "Chart/Fog.objtpl", V(100, 0, 0), width or 400, height or 200, 1, 20, explored)
               end
               function sail(x, y, radius)
                   local ship = Engine.SceneObject("Ship")
                   ship.Transform.Position = V(x, y, 0)
                   ship:Add(Misty.CharactorRadius).Radius = radius
                   logic:AddCharactor(ship)
                   return ship
               end)");
    }
    ~Fog() override
    {
        // The order matters: the fog must let go of its template before anyone can wait for it,
        // and mPackage is destroyed only after this body has ended.
        MistyLogic::Instance().Dispose();
        SortingLayer::SetNames({});
        EXPECT_TRUE(Package::RunUntil([] { return Package::Held() == 0; })) << "its template is given back";
    }

    /// Lets time go by, and the other thread work, until it comes true.
    static bool Until(const std::function<bool()> &aCame)
    {
        // One step goes by before the first question, so that a condition which already holds
        // still has to outlast a frame after the change.
        Frame::Run(0.1);
        return WaitUntil(aCame, [] { Frame::Run(0.1); });
    }
    static bool IsVisible(const Vector3 &aPlace) { return MistyCore::Instance()->IsVisible(aPlace); }
    static bool Is(const std::string &aCondition)
    {
        // The answer travels through a Lua global, so a script must not use `answer` for anything
        // of its own.
        Run("answer = " + aCondition);
        return Lua().Globals().Get<bool>("answer");
    }

private:
    const Package mPackage;
};
}

// Compares two ways of asking about the same fog, the answers to scripts and the drawn picture,
// for maps as large as the view, smaller, and narrow ones.
TEST_F(Fog, AnswersAsItsPictureShows)
{
    for (const auto &[width, height] : {std::pair(400, 200), {300, 150}, {100, 200}})
    {
        SCOPED_TRACE(testing::Message() << width << " x " << height);
        Run("lay({ V(60, 30, 0), V(120, -50, 0) }, " + std::to_string(width) + ", " + std::to_string(height) + ")");
        Run("ship = sail(90, 10, 15)");
        // The first place was only explored beforehand, so it must not count as visible while the
        // ship's own place does.
        EXPECT_TRUE(Until([] { return IsVisible({90, 10, 0}) && !IsVisible({60, 30, 0}); }));
        Run("ship.Transform.Position = V(110, -20, 0); logic:Update(0)");
        EXPECT_TRUE(Until([] { return IsVisible({110, -20, 0}) && !IsVisible({90, 10, 0}); }));

        int32_t visible = 0, explored = 0;
        std::string wrong;
        // Counts and complaints start anew with each try, since the picture may still be fading
        // during the early ones; what remains is the last try's. The fixed seed asks about the
        // same 4000 places each time.
        const auto agrees = [&]
        {
            wrong.clear();
            visible = explored = 0;
            const Picture picture = mSurface->Read();
            std::mt19937 random(3);
            for (int32_t i = 0; i < 4000; ++i)
            {
                // Gives the middle of a unit within the map: for 400 the values run from -199.5 to
                // 199.5, which puts x between -99.5 and 299.5 and so on pixels 0 to 399. The
                // remainder is taken unsigned and made signed before half the size is subtracted.
                const auto within = [&](int32_t aSize)
                { return float(int32_t(random() % uint32_t(aSize)) - aSize / 2) + 0.5f; };
                const Vector3 place(100 + within(width), within(height), 0);
                const Pixel pixel = picture.At(int32_t(place.x + 100), int32_t(place.y + 100));
                const auto fits = [](bool aAnswer, uint8_t aSeen) // where it is soft, the card mixes what lies beside
                { return aAnswer == (aSeen > 0) || (aSeen > 0 && aSeen < 100); };
                const MistyCore &fog = *MistyCore::Instance();
                if (!fits(fog.IsVisible(place), pixel.r) || !fits(fog.IsExplored(place), pixel.g))
                    wrong += std::to_string(place.x) + ", " + std::to_string(place.y) + "\n";
                visible += pixel.r > 100;
                explored += pixel.g > 100;
            }
            return wrong.empty();
        };
        EXPECT_TRUE(Until(agrees)) << wrong;
        // Without these an empty picture could agree with answers that are all false. The margin
        // of 50 asks for explored ground beyond what is visible now.
        EXPECT_GT(visible, 50);
        EXPECT_GT(explored, visible + 50);
    }
    Run("logic:Dispose()");
    EXPECT_FALSE(Is("core:IsVisible(ship.Transform.Position) or core:IsExplored(ship.Transform.Position)"));
    EXPECT_TRUE(Is("core.Texture == nil"));
}

// No waiting here: from the first frame on, explored ground must be clear. The second round lays a
// new fog over the first, which must not cloud the place in between.
TEST_F(Fog, ShowsAtOnceWhatIsExplored)
{
    for (int map = 0; map < 2; ++map)
    {
        Run("lay({ V(60, 30, 0) })");
        for (int frame = 0; frame < 30; ++frame)
        {
            Frame::Run(0.02);
            EXPECT_GT(mSurface->Read().At(160, 130).g, 250) << map << ", " << frame;
            std::this_thread::sleep_for(std::chrono::milliseconds(1)); // the other thread works
        }
    }
}

TEST_F(Fog, LiftsForThoseThatAreThere)
{
    struct Case
    {
        const char *Script;
        bool IsVisible;
    };
    // The steps build on each other, so their order is part of the test. A revealer counts once it
    // is added and valid; one restore undoes even a double adding, and making it valid afterwards
    // does not bring it back. The ship is added twice too, yet must leave no light behind when it
    // moves away. A new `lay` forgets the ship until it is added again.
    Run("lay()");
    for (const auto &[script, isVisible] : std::initializer_list<Case>{
             {"one = logic:GetMistyRevealer(); one:SetPosition(V(50, 0, 0)); one:SetRadius(9); one:SetIsValid(true)",
              false},
             {"Misty.MistyCore.AddRevealer(one)", true},
             {"one:SetIsValid(false)", false},
             {"one:SetIsValid(true)", true},
             {"Misty.MistyCore.RemoveRevealer(one); Misty.MistyCore.AddRevealer(one)", true},
             {"Misty.MistyCore.AddRevealer(one); logic:RestoreMistyRevealer(one)", false},
             {"logic:RestoreMistyRevealer(one); one:SetIsValid(true)", false},
             {"assert(logic:GetMistyRevealer() ~= logic:GetMistyRevealer())", false},
             {"ship = sail(50, 0, 9); logic:AddCharactor(ship)", true},
             {"ship.Transform.Position = V(200, 0, 0); logic:Update(0.1)", false},
             {"ship.Transform.Position = V(50, 0, 0); logic:Update(0.1)", true},
             {"ship:Destroy()", true}, // until the fog is told of the time that goes by
             {"logic:Update(0.1)", false},
             {"ship = sail(50, 0, 9)", true},
             {"lay()", false},
             {"logic:AddCharactor(ship)", true},
             {"ship:Get(Misty.CharactorRadius):Destroy()", true},
             {"logic:Update(0.1)", false},
         })
    {
        SCOPED_TRACE(script);
        Run(script);
        EXPECT_TRUE(Until([isVisible] { return IsVisible({50, 0, 0}) == isVisible; }));
    }
}

TEST_F(Fog, LiftsHoweverWideTheMapIs)
{
    for (const int32_t x : {0, 5, 10}) // between pixels of 16 units
    {
        // The explored place lies 50 units left of x and the ship 230 right of it, both within the
        // 400 units the camera shows of the 8000.
        Run("lay({ V(" + std::to_string(x - 50) + ", 0, 0) }, 8000, 4000) sail(" + std::to_string(x + 230) + ", 0, 7)");
        const auto isLifted = [&](int32_t aX)
        {
            constexpr uint8_t CLOUDLESS = 170; // in the sample's fog
            return mSurface->Read().At(100 + aX, 100).g > CLOUDLESS;
        };
        ASSERT_TRUE(Until([&] { return isLifted(x - 50) && isLifted(x + 230); })) << x;
        // Between the two places the clouds must stay, or a fog lifted everywhere would pass.
        EXPECT_FALSE(isLifted(x + 90));
        // The ship's radius is only 7, yet a place 20 units away counts as visible, because the
        // image's pixels are coarser than that; 50 units away is too far.
        const Vector3 ship(float(x + 230), 0, 0), near = ship - Vector3(0, 20, 0), hidden = ship - Vector3(0, 50, 0);
        EXPECT_TRUE(Until([&] { return IsVisible(near); }));
        EXPECT_FALSE(IsVisible(hidden)) << "under clouds";
    }
}

TEST_F(Fog, StaysOffInAWorldWithoutSize)
{
    // Zero, negative, NaN and infinite sizes are refused, and so is 1e-44, which is above zero
    // even as a float. Each follows a working fog, whose texture and child of the map must be gone
    // afterwards, while the callback is still called.
    for (const char *size : {"0, 200", "400, -1", "0/0, 200", "400, 0/0", "1/0, 200", "1e-44, 1e-44"})
    {
        SCOPED_TRACE(size);
        Run("lay()");
        const ExpectedLine refusal("WorldSize can't less and equal than 0.");
        Run("called = false; logic:Init(function() called = true end, map, 'Chart/Fog.objtpl', V(0, 0, 0), " +
            std::string(size) + ", 1, 20)");
        Frame::Run(0.2);
        EXPECT_TRUE(Is("called and core.Texture == nil and map.ChildCount == 0 and not core:IsVisible(V(0, 0, 0))"));
    }
}

TEST_F(Fog, BearsWhateverScriptsDo)
{
    // Puts NaN, infinities, huge, negative and zero numbers into places and radii alike, then nil
    // wherever an object is taken. CreateRender answers nil without a parent, and a render's
    // IsActive follows its owner.
    Run(R"(lay({ V(0/0, 1e30, 0), V(-1e30, 1/0, 0) })
           for _, number in ipairs({ 0/0, 1/0, -1/0, 1e30, -1e30, -1, 0 }) do
               local one = logic:GetMistyRevealer()
               one:SetPosition(V(number, number, number)); one:SetRadius(number); one:SetIsValid(true)
               Misty.MistyCore.AddRevealer(one)
               core:IsVisible(V(number, number, number)); core:IsExplored(V(number, number, number))
               sail(number, 0, number)
           end
           Misty.MistyCore.AddRevealer(nil); Misty.MistyCore.RemoveRevealer(nil)
           logic:AddCharactor(nil); logic:RestoreMistyRevealer(nil); logic:RestoreMistyCharactorRevealer(nil)
           assert(logic:CreateRender(nil, "Chart/Fog.objtpl") == nil)
           second = logic:CreateRender(map, "Chart/Fog.objtpl")
           assert(second.IsActive); second.Owner.Active = false; assert(not second.IsActive)
           second.Owner:Destroy())");
    EXPECT_TRUE(Until([] { return IsVisible({0, 0, 0}); })) << "one of them sees endlessly far";
    // Ever new fog, while the other thread works on the last one.
    for (int32_t i = 0; i < 100; ++i)
    {
        // The periods 3, 5 and 7 mix disposal, destruction of the core's object and extra time in
        // changing ways; round 0 does all three. `core` is fetched anew each round because its
        // object may just have been destroyed.
        Run("lay(); sail(100, 0, 50)");
        Frame::Run(0.11);
        if (i % 3 == 0) Run("logic:Dispose()");
        if (i % 7 == 0) Run("core.Owner:Destroy(); core = nil");
        if (i % 5 == 0) Frame::Run(0.11);
        Run("core = Misty.MistyCore.Instance");
    }
    Run("logic:Dispose(); logic:Dispose()");
}
