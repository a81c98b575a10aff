/*
 * Turns a ModelFile into one run of bytes and back. Pass lists the fields once, in file order, and
 * runs with either a Writer or a Reader, so both directions share a layout. Values are copied as
 * they lie in memory, so both sides need the same byte order and type layouts. After reading, the
 * Check functions test wraps, list lengths and indices, which the Reader takes as they come.
 */
#include "engine/models/ModelFile.h"

#include <algorithm>
#include <cstring>

namespace Engine
{
namespace
{
/// How a file begins: another one when the same bytes would mean something else.
constexpr uint32_t FORMAT = 0x316c646d; // "mdl1"

/// Writes what a `Reader` reads back by the same calls.
class Writer
{
public:
    template <class T>
    void Plain(const T *aFirst, size_t aCount)
    {
        const size_t end = Result.size();
        Result.resize(end + aCount * sizeof(T));
        // An empty list may have a null pointer, which memcpy must not get even for 0 bytes.
        if (aCount) std::memcpy(Result.data() + end, aFirst, aCount * sizeof(T));
    }
    void Flag(bool aFlag) { Result.push_back(aFlag); }
    void Size(const auto &aList)
    {
        const auto count = uint32_t(aList.size());
        Plain(&count, 1);
    }
    /// One field of all rows, which packs best. Where all are as usual, they take no place.
    template <auto Field, class T>
    void Column(const std::vector<T> &aRows)
    {
        // Usual means equal to a default row. For 1000 rows of a 12-byte field that is 1 byte
        // instead of 12001. The reader fills in its own defaults, so changing a default changes
        // what existing files mean and calls for another FORMAT.
        const bool isUsual = std::ranges::all_of(aRows, [](const T &aRow) { return aRow.*Field == T().*Field; });
        Flag(isUsual);
        if (!isUsual)
            for (const T &row : aRows) Plain(&(row.*Field), 1);
    }

    Bytes Result;
};

class Reader
{
public:
    explicit Reader(std::span<const uint8_t> aFile) : mRest(aFile), mRoom(MOST_PACKED * aFile.size() + SMALL) {}

    template <class T>
    void Plain(T *aFirst, size_t aCount)
    {
        // Divides rather than multiplies, as a huge count times the size could overflow. With 10
        // bytes left and 4 per entry, 2 fit and 3 are refused.
        if (aCount > mRest.size() / sizeof(T)) throw std::runtime_error("the model is cut off");
        if (aCount) std::memcpy(static_cast<void *>(aFirst), mRest.data(), aCount * sizeof(T));
        mRest = mRest.subspan(aCount * sizeof(T));
    }
    void Flag(bool &aFlag)
    {
        // Read as a number first: a bool must not hold a byte other than 0 or 1.
        uint8_t byte = 0;
        Plain(&byte, 1);
        aFlag = byte != 0;
    }
    /// However large a damaged count is, all lists together get no more memory than those of a whole file can take.
    void Size(auto &aList)
    {
        uint32_t count = 0;
        Plain(&count, 1);
        // Counts the size of entries in memory, not in the file. A file of 1000 bytes has room for
        // 1058576, so a first list of 16-byte entries may have 66161 of them. What a list takes is
        // not given back, and the check keeps mRoom from going below 0.
        if (count > mRoom / sizeof(aList[0])) throw std::runtime_error("the model is cut off");
        mRoom -= count * sizeof(aList[0]);
        aList.resize(count);
    }
    // Size must have made the rows already; usual ones keep the defaults from there.
    template <auto Field, class T>
    void Column(std::vector<T> &aRows)
    {
        bool isUsual = false;
        Flag(isUsual);
        if (!isUsual)
            for (T &row : aRows) Plain(&(row.*Field), 1);
    }

private:
    /// How many bytes in memory one of the file can stand for; in a small one, columns may be without any.
    static constexpr size_t MOST_PACKED = 10, SMALL = 1 << 20;

    std::span<const uint8_t> mRest;
    size_t mRoom;
};

// The order of calls is the format: moving, adding or dropping one needs another FORMAT. When
// writing, Model is const; when reading, the same calls fill it.
template <class File, class Model>
void Pass(File &aFile, Model &aModel)
{
    const auto plain = [&](auto &aList)
    {
        // Size goes first because the Reader makes the list that long, and only then is there
        // memory to copy into. Entries are copied raw, so they must not own anything, as strings
        // or lists do.
        aFile.Size(aList);
        aFile.Plain(aList.data(), aList.size());
    };
    const auto each = [&](auto &aList, auto &&aPass)
    {
        aFile.Size(aList);
        for (auto &entry : aList) aPass(entry);
    };
    const auto motion = [&](auto &aMotion)
    {
        plain(aMotion.Path);
        plain(aMotion.Positions);
        plain(aMotion.Rotations);
        plain(aMotion.Scales);
        aFile.Flag(aMotion.Jumps);
    };

    each(aModel.Pictures,
         [&](auto &aPicture)
         {
             plain(aPicture.Name);
             plain(aPicture.File);
             aFile.Plain(&aPicture.Wrap, 1);
             aFile.Flag(aPicture.IsSmooth);
         });
    each(aModel.Meshes,
         [&](auto &aMesh)
         {
             plain(aMesh.Name);
             // One count serves all the columns below it.
             aFile.Size(aMesh.Vertices);
             aFile.template Column<&MeshVertex::Position>(aMesh.Vertices);
             aFile.template Column<&MeshVertex::Normal>(aMesh.Vertices);
             aFile.template Column<&MeshVertex::Color>(aMesh.Vertices);
             aFile.template Column<&MeshVertex::Uv>(aMesh.Vertices);
             aFile.template Column<&MeshVertex::Extra>(aMesh.Vertices);
             aFile.template Column<&MeshVertex::Tangent>(aMesh.Vertices);
             aFile.Flag(aMesh.HasNormals);
             each(aMesh.Parts, plain);
             aFile.Size(aMesh.Holds);
             aFile.template Column<&Mesh::Hold::Bones>(aMesh.Holds);
             aFile.template Column<&Mesh::Hold::Weights>(aMesh.Holds);
             plain(aMesh.FromMeshToBones);
             each(aMesh.Shapes,
                  [&](auto &aShape)
                  {
                      plain(aShape.Name);
                      plain(aShape.Points);
                      plain(aShape.Normals);
                  });
         });
    plain(aModel.Assets);
    each(aModel.Motions, [&](auto &aMotions) { each(aMotions, motion); });
    plain(aModel.Template);
    plain(aModel.Places);
}

// What others count on.
void Check(const ModelFile::Picture &aPicture)
{
    // The value was copied raw into the enum, so it can be any number.
    if (aPicture.Wrap < Texture::EWrap::CLAMP || aPicture.Wrap > Texture::EWrap::MIRROR)
        throw std::runtime_error("the model's picture \"" + aPicture.Name + "\" is damaged");
}
void Check(const ModelFile::Mesh &aMesh)
{
    const size_t count = aMesh.Vertices.size();
    // Lists with an entry for each vertex may be left out, but not be shorter or longer. The
    // points of a shape can't be left out.
    const auto fits = [&](const auto &aList) { return aList.empty() || aList.size() == count; };
    bool isSound = fits(aMesh.Holds);
    for (const Mesh::Shape &shape : aMesh.Shapes) isSound &= shape.Points.size() == count && fits(shape.Normals);
    // Indices come in threes, one triangle each. Emptiness is tested first because the largest of
    // nothing is undefined.
    for (const Mesh::Indices &part : aMesh.Parts)
        isSound &= part.size() % 3 == 0 && (part.empty() || std::ranges::max(part) < count);
    // All bones of a hold must exist, also those whose weight is 0.
    for (const Mesh::Hold &hold : aMesh.Holds) isSound &= std::ranges::max(hold.Bones) < aMesh.FromMeshToBones.size();
    if (!isSound) throw std::runtime_error("the model's mesh \"" + aMesh.Name + "\" is damaged");
}
}

Bytes ModelFile::Write() const
{
    Writer writer;
    writer.Plain(&FORMAT, 1);
    Pass(writer, *this);
    // A member isn't moved out by itself on return; without this, all bytes would be copied.
    return std::move(writer.Result);
}

ModelFile ModelFile::Read(std::span<const uint8_t> aFile)
{
    Reader reader(aFile);
    uint32_t format = 0;
    reader.Plain(&format, 1);
    // Tested before the rest, which has a meaning only in this format.
    if (format != FORMAT) throw std::runtime_error("it is no model that this client knows");
    ModelFile model;
    Pass(reader, model);
    for (const Picture &picture : model.Pictures) Check(picture);
    for (const Mesh &mesh : model.Meshes) Check(mesh);
    return model;
}
}
