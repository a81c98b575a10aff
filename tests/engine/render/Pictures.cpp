#include "engine/render/Picture.h"

#include <gtest/gtest.h>
#include <stb/stb_image_write.h>

using namespace Engine;

namespace
{
Picture Gradient()
{
    Picture picture(20, 10);
    for (int32_t y = 0; y < 10; ++y)
        for (int32_t x = 0; x < 20; ++x) picture.At(x, y) = Pixel(x * 12, y * 25, 100, 255 - x);
    return picture;
}

Bytes ToJpeg(const Picture &aPicture)
{
    Bytes file;
    const auto append = [](void *aFile, void *aData, int aSize)
    {
        const auto *data = static_cast<const uint8_t *>(aData);
        static_cast<Bytes *>(aFile)->insert(static_cast<Bytes *>(aFile)->end(), data, data + aSize);
    };
    stbi_write_jpg_to_func(append, &file, aPicture.Width(), aPicture.Height(), 4, aPicture.Pixels().data(), 95);
    return file;
}
}

TEST(Pictures, AreReadAndWritten)
{
    const Picture picture = Gradient();
    const Picture png = Picture::Read(picture.ToPng(), "a.png");
    EXPECT_TRUE(std::ranges::equal(png.Pixels(), picture.Pixels()));

    const Picture jpeg = Picture::Read(ToJpeg(picture), "a.jpg");
    for (int32_t x : {0, 19})
        for (int32_t y : {0, 9})
        {
            EXPECT_NEAR(jpeg.At(x, y).r, picture.At(x, y).r, 12);
            EXPECT_NEAR(jpeg.At(x, y).g, picture.At(x, y).g, 12);
            EXPECT_EQ(jpeg.At(x, y).a, 255);
        }
}

TEST(Pictures, SayWhatIsWrongWithThem)
{
    const auto cut = [](Bytes aFile) { return aFile.resize(aFile.size() / 2), aFile; };
    const auto wide = [](Bytes aFile) { return aFile[16 + 2] = 0x40, aFile; }; // 16,404 pixels
    const std::string text = "Here be dragons";
    const std::pair<Bytes, std::string> cases[] = {
        {{}, "neither PNG nor JPEG"},
        {{text.begin(), text.end()}, "neither PNG nor JPEG"},
        {cut(Gradient().ToPng()), "damaged"},
        {cut(ToJpeg(Gradient())), "damaged"},
        {wide(Gradient().ToPng()), "16404 x 10"},
    };
    for (const auto &[file, reason] : cases) try
        {
            Picture::Read(file, "pictures/map.png");
            ADD_FAILURE() << "read in spite of: " << reason;
        }
        catch (const std::runtime_error &error)
        {
            EXPECT_NE(std::string(error.what()).find("pictures/map.png: "), std::string::npos) << error.what();
            EXPECT_NE(std::string(error.what()).find(reason), std::string::npos) << error.what();
        }
}
