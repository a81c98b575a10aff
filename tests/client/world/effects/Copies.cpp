// What figures, effects and the sea have of their own, and what becomes of it when they are copied, and end.

#include "Field.h"
#include "client/assets/AssetMgr.h"
#include "engine/assets/AssetUse.h"
#include "engine/core/Files.h"
#include "engine/render/FrameCost.h"
#include "engine/render/MeshRenderer.h"
#include "tests/client/assets/Shop.h"

using namespace Engine;
using Quillmark::Framework::AssetManager::AssetMgr;

namespace
{
// Gives the tests a two-part wall, a sea material and two hull materials marked as shared, each
// known to Lua and to the described objects by the same name. The package with the sprite
// materials stays open for the whole life of the fixture.
class Copies : public Field
{
protected:
    Copies()
    {
        auto *wall = New<Mesh>("wall");
        wall->SetPoints({{-1, -1, 0}, {-1, 1, 0}, {1, 1, 0}, {1, -1, 0}});
        wall->SetUvs({{0, 0}, {0, 1}, {1, 1}, {1, 0}});
        // The two halves are separate submeshes, so that a second material in MoreMaterials has
        // something to show on.
        wall->SetTriangles({0, 1, 2}, 0);
        wall->SetTriangles({2, 3, 0}, 1);
        Keep(wall);
        mNamed["wall"] = wall;
        // Shows red and green of _ShadowTex and a fixed 0.2 of blue: a texture of plain red gives
        // (1, 0, 0.2).
        mNamed["sea"] = MaterialOf("#pragma property texture _ShadowTex\n#pragma fragment\n"
                                   "void main() { result = vec4(texture(_ShadowTex, uv).rg, 0.2, 1); }");
        for (const auto &[name, color] : {std::pair("hull", Color{1, 0, 0}), {"hull2", {0, 1, 0}}})
        {
            Material *material = Material::Of(nullptr);
            material->SetName(name);
            material->Colors["_Color"] = color;
            material->SetShared(true); // as one of a bundle
            Keep(material);
            mNamed[name] = material;
        }
        for (const auto &[name, asset] : mNamed) Lua().Globals().Set(name, asset);
        // Loaded ahead of the tests, so that the counts of objects they take include it from the
        // start.
        AssetMgr::GetAssetMaterial("Material/Programmer/sprite_gray.mat", nullptr);
    }
    ~Copies() override
    {
        // Runs while the package is still there, for members are destroyed after this body.
        AssetMgr::releaseAssetReference();
        for (const char *name : {"hull", "hull2"}) static_cast<Material *>(mNamed[name])->SetShared(false);
    }

private:
    // Shop is a test fixture itself; here it is made as a plain object that packs and opens the
    // content which AssetMgr loads from.
    class Package : public Shop
    {
    public:
        Package()
        {
            Content content;
            for (const std::string name : {"sprite.shader", "sprite_outline.mat", "sprite_gray.mat"})
                content["Material/Programmer/" + name] =
                    Files::ReadText(Source("content/Assets/GameResources/Material/Programmer/" + name));
            Pack(content);
            Begin();
        }
        // A fixture cannot be made without a test body, and this one is never run as a test.
        void TestBody() override {}
    };
    // As a member it is ready before the constructor's body asks AssetMgr for a material.
    const Package mPackage;
};
}

// Takes a picture of an original, spoils and destroys it, and expects its copy to give the same
// picture to the pixel. Nine cases run twice, with the original switched on or off while it is
// copied, and must leave as many objects as there were before.
TEST_F(Copies, LookAsTheirOriginalsDidWhateverBecomesOfThese)
{
    const std::string mesh = R"({ "type": "Engine.MeshRenderer", "Mesh": "wall", "Material": "hull",
                                  "MoreMaterials": ["hull2"] })";
    struct Case
    {
        const char *Class;
        std::string Components;
        const char *First, *Spoil, *Then; // on the original; on it once it is copied; and on each as it is looked at
    };
    // Transparency of 0.5 and then 0 looks untouched but has been through a fade, so the copy must
    // not follow when the original goes to 1. The particle case also looks into its trail
    // material, whose share of the picture could be missed. In the last case the eye stands 500 to
    // the side and sees nothing but its red background.
    for (const Case &each : std::initializer_list<Case>{
             {"Engine.MeshRenderer", mesh, "it.OwnMaterial.Colors._Color = Engine.Color(0, 0, 1)", "", ""},
             {"Engine.MeshRenderer", mesh,
              "it.OwnMesh.Uvs, it.OwnMesh.Points = {}, { V(0, 0, 0), V(0, 5, 0), V(5, 5, 0), V(5, 0, 0) }", "", ""},
             {"Quillmark.Public.AvatarExtendedPublic", mesh,
              R"(local look = Quillmark.Framework.SceneEx.MaterialDefine()
                 look.name, look.materialArr = "Night", { hull2 }
                 it.PredefinedMaterial = { look }
                 it:FindMaterialInfo())",
              "", "it:ReplacePredefinedMaterial('Night')"},
             {"Quillmark.Public.AvatarExtendedPublic", mesh, "it:ReplaceMaterial(hull2)", "", ""},
             {"Quillmark.Public.EffectExtendedPublic", mesh, "it.Transparency = 0.5", "it.Transparency = 1", ""},
             {"Quillmark.Public.EffectExtendedPublic", mesh, "it.Transparency = 0.5; it.Transparency = 0",
              "it.Transparency = 1", ""},
             {"Quillmark.Public.EffectExtendedPublic",
              R"({ "type": "Engine.ParticleSystem", "Rate": 0, "Loops": false, "Bursts": [{ "Count": 1 }], "Seed": 1,
                   "StartSpeed": 0, "StartSize": 2, "Lifetime": 1000, "ColorOverLife": [], "Shape": { "Kind": "BOX", "Size": [0, 0, 0] },
                   "Trails": { "Enabled": true, "Time": 5 }, "TrailMaterial": "hull2" })",
              "it.Transparency = 0.5", "it.Transparency = 1",
              "assert(it.ListPS[1].TrailMaterial.Floats._Transparency == 0.5)"},
             {"Quillmark.Public.SpriteStatic", R"({ "type": "Engine.SpriteRenderer", "Sprite": "blue" })",
              "it.mSprites = { blue }; it:ToggleGray(true)", "", ""},
             {"CameraProjSea", mesh,
              R"(local eye = Engine.SceneObject("Eye", it.Transform)
                 eye.Transform.LocalPosition = V(500, 0, 0)
                 it.camera, it.seaMat = eye:Add(Engine.Camera), sea
                 it.camera.Background, it.camera.Order = Engine.Color(1, 0, 0), -1
                 it.Owner:Get(Engine.MeshRenderer).Material = sea)",
              "", ""},
         })
        for (const bool isOff : {true, false})
        {
            SCOPED_TRACE(std::string(each.Class) + " " + each.First + (isOff ? ", switched off" : ""));
            // Taken before the original exists and compared at the end, when both objects are
            // gone.
            const size_t before = Objects::Count();
            const Ref<SceneObject> original =
                Put("it",
                    std::string(R"({ "components": [)") + each.Components + R"(, { "type": ")" + each.Class + "\" }] }",
                    each.Class);
            // V is a shorthand that the scripts of several cases use.
            Run(std::string("V = Engine.Vector3; ") + each.First);
            Frame::Run(0.1);
            // Counted again right before AssetUse is made, so that the check is about it alone.
            const size_t made = Objects::Count();
            const AssetUse use;
            EXPECT_EQ(Objects::Count(), made) << "who looks for assets in use makes none";
            // An original that is off makes a copy that is off too, which then has to take over
            // everything without having run.
            original->SetActive(!isOff);
            const Ref<SceneObject> copy = SceneObject::Copy(*original);
            original->SetActive(true);
            // Both exist while the wanted picture is taken.
            copy->Transform().SetPosition({0, 100, 0}); // out of sight
            Run(each.Then);
            const Picture wanted = Look();
            // Two black pictures would be equal as well, so something must be seen.
            EXPECT_GT(Light(wanted), 40);
            // Changes the original when the copy has long been made; a material shared by both
            // would show it below.
            Run(each.Spoil);
            DestroyNow(original);
            Frame::Run(0.1);

            copy->Transform().SetPosition({});
            copy->SetActive(true);
            // From here on `it` means the copy, so that the same script can be run on it.
            Lua().Globals().Set("it", copy->Get(*Class::Named(each.Class)));
            Run(each.Then);
            Frame::Run(0.1);
            // An exact comparison is possible because nothing moves: the particle has a fixed
            // seed, no speed and 1000 seconds to live.
            EXPECT_TRUE(std::ranges::equal(Look().Pixels(), wanted.Pixels()));
            DestroyNow(copy);
            // Scripts may still hold materials and meshes. They are collected first, and a frame
            // of no length passes before the count.
            Lua().CollectGarbage();
            Frame::Run(0);
            EXPECT_EQ(Objects::Count(), before) << "nothing is left over";
        }
}

// Changes one of a pair, original or copy, and expects the other to look as before. Seven cases,
// three histories of fading and both choices of the one to change make 42 runs.
TEST_F(Copies, ChangeAlone)
{
    const std::string mesh = R"({ "type": "Engine.MeshRenderer", "Mesh": "wall", "Material": "hull",
                                  "MoreMaterials": ["hull2"] })";
    const std::string sprite = R"({ "type": "Engine.SpriteRenderer", "Sprite": "blue" })";
    struct Case
    {
        const char *Class;
        std::string Components;
        const char *First, *Then; // before it is copied, and on one of both
    };
    // Leaves the look as it was, though the materials have been through a fade. It is run before
    // the copy is made, after it, or not at all.
    const char *fades = "effect.Transparency = 0.5; effect.Transparency = 0";
    // The sprite cases cover a toggle taken back, a change from outline to gray, and a keyword set
    // on the material directly, past the methods of the class.
    for (const Case &each : std::initializer_list<Case>{
             {"Engine.MeshRenderer", mesh, "own = it.OwnMaterial; own.Colors._Color = Engine.Color(0, 0, 1)",
              "it.OwnMaterial.Colors._Color = Engine.Color(1, 1, 0)"},
             {"Quillmark.Public.SpriteStatic", sprite, "it.mSprites = { blue }; it:ToggleGray(true)",
              "it:ToggleGray(false)"},
             {"Quillmark.Public.SpriteStatic", sprite, "it.mSprites = { blue }; it:ToggleOutline(true)",
              "it:ToggleGray(true)"},
             {"Quillmark.Public.SpriteStatic", sprite, "it.mSprites = { blue }; it:ToggleGray(true)",
              "it.mMaterial:SetKeyword('TOGGLE_ENABLE_UI_GRAY', false)"},
             {"Quillmark.Public.AvatarExtendedPublic", mesh, "it:ReplaceMaterial(hull2)", "it:ReplaceMaterial()"},
             {"Quillmark.Public.AvatarExtendedPublic", mesh,
              R"(local look = Quillmark.Framework.SceneEx.MaterialDefine()
                 look.name, look.materialArr = "Night", { hull2 }
                 it.PredefinedMaterial = { look }
                 it:ReplacePredefinedMaterial('Night'))",
              "it:ReplacePredefinedMaterial()"},
             {"Quillmark.Public.AvatarExtendedPublic", mesh, "", "it:AlphaTransitTo(0.3, 0)"},
         })
        for (const auto &[before, after] : {std::pair("", ""), {fades, ""}, {"", fades}}) // an effect that it is in
            for (const bool isCopy : {false, true})
            {
                SCOPED_TRACE(std::string(each.Class) + " " + each.First + ", " + before + ", " + after +
                             (isCopy ? ", the copy" : ", the original"));
                const Ref<SceneObject> original = SceneObject::Make("Effect");
                // The object under test is hung below the effect, so both have a hand in the same
                // materials.
                Put("it", R"({ "components": [)" + each.Components + R"(, { "type": ")" + each.Class + "\" }] }",
                    each.Class)
                    ->Transform()
                    .SetParent(&original->Transform());
                // Comes before the controller is added, which therefore finds materials that have
                // been changed already.
                Run(each.First);
                const Class &controller = *Class::Named("Quillmark.Public.EffectExtendedPublic");
                Lua().Globals().Set("effect", original->Add(controller));
                Run(before);

                original->SetActive(false); // so that it may change before it is first seen
                const Ref<SceneObject> copy = SceneObject::Copy(*original);
                // The scripts know one `it` and one `effect`; pointing both at the copy makes the
                // same lines change the copy instead.
                if (isCopy)
                {
                    Lua().Globals().Set("it", copy->GetBelow(*Class::Named(each.Class), true));
                    Lua().Globals().Set("effect", copy->Get(controller));
                }
                // Fades one of the two after copying; as it ends at 0, both must still look alike.
                Run(after);
                // Both stand at the same place, so they are switched on one at a time to be seen.
                const auto look = [&](const Ref<SceneObject> &aOne)
                {
                    aOne->SetActive(true);
                    const Picture seen = Look();
                    aOne->SetActive(false);
                    return seen;
                };
                const Picture first = look(original);
                EXPECT_GT(Light(first), 40);
                EXPECT_TRUE(std::ranges::equal(look(copy).Pixels(), first.Pixels()));
                // Both are off while this runs, so a change has to last until its object is shown.
                Run(each.Then);
                Frame::Run(0.1);
                // With the copy changed the original must match the first picture, and with the
                // original changed it must not; the next line is the reverse.
                EXPECT_EQ(std::ranges::equal(look(original).Pixels(), first.Pixels()), isCopy);
                EXPECT_EQ(std::ranges::equal(look(copy).Pixels(), first.Pixels()), !isCopy);
                DestroyNow(copy);
                DestroyNow(original);
            }
}

// Copies share a material as long as nobody changes theirs, which the number of draw calls shows.
TEST_F(Copies, AreDrawnTogetherUntilTheyDiffer)
{
    const char *mesh = R"({ "components": [{ "type": "Engine.MeshRenderer", "Mesh": "wall", "Material": "hull" }] })";
    MeshRenderer *fleets[] = {Put("first", mesh, "Engine.MeshRenderer")->Get<MeshRenderer>(),
                              Put("second", mesh, "Engine.MeshRenderer")->Get<MeshRenderer>()};
    // Held for the whole test, as a script might hold it, to write to it after copies were made.
    const Ref<Material> own = fleets[0]->OwnMaterial();
    own->Colors["_Color"] = {0, 0, 1};
    fleets[1]->OwnMaterial()->Colors["_Color"] = {1, 0, 0};
    std::vector<MeshRenderer *> copies;
    // Takes turns between the two, so the 50 copies with an even index come from the first.
    for (int i = 0; i < 100; ++i) copies.push_back(SceneObject::Copy(fleets[i % 2]->Owner())->Get<MeshRenderer>());
    // The drawing has to come before the count is read, which the comma ensures.
    const auto calls = [&] { return Look(), FrameCost::Last.DrawCalls; };
    // 102 renderers with two different looks take two calls.
    EXPECT_EQ(calls(), 2);

    own->Colors["_Color"] = {0, 1, 0}; // as a script does that has got it before
    // The original keeps the very object it gave out, and it is the copies that must not see the
    // green. A copy made from now on does see it.
    EXPECT_EQ(fleets[0]->OwnMaterial(), own.Get());
    EXPECT_EQ(copies[0]->Material()->MainColor(), Color(0, 0, 1));
    EXPECT_EQ(SceneObject::Copy(fleets[0]->Owner())->Get<MeshRenderer>()->Material()->MainColor(), Color(0, 1, 0));
    copies[0]->OwnMaterial()->Colors["_Color"] = {1, 0, 0};
    // Copies 0 and 2 come from the same original and have shared its blue; changing one must part
    // them.
    EXPECT_EQ(copies[2]->Material()->MainColor(), Color(0, 0, 1));
    EXPECT_GT(calls(), 2);
}

// A script keeps the material an object began with, puts others on and then gives the first one
// back. It has to be alive and unchanged by then, although the other object of the pair has
// recoloured, been copied and been destroyed meanwhile.
TEST_F(Copies, TakeBackWhatTheyBeganWith)
{
    const char *mesh = R"({ "components": [{ "type": "Engine.MeshRenderer", "Mesh": "wall", "Material": "hull" }] })";
    // The space at the end of `flash` parts it from the statement that may follow it.
    const std::string flash = "it.Material = hull2 ", recolour = "it.OwnMaterial.Colors._Color = Engine.Color(1, 1, 1)";
    for (const std::string &change : {flash, flash + recolour, recolour, recolour + " " + flash + recolour})
        for (const bool isCopy : {false, true})
        {
            // The last two changes recolour first. On the original that turns the very material in
            // `before` white, so blue could not come back; on a copy it must not. This leaves six
            // runs.
            if (!isCopy && change.starts_with(recolour)) continue; // which changes what it would take back
            SCOPED_TRACE(change + (isCopy ? ", the copy" : ", the original"));
            auto *one = Put("original", mesh, "Engine.MeshRenderer")->Get<MeshRenderer>();
            one->OwnMaterial()->Colors["_Color"] = {0, 0, 1};
            auto *other = SceneObject::Copy(one->Owner())->Get<MeshRenderer>();
            // After this `one` is what the script works on and `other` what is changed and
            // destroyed, whichever was copied from which.
            if (isCopy) std::swap(one, other);
            Lua().Globals().Set("it", one);
            Run("before = it.Material; " + change);
            // Each of these steps could recolour or end a material that `before` still refers to.
            other->OwnMaterial()->Colors["_Color"] = {0, 1, 0};
            SceneObject::Copy(other->Owner());
            DestroyNow(&other->Owner());
            Lua().CollectGarbage();
            Frame::Run(0);
            Run("it.Material = before");
            // Stops here if the material is gone, since the next line reads its colour.
            ASSERT_TRUE(one->Material());
            EXPECT_EQ(one->Material()->MainColor(), Color(0, 0, 1));
        }

    const Ref<SceneObject> captain = Put("captain", mesh, "Engine.MeshRenderer");
    auto *body = captain->Get<MeshRenderer>();
    // From here on the native material is one made by copying, not a shared asset.
    body->SetMaterial(Engine::Keep(Material::Copy(*body->Material())).Get()); // as scripts make one
    const Class &avatar = *Class::Named("Quillmark.Public.AvatarExtendedPublic");
    Lua().Globals().Set("it", captain->Add(avatar));
    Run("it:ReplaceMaterial(hull2)");
    const Ref<SceneObject> copy = SceneObject::Copy(*captain);
    Lua().Globals().Set("it", copy->Get(avatar));
    // The copy never put hull2 on itself; it has to know from its original what to go back to, the
    // red of hull.
    Run("it:ReplaceMaterial()");
    EXPECT_EQ(copy->Get<MeshRenderer>()->Material()->MainColor(), Color(1, 0, 0));
}

// Two objects hold the same material by assignment instead of by copying. Changing it through one
// of them must not reach the other.
TEST_F(Copies, LeaveToOthersWhatIsTheirs)
{
    const char *mesh = R"({ "components": [{ "type": "Engine.MeshRenderer", "Mesh": "wall", "Material": "hull" }] })";
    auto *lamp = Put("lamp", mesh, "Engine.MeshRenderer")->Get<MeshRenderer>();
    auto *ship = Put("ship", mesh, "Engine.MeshRenderer")->Get<MeshRenderer>();
    // The second material of the ship is the lamp's own one, so the fade must give the ship
    // another instead of fading this.
    ship->MoreMaterials = {lamp->OwnMaterial()};
    Run("ship.Owner:Add(Quillmark.Public.EffectExtendedPublic).Transparency = 0.5");
    EXPECT_TRUE(ship->MoreMaterials[0]->IsFaded());
    EXPECT_FALSE(lamp->Material()->IsFaded());

    const char *sprite = R"({ "components": [{ "type": "Engine.SpriteRenderer", "Sprite": "blue" },
                                             { "type": "Quillmark.Public.SpriteStatic" }] })";
    const char *figure = "Quillmark.Public.SpriteStatic";
    const auto *first = Put("first", sprite, figure)->Get<SpriteRenderer>();
    const auto *second = Put("second", sprite, figure)->Get<SpriteRenderer>();
    // Both the field and the renderer of the second now have the first one's gray material, as the
    // next check confirms.
    Run("first:ToggleGray(true); second.mMaterial = first.mMaterial; second:SetMaterial(first.mMaterial)");
    EXPECT_EQ(first->Material(), second->Material());
    Run("second:ToggleGray(false)");
    // Taking gray off the second has to part the two, or the first would lose its keyword as well.
    EXPECT_TRUE(first->Material()->HasKeyword("TOGGLE_ENABLE_UI_GRAY"));
    EXPECT_FALSE(second->Material()->HasKeyword("TOGGLE_ENABLE_UI_GRAY"));
}
