#include "engine/render/PictureFile.h"

#include <algorithm>
#include <csetjmp>
#include <cstring>
#include <png.h>
#include <turbojpeg.h>

namespace Engine
{
namespace
{
constexpr const char *TOO_SHORT = "it is too short for a picture of that size";

[[noreturn]] void Refuse(const std::string &aReason) { throw std::runtime_error("the file is damaged: " + aReason); }

/// libpng leaves by a jump where it fails: nothing may be made between its calls that has to be ended.
class PngReader
{
public:
    explicit PngReader(std::span<const uint8_t> aFile)
        : mRest(aFile), mPng(png_create_read_struct(PNG_LIBPNG_VER_STRING, this, &Fail, [](png_structp, auto) {})),
          mInfo(mPng ? png_create_info_struct(mPng) : nullptr)
    {
        if (!mInfo) throw std::bad_alloc();
        png_set_read_fn(mPng, this, &Give);
        // -1 stands for texts, profiles and all else but pixels: room for them would be made as soon as their lengths
        // are read.
        png_set_keep_unknown_chunks(mPng, PNG_HANDLE_CHUNK_NEVER, nullptr, -1);
        png_set_option(mPng, PNG_IGNORE_ADLER32, PNG_OPTION_ON); // each chunk has another checksum
    }
    ~PngReader() { png_destroy_read_struct(&mPng, &mInfo, nullptr); }
    PngReader(const PngReader &) = delete;

    /// Gives the size, and that of all that is packed in the file.
    void ReadHeader(png_uint_32 &aWidth, png_uint_32 &aHeight, uint64_t &aUnpacked)
    {
        if (setjmp(mExit)) Refuse(mReason);
        png_read_info(mPng, mInfo);
        aWidth = png_get_image_width(mPng, mInfo);
        aHeight = png_get_image_height(mPng, mInfo);
        aUnpacked = uint64_t(png_get_rowbytes(mPng, mInfo)) * aHeight;
    }

    void ReadRows(png_bytepp aRows)
    {
        if (setjmp(mExit)) Refuse(mReason);
        png_set_expand(mPng);
        png_set_strip_16(mPng);
        png_set_gray_to_rgb(mPng);
        png_set_add_alpha(mPng, 255, PNG_FILLER_AFTER);
        png_set_interlace_handling(mPng);
        png_read_update_info(mPng, mInfo);
        png_read_image(mPng, aRows);
    }

    /// In place of reading anything else: all rows into another file that doesn't pack them.
    void Unpack(Bytes &aFile, int aFilters)
    {
        png_structp writer = png_create_write_struct(PNG_LIBPNG_VER_STRING, this, &Fail, [](png_structp, auto) {});
        if (!writer) throw std::bad_alloc();
        if (setjmp(mExit))
        {
            png_destroy_write_struct(&writer, nullptr);
            Refuse(mReason);
        }
        png_set_write_fn(writer, &aFile, &Take, nullptr);
        png_set_compression_level(writer, 0);
        png_set_filter(writer, PNG_FILTER_TYPE_BASE, aFilters);
        png_read_png(mPng, mInfo, PNG_TRANSFORM_IDENTITY, nullptr);
        png_write_png(writer, mInfo, PNG_TRANSFORM_IDENTITY, nullptr);
        png_destroy_write_struct(&writer, nullptr);
    }

private:
    [[noreturn]] static void Fail(png_structp aPng, png_const_charp aReason)
    {
        auto *reader = static_cast<PngReader *>(png_get_error_ptr(aPng));
        std::strncpy(reader->mReason, aReason, sizeof reader->mReason - 1);
        std::longjmp(reader->mExit, 1);
    }

    static void Give(png_structp aPng, png_bytep aTarget, size_t aCount)
    {
        std::span<const uint8_t> &rest = static_cast<PngReader *>(png_get_io_ptr(aPng))->mRest;
        if (aCount > rest.size()) png_error(aPng, "it is cut off");
        std::copy_n(rest.begin(), aCount, aTarget);
        rest = rest.subspan(aCount);
    }

    static void Take(png_structp aPng, png_bytep aBytes, size_t aCount)
    {
        auto *file = static_cast<Bytes *>(png_get_io_ptr(aPng));
        file->insert(file->end(), aBytes, aBytes + aCount);
    }

    std::span<const uint8_t> mRest;
    png_structp mPng;
    png_infop mInfo;
    std::jmp_buf mExit;
    char mReason[100] = "";
};
}

static bool Begins(std::span<const uint8_t> aFile, std::initializer_list<uint8_t> aMark)
{
    return std::ranges::equal(aFile.first(std::min(aFile.size(), aMark.size())), aMark);
}

static bool IsPng(std::span<const uint8_t> aFile) { return Begins(aFile, {0x89, 'P', 'N', 'G'}); }

Picture PictureFile::Read(std::span<const uint8_t> aFile, int32_t aMost)
{
    if (IsPng(aFile)) return ReadPng(aFile, aMost);
    if (Begins(aFile, {0xff, 0xd8, 0xff})) return ReadJpeg(aFile, aMost);
    throw std::runtime_error("this is neither PNG nor JPEG");
}

Picture PictureFile::ReadPng(std::span<const uint8_t> aFile, int32_t aMost)
{
    constexpr uint64_t MOST_PACKED = 1032; // that a byte can stand for
    PngReader reader(aFile);
    png_uint_32 width = 0, height = 0;
    uint64_t unpacked = 0;
    reader.ReadHeader(width, height, unpacked);
    Picture::CheckSize(width, height, aMost);
    if (unpacked > aFile.size() * MOST_PACKED) Refuse(TOO_SHORT);

    auto picture = Picture(int32_t(width), int32_t(height));
    std::vector<png_bytep> rows;
    for (int32_t y = picture.Height(); y-- > 0;) rows.push_back(&picture.At(0, y).r);
    reader.ReadRows(rows.data());
    return picture;
}

Picture PictureFile::ReadJpeg(std::span<const uint8_t> aFile, int32_t aMost)
{
    constexpr uint64_t MOST_PACKED = 8 * 64; // pixels in a byte: each square of 8 by 8 takes a bit at least
    const std::unique_ptr<void, int (*)(tjhandle)> reader(tjInitDecompress(), &tjDestroy);
    if (!reader) throw std::bad_alloc();
    const auto check = [&](int aResult)
    {
        // Some cameras leave bytes between the parts that mean nothing.
        const char *reason = aResult ? tjGetErrorStr2(reader.get()) : nullptr;
        if (reason && !std::strstr(reason, "extraneous bytes")) Refuse(reason);
    };
    int width = 0, height = 0, sampling = 0, colors = 0;
    check(tjDecompressHeader3(reader.get(), aFile.data(), aFile.size(), &width, &height, &sampling, &colors));
    Picture::CheckSize(width, height, aMost);
    if (uint64_t(width) * uint64_t(height) > aFile.size() * MOST_PACKED) Refuse(TOO_SHORT);

    Picture picture(width, height);
    const bool isForPrint = colors == TJCS_CMYK || colors == TJCS_YCCK;
    check(tjDecompress2(reader.get(), aFile.data(), aFile.size(), &picture.At(0, 0).r, width, 0, height,
                        isForPrint ? TJPF_CMYK : TJPF_RGBA, TJFLAG_BOTTOMUP | TJFLAG_LIMITSCANS));
    if (isForPrint)
        for (Pixel &pixel : picture.Pixels()) // the last one tells how little black there is
            pixel = Pixel((glm::u32vec3(pixel) * uint32_t(pixel.a) + 127u) / 255u, 255);
    return picture;
}

Bytes PictureFile::ToPng(const Picture &aPicture)
{
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    image.width = png_uint_32(aPicture.Width());
    image.height = png_uint_32(aPicture.Height());
    image.format = PNG_FORMAT_RGBA;
    png_alloc_size_t size = PNG_IMAGE_PNG_SIZE_MAX(image);
    Bytes file(size);
    const png_int_32 bottomUp = -png_int_32(aPicture.Width() * 4);
    if (!png_image_write_to_memory(&image, file.data(), &size, false, aPicture.Pixels().data(), bottomUp, nullptr))
        throw std::runtime_error(std::string("can't write a picture: ") + image.message);
    file.resize(size);
    return file;
}

std::vector<Bytes> PictureFile::Unpacked(const Bytes &aFile)
{
    if (!IsPng(aFile)) return {aFile};
    std::vector<Bytes> files(2);
    PngReader(aFile).Unpack(files[0], PNG_FILTER_NONE);
    PngReader(aFile).Unpack(files[1], PNG_FAST_FILTERS);
    return files;
}
}
