/*
 * Turns PNG and JPEG bytes into pictures, pictures into PNG, and a PNG into the same one with its
 * pixels unpacked. With looks at the first bytes and hands a fresh reader to the caller's
 * function. A reader goes forward once: its size has to be read before its pixels, since that step
 * also reads the header or the kind of colours that the second step relies on. The size is held
 * against the limit and against the length of the file before a Picture is made. What libpng and
 * TurboJPEG complain of ends as a std::runtime_error.
 */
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
    // The members are set in the order of their declaration, so mPng is there when mInfo is made
    // from it. Without mPng, mInfo is null too, and one test covers both. The unnamed function
    // takes libpng's warnings and drops them.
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

    glm::ivec2 ReadSize(int32_t aMost)
    {
        constexpr uint64_t MOST_PACKED = 1032; // bytes of pixels that one in the file can stand for
        // Taken before the header is read, because Give shortens mRest with what it hands out.
        const size_t length = mRest.size();
        ReadHeader();
        const png_uint_32 width = png_get_image_width(mPng, mInfo), height = png_get_image_height(mPng, mInfo);
        Picture::CheckSize(int32_t(width), int32_t(height), aMost);
        // The bytes in a row are those of the file's own format, as no conversion has been asked
        // for yet. A file of 100 bytes can stand for 103200: 160 x 160 pixels of four bytes need
        // 102400 and pass, 161 x 161 need 103684 and are refused.
        if (uint64_t(png_get_rowbytes(mPng, mInfo)) * height > length * MOST_PACKED) Refuse(TOO_SHORT);
        return {width, height};
    }

    /// Behind its size.
    void Read(Picture &aPicture)
    {
        // Made here and not in ReadRows: a jump there would skip its destructor, while the
        // exception that follows the jump passes through here and frees it.
        std::vector<png_bytep> rows;
        // PNG begins with the top row and Picture with the bottom one. With a height of 3 the
        // pointers go to the rows 2, 1 and 0.
        for (int32_t y = aPicture.Height(); y-- > 0;) rows.push_back(&aPicture.At(0, y).r);
        ReadRows(rows.data());
    }

    /// In place of reading anything else: all rows into another file that doesn't pack them.
    void Unpack(Bytes &aFile, int aFilters)
    {
        // It shares Fail and this reader with mPng, so that a failure on either side lands in the
        // branch below. The pointer is set before setjmp and stays unchanged until the calls that
        // can fail are over, so it still holds after a jump.
        png_structp writer = png_create_write_struct(PNG_LIBPNG_VER_STRING, this, &Fail, [](png_structp, auto) {});
        if (!writer) throw std::bad_alloc();
        if (setjmp(mExit))
        {
            png_destroy_write_struct(&writer, nullptr);
            Refuse(mReason);
        }
        png_set_write_fn(writer, &aFile, &Take, nullptr);
        // Level 0 stores the bytes as they are. The filters still apply, and they decide how well
        // something else can pack the rows later.
        png_set_compression_level(writer, 0);
        png_set_filter(writer, PNG_FILTER_TYPE_BASE, aFilters);
        // Without conversions the depth and the palette stay those of the file. The rows belong to
        // mInfo, where the writer finds them, and are freed with it.
        png_read_png(mPng, mInfo, PNG_TRANSFORM_IDENTITY, nullptr);
        png_write_png(writer, mInfo, PNG_TRANSFORM_IDENTITY, nullptr);
        png_destroy_write_struct(&writer, nullptr);
    }

private:
    void ReadHeader()
    {
        // Whatever calls libpng sets mExit anew, as a jump into a function that has already
        // returned is undefined. The exception is thrown from here, after the jump, and not
        // through libpng's own frames.
        if (setjmp(mExit)) Refuse(mReason);
        png_read_info(mPng, mInfo);
    }

    void ReadRows(png_bytepp aRows)
    {
        if (setjmp(mExit)) Refuse(mReason);
        // Together these make four bytes of each pixel, whatever the file holds: palettes and
        // small depths become whole bytes, 16 bits become 8, gray becomes three colours, and a
        // missing alpha becomes 255. The rows of a Picture have room for exactly that.
        png_set_expand(mPng);
        png_set_strip_16(mPng);
        png_set_gray_to_rgb(mPng);
        png_set_add_alpha(mPng, 255, PNG_FILLER_AFTER);
        png_set_interlace_handling(mPng);
        png_read_update_info(mPng, mInfo);
        png_read_image(mPng, aRows);
    }

    [[noreturn]] static void Fail(png_structp aPng, png_const_charp aReason)
    {
        auto *reader = static_cast<PngReader *>(png_get_error_ptr(aPng));
        // Copied, since the text may lie in a frame that the jump leaves. The last byte of mReason
        // is not written and stays zero, which ends a text that is too long.
        std::strncpy(reader->mReason, aReason, sizeof reader->mReason - 1);
        std::longjmp(reader->mExit, 1);
    }

    static void Give(png_structp aPng, png_bytep aTarget, size_t aCount)
    {
        std::span<const uint8_t> &rest = static_cast<PngReader *>(png_get_io_ptr(aPng))->mRest;
        // png_error doesn't return, so the copy below runs only if there are enough bytes.
        if (aCount > rest.size()) png_error(aPng, "it is cut off");
        std::copy_n(rest.begin(), aCount, aTarget);
        rest = rest.subspan(aCount);
    }

    static void Take(png_structp aPng, png_bytep aBytes, size_t aCount)
    {
        auto *file = static_cast<Bytes *>(png_get_io_ptr(aPng));
        file->insert(file->end(), aBytes, aBytes + aCount);
    }

    // What has not been read yet. The bytes belong to the caller and must outlive the reader.
    std::span<const uint8_t> mRest;
    png_structp mPng;
    png_infop mInfo;
    std::jmp_buf mExit;
    char mReason[100] = "";
};

class JpegReader
{
public:
    explicit JpegReader(std::span<const uint8_t> aFile) : mFile(aFile), mReader(tjInitDecompress(), &tjDestroy)
    {
        if (!mReader) throw std::bad_alloc();
    }

    glm::ivec2 ReadSize(int32_t aMost)
    {
        constexpr uint64_t MOST_PACKED = 8 * 64; // pixels in a byte: each square of 8 by 8 takes a bit at least
        int width = 0, height = 0, sampling = 0;
        // This fills mColors too, from which Read tells how to decode.
        Check(tjDecompressHeader3(mReader.get(), mFile.data(), mFile.size(), &width, &height, &sampling, &mColors));
        Picture::CheckSize(width, height, aMost);
        // A file of 1000 bytes may have up to 512000 pixels: 800 x 640 just passes.
        if (uint64_t(width) * uint64_t(height) > mFile.size() * MOST_PACKED) Refuse(TOO_SHORT);
        return {width, height};
    }

    /// Behind its size.
    void Read(Picture &aPicture)
    {
        // TurboJPEG doesn't turn the four colours of print into RGB. They are read as they are,
        // which takes four bytes a pixel as well, and converted below.
        const bool isForPrint = mColors == TJCS_CMYK || mColors == TJCS_YCCK;
        Check(tjDecompress2(mReader.get(), mFile.data(), mFile.size(), &aPicture.At(0, 0).r, aPicture.Width(), 0,
                            aPicture.Height(), isForPrint ? TJPF_CMYK : TJPF_RGBA,
                            TJFLAG_BOTTOMUP | TJFLAG_LIMITSCANS));
        // Adding 127 rounds to the nearest: a colour of 200 with 128 in the last place gives
        // (25600 + 127) / 255 = 100.
        if (isForPrint)
            for (Pixel &pixel : aPicture.Pixels()) // the last one tells how little black there is
                pixel = Pixel((glm::u32vec3(pixel) * uint32_t(pixel.a) + 127u) / 255u, 255);
    }

private:
    void Check(int aResult) const
    {
        // Some cameras leave bytes between the parts that mean nothing.
        const char *reason = aResult ? tjGetErrorStr2(mReader.get()) : nullptr;
        // TurboJPEG reports mere warnings as failures too, and apart from this one they are taken
        // as such.
        if (reason && !std::strstr(reason, "extraneous bytes")) Refuse(reason);
    }

    const std::span<const uint8_t> mFile;
    const std::unique_ptr<void, int (*)(tjhandle)> mReader;
    int mColors = 0;
};

bool Begins(std::span<const uint8_t> aFile, std::initializer_list<uint8_t> aMark)
{
    // A file shorter than the mark is compared as a shorter row and so differs, without a read
    // past its end.
    return std::ranges::equal(aFile.first(std::min(aFile.size(), aMark.size())), aMark);
}

/// What the function makes of the file's reader.
template <class F>
auto With(std::span<const uint8_t> aFile, const F &aFunction)
{
    // The reader is a temporary that lives until the function has returned. Both calls have to
    // give the same type, as the result is deduced from them.
    if (Begins(aFile, {0x89, 'P', 'N', 'G'})) return aFunction(PngReader(aFile));
    if (Begins(aFile, {0xff, 0xd8, 0xff})) return aFunction(JpegReader(aFile));
    throw std::runtime_error("this is neither PNG nor JPEG");
}
}

glm::ivec2 PictureFile::SizeOf(std::span<const uint8_t> aFile, int32_t aMost)
{
    return With(aFile, [&](auto &&aReader) { return aReader.ReadSize(aMost); });
}

Picture PictureFile::Read(std::span<const uint8_t> aFile, int32_t aMost)
{
    return With(aFile,
                [&](auto &&aReader)
                {
                    // First, so that no memory is taken for a size that has been refused.
                    const glm::ivec2 size = aReader.ReadSize(aMost);
                    Picture picture(size.x, size.y);
                    aReader.Read(picture);
                    return picture;
                });
}

Bytes PictureFile::ToPng(const Picture &aPicture)
{
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    image.width = png_uint_32(aPicture.Width());
    image.height = png_uint_32(aPicture.Height());
    image.format = PNG_FORMAT_RGBA;
    // An upper bound for any content, so that one attempt at writing is enough. The call then puts
    // the true length into size.
    png_alloc_size_t size = PNG_IMAGE_PNG_SIZE_MAX(image);
    Bytes file(size);
    // A negative step tells libpng that the first row in memory is the bottom one. It counts
    // components, not pixels: -400 for a width of 100.
    const png_int_32 bottomUp = -png_int_32(aPicture.Width() * 4);
    if (!png_image_write_to_memory(&image, file.data(), &size, false, aPicture.Pixels().data(), bottomUp, nullptr))
        throw std::runtime_error(std::string("can't write a picture: ") + image.message);
    file.resize(size);
    return file;
}

std::vector<Bytes> PictureFile::Unpacked(const Bytes &aFile)
{
    constexpr int32_t LARGE = 2048 * 2048; // pixels
    std::vector<Bytes> files(2);
    try
    {
        const glm::ivec2 size = SizeOf(aFile, Picture::MOST);
        // The product is at most 8192 * 8192 = 67108864, which fits. A picture of exactly 2048 x
        // 2048 is still unpacked.
        if (size.x * size.y > LARGE) return {aFile};
        // Each form needs a reader of its own, because the first has used up its bytes. If either
        // fails, the half-filled results are dropped and the file is returned as it came.
        PngReader(aFile).Unpack(files[0], PNG_FILTER_NONE);
        PngReader(aFile).Unpack(files[1], PNG_FAST_FILTERS);
        return files;
    }
    catch (const std::runtime_error &)
    {
        return {aFile}; // a JPEG, or one that lacks more than is needed to show it
    }
}
}
