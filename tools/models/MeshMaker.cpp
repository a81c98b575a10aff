/*
 * Turns a glTF mesh, and its skin if there is one, into a mesh of a model file. The points of all
 * parts with triangles go one after another into a single list of vertices, while each part keeps
 * its own list of corners. Add sets the range of new vertices from the points first, and the steps
 * after it fill in or refer to that range. Space is mirrored on the way, so points, directions,
 * triangles, shapes and bones all have to follow suit.
 */
#include "tools/models/MeshMaker.h"

#include "tools/models/Mirror.h"

#include <algorithm>
#include <numeric>

using namespace Engine;

namespace
{
class Maker
{
public:
    Maker(const Gltf &aFile, const tinygltf::Mesh &aMesh, const tinygltf::Skin *aSkin)
        : mFile(aFile), mSource(aMesh), mSkin(aSkin)
    {
    }

    ModelFile::Mesh Make()
    {
        // Comes first, since the errors below tell the name.
        mMesh.Name = mSource.name;
        // One part without normals is enough to make this false, even one without triangles that
        // is passed over below.
        mMesh.HasNormals = std::ranges::all_of(mSource.primitives, [](const tinygltf::Primitive &aPart)
                                               { return aPart.attributes.contains("NORMAL"); });
        for (const tinygltf::Primitive &part : mSource.primitives)
            if (HasTriangles(part)) Add(part);
        if (mSkin) ReadBones();
        return std::move(mMesh);
    }

private:
    /// Calls `aTake` with each of the new vertices and its row, if the mesh has that.
    template <class F>
    void Each(const std::map<std::string, int> &aLists, const std::string &aName, int aWidth, F &&aTake)
    {
        const auto found = aLists.find(aName);
        if (found == aLists.end()) return;
        // The count makes a list throw that is longer or shorter than that of the points.
        const std::vector<double> rows = mFile.Numbers(found->second, aWidth, mCount);
        for (size_t i = 0; i < mCount; ++i) aTake(mFirst + i, rows.data() + i * size_t(aWidth));
    }

    void Add(const tinygltf::Primitive &aPart)
    {
        const auto places = aPart.attributes.find("POSITION");
        if (places == aPart.attributes.end()) throw std::runtime_error("the mesh \"" + mMesh.Name + "\" has no points");
        // The one list read without a wanted count, as it decides how many vertices the part has.
        const std::vector<double> points = mFile.Numbers(places->second, 3);
        auto &vertices = mMesh.Vertices;
        // Must be taken before the list grows. If the first part has 24 vertices, the second
        // begins at 24, and its corner 5 becomes 29.
        mFirst = vertices.size();
        mCount = points.size() / 3;
        vertices.resize(mFirst + mCount);
        for (size_t i = 0; i < mCount; ++i) vertices[mFirst + i].Position = Mirrored(ToVector3(&points[i * 3]));

        const auto &lists = aPart.attributes;
        Each(lists, "NORMAL", 3, [&](size_t i, const double *aRow) { vertices[i].Normal = Mirrored(ToVector3(aRow)); });
        // Its third direction is found by the other hand here.
        Each(lists, "TANGENT", 4,
             [&](size_t i, const double *aRow) { vertices[i].Tangent = Vector4(Mirrored(ToVector3(aRow)), -aRow[3]); });
        // Textures begin at the bottom.
        Each(lists, "TEXCOORD_0", 2, [&](size_t i, const double *aRow) { vertices[i].Uv = {aRow[0], 1 - aRow[1]}; });
        Each(lists, "TEXCOORD_1", 2, [&](size_t i, const double *aRow) { vertices[i].Extra = {aRow[0], 1 - aRow[1]}; });
        AddColors(aPart);
        AddTriangles(aPart);
        AddShapes(aPart);
        if (mSkin) AddHolds(aPart);
    }

    void AddColors(const tinygltf::Primitive &aPart)
    {
        const auto found = aPart.attributes.find("COLOR_0");
        if (found == aPart.attributes.end()) return;
        // Colors may have three or four numbers, and Numbers takes only the exact width, so the
        // kind is looked up first.
        const bool hasAlpha =
            Gltf::At(mFile.Model().accessors, found->second, "a list of numbers").type == TINYGLTF_TYPE_VEC4;
        Each(aPart.attributes, "COLOR_0", hasAlpha ? 4 : 3,
             [&](size_t i, const double *aRow) {
                 // Colors are stored as linear light in glTF, but alpha isn't light and stays as
                 // it is.
                 mMesh.Vertices[i].Color = {ToShade(aRow[0]), ToShade(aRow[1]), ToShade(aRow[2]),
                                            hasAlpha ? aRow[3] : 1};
             });
    }

    void AddTriangles(const tinygltf::Primitive &aPart)
    {
        // Without indices, every three points in a row are a triangle.
        std::vector<double> corners(mCount);
        if (aPart.indices >= 0) corners = mFile.Numbers(aPart.indices, 1);
        else std::iota(corners.begin(), corners.end(), 0.0);
        const auto isThere = [&](double aIndex) { return aIndex >= 0 && aIndex < double(mCount); };
        if (corners.size() % 3 || !std::ranges::all_of(corners, isThere))
            throw std::runtime_error("the mesh \"" + mMesh.Name + "\" has a triangle without a point");
        Mesh::Indices &part = mMesh.Parts.emplace_back();
        // Mirroring turns a triangle's front to the back. Swapping two corners turns it round
        // again: 0, 1, 2 in a part that begins at 24 become 24, 26, 25.
        for (size_t i = 0; i < corners.size(); i += 3)
            for (const size_t corner : {i, i + 2, i + 1}) part.push_back(uint32_t(mFirst + size_t(corners[corner])));
    }

    void AddShapes(const tinygltf::Primitive &aPart)
    {
        // As Blender tells them.
        const tinygltf::Value names =
            mSource.extras.Has("targetNames") ? mSource.extras.Get("targetNames") : tinygltf::Value();
        if (mMesh.Shapes.size() < aPart.targets.size()) mMesh.Shapes.resize(aPart.targets.size());
        // Runs over the shapes of all parts so far, also those that this part lacks, so that their
        // lists of points keep the length of the vertices.
        for (size_t shape = 0; shape < mMesh.Shapes.size(); ++shape)
        {
            auto &[name, points, normals] = mMesh.Shapes[shape];
            const bool hasName = shape < names.ArrayLen() && names.Get(int(shape)).IsString();
            // A shape without a name gets its number, such as "0".
            name = hasName ? names.Get(int(shape)).Get<std::string>() : std::to_string(shape);
            points.resize(mMesh.Vertices.size());
            if (shape >= aPart.targets.size()) continue;
            const auto &lists = aPart.targets[shape];
            Each(lists, "POSITION", 3, [&](size_t i, const double *aRow) { points[i] = Mirrored(ToVector3(aRow)); });
            if (lists.contains("NORMAL")) normals.resize(mMesh.Vertices.size());
            Each(lists, "NORMAL", 3, [&](size_t i, const double *aRow) { normals[i] = Mirrored(ToVector3(aRow)); });
        }
    }

    /// The four bones that hold a point the most.
    void AddHolds(const tinygltf::Primitive &aPart)
    {
        struct Bone
        {
            double Weight = 0, Index = 0;
        };
        std::vector<std::vector<Bone>> bones(mCount);
        // A point may have more than four bones, in sets of four. The first number that is missing
        // ends the search.
        for (int set = 0; aPart.attributes.contains("JOINTS_" + std::to_string(set)); ++set)
        {
            const std::string number = std::to_string(set);
            // Bones enter with a weight of 0, which the second list replaces. Set 1 fills the
            // places 4 to 7.
            Each(aPart.attributes, "JOINTS_" + number, 4,
                 [&](size_t i, const double *aRow)
                 {
                     for (int bone = 0; bone < 4; ++bone) bones[i - mFirst].push_back({0, aRow[bone]});
                 });
            Each(aPart.attributes, "WEIGHTS_" + number, 4,
                 [&](size_t i, const double *aRow)
                 {
                     for (int bone = 0; bone < 4; ++bone) bones[i - mFirst][size_t(set * 4 + bone)].Weight = aRow[bone];
                 });
        }
        for (std::vector<Bone> &own : bones)
        {
            // Stable, so that bones of equal weight stay in the order of the file.
            std::ranges::stable_sort(own, std::greater(), &Bone::Weight);
            // Also fills up with weights of 0 if the part has no bones at all.
            own.resize(4);
            const double sum = own[0].Weight + own[1].Weight + own[2].Weight + own[3].Weight;
            // Made for every vertex, even one that no bone holds, so that holds and vertices stay
            // in step.
            Mesh::Hold &hold = mMesh.Holds.emplace_back();
            // Weights are shared out anew among the four: 0.4, 0.3, 0.1 and 0.1 add up to 0.9, so
            // the first becomes 0.44. With a sum of 0 nothing is divided.
            for (int i = 0; i < 4 && sum > 0; ++i)
            {
                const auto &[weight, index] = own[size_t(i)];
                // The index of a bone without weight isn't checked, but replaced by 0.
                if (weight > 0 && !(index >= 0 && index < double(mSkin->joints.size())))
                    throw std::runtime_error("a point of the mesh \"" + mMesh.Name +
                                             "\" hangs on a bone that there isn't");
                hold.Bones[size_t(i)] = weight > 0 ? uint16_t(index) : uint16_t(0);
                hold.Weights[i] = float(weight / sum);
            }
        }
    }

    void ReadBones()
    {
        const size_t count = mSkin->joints.size();
        // This stays if the skin brings no matrices: the mesh and its bones then share one space.
        mMesh.FromMeshToBones.assign(count, Matrix(1));
        if (mSkin->inverseBindMatrices < 0) return;
        const std::vector<double> numbers = mFile.Numbers(mSkin->inverseBindMatrices, 16, count);
        for (size_t bone = 0; bone < count; ++bone)
        {
            Matrix &matrix = mMesh.FromMeshToBones[bone];
            // Both glTF and glm go column by column, so number 13 lands in column 3, row 1, the
            // shift along y.
            for (int i = 0; i < 16; ++i) matrix[i / 4][i % 4] = float(numbers[bone * 16 + size_t(i)]);
            matrix = Mirrored(matrix);
        }
    }

    const Gltf &mFile;
    const tinygltf::Mesh &mSource;
    const tinygltf::Skin *mSkin;
    ModelFile::Mesh mMesh;
    size_t mFirst = 0, mCount = 0; // of the vertices of the part that is being added
};
}

float ToShade(double aLight)
{
    // The sRGB curve, which is a straight line near black. A light of 0.5 gives about 0.735, and 1
    // stays 1.
    return aLight <= 0.0031308 ? float(aLight * 12.92) : float(1.055 * std::pow(aLight, 1 / 2.4) - 0.055);
}

bool HasTriangles(const tinygltf::Primitive &aPart)
{
    if (aPart.mode > TINYGLTF_MODE_TRIANGLES)
        throw std::runtime_error("it has triangles in strips or fans, which are not supported");
    // A negative mode is one that isn't set, and glTF's default is triangles. Points and lines
    // give false, and Make leaves them out.
    return aPart.mode < 0 || aPart.mode == TINYGLTF_MODE_TRIANGLES;
}

ModelFile::Mesh MakeMesh(const Gltf &aFile, const tinygltf::Mesh &aMesh, const tinygltf::Skin *aSkin)
{
    return Maker(aFile, aMesh, aSkin).Make();
}
