/*
 * Draws the sky's clouds and checks one pixel of the picture after a script has run. The fixture
 * hands a cloud texture, a lightning picture and two shaders to Lua as globals, and defines add(),
 * through which the scripts make their clouds. As the cloud texture is a single pixel, the colour
 * seen tells directly of the hour, the lightning or the lack of clouds. Other checks read the
 * material's values, or what is left after destruction.
 */
#include "client/sky/SkyDomeClouds.h"
#include "client/sky/uNimbClouds2DTest.h"
#include "client/sky/uNimbTimeline.h"
#include "engine/render/PixelTexture.h"
#include "tests/client/ui/ScriptDesk.h"
#include "tests/support/Folder.h"

using namespace Engine;

/// A camera that looks at the clouds, and what scripts need to make some.
class Clouds : public ScriptDesk
{
protected:
    Clouds()
    {
        mCamera->FieldOfView = 60;
        mCamera->Transform().SetPosition({3000, 200, -4000});
        mCamera->Transform().SetAngles({-30, 70, 0});
        // Of the sample's clouds: a top, without an edge, thick, and there as soon as there are any.
        Set("cloud", Picture(1, 1, {255, 0, 255, 255}));
        // Two frames side by side, for a sequence of 2 by 1: the left half, frame 0, is dark and
        // the right half, frame 1, is lit.
        Picture frames(16, 1, BLACK);
        for (int32_t x = 8; x < 16; ++x) frames.At(x, 0) = WHITE;
        Set("lightning", frames);
        for (const char *name : {"clouds", "flat-clouds"})
        {
            const std::string file = "content/Assets/GameResources/Sky/" + std::string(name) + ".shader";
            Lua().Globals().Set(name == std::string("clouds") ? "shader" : "flatShader",
                                MaterialOf(Files::ReadText(Source(file)))->Shader.Get());
        }
        // The object sleeps while the component is added and its fields are set, so the component
        // wakes with them. pairs() has no fixed order, so no field may depend on another being set
        // first.
        Run(R"lua(
            function add(class, fields)
                local object = Engine.SceneObject("Clouds")
                object.Active = false
                local made = object:Add(class)
                for name, value in pairs(fields) do made[name] = value end
                object.Active = true
                return made
            end)lua");
    }

    void Set(const std::string &aName, const Picture &aPicture)
    {
        auto *texture = New<PixelTexture>(aName, aPicture);
        Keep(texture);
        Lua().Globals().Set(aName, texture);
    }

    /// What the camera sees after a script.
    Pixel After(const std::string &aScript)
    {
        Run(aScript);
        return Draw().At(200, 200);
    }

    Camera *mCamera = AddCamera();
};

TEST_F(Clouds, DriftInTheColoursOfTheHour)
{
    const auto expect = [&](Pixel aColor, const std::string &aScript) { EXPECT_EQ(After(aScript), aColor) << aScript; };
    // make() takes itself off first, so it runs in one frame only. Gradient and curve go by the
    // hour / 24: 12 gives 0.5, the green key and coverage 1, while 18 gives 0.75, where coverage
    // is down to 0 and the picture black.
    expect(RED, R"lua(
        local C = Engine.Color
        local function make() -- in the midst of a frame, which shows them already
            Engine.Frame.Off(Engine.EPhase.ANIMATION, make)
            clouds = add(SkyDomeClouds, {
                CloudShader = shader, CloudTexture = cloud, CloudSpeed = 100, HeightOffset = 0.25,
                BrightGradientColor = Engine.Gradient({ Engine.GradientKey(0.25, C(1, 0, 0)), Engine.GradientKey(0.5, C(0, 1, 0)) }),
                CovarageT = Engine.AnimationCurve.Linear(0.5, 1, 0.75, 0) })
            material = clouds.CloudMatInstance
        end
        Engine.Frame.On(Engine.EPhase.ANIMATION, make))lua");
    Run("assert(SkyDomeClouds.instance == clouds and material.Floats._HeightOffset == 0.25)");
    expect(GREEN, "clouds.TIME_of_DAY = 12");
    // This holds until the hour or its colours are others.
    expect(BLUE, "material.Colors._Bright = Engine.Color(0, 0, 1)");
    expect(RED, "clouds.BrightGradientColor = Engine.Gradient({ Engine.GradientKey(0, Engine.Color(1, 0, 0)) })");
    expect(BLACK, "Engine.SceneObject('Clock'):Add(uNimbTimeline).Timeline = 18");
    expect(RED, "uNimbTimeline.instance.Timeline = 12");

    SkyDomeClouds::instance->CloudPosition = 0;
    Pass(1);
    // CloudSpeed 100 for one second moves the clouds by -0.1, a thousandth of the speed and
    // backwards.
    EXPECT_NEAR(SkyDomeClouds::instance->CloudPosition, -0.1f, 1e-4f);
    Run("assert(material.Floats._CloudSpeed == clouds.CloudPosition)");
    // That would be a million in one second, where a float moves in steps of 0.0625, so the
    // position has to wrap round to stay below 1.
    SkyDomeClouds::instance->CloudSpeed = 1e9f;
    Pass(1);
    EXPECT_LT(std::abs(SkyDomeClouds::instance->CloudPosition), 1) << "after days, they would only drift by jerks";

    mCamera->FieldOfView = 0;
    expect(BLACK, ""); // they are too far away for one without perspective
}

TEST_F(Clouds, AreLitByLightning)
{
    const std::string light = R"lua(
        clouds:EnableLightState()
        clouds:SetLightMaskTex(lightning)
        clouds:SetLightMaskSequence(2, 1)
        clouds:SetLightColorValue(Engine.Color(0, 0, 1), Engine.Color(0, 1, 0))
        clouds:SetLightValue(2, 0, 1, 1))lua";
    EXPECT_EQ(After("clouds = add(SkyDomeClouds, { CloudShader = shader, CloudTexture = cloud, "
                    "BrightGradientColor = Engine.Gradient({ Engine.GradientKey(0, Engine.Color(1, 0, 0)) }), "
                    "CovarageT = Engine.AnimationCurve.Constant(1) })"),
              RED);
    // Frame 0 is dark and shows the second colour, green. Frame 1 is white and shows the red of
    // the hour with the first colour's blue, hence 255, 0, 255.
    EXPECT_EQ(After(light + " clouds:SetLightMaskID(0)"), GREEN) << "dark beside it";
    EXPECT_EQ(After("clouds:SetLightMaskID(1)"), Pixel(255, 0, 255, 255));
    EXPECT_EQ(After("clouds:DisableLightState()"), RED);
    EXPECT_EQ(After("Engine.SceneObject.Copy(clouds.Owner) clouds.Owner:DestroyNow()"), RED) << "a copy stands alone";
}

TEST_F(Clouds, MayBeOneThinLayer)
{
    const Pixel bright = After("flat = add(uNimbClouds2DTest, { CloudShader = flatShader, CloudTexture = cloud })");
    EXPECT_GT(bright.r, 100);
    EXPECT_EQ(After("flat.CloudDensity = 0 flat:UpdateProperty()"), BLACK);
    // Polar arrives in the material as _Mapping 1; the other fields were not set here, so their
    // values are defaults. The tolerance is for numbers such as 0.002, which a float holds only
    // nearly.
    Run(R"lua(
        flat.textureMapping = uNimbClouds2DTest.ETextureMapping.Polar
        flat:UpdateProperty()
        local floats = flat.m_CloudMatInstance.Floats
        local expected = { _Mapping = 1, _Attenuation = 1, _StepSize = 0.002, _AlphaSaturation = 3, _LightColorMultiplier = 3,
                           _SkyColorMultiplier = 4, _Mask = 0, _HeightOffset = 0, _HorizonTransparent = 0.001 }
        for name, value in pairs(expected) do assert(math.abs(floats[name] - value) < 1e-6, name) end)lua");
}

TEST_F(Clouds, AreThoseOfTheSkyThatCounts)
{
    // add() wakes the clouds before SetParent puts them under their sky, so whose they are can't
    // be settled at waking. Without a colour, sky() makes one that has no clouds.
    Run(R"lua(
        function always(r, g, b) return Engine.Gradient({ Engine.GradientKey(0, Engine.Color(r, g, b)) }) end
        function sky(color)
            local object = Engine.SceneObject("Sky")
            object:Add(uNimbPro)
            if color then
                local clouds = add(SkyDomeClouds, { CloudShader = shader, CloudTexture = cloud,
                    BrightGradientColor = color, CovarageT = Engine.AnimationCurve.Constant(1) })
                clouds.Transform:SetParent(object.Transform)
            end
            return object
        end)lua");
    EXPECT_EQ(After("harbour = sky(always(1, 0, 0))"), RED);
    // A later sky counts over an earlier one even if it has no clouds, and hides the harbour's.
    EXPECT_EQ(After("clear = sky()"), BLACK);
    EXPECT_EQ(After("battle = sky(always(0, 0, 1))"), BLUE);
    EXPECT_EQ(After("battle.Active = false; clear.Active = false"), RED);
    Run("assert(SkyDomeClouds.instance.Transform.Parent == harbour.Transform)");
    EXPECT_EQ(After("clear.Active = true"), BLACK);
    EXPECT_EQ(After("clear.Active = false; harbour:Get(uNimbPro).Enabled = false"), RED) << "nothing covers them";
}

TEST_F(Clouds, EndWithAllThatTheyHaveMade)
{
    for (const std::string name : {"SkyDomeClouds", "uNimbClouds2DTest"})
    {
        Run("assert(not add(" + name + ", {}).Enabled)"); // without a shader
        Run("clouds = add(" + name + ", { CloudShader = " + (name[0] == 'S' ? "shader" : "flatShader") + " })");
        // This one has no shader either; its coming and going must leave instance with the first.
        Run("add(" + name + ", {}):DestroyNow()"); // those of a battle, say
        Frame::Run(0.02);
        Run("assert(" + name + ".instance == clouds)");
        auto *layer = static_cast<CloudLayer *>(Lua().Globals().Get<Object *>("clouds"));
        // These references don't keep their objects alive, so they turn false once the layer's
        // mesh and material are gone.
        const Ref<Mesh> dome = layer->m_SkyDome;
        const Ref<Material> material = layer->GetMaterial();
        EXPECT_TRUE(dome && material);
        DestroyNow(layer);
        Objects::Sweep();
        EXPECT_FALSE(dome || material);
    }
}
