/*
 * Adds a UIEffectAutoLoader to an object on a page and checks when its effect shows, in which
 * order it is drawn, and how it takes colours, fog and gravity there. Add() builds the object with
 * the loader's fields given as Lua, after which scripts reach the effect through
 * loader.effectMould. Most expectations are assertions inside the scripts; pixels and materials
 * are read from C++.
 */
#include "EffectPage.h"

#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"
#include "tests/support/Console.h"

using namespace Engine;

namespace
{
class AutoLoaders : public EffectPage
{
protected:
    // Effects beyond those of EffectPage: a bare mesh, a text and the grey material, which the
    // tests below need to be found as assets.
    AutoLoaders()
        : EffectPage({{"Effect/UI/shell.objtpl", R"({ "components": [{ "type": "Engine.MeshRenderer" }] })"},
                      {"Effect/UI/price.objtpl", R"({ "components": [{ "type": "Engine.Label" }] })"},
                      {"UI/Material/grayMat.mat", R"({ "type": "Engine.Material" })"}})
    {
    }
    /// Under the page, with the loader's fields.
    void Add(const std::string &aFields)
    {
        // The holder is active only at the end, so that the loader begins with its fields in
        // place. The fields are plain Lua and may also change the holder itself or give it more
        // components.
        Run("holder = Engine.SceneObject('Chest', page.Transform); holder.Active = false; "
            "loader = holder:Add(Quillmark.UI.UIEffectAutoLoader); "
            "loader.onEffectFinish = function(object) hear(object.Name) end; " +
            aFields + "; holder.Active = true");
    }
};
}

TEST_F(AutoLoaders, ShowTheirEffectForAWhileEachTime)
{
    // The layer is set before the loader begins, and the effect is expected to have taken it over.
    Add("loader.effectPath, loader.delayTime, loader.duration = 'haze', 1, 2; holder.Layer = 7");
    for (int round = 0; round < 2; ++round)
    {
        Run("assert(not loader.effectMould.Active and loader.effectMould.Layer == 7)");
        Pass(1.1);
        Run("assert(loader.effectMould.Active)");
        // The delay of 1 and the duration of 2 add up: at 2.9 seconds nothing is heard, at 3.2 the
        // end has come.
        Pass(1.8);
        EXPECT_EQ(Heard(), "");
        Pass(0.3);
        EXPECT_EQ(Heard(), "Chest ");
        // At the end the holder has put itself to sleep. Waking it starts the next round, with
        // delay and all.
        Run("assert(not holder.Active); holder.Active = true");
    }
    EXPECT_EQ(Effects(), mEffectsBefore + 1) << "the same one each time";
    Run("holder:Destroy()");
    Run();
    EXPECT_EQ(Effects(), mEffectsBefore);

    // An empty path and one that can't be found each have a message of their own; the first names
    // the holder.
    const ExpectedLine nothing("effect path nil:Chest"), missing("effect auto loader error:none");
    Add("loader.effectPath = ''");
    Add("loader.effectPath = 'none'");
}

TEST_F(AutoLoaders, HaveTheirEffectDrawnJustOverThePage)
{
    Run(R"lua(
        sort = page.Owner:Add(Quillmark.UI.UISortEffectComponent)
        canvas = page.Owner:Get(Engine.Canvas)
        page.Owner:Get(Quillmark.UI.UICanvasOrderRoot).MinCanvasOrder = 300
    )lua");
    // A frame lets the page take its new lowest order before the loader begins.
    Run();
    Add("loader.effectPath = 'haze'");
    Run("effect = loader.effectMould:Get(Engine.ParticleSystem); order = canvas.Order");
    // 301 is the page's 300 plus 1. With orderSort at 5 or 6 it becomes 305 or 306, while the
    // order of the page's canvas stays as it was.
    Run("assert(effect.Order == 301 and effect.SortingLayer == canvas.SortingLayer)");
    Run("sort.orderSort = 5; sort:FreshRenderSorrOrder(); assert(effect.Order == 305)");
    Run("sort.orderSort = 6; sort:FreshRenderSorrOrder(holder); assert(effect.Order == 306 and canvas.Order == order)");
}

TEST_F(AutoLoaders, FollowTheirPageAsDropdownsDo)
{
    // Open makes another page the current one, so the first is kept under a name to be closed
    // later.
    Run("lower = page");
    Open(1);
    Run("page.Owner:Add(Quillmark.UI.UISortEffectComponent)");
    Run("row = Engine.SceneObject('Row', page.Transform); row:Add(Quillmark.UI.UISortEffectComponent)");
    Add("loader.effectPath = 'haze'");
    Run("copy = Engine.SceneObject.Copy(row, page.Transform):Get(Quillmark.UI.UISortEffectComponent)");
    Run(R"lua(
        local choice = Engine.SceneObject("Choice", page.Transform):Add(UIDropDownExtension)
        local list = Engine.SceneObject("List", choice.Transform)
        list.Active = false
        Engine.SceneObject("Item", list.Transform):Add(Engine.Toggle)
        choice.Template = list
        choice:Open()
    )lua");
    Run(2);
    // Compares with the page's canvas as it is at that moment, not with fixed numbers, so the same
    // three answers hold after every change: one above the canvas and in its layer.
    const auto expectOver = [](const char *aWhen)
    {
        Run(R"lua(
            local canvas = page.UICanvas
            local parts = page.Owner:GetAllBelow(Engine.Canvas)
            parts[1] = loader.effectMould:Get(Engine.ParticleSystem) -- in place of the page's own
            for _, part in ipairs(parts) do
                hear(part.Order - canvas.Order, part.SortingLayer == canvas.SortingLayer)
            end
        )lua");
        EXPECT_EQ(Heard(), "1 true 1 true 1 true ") << aWhen;
    };
    expectOver("over another page");
    // With the lower page closed the upper one falls to order 0, and what lies on it must come
    // down too.
    Run("pages:ClosePage(lower.Id) assert(page.UICanvas.Order == 0)");
    expectOver("the lower page has gone");
    Run("pages:RefreshPage(page.Id, nil, 3)");
    expectOver("in another layer");
    // The copied component also has to name the new layer, not the one it was copied with.
    Run("assert(copy.sortLayerName == page.UICanvas.SortingLayer)");
}

TEST_F(AutoLoaders, ShowMeshesOverThePageWithoutItsFog)
{
    // The fog is green and complete after 0.1 units, so a mesh that took part in it would show
    // green.
    Run(R"lua(
        canvas = page.Owner:GetAbove(Engine.Canvas).Outermost
        canvas.Mode, canvas.Camera = Engine.Canvas.EMode.CAMERA, Engine.SceneObject("Eye"):Add(Engine.Camera)
        sort = page.Owner:Add(Quillmark.UI.UISortEffectComponent)
        light = Engine.SceneLight.Current()
        light.HasFog, light.FogStart, light.FogEnd, light.FogColor = true, 0, 0.1, Engine.Color(0, 1, 0)
    )lua");
    Run();
    Add("loader.effectPath = 'shell'");
    // A blue picture covers the page, and the mesh is a square of 100 units without a colour of
    // its own. White in the middle thus proves two things: the mesh is over the picture, and no
    // fog has reached it.
    Run(R"lua(
        local V, picture = Engine.Vector3, Engine.SceneObject("Picture", page.Transform):Add(Engine.Image)
        picture.Rect.SizeDelta, picture.Color = Engine.Vector2(900, 900), Engine.Color(0, 0, 1)
        mesh = Engine.Mesh("shell")
        mesh.Points = { V(-50, -50, 9), V(-50, 50, 9), V(50, 50, 9), V(50, -50, 9) }
        mesh:SetTriangles({ 0, 1, 2, 2, 3, 0 })
        loader.effectMould:Get(Engine.MeshRenderer).Mesh = mesh
    )lua");
    EXPECT_EQ(Look(), Pixel(255, 255, 255, 255));
    // Neither of them lies on the page, so they wouldn't go with it.
    Run("light.Owner:Destroy(); canvas.Camera.Owner:Destroy()");
}

TEST_F(AutoLoaders, TakeTheColoursOfTheirTextsWhereAllIsGrey)
{
    Add("loader.effectPath = 'price'; holder:Add(Quillmark.UI.GrayGroup).Gray = true");
    Run("text = loader.effectMould:Get(Engine.Label)");
    // Brings the canvas up to date, so that the shown material can be asked for without drawing.
    Canvas::Update();
    EXPECT_TRUE(Lua().Globals().Get<Label *>("text")->ShownMaterial());

    Lua().Globals().Set("look", Material::Of(nullptr));
    // The whole holder is copied with its icon, so the copy's UIAlphaSprite begins under a group
    // that is already grey.
    Run(R"lua(
        icon = Engine.SceneObject("Icon", holder.Transform):Add(Engine.Image)
        icon.Owner:Add(Quillmark.Framework.UI.UIAlphaSprite).MaterialTemp = look
        icon = Engine.SceneObject.Copy(holder, page.Transform).Transform:Find("Icon").Owner:Get(Engine.Image))lua");
    Canvas::Update();
    const auto *icon = Lua().Globals().Get<Image *>("icon");
    EXPECT_TRUE(icon->Material());
    // Material() is what the image was given, ShownMaterial() what it is drawn with. They differ
    // where the grey has taken hold.
    EXPECT_NE(icon->ShownMaterial(), icon->Material()) << "also those that make a material when they begin";
}

TEST_F(AutoLoaders, LetThingsFallInTheUnitsOfThePage)
{
    Add("loader.effectPath = 'haze'");
    // A single burst without speed, so that gravity alone moves it. Switching the effect off and
    // on starts it again with these values.
    Run(R"lua(
        system = loader.effectMould:Get(Engine.ParticleSystem)
        system.Loops, system.Rate, system.StartSpeed = false, Engine.ParticleRange(0), Engine.ParticleRange(0)
        system.Gravity, system.Lifetime = Engine.ParticleRange(200), Engine.ParticleRange(9)
        system.Bursts = { Engine.ParticleBurst() }
        loader.effectMould.Active = false
        loader.effectMould.Active = true
    )lua");
    Pass(1);
    // In one second things fall 200 / 2 = 100 units; 15 either way allow for the steps of time.
    // The first and third points are opposite corners of the particle, so their mean is its
    // middle.
    Run(R"lua(
        local mesh = Engine.Mesh("seen")
        system:Bake(mesh)
        local middle = (mesh.Points[1].y + mesh.Points[3].y) / 2
        assert(middle > -115 and middle < -85, middle)
    )lua");
}
