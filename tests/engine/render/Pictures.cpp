/*
 * Checks that PNG and JPEG files become the right pixels, that their unpacked forms give the same
 * picture, and that broken files fail with a reason and without much memory. The helpers make JPEG
 * and grey PNG files with the libraries themselves, while the gradient's PNG comes from Picture.
 * The tests hand these files, whole or spoiled, to Picture::Read.
 */
#include "engine/core/Files.h"
#include "engine/render/PictureFile.h"
#include "tests/support/Folder.h"
#include "tests/support/Memory.h"

#include <algorithm>
#include <gtest/gtest.h>
#include <png.h>
#include <turbojpeg.h>

using namespace Engine;

namespace
{
Picture Gradient()
{
    Picture picture(20, 10);
    // Red grows with x and green with y, so a mirrored picture can't pass for this one; their
    // largest values, 228 and 225, still fit a byte.
    for (int32_t y = 0; y < 10; ++y)
        for (int32_t x = 0; x < 20; ++x) picture.At(x, y) = Pixel(x * 12, y * 25, 100, 255 - x);
    return picture;
}

/// With the pixels' colours in that order; as for print, black comes last.
Bytes ToJpeg(const Picture &aPicture, TJPF aOrder = TJPF_RGBA)
{
    const tjhandle writer = tjInitCompress();
    uint8_t *written = nullptr;
    unsigned long size = 0;
    // A pitch of 0 means rows without gaps, and BOTTOMUP is needed because row 0 of a Picture is
    // its lowest. The library allots the buffer, so the bytes are copied before tjFree().
    tjCompress2(writer, &aPicture.At(0, 0).r, aPicture.Width(), 0, aPicture.Height(), aOrder, &written, &size,
                TJSAMP_444, 95, TJFLAG_BOTTOMUP);
    const Bytes file(written, written + size);
    tjFree(written);
    tjDestroy(writer);
    return file;
}

/// With a text of 2 GB, of which only a letter is there.
Bytes WithLongText(Bytes aPng)
{
    // The first four bytes are the length of the chunk, 2147483647, the most that PNG allows. The
    // 33 bytes kept before it are the signature (8) and the header chunk (25).
    constexpr uint8_t TEXT[] = {0x7f, 0xff, 0xff, 0xff, 't', 'E', 'X', 't', 'a'};
    aPng.resize(33); // what all begin with
    aPng.insert(aPng.end(), std::begin(TEXT), std::end(TEXT));
    return aPng;
}

/// All in one grey.
Bytes ToGreyPng(uint32_t aWidth, uint32_t aHeight, uint8_t aGrey)
{
    // The format stays 0, which stands for one grey byte per pixel.
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    image.width = aWidth;
    image.height = aHeight;
    const Bytes pixels(size_t(aWidth) * aHeight, aGrey);
    // An upper bound; the writer replaces it with the true length.
    png_alloc_size_t size = PNG_IMAGE_PNG_SIZE_MAX(image);
    Bytes file(size);
    png_image_write_to_memory(&image, file.data(), &size, false, pixels.data(), 0, nullptr);
    file.resize(size);
    return file;
}
}

TEST(Pictures, AreReadAndWritten)
{
    const Picture picture = Gradient();
    const Picture png = Picture::Read(picture.ToPng(), "a.png");
    EXPECT_TRUE(std::ranges::equal(png.Pixels(), picture.Pixels()));
    EXPECT_EQ(Picture::Read(ToGreyPng(3, 2, 77), "grey.png").At(2, 1), Pixel(77, 77, 77, 255));

    const Picture jpeg = Picture::Read(ToJpeg(picture), "a.jpg");
    for (int32_t x : {0, 19})
        for (int32_t y : {0, 9})
        {
            EXPECT_NEAR(jpeg.At(x, y).r, picture.At(x, y).r, 12);
            EXPECT_NEAR(jpeg.At(x, y).g, picture.At(x, y).g, 12);
            EXPECT_EQ(jpeg.At(x, y).a, 255);
        }
    // The channels are 200, 100, 0 and 128, where 255 means no ink: 200 * 128 / 255 is 100, and
    // 100 * 128 / 255 is 50.
    const Pixel printed = Picture::Read(ToJpeg(Picture(8, 8, {200, 100, 0, 128}), TJPF_CMYK), "b.jpg").At(4, 4);
    EXPECT_NEAR(printed.r, 100, 3);
    EXPECT_NEAR(printed.g, 50, 3);
    EXPECT_NEAR(printed.b, 0, 3);
    EXPECT_EQ(printed.a, 255);
}

TEST(Pictures, StayTheSameUnpacked)
{
    const std::string pictures = Source("content/Assets/GameResources/");
    Bytes withoutEnd = Gradient().ToPng();
    // The closing IEND chunk takes 12 bytes; the pixels before it are still complete.
    withoutEnd.resize(withoutEnd.size() - 12);
    const Bytes files[] = {Gradient().ToPng(),
                           ToGreyPng(30, 20, 77),
                           ToJpeg(Gradient()),
                           withoutEnd,
                           Files::Read(pictures + "Chart/marks.png"), // of few colours, some of them clear
                           Files::Read(pictures + "Sky/flat-clouds.png")};
    for (const Bytes &file : files)
        for (const Bytes &form : PictureFile::Unpacked(file))
        {
            const Picture picture = Picture::Read(file, "packed"), same = Picture::Read(form, "unpacked");
            EXPECT_EQ(same.Width(), picture.Width());
            EXPECT_TRUE(std::ranges::equal(same.Pixels(), picture.Pixels()));
        }
    // At 2048 x 2048 a form takes at least the 4194304 bytes of its grey pixels. With one row more
    // it has to stay smaller than them.
    for (const auto &[height, isLarge] : {std::pair(2048, false), std::pair(2049, true)})
        for (const Bytes &form : PictureFile::Unpacked(ToGreyPng(2048, height, 0)))
            EXPECT_EQ(form.size() < size_t(2048 * height), isLarge) << "large ones aren't to lie beside their pixels";
}

TEST(Pictures, SayWhatIsWrongWithThem)
{
    const auto cut = [](Bytes aFile, size_t aSize = 0)
    { return aFile.resize(aSize ? aSize : aFile.size() / 2), aFile; };
    const auto spoil = [](Bytes aFile) // its first table of codes
    {
        // After the marker ff c4 come two bytes of length and one that names the table, so the 16
        // counts of codes start at 5. There can't be 255 codes of one bit.
        const auto table = std::ranges::search(aFile, std::array<uint8_t, 2>{0xff, 0xc4});
        return std::fill_n(table.begin() + 5, 16, uint8_t(0xff)), aFile;
    };
    const std::string text = "Here be dragons";
    const std::pair<Bytes, std::string> cases[] = {
        {{}, "neither PNG nor JPEG"},
        {{text.begin(), text.end()}, "neither PNG nor JPEG"},
        {cut(Gradient().ToPng()), "damaged"},
        {cut(ToJpeg(Gradient())), "damaged"},
        {spoil(ToJpeg(Gradient())), "damaged"},
        {WithLongText(Gradient().ToPng()), "cut off"},
        {ToGreyPng(16404, 10, 0), "16404 x 10"},
        // Nothing is made ready for more pixels than can come.
        {cut(ToGreyPng(2000, 2000, 0), 100), "too short"},
        {cut(ToJpeg(Picture(1000, 1000)), 700), "too short"},
    };
    // Taken once the cases are made, so that making them doesn't count as growth.
    const int64_t before = MostMemory();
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
    EXPECT_LT(MostMemory() - before, 100);
}
