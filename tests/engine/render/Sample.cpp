#include "Stage.h"

#include "engine/core/Describe.h"
#include "engine/core/Files.h"
#include "engine/scene/Template.h"

#include <map>

using namespace Engine;

namespace
{
/// In place of the game's own: the test moves the waves itself.
class App : public Component
{
};
const auto description = Describe<App, Component>("Quillmark.Vesper.VesperApp");

class Sample : public Stage
{
protected:
    Sample()
    {
        const auto find = [this](std::string_view aName, const Class &) -> Object *
        {
            Ref<Texture> &texture = mPictures[std::string(aName)];
            if (!texture) texture = AddTexture(Picture::Read(Files::Read(CONTENT / aName), std::string(aName)));
            return texture.Get();
        };
        SceneObject *scene = ReadTemplate(Files::ReadText(CONTENT / "Resources/start.scene"), "start.scene", find);
        SceneObject::Copy(*scene);
        DestroyNow(scene);
    }

    const std::filesystem::path CONTENT = SAMPLE_CONTENT;
    std::map<std::string, Ref<Texture>> mPictures;
};
}

TEST_F(Sample, FillsScreensOfAllShapesWhereverItsWavesAre)
{
    SceneObject::Find("Start/Camera")->Get<Camera>()->Background = {1, 0, 1};
    for (float shift : {-12.7f, 0.0f, 12.7f})
    {
        for (const char *band : {"Start/Waves/Back/Band", "Start/Waves/Middle/Band", "Start/Waves/Front/Band"})
        {
            Transform &waves = SceneObject::Find(band)->Transform();
            waves.SetLocalPosition({shift, waves.LocalPosition().y, waves.LocalPosition().z});
        }
        for (int32_t width : {480, 640, 840}) // 4:3, 16:9 and 21:9
        {
            mSurface->Resize(width, 360);
            const Picture picture = Draw();
            EXPECT_FALSE(std::ranges::count(picture.Pixels(), Pixel(255, 0, 255, 255))) << width << ' ' << shift;
            // The front waves reach from side to side.
            EXPECT_EQ(picture.At(0, 0), picture.At(width / 2, 0)) << width << ' ' << shift;
            EXPECT_EQ(picture.At(width - 1, 0), picture.At(width / 2, 0)) << width << ' ' << shift;
        }
    }
}
