/*
 * Reads a glTF file with tinygltf and gives out its numbers and bytes. While it loads, callbacks
 * let the library have only files that lie right beside the model, and note which ones it took.
 * Afterwards lists are read through Numbers, which finds the bytes by way of Rows and Bytes,
 * checks their ranges and turns each stored kind of number into double. What doesn't fit throws,
 * so callers get either complete lists or an exception.
 */
#include "tools/models/Gltf.h"

#include "engine/core/Files.h"
#include "engine/core/LowerCase.h"

#include <algorithm>
#include <cstring>

namespace fs = std::filesystem;

namespace
{
/// What lies beside the model. Pictures do so as assets of their own.
struct Neighbours
{
    // Compared as it is written: "sub/data.bin" and "../data.bin" have other parents than this and
    // so aren't found.
    fs::path Folder;
    std::set<fs::path> Read;

    // tinygltf hands back as `aSelf` the pointer that was set with the callbacks.
    static bool Has(const std::string &aFile, void *aSelf)
    {
        // In lower case, so that ".PNG" is a picture too.
        const std::string extension = Engine::ToLower(fs::path(aFile).extension());
        std::error_code error;
        return extension != ".png" && extension != ".jpg" && extension != ".jpeg" &&
               fs::path(aFile).parent_path() == static_cast<Neighbours *>(aSelf)->Folder &&
               fs::is_regular_file(aFile, error);
    }
    static bool ReadWhole(std::vector<unsigned char> *aContent, std::string *, const std::string &aFile, void *aSelf)
    {
        *aContent = Engine::Files::Read(aFile);
        static_cast<Neighbours *>(aSelf)->Read.insert(aFile);
        return true;
    }
};

/// Pictures in the text itself are decoded there; those in the data are found by `Gltf::Bytes`.
bool KeepPicture(tinygltf::Image *aPicture, int, std::string *, std::string *, int, int, const unsigned char *aBytes,
                 int aSize, void *)
{
    // The bytes stay in the format of their picture file and don't become pixels.
    if (aPicture->bufferView < 0) aPicture->image.assign(aBytes, aBytes + aSize);
    return true;
}

/// Whether a file that can't do without it is read soundly all the same.
bool IsKnown(const std::string &aExtension)
{
    // Quantized meshes have small integers in place of floats, which ReaderOf can read anyway.
    return aExtension == "KHR_texture_transform" || aExtension == "KHR_mesh_quantization" ||
           aExtension.starts_with("KHR_materials_");
}

/// Integers may stand for the parts of 1.
template <class Stored>
double ReadNumber(const uint8_t *aPlace, bool aIsPart)
{
    // Copied, because the place may not be aligned for that type.
    Stored value;
    std::memcpy(&value, aPlace, sizeof value);
    // A signed byte reaches from -128 to 127, so -127 gives -1 and -128 would give a little less,
    // which is cut to -1.
    return aIsPart ? std::max(double(value) / double(std::numeric_limits<Stored>::max()), -1.0) : double(value);
}

auto ReaderOf(int aComponentType)
{
    switch (aComponentType)
    {
    case TINYGLTF_COMPONENT_TYPE_BYTE: return &ReadNumber<int8_t>;
    case TINYGLTF_COMPONENT_TYPE_UNSIGNED_BYTE: return &ReadNumber<uint8_t>;
    case TINYGLTF_COMPONENT_TYPE_SHORT: return &ReadNumber<int16_t>;
    case TINYGLTF_COMPONENT_TYPE_UNSIGNED_SHORT: return &ReadNumber<uint16_t>;
    case TINYGLTF_COMPONENT_TYPE_UNSIGNED_INT: return &ReadNumber<uint32_t>;
    case TINYGLTF_COMPONENT_TYPE_FLOAT: return &ReadNumber<float>;
    default: throw std::runtime_error("it has numbers of an unknown kind");
    }
}
}

Gltf::Gltf(const fs::path &aFile)
{
    Engine::Bytes content = Engine::Files::Read(aFile);
    // Taken before the content grows, so that the added bytes aren't read as a part of the file.
    const auto size = uint32_t(content.size());
    content.resize(content.size() + 16); // the reader looks a little beyond the end of some that are cut off

    Neighbours neighbours{aFile.parent_path(), {}};
    tinygltf::TinyGLTF reader;
    // Names are given back unchanged, or their parent could not be compared with the folder.
    reader.SetFsCallbacks({&Neighbours::Has, [](const std::string &aName, void *) { return aName; },
                           &Neighbours::ReadWhole, nullptr, &neighbours});
    reader.SetImageLoader(&KeepPicture, nullptr);
    std::string fault, ignored;
    // A binary file begins with these four letters. Thanks to the added bytes, the comparison also
    // works for a file shorter than that.
    const bool isRead =
        std::memcmp(content.data(), "glTF", 4) == 0
            ? reader.LoadBinaryFromMemory(&mModel, &fault, &ignored, content.data(), size, neighbours.Folder)
            : reader.LoadASCIIFromString(&mModel, &fault, &ignored, reinterpret_cast<const char *>(content.data()),
                                         size, neighbours.Folder);
    if (!isRead)
    {
        // Takes off the JSON reader's tag in brackets. Only the first line of the message is told.
        if (fault.starts_with("[json")) fault.erase(0, fault.find("] ") + 2);
        throw std::runtime_error("it can't be read as glTF: " + fault.substr(0, fault.find('\n')));
    }
    // Extensions that are merely used, but not required, are passed over: the file can be read
    // without them.
    for (const std::string &extension : mModel.extensionsRequired)
        if (!IsKnown(extension))
            throw std::runtime_error("it can't be read without the extension " + extension +
                                     ", which is not supported");
    mData = std::move(neighbours.Read);
}

std::span<const uint8_t> Gltf::Bytes(int aBufferView) const
{
    const tinygltf::BufferView &view = At(mModel.bufferViews, aBufferView, "a part of its data");
    const std::span<const uint8_t> data = At(mModel.buffers, view.buffer, "a part of its data").data;
    // Subtracts where a sum could overflow: an offset of 8 and a length of 4 less than 2 to the
    // power of 64 would add up to 4.
    if (view.byteOffset > data.size() || view.byteLength > data.size() - view.byteOffset)
        throw std::runtime_error("its data is cut off");
    return data.subspan(view.byteOffset, view.byteLength);
}

const uint8_t *Gltf::Rows(int aBufferView, size_t aOffset, size_t aStride, size_t aSize, size_t aCount) const
{
    const std::span<const uint8_t> bytes = Bytes(aBufferView);
    // The last row needs only its own size, not a whole stride: 3 rows of 12 bytes with a stride
    // of 32 take 76 bytes. For no rows nothing is checked, and the pointer must not be read.
    if (aCount && (aOffset > bytes.size() || bytes.size() - aOffset < aSize ||
                   (bytes.size() - aOffset - aSize) / aStride < aCount - 1))
        throw std::runtime_error("its data is cut off");
    return bytes.data() + aOffset;
}

std::vector<double> Gltf::Numbers(int aAccessor, int aWidth, std::optional<size_t> aCount) const
{
    const tinygltf::Accessor &accessor = At(mModel.accessors, aAccessor, "a list of numbers");
    if (tinygltf::GetNumComponentsInType(uint32_t(accessor.type)) != aWidth)
        throw std::runtime_error("it has a list of numbers of another kind than it needs");
    // Without a wanted count the accessor's own is compared with itself and passes.
    if (aCount.value_or(accessor.count) != accessor.count)
        throw std::runtime_error("it has " + std::to_string(accessor.count) + " values for " + std::to_string(*aCount) +
                                 " points");

    // Has to come before the size is asked for: it throws for unknown kinds, for which tinygltf
    // gives -1 as the size.
    const auto read = ReaderOf(accessor.componentType);
    const auto width = size_t(aWidth),
               size = size_t(tinygltf::GetComponentSizeInBytes(uint32_t(accessor.componentType)));
    std::vector<double> numbers;
    const auto copy = [&](const uint8_t *aRow, size_t aTo)
    {
        for (size_t i = 0; i < width; ++i) numbers[aTo * width + i] = read(aRow + i * size, accessor.normalized);
    };
    // A list without data means zeros in glTF. That is accepted only if the caller knows how many
    // there must be, as no data limits the count then.
    if (accessor.bufferView >= 0)
    {
        // A stride of 0 means that the rows follow each other closely.
        const size_t own = At(mModel.bufferViews, accessor.bufferView, "a part of its data").byteStride,
                     stride = own ? own : size * width;
        const uint8_t *rows = Rows(accessor.bufferView, accessor.byteOffset, stride, size * width, accessor.count);
        // Only after Rows has found them all there, so that a wrong, huge count throws before
        // memory is taken for it.
        numbers.resize(accessor.count * width);
        for (size_t row = 0; row < accessor.count; ++row) copy(rows + row * stride, row);
    }
    else if (aCount) numbers.resize(*aCount * width); // all 0
    else throw std::runtime_error("it has a list of numbers without data");

    if (const auto &sparse = accessor.sparse; sparse.isSparse) // which says others for some of them
    {
        const auto count = size_t(std::max(sparse.count, 0));
        const auto readIndex = ReaderOf(sparse.indices.componentType);
        const auto step = size_t(tinygltf::GetComponentSizeInBytes(uint32_t(sparse.indices.componentType)));
        // Indices and values are both packed closely, whatever stride the list itself has.
        const uint8_t *indices = Rows(sparse.indices.bufferView, size_t(sparse.indices.byteOffset), step, step, count),
                      *rows = Rows(sparse.values.bufferView, size_t(sparse.values.byteOffset), size * width,
                                   size * width, count);
        for (size_t i = 0; i < count; ++i)
        {
            const double row = readIndex(indices + i * step, false);
            // Put this way round, the test also fails for an index that is not a number, since
            // ReaderOf allows floats here too.
            if (!(row >= 0 && row < double(accessor.count)))
                throw std::runtime_error("it has a value for a point that there isn't");
            copy(rows + i * size * width, size_t(row));
        }
    }
    return numbers;
}
