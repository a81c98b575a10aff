/*
 * Loads the harbour scene from the content folder and checks that its waves leave no gap on
 * screens of three shapes, with the bands in the middle or shifted to either side. The fixture
 * resolves the assets of the template through a finder that keeps what it has read for later
 * requests. The test paints the background magenta, so that a spot which nothing covers stands
 * out.
 */
#include "Stage.h"

#include "engine/assets/AssetKind.h"
#include "engine/core/Files.h"
#include "engine/scene/Template.h"
#include "tests/support/Folder.h"

#include <map>
#include <span>

using namespace Engine;

namespace
{
class Sample : public Stage
{
protected:
    Sample()
    {
        const AssetFinder find = [&](std::string_view aPath, const Class &aType) -> Object *
        {
            const std::string path(aPath.substr(0, aPath.find('['))); // any sprite of a sheet will do
            // This reference stays good while Make(find) calls the finder again for other files,
            // as inserting into a std::map moves no entries.
            auto &objects = mPictures[path];
            if (objects.empty())
            {
                const std::filesystem::path file = CONTENT / path, settings = file.string() + ".settings";
                const bool hasSettings = std::filesystem::exists(settings);
                objects = AssetKind::Read({path, Files::Read(file), hasSettings ? Files::Read(settings) : Bytes()})
                              .Make(find);
            }
            return *std::ranges::find_if(objects, [&](const Object *aObject) { return aObject->Is(aType); });
        };
        const std::filesystem::path harbour = CONTENT / "Assets/GameResources/Scene/Harbour.objtpl";
        SceneObject *scene = ReadTemplate(Files::ReadText(harbour), harbour, find);
        SceneObject::Copy(*scene);
        DestroyNow(scene);
        AddCamera()->Height = 10.8f;
    }
    ~Sample() override
    {
        // This runs before the destructor of Stage does.
        for (const auto &[path, objects] : mPictures)
            for (Object *object : objects) DestroyNow(object);
    }

    const std::filesystem::path CONTENT = Source("content");
    std::map<std::string, std::vector<Object *>> mPictures;
};
}

TEST_F(Sample, FillsScreensOfAllShapesWhereverItsWavesAre)
{
    SceneObject::Find("Camera")->Get<Camera>()->Background = {1, 0, 1};
    for (float shift : {-12.7f, 0.0f, 12.7f})
    {
        for (const char *band : {"Harbour/Waves/Back/Band", "Harbour/Waves/Middle/Band", "Harbour/Waves/Front/Band"})
        {
            Transform &waves = SceneObject::Find(band)->Transform();
            waves.SetLocalPosition({shift, waves.LocalPosition().y, waves.LocalPosition().z});
        }
        for (int32_t width : {480, 640, 840}) // 4:3, 16:9 and 21:9
        {
            // The camera shows 10.8 units over these 360 pixels, so 480 pixels show 14.4 units
            // across, 640 show 19.2 and 840 show 25.2.
            mSurface->Resize(width, 360);
            // Row 0 is the lowest, so the first width * 100 pixels are the bottom 100 rows, or 3
            // units.
            const Picture picture = Draw();
            // Over the waves lie the open sea and the sky, which others draw.
            const auto waves = std::span(picture.Pixels()).first(size_t(width) * 100);
            EXPECT_FALSE(std::ranges::count(waves, Pixel(255, 0, 255, 255))) << width << ' ' << shift;
            // The front waves reach from side to side.
            EXPECT_EQ(picture.At(0, 0), picture.At(width / 2, 0)) << width << ' ' << shift;
            EXPECT_EQ(picture.At(width - 1, 0), picture.At(width / 2, 0)) << width << ' ' << shift;
        }
    }
}
