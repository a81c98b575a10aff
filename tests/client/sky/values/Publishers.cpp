/*
 * Checks components that pass values on to rendering. The tests set the fields of a component, run
 * a frame, and then read what arrived in the global shader values, a material, a renderer or the
 * scene's lightmaps. The fixture takes the Lua state and the desk from ScriptDesk and adds short
 * ways to make components and textures.
 */
#include "client/sky/values/CamFOV2Shader.h"
#include "client/sky/values/FacialControl.h"
#include "client/sky/values/RendererParts.h"
#include "client/sky/values/RoleLighting.h"
#include "client/sky/values/ViewInfo.h"
#include "engine/render/SceneLight.h"
#include "tests/client/ui/ScriptDesk.h"

using namespace Engine;

namespace
{
class Publishers : public ScriptDesk
{
protected:
    template <class T>
    static T *Make()
    {
        return SceneObject::Make("Thing")->Add<T>();
    }
    // The global values are static and this fixture does not clear them, so a test has to let its
    // component publish before it reads.
    static Vector4 Vector(const char *aName) { return ShaderValues::Global.Vectors[aName]; }
    static float Float(const char *aName) { return ShaderValues::Global.Floats[aName]; }

    Texture *Paint(Pixel aColor)
    {
        auto *texture = New<Texture>("picture", Picture(2, 2, aColor));
        Keep(texture);
        return texture;
    }
};
}

TEST_F(Publishers, TellHowWideACameraSees)
{
    Camera *camera = AddCamera();
    camera->Owner().Add<CamFOV2Shader>();
    // 60 / 30 gives 2 and 30 / 30 gives 1, while an angle of 0 expects 1, not 0.
    for (const auto &[angle, factor] : {std::pair(60.0f, 2.0f), {30, 1}, {0, 1}})
    {
        camera->FieldOfView = angle;
        Frame::Run(0.01);
        EXPECT_EQ(Float("_characterFOVFactor"), factor) << angle;
    }
}

TEST_F(Publishers, TellOfTheLightOnCharacters)
{
    Add(R"({ "components": [{
        "type": "RoleLighting", "CharacterLightColor": "#ff0000", "CharacterLightIntensity": 2,
        "CharacterShadowColor": "#0000ff80", "CharacterShadowIntensity": 0.25
    }] })");
    Frame::Run(0.01);
    // The intensity multiplies all four parts: red 1 and alpha 1 times 2 give (2, 0, 0, 2).
    EXPECT_EQ(Vector("_characterLightColor"), Vector4(2, 0, 0, 2));
    EXPECT_EQ(Vector("_characterAmbientLightColor"), Vector4(0, 0, 0, 1));
    // The alpha 0x80 is 128 / 255, about 0.502, hence the tolerance. The shadow intensity of 0.25
    // does not scale it.
    EXPECT_NEAR(Vector("_CharacterShadowColor").w, 0.5f, 0.01f);
    EXPECT_EQ(Float("_characterShadowIntensity"), 0.25f);
    // No frame runs after this, so the call itself must publish the new value.
    Run("RoleLighting.Ins.CharacterShadowIntensity = 1 RoleLighting.Ins:UpdateMaterialUniforms()");
    EXPECT_EQ(Float("_characterShadowIntensity"), 1);
}

TEST_F(Publishers, TellOfSurroundingsAndBackground)
{
    Make<CameraForwardInfo>()->rollRate = 0.5f;
    auto *info = Make<ReflectionInfo>();
    Frame::Run(0.01); // without a probe
    EXPECT_EQ(Vector4(Float("_VTile"), Float("_VOffset"), Float("_VRoll"), 0), Vector4(0.8f, 0.2f, 0.5f, 0));

    auto *probe = Make<ReflectionProbe>();
    probe->SetPicture(Paint(WHITE));
    probe->BoxCenter = {1, 0, 0};
    probe->BoxSize = {4, 6, 8};
    probe->Transform().SetPosition({10, 20, 30});
    info->reflectionProbe = &probe->Transform();
    Frame::Run(0.01);
    // The box is centre plus or minus half the size: 1 - 2 = -1 and 1 + 2 = 3 along x. The
    // position of the probe is not added; it is published on its own.
    EXPECT_EQ(Vector("_SceneReflectionBBoxMin"), Vector4(-1, -3, -4, 0));
    EXPECT_EQ(Vector("_SceneReflectionBBoxMax"), Vector4(3, 3, 4, 0));
    EXPECT_EQ(Vector("_SceneReflectionEnviCubeMapPos"), Vector4(10, 20, 30, 0));
}

TEST_F(Publishers, ShowTheFacesOfACharacter)
{
    auto *faces = New<SDFacial::BxpressionTextures>("faces");
    Keep(faces);
    for (uint8_t i = 0; i < 5; ++i) faces->GTextures.push_back(Paint({i, 0, 0, 255}));
    faces->normalTex = {Paint(GREEN)};

    auto *figure = Make<MeshRenderer>();
    auto *control = figure->Owner().Add<FacialControl>();
    const auto shown = [&](int32_t aSet, float aPart) -> Texture *
    {
        control->texID = aSet;
        control->animitionID = aPart;
        Frame::Run(0.01);
        return figure->OwnMaterial()->Textures["_MainTex"].Get();
    };
    EXPECT_EQ(shown(3, 0), nullptr);
    EXPECT_EQ(control->texID, 3) << "nothing to choose from yet";

    control->bxpressionTextures = faces;
    const auto &row = faces->GTextures;
    // The part is limited to 0 to 1, multiplied by the last index and cut down: 0.74 * 4 = 2.96
    // gives picture 2. NaN counts as 0. The set 9 is brought back to 7.
    for (const auto &[part, place] : {std::pair(1.0f, 4), {0.5f, 2}, {0.74f, 2}, {7, 4}, {-1, 0}, {std::nanf(""), 0}})
        EXPECT_EQ(shown(9, part), row[size_t(place)].Get()) << part;
    EXPECT_EQ(control->texID, 7);
    // Relies on the loop above ending with picture 0.
    EXPECT_EQ(shown(2, 1), row[0].Get()) << "a face without pictures leaves what is there";
    EXPECT_EQ(shown(-1, 1), faces->normalTex[0].Get());
}

TEST_F(Publishers, ArrangeRenderersAndBakedLight)
{
    auto *mesh = Make<MeshRenderer>();
    mesh->Owner().Add<MeshRenderSettingOrder>()->sortingorder = 5;
    auto *lights = Make<TestLightIndex>();
    lights->secondLightmap = Paint(RED);
    Frame::Run(0.01);
    // The component has to set its order again in a later frame, not just once at the start.
    mesh->Order = 0; // as an effect might
    Frame::Run(0.01);
    EXPECT_EQ(mesh->Order, 5);
    const auto &maps = SceneLight::Values().Lightmaps;
    // An assertion that stops the test, since the next line reads the element at index 1.
    ASSERT_EQ(maps.size(), 2u);
    EXPECT_EQ(maps[1]->Color, lights->secondLightmap);
}
