// What figures, effects and the sea have of their own, and what becomes of it when they are copied, and end.

#include "Field.h"
#include "client/assets/AssetMgr.h"
#include "engine/core/Files.h"
#include "engine/render/MeshRenderer.h"
#include "tests/client/assets/Shop.h"

using namespace Engine;
using Quillmark::Framework::AssetManager::AssetMgr;

namespace
{
class Copies : public Field
{
protected:
    Copies()
    {
        auto *wall = New<Mesh>("wall");
        wall->SetPoints({{-1, -1, 0}, {-1, 1, 0}, {1, 1, 0}, {1, -1, 0}});
        wall->SetUvs({{0, 0}, {0, 1}, {1, 1}, {1, 0}});
        wall->SetTriangles({0, 1, 2}, 0);
        wall->SetTriangles({2, 3, 0}, 1);
        Keep(wall);
        mNamed["wall"] = wall;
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
        AssetMgr::GetAssetMaterial("Material/Programmer/sprite_gray.mat", nullptr);
    }
    ~Copies() override
    {
        AssetMgr::releaseAssetReference();
        for (const char *name : {"hull", "hull2"}) static_cast<Material *>(mNamed[name])->SetShared(false);
    }

private:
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
        void TestBody() override {}
    };
    const Package mPackage;
};
}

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
            const size_t before = Objects::Count();
            const Ref<SceneObject> original =
                Put("it",
                    std::string(R"({ "components": [)") + each.Components + R"(, { "type": ")" + each.Class + "\" }] }",
                    each.Class);
            Run(std::string("V = Engine.Vector3; ") + each.First);
            Frame::Run(0.1);
            original->SetActive(!isOff);
            const Ref<SceneObject> copy = SceneObject::Copy(*original);
            original->SetActive(true);
            copy->Transform().SetPosition({0, 100, 0}); // out of sight
            Run(each.Then);
            const Picture wanted = Look();
            EXPECT_GT(Light(wanted), 40);
            Run(each.Spoil);
            DestroyNow(original);
            Frame::Run(0.1);

            copy->Transform().SetPosition({});
            copy->SetActive(true);
            Lua().Globals().Set("it", copy->Get(*Class::Named(each.Class)));
            Run(each.Then);
            Frame::Run(0.1);
            EXPECT_TRUE(std::ranges::equal(Look().Pixels(), wanted.Pixels()));
            DestroyNow(copy);
            Lua().CollectGarbage();
            Frame::Run(0);
            EXPECT_EQ(Objects::Count(), before) << "nothing is left over";
        }
}
