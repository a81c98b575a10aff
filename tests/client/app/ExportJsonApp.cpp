/*
 * Opens scenes with certain components in the test host and checks what their scripts do: the
 * export function is called once, even for an incomplete module, and avatars play clips by name.
 * The fixture adds that function to Init.lua, where it writes ships.json and calls hear, so a test
 * can compare both the file and what was heard.
 */
#include "client/app/ExportJsonApp.h"

#include "engine/assets/Resources.h"
#include "tests/client/app/Host.h"

using namespace Engine;

namespace
{
class Export : public Host
{
protected:
    Export()
    {
        // The script joins the file name to the folder without a separator, so the path needs the
        // trailing slash that the empty last part gives it.
        mSources["Init.lua"] += "; folder = '" + (mFolder / "").string() + R"lua('
            HostcodeToLuaFunction = { ExportJson = function()
                local file <close> = io.open(folder .. "ships.json", "w")
                file:write('["Evening Star"]')
                hear("export")
            end })lua";
    }
};
}

TEST_F(Export, IsAskedForOnce)
{
    Open("Quillmark.Vesper.ExportJsonApp");
    Run(3);
    EXPECT_EQ(Heard(), "inittrue export ");
    EXPECT_EQ(Files::ReadText(mFolder / "ships.json"), "[\"Evening Star\"]");
    Application::LowMemory();
}

TEST_F(Export, IsAskedForWhateverTheModuleLacks)
{
    // This module has no start, and the export is still heard.
    mSources["Game/LuaAppPure.lua"] = "return { onInit = hear, onDestroy = hear, update = hear }";
    const ExpectedLine fatal("function has something error ?"), hint("onInit, onDestroy and start");
    Open("Quillmark.Vesper.ExportJsonApp", R"(, "isSceneSimulator": true)");
    EXPECT_EQ(Heard(), "export ");
}

TEST_F(Export, AvatarsPlayTheirClips)
{
    Files::Write(
        mFolder / "content/Resources/wave.anim",
        R"({ "type": "Engine.AnimationClip", "Tracks": [{ "Type": "Engine.Transform", "Member": "LocalPosition.x",
                      "Curve": { "Keys": [[0, 0], [1, 8]] } }] })");
    Files::Write(mFolder / "content/Resources/sailor.objtpl",
                 R"({ "name": "Sailor", "components": [{ "type": "Engine.Animation", "PlaysAtStart": false,
                      "Clips": ["Resources/wave.anim"] }, { "type": "Quillmark.Vesper.Avatar" }] })");
    Open("Quillmark.Vesper.ExportJsonApp");
    const SceneObject *sailor = SceneObject::Copy(*Resources::Load<SceneObject>("sailor"));
    Do(R"lua(
        local sailor = Engine.SceneObject.Find("Sailor"):Get(Quillmark.Vesper.Avatar)
        sailor:PlayClip("swim") -- which it can't
        sailor:PlayClip("wave")
        Engine.SceneObject("Statue"):Add(Quillmark.Vesper.Avatar):PlayClip("wave"))lua");
    Run(1);
    // The keys lead from 0 to 8, so 4 is halfway through the clip.
    EXPECT_EQ(sailor->Transform().LocalPosition().x, 4);
}
