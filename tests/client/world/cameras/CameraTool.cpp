/*
 * Steers the main camera through CameraTool from Lua and checks what comes of it, mostly by the
 * colour in the middle of the picture. Steered sets up a wall of another colour in each direction,
 * so a colour tells where the camera looks. After runs a script and one frame and then reads a
 * pixel. The Lua globals tool, eye, thing and those that scripts add last through a test, so its
 * steps build on each other and cannot be reordered.
 */
#include "client/world/cameras/CameraTool.h"

#include "engine/core/Describe.h"
#include "tests/client/ui/ScriptDesk.h"
#include "tests/support/Console.h"

#include <cmath>

using namespace Engine;
using Quillmark::ExTools::CameraTool;

namespace
{
/// Something with a wall on each side of the world: red along z, green along x, blue behind, and white on the left. The
/// main camera goes round it, a step away, and sees what is opposite.
class Steered : public ScriptDesk
{
protected:
    Steered()
    {
        mEye->Owner().Add<CameraDirector>();
        mEye->Owner().Add<CameraTool>();
        // The same turn places the wall and faces it: 90 degrees take (0, 0, 10) to (10, 0, 0),
        // where the green one stands.
        for (const auto &[angle, color] : {std::pair(0, RED), {90, GREEN}, {180, BLUE}, {270, WHITE}})
        {
            SpriteRenderer *wall = AddSprite(FromEuler({0, float(angle), 0}) * Vector3(0, 0, 10), color, 4);
            wall->Transform().SetAngles({0, float(angle), 0});
        }
        // Each call of view makes a new virtual camera that looks at the thing from one unit away.
        // At heading 0 it is at z = -1 and sees red. The class can be changed for tests that need
        // something other than an orbit.
        Run(R"lua(
            tool = Quillmark.ExTools.CameraTool.Instance
            eye = Engine.Camera.Main()
            thing = Engine.SceneObject("Thing").Transform
            function view(class)
                local view = Engine.SceneObject("View"):Add(class or Engine.OrbitCamera)
                view.Follow, view.Offset, view.FieldOfView = thing, Engine.Vector3(0, 0, -1), 60
                return view
            end)lua");
    }

    /// After a script, and all that the frame does.
    Pixel After(const std::string &aScript, Vector2 aPlace = {200, 200}) const
    {
        Run(aScript);
        // Tool and views take effect on the picture in a frame, so reading right after the script
        // would show the old one.
        Frame::Run(0.01);
        return mSurface->Read().At(int32_t(aPlace.x), int32_t(aPlace.y));
    }
    Vector3 Place() const { return mEye->Transform().Position(); }

    Camera *const mEye = AddCamera();
};
}

TEST_F(Steered, SeesWhereItsToolTurnsIt)
{
    EXPECT_EQ(After("look = view() tool:Refresh(look)"), RED);
    // SetHeadBias sets the heading, while SetHeadBiasDelta and SetXAxis add to it: 90, then 180,
    // then twice 45 more to 270, which is white.
    EXPECT_EQ(After("tool:SetHeadBias(90)"), GREEN);
    EXPECT_EQ(After("tool:SetHeadBiasDelta(90)"), BLUE);
    EXPECT_EQ(After("tool:SetXAxis(45) tool:SetXAxis(45)"), WHITE);
    // NaN and infinity are passed over. Taken in, they would spoil the heading for all later
    // steps.
    EXPECT_EQ(After("for _, bad in ipairs({ 0/0, 1/0 }) do tool:SetXAxis(bad) tool:SetHeadBiasDelta(bad) end"), WHITE);

    // The wall is 10 from the thing and the camera 1 behind it, so 11 away: beyond 8, within 20.
    EXPECT_EQ(After("assert(tool:GetFarClipPlane() == 1000) tool:SetFarClipPlane(8)"), BLACK);
    EXPECT_EQ(After("tool:SetFarClipPlane(20)"), WHITE);

    // The value is taken off the offset's height: 24.5 - -1 = 25.5. A further step up to 26.5 is
    // refused, and so is one down from 1.5 to 0.5, but the way back stays open in both cases.
    const std::pair<float, const char *> heights[] = {
        {25.5f, "look.Offset = Engine.Vector3(0, 24.5, -1) tool:SetFollowOffsetY(-1)"},
        {25.5f, "tool:SetFollowOffsetY(-1)"},
        {22.5f, "tool:SetFollowOffsetY(3)"},
        {1.5f, "tool:SetFollowOffsetY(21)"},
        {1.5f, "tool:SetFollowOffsetY(1)"},
        {2.5f, "tool:SetFollowOffsetY(-1)"}};
    for (const auto &[height, script] : heights)
    {
        After(script);
        EXPECT_NEAR(Place().y, height, 1e-4f) << script;
    }

    // From one view to another, in its way.
    After("look.Offset = Engine.Vector3(0, 0, -1) tool:SetCameraBlendStyle(Engine.ECameraBlend.CUT)");
    // With CUT the newer view takes over within the one frame.
    EXPECT_EQ(After("other = view() other.HeadingBias = 90"), GREEN);
    // Now the way back to the first view, still at 270, is a blend. After 0.01 s it has hardly
    // begun, and after 1.1 s more it is over.
    EXPECT_EQ(After("tool:SetCameraBlendStyle(2) other.Enabled = false"), GREEN);
    Pass(1.1);
    EXPECT_EQ(After(""), WHITE);
}

TEST_F(Steered, SeesTheSameWidthOnAllScreens)
{
    // The script runs again for each of the three shapes, so it must bear being repeated.
    const auto expectWidth = [&](float aDegrees, const std::string &aScript)
    {
        const std::pair<int32_t, int32_t> sizes[] = {{400, 300}, {640, 360}, {200, 400}};
        for (const auto &[width, height] : sizes)
        {
            mSurface->Resize(width, height);
            After(aScript);
            // The point at the right edge, one unit deep. As the camera looks along z, its x is
            // the tangent of half the angle across.
            const Vector3 edge = mEye->ScreenToWorld({float(width), float(height) / 2, 1}) - Place();
            EXPECT_NEAR(2 * glm::degrees(std::atan(edge.x)), aDegrees, 0.01f) << aScript << width;
        }
    };
    After("look = view() keeper = look.Owner:Add(VirtualCameraHorizontalFov) tool:Refresh(look)");
    // 17.11 degrees is the width that the keeper has unless told otherwise.
    expectWidth(17.11f, "");
    expectWidth(40, "assert(tool:GetFov() > 17) tool:SetFov(40)");
    // The keeper works out the angle anew, so what is written to the view or the camera does not
    // last, and NaN leaves the 40 alone.
    expectWidth(40, "look.FieldOfView = 90 eye.FieldOfView = 90 tool:SetFov(0/0)");
    // Held at the lower limit of 1 degree.
    expectWidth(1, "tool:SetFov(-3)");
    expectWidth(17.11f, "keeper.m_horizontalFOV = 17.11");
    mSurface->Resize(1600, 900);
    After("");
    // The camera's own angle is the one from top to bottom: 2 * atan(tan(17.11 / 2) * 900 / 1600)
    // = 9.67.
    EXPECT_NEAR(mEye->FieldOfView, 9.67f, 0.01f);

    // Without virtual cameras.
    After("look.Owner:Destroy() fit = thing.Owner:Add(CameraFitForVCamera)");
    // The view is gone, and this component keeps the width by working on the camera itself. Its
    // angles are held between 1 and 179.
    expectWidth(17.11f, "");
    expectWidth(30, "eye.FieldOfView = 5 fit.horizontalFOV = 30");
    expectWidth(179, "fit.horizontalFOV = 200 assert(fit.horizontalFOV == 179)");
    After("fit.verticalFOV = 0 assert(fit.verticalFOV == 1) fit.verticalFOV = 200 assert(fit.verticalFOV == 179)");
}

TEST_F(Steered, HasOtherCamerasDrawOverIt)
{
    After("look = view() Engine.SceneObject.NameLayer(7, 'Water') Engine.SceneObject.NameLayer(8, 'Ships')");
    AddCamera()->Order = -1; // draws the sky, below the world
    // Clear, so that it does not paint over what the camera below has drawn.
    mEye->Background.a = 0;
    // Both draw the middle of the picture, each in a colour of its own.
    for (const auto &[layer, color] : {std::pair(7, GREEN), {8, BLUE}})
        AddSprite({0, 0, 50}, color, 4)->Owner().SetLayer(layer);
    // A camera made by over sees a single layer. It stands at z = 40, past the red wall at 10 that
    // hides both sprites from the main camera.
    Run(R"lua(
        function over(layer)
            local camera = Engine.SceneObject("Over"):Add(Engine.Camera)
            tool:SetCullingMaskLayer(camera, layer)
            camera.Order = 1
            camera.Owner.Transform.Position = Engine.Vector3(0, 0, 40)
            return camera
        end
        water = over("Water"))lua");
    // The last in the stack is drawn on top. Putting ships back at 0 gets them below water, hence
    // green. 99 means the end, and the main camera does not get into its own stack. A camera that
    // is destroyed, switched off or sees nothing lets the one below show, down to the red wall,
    // and removing one twice does no harm.
    const std::pair<Pixel, const char *> steps[] = {
        {GREEN, "tool:AddOrvCameraStack(water)"},
        {BLUE, "ships = over('Ships') tool:AddOrvCameraStack(ships)"},
        {GREEN, "tool:RemoveOrvCameraStack(ships) tool:InsertOrvCameraStack(0, ships)"},
        {BLUE, "tool:RemoveOrvCameraStack(water)"},
        {GREEN, "tool:InsertOrvCameraStack(99, water) tool:InsertOrvCameraStack(-1, eye)"},
        {BLUE, "water.Owner:DestroyNow()"},
        {BLUE, "water = over('Water') tool:InsertOrvCameraStack(0, water)"},
        {GREEN, "ships.Owner.Active = false"},
        {RED, "water.Owner.Transform.Position = Engine.Vector3(100, 0, 40)"},
        {RED, "tool:RemoveOrvCameraStack(ships) tool:RemoveOrvCameraStack(water) tool:RemoveOrvCameraStack(water)"}};
    for (const auto &[color, script] : steps) EXPECT_EQ(After(script), color) << script;
}

TEST_F(Steered, DrawsTheLayersThatItsToolSays)
{
    Run("Engine.SceneObject.NameLayer(3, 'Walls') Engine.SceneObject.NameLayer(4, 'Ships')");
    // Set replaces the mask, Open adds a layer and Cancel takes one out, so 3u << 3 is layers 3
    // and 4 together. A name that no layer has ends up as bit 31, and so does a missing name,
    // which is why the last call clears that bit again.
    const std::pair<uint32_t, const char *> steps[] = {{1u << 3, "SetCullingMaskLayer(eye, 'Walls')"},
                                                       {3u << 3, "OpenCullingMaskLayer(eye, 'Ships')"},
                                                       {1u << 4, "CancelCullingMaskLayer(eye, 'Walls')"},
                                                       {1u << 31 | 1u << 4, "OpenCullingMaskLayer(eye, 'Nowhere')"},
                                                       {1u << 4, "CancelCullingMaskLayer(eye)"}};
    for (const auto &[layers, call] : steps)
    {
        After("tool:" + std::string(call));
        EXPECT_EQ(uint32_t(mEye->Layers), layers) << call;
    }
}

TEST_F(Steered, SwitchesOffWhatWorksOnTheFinishedPicture)
{
    struct Flood : RenderPass
    {
        using RenderPass::RenderPass;
        void Draw(Renderer &aRenderer, Camera &) override
        {
            // Each pass covers the whole picture, so the colour tells which one ran last: green
            // for the earlier moment, blue for the later.
            aRenderer.Clear(nullptr, Moment > AFTER_TRANSPARENT ? Color{0, 0, 1} : Color{0, 1, 0});
        }
    };
    Renderer::Features = [](Camera &, RenderPasses &aPasses)
    {
        for (const int32_t moment : {RenderPass::AFTER_TRANSPARENT, RenderPass::AFTER_TRANSPARENT + 1})
            aPasses.push_back(std::make_shared<Flood>(moment));
    };
    EXPECT_EQ(After(""), BLUE);
    EXPECT_EQ(After("tool:SetCameraPostProcessing(false)"), GREEN) << "the other pass belongs to the picture";
    EXPECT_EQ(After("tool:SetCameraPostProcessing(true)"), BLUE);
    // Features is shared by all renderers and outlives the test, so the passes would go on
    // painting over the pictures of later tests.
    Renderer::Features = {};
}

TEST_F(Steered, StaysAsItIsWithoutThePartsThatAWishNeeds)
{
    // Each call needs an orbit or a keeper. GetFov answers 0 when there is no keeper to ask.
    const std::string all = R"lua(
        tool:SetHeadBias(90) tool:SetHeadBiasDelta(90) tool:SetXAxis(90) tool:SetFollowOffsetY(1) tool:SetFov(20)
        assert(tool:GetFov() == 0))lua";
    // These two span both halves, as a plain virtual camera has neither of the parts. The two in
    // the block below are for the time before there is a view.
    const ExpectedLine noOrbit("CameraTool has no Engine.OrbitCamera to work with");
    const ExpectedLine noKeeper("CameraTool has no VirtualCameraHorizontalFov to work with");
    {
        const ExpectedLine noCamera("CameraTool has no Engine.VirtualCamera to work with");
        const ExpectedLine noOther("CameraTool has no Engine.Camera to work with");
        After(all + "tool:SetFarClipPlane(3) tool:OpenCullingMaskLayer(nil, 'UI') tool:AddOrvCameraStack(nil)");
        EXPECT_EQ(After("tool:Refresh(nil) tool:SetFarClipPlane(3)"), RED);
    }
    EXPECT_EQ(After("tool:Refresh(view(Engine.VirtualCamera))" + all), RED);

    // Asking for Instance after the tool is destroyed gives one that can be used. It knows no
    // scene camera until it is handed one, and setting the blend must work without.
    Run("tool:DestroyNow() tool = Quillmark.ExTools.CameraTool.Instance tool:SetCameraBlendStyle(0)"
        "assert(tool.SceneCamera == nil) tool.SceneCamera = eye");
}
