/*
 * Turns a glTF file into one packed model and the set of other files that went into it. A Maker
 * reads the source, gives the nodes paths, then makes materials, objects with their renderers, and
 * clips, and packs all that with two JSON texts, assets and template. These refer to each other by
 * text: "#2" is a number within a kind, "@Hull/Wing" the path of an object. So the order in Make
 * counts: paths come before bones, meshes before the clips that name their shapes.
 */
#include "tools/models/ModelMaker.h"

#include "engine/core/Json.h"
#include "engine/core/LowerCase.h"
#include "tools/models/ClipMaker.h"
#include "tools/models/MeshMaker.h"
#include "tools/models/Mirror.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <nlohmann/json.hpp>
#include <set>

using namespace Engine;
namespace fs = std::filesystem;

namespace
{
/// "my%20ship.png" is a place in a text; the file has a blank.
std::string FileOf(const std::string &aPlace)
{
    // In "my%20ship.png" the % is followed by "20", hex for 32, a blank, and i skips both digits.
    // A % with no hex behind it stays, even at the very end, where substr gives an empty text.
    std::string file;
    for (size_t i = 0; i < aPlace.size(); ++i)
    {
        unsigned letter = 0;
        const bool isCode = aPlace[i] == '%' && std::sscanf(aPlace.substr(i + 1, 2).c_str(), "%2x", &letter) == 1;
        file += isCode ? char(letter) : aPlace[i];
        if (isCode) i += 2;
    }
    return file;
}

/// How the packed file names an object of the kind that is wanted.
std::string Number(size_t aIndex) { return "#" + std::to_string(aIndex); }

/// Names that are taken, with the number that the next one of that name gets.
using Names = std::map<std::string, int>;

/// Gives it a name of its own that can be a part of a path.
std::string Unique(std::string aName, const std::string &aUsual, Names &aOthers)
{
    std::ranges::replace_if(
        aName, [](char aLetter) { return aLetter == '/' || aLetter == ':'; }, '_');
    if (aName.empty()) aName = aUsual;
    // The second "Wing" becomes "Wing_1", the third "Wing_2", and the loop passes over numbers
    // that are taken. Names made so are entered too: a later object that is really called "Wing_1"
    // gets "Wing_1_1". `known` stays valid, as inserting into a map moves no entry.
    const auto [known, isNew] = aOthers.try_emplace(aName, 1);
    while (!isNew && !aOthers.try_emplace(aName = known->first + "_" + std::to_string(known->second++), 1).second)
    {
    }
    return aName;
}

class Maker
{
public:
    Maker(const fs::path &aFile, const std::string &aFolder) : mFile(aFile), mSource(mFile.Model()), mFolder(aFolder) {}

    MadeModel Make()
    {
        const std::vector<int> roots = Roots();
        // All paths are given before the first object is made, since a renderer may name bones
        // that come later in the tree. A path left empty means that the scene doesn't reach the
        // node.
        mPaths.resize(mSource.nodes.size());
        Name(roots, "", 0);

        // These go in one for one and in order, so material 2 of the source stays "#2".
        for (const tinygltf::Material &material : mSource.materials) mAssets.push_back(ToMaterial(material));
        Json top = {{"children", Json::array()}};
        // The top object's own place. Places carry no names but follow the order in which ToObject
        // meets the objects, parents first, so this one has to lead.
        mModel.Places.emplace_back();
        for (const int node : roots) top["children"].push_back(ToObject(node));
        // Only after all renderers is it known whether a part lacks a material. The spare one has
        // to come right behind the source's own, at the number that ToRenderer has given out.
        if (mNeedsMaterial) mAssets.push_back({{"type", "Engine.Material"}, {"Name", NameFor("Material", "")}});

        std::vector<MadeClip> made;
        for (const tinygltf::Animation &clip : mSource.animations) made.push_back(MakeClip(mFile, clip, mPaths));
        // Needs all clips at once, so it comes before ToClip takes them one by one.
        LeaveOutStillShapes(made);
        Json clips = Json::array();
        for (size_t i = 0; i < made.size(); ++i)
        {
            clips.push_back(Number(i));
            mAssets.push_back(ToClip(mSource.animations[i].name, std::move(made[i])));
        }
        if (!clips.empty()) top["components"] = {{{"type", "Engine.Animation"}, {"Clips", clips}}};
        mModel.Assets = mAssets.dump();
        mModel.Template = top.dump();
        return {mModel.Write(), mFile.Data()};
    }

private:
    std::vector<int> Roots() const
    {
        if (!mSource.scenes.empty())
            return Gltf::At(mSource.scenes, std::max(mSource.defaultScene, 0), "a scene").nodes;
        // Without scenes the roots are the nodes that are nobody's child: of nodes 0 to 3, where 0
        // holds 1 and 2, that leaves 0 and 3.
        std::set<int> roots;
        for (int node = 0; node < std::ssize(mSource.nodes); ++node) roots.insert(roots.end(), node);
        for (const tinygltf::Node &node : mSource.nodes)
            for (const int child : node.children) roots.erase(child);
        return {roots.begin(), roots.end()};
    }

    /// Gives paths to objects side by side and to all below them.
    void Name(const std::vector<int> &aNodes, const std::string &aAbove, int aDepth)
    {
        constexpr int DEEPEST = 500;
        Names names;
        for (const int node : aNodes)
        {
            const tinygltf::Node &source = Gltf::At(mSource.nodes, node, "an object");
            // A path that is filled already means a second parent or a node below itself. The
            // depth has a limit because each level is a call within a call. ToObject walks the
            // same tree later and relies on both checks.
            if (!mPaths[size_t(node)].empty() || aDepth > DEEPEST)
                throw std::runtime_error("the object \"" + source.name + "\" is in several places");
            // Set before going down, so that a loop is noticed. The reference holds, as mPaths
            // keeps its size during the walk.
            const std::string &path = mPaths[size_t(node)] = aAbove + Unique(source.name, "Object", names);
            Name(source.children, path + "/", aDepth + 1);
        }
    }

    std::string NameFor(const std::string &aKind, const std::string &aName)
    {
        return Unique(aName, aKind, mNames[aKind]);
    }

    Json ToObject(int aNode)
    {
        const tinygltf::Node &node = mSource.nodes[size_t(aNode)];
        const std::string &path = mPaths[size_t(aNode)];
        // Of "Ship/Wing_1" this leaves "Wing_1". A root's path has no /, so rfind gives npos, npos
        // + 1 is 0, and the whole path is the name.
        Json object = {{"name", path.substr(path.rfind('/') + 1)}};
        mModel.Places.push_back(PlaceOf(node));
        if (node.mesh >= 0) object["components"].push_back(ToRenderer(node));
        for (const int child : node.children) object["children"].push_back(ToObject(child));
        return object;
    }

    // The place comes in three parts, each optional, or as a matrix, which then replaces all
    // three.
    static ModelFile::Place PlaceOf(const tinygltf::Node &aNode)
    {
        ModelFile::Place place;
        if (aNode.translation.size() == 3) place.Position = Mirrored(ToVector3(aNode.translation.data()));
        if (aNode.rotation.size() == 4) place.Rotation = glm::normalize(Mirrored(ToQuaternion(aNode.rotation.data())));
        if (aNode.scale.size() == 3) place.Scale = ToVector3(aNode.scale.data());
        if (aNode.matrix.size() != 16) return place;

        Matrix matrix;
        for (int i = 0; i < 16; ++i) matrix[i / 4][i % 4] = float(aNode.matrix[size_t(i)]);
        matrix = Mirrored(matrix);
        glm::mat3 turn(matrix);
        // The length of a column is the scale along its axis. Lengths have no sign and a
        // quaternion can't mirror, so a negative determinant goes into x: columns (-2,0,0),
        // (0,3,0), (0,0,4) give the scale -2, 3, 4 and no turn.
        for (int i = 0; i < 3; ++i) place.Scale[i] = glm::length(turn[i]);
        if (glm::determinant(turn) < 0) place.Scale.x *= -1;
        for (int i = 0; i < 3; ++i) turn[i] /= place.Scale[i] == 0 ? 1 : place.Scale[i];
        return {Vector3(matrix[3]), glm::normalize(glm::quat_cast(turn)), place.Scale};
    }

    Json ToRenderer(const tinygltf::Node &aNode)
    {
        const tinygltf::Mesh &mesh = Gltf::At(mSource.meshes, aNode.mesh, "a mesh");
        const tinygltf::Skin *skin = aNode.skin < 0 ? nullptr : &Gltf::At(mSource.skins, aNode.skin, "a skin");
        // A mesh is made together with its skin, so under another skin it is made again, while
        // nodes that share both share one. The size before adding is the index that the new mesh
        // gets.
        const auto [number, isNew] = mMeshes.try_emplace({aNode.mesh, aNode.skin}, mModel.Meshes.size());
        if (isNew)
        {
            mModel.Meshes.push_back(MakeMesh(mFile, mesh, skin));
            mModel.Meshes.back().Name = NameFor("Mesh", mesh.name);
        }

        // Blend shapes are shown by the same component as bones.
        const bool isStill = !skin && mModel.Meshes[number->second].Shapes.empty();
        Json renderer = {{"type", isStill ? "Engine.MeshRenderer" : "Engine.SkinnedRenderer"},
                         {"Mesh", Number(number->second)}};
        for (const tinygltf::Primitive &part : mesh.primitives)
        {
            // Only parts that are drawn count here: the first one's material is Material, the
            // others follow in MoreMaterials in the order of the parts.
            if (!HasTriangles(part)) continue;
            if (part.material >= 0) Gltf::At(mSource.materials, part.material, "a material");
            mNeedsMaterial |= part.material < 0;
            // If the source has 3 materials, #0 to #2, a part without one gets #3, which Make adds
            // afterwards.
            const std::string material = Number(part.material < 0 ? mSource.materials.size() : size_t(part.material));
            if (renderer.contains("Material")) renderer["MoreMaterials"].push_back(material);
            else renderer["Material"] = material;
        }
        // Vertices in glTF name a bone by its position in joints, so this order must be kept.
        for (size_t i = 0; skin && i < skin->joints.size(); ++i)
        {
            const std::string &bone = Gltf::At(mPaths, skin->joints[i], "an object");
            if (bone.empty()) throw std::runtime_error("a bone of \"" + aNode.name + "\" is not in the scene");
            renderer["Bones"].push_back("@" + bone);
        }
        const std::vector<double> &weights = WeightsOf(aNode);
        const std::vector<Mesh::Shape> &shapes = mModel.Meshes[number->second].Shapes;
        // Weights become percent: 0.25 is written as 25. Zeros are left out, as are weights beyond
        // the mesh's shapes.
        for (size_t i = 0; i < std::min(weights.size(), shapes.size()); ++i)
            if (weights[i] != 0) renderer["ShapeWeights"][shapes[i].Name] = weights[i] * 100;
        return renderer;
    }

    /// Of its blend shapes, where no clip plays.
    const std::vector<double> &WeightsOf(const tinygltf::Node &aNode) const
    {
        return aNode.weights.empty() ? Gltf::At(mSource.meshes, aNode.mesh, "a mesh").weights : aNode.weights;
    }

    Json ToMaterial(const tinygltf::Material &aMaterial)
    {
        Json material = {{"type", "Engine.Material"}, {"Name", NameFor("Material", aMaterial.name)}};
        const tinygltf::PbrMetallicRoughness &surface = aMaterial.pbrMetallicRoughness;
        if (const std::vector<double> &color = surface.baseColorFactor; color.size() == 4)
            material["Colors"]["_Color"] = {ToShade(color[0]), ToShade(color[1]), ToShade(color[2]), color[3]};
        if (const tinygltf::TextureInfo &texture = surface.baseColorTexture; texture.index >= 0)
        {
            material["Textures"]["_MainTex"] = ToTexture(texture.index);
            AddLay(texture, material);
        }
        const std::vector<double> &glow = aMaterial.emissiveFactor;
        const bool glows = std::ranges::any_of(glow, [](double aLight) { return aLight > 0; });
        // Where the glow has a picture, the factor only scales it; as a plain colour it would
        // light the whole surface, so it is left out.
        if (glow.size() == 3 && glows && aMaterial.emissiveTexture.index < 0)
            material["Colors"]["_Emission"] = {ToShade(glow[0]), ToShade(glow[1]), ToShade(glow[2])};
        if (aMaterial.doubleSided) material["TwoSided"] = true;
        if (aMaterial.alphaMode == "BLEND") material["Queue"] = 3000;
        if (aMaterial.alphaMode == "MASK")
        {
            material["Keywords"] = {"CUTOUT"};
            material["Floats"]["_Cutoff"] = aMaterial.alphaCutoff;
        }
        return material;
    }

    /// How a texture lies on the material, if that isn't as usual.
    static void AddLay(const tinygltf::TextureInfo &aTexture, Json &aMaterial)
    {
        const auto found = aTexture.extensions.find("KHR_texture_transform");
        if (found == aTexture.extensions.end()) return;
        // What is missing, no list, too short or not a number counts as the usual value.
        const auto read = [&](const char *aName, int aIndex, double aUsual)
        {
            const tinygltf::Value &list = found->second.Has(aName) ? found->second.Get(aName) : tinygltf::Value();
            return list.IsArray() && list.Get(aIndex).IsNumber() ? list.Get(aIndex).GetNumberAsDouble() : aUsual;
        };
        const double wide = read("scale", 0, 1), high = read("scale", 1, 1);
        // glTF takes v * high + offset, with v from the top. Counted from the bottom, the same lay
        // has the offset 1 - high - offset: a high of 0.5 and an offset of 0.25 give 0.25, and the
        // usual 1 and 0 give 0.
        aMaterial["Vectors"]["_MainTex_ST"] = {wide, high, read("offset", 0, 0), 1 - high - read("offset", 1, 0)};
    }

    // Gives a path if the picture is a file of its own, otherwise its number in the model. From
    // "Assets/Ship", "../Common/my%20ship.png" becomes "Assets/Common/my ship.png".
    std::string ToTexture(int aTexture)
    {
        const tinygltf::Texture &texture = Gltf::At(mSource.textures, aTexture, "a texture");
        const tinygltf::Image &picture = Gltf::At(mSource.images, texture.source, "a picture");
        if (!picture.uri.empty()) return (fs::path(mFolder) / FileOf(picture.uri)).lexically_normal();
        // Goes by picture, not by texture, so textures that share one store its bytes once.
        const auto [number, isNew] = mPictures.try_emplace(texture.source, mModel.Pictures.size());
        if (isNew)
        {
            const auto bytes = picture.bufferView < 0 ? std::span(picture.image) : mFile.Bytes(picture.bufferView);
            ModelFile::Picture &made = mModel.Pictures.emplace_back();
            made.Name = NameFor("Picture", picture.name);
            made.File.assign(bytes.begin(), bytes.end());
            // Without a sampler, tinygltf's default names no filter and repeats, which makes the
            // picture smooth with REPEAT.
            const auto sampler =
                texture.sampler < 0 ? tinygltf::Sampler() : Gltf::At(mSource.samplers, texture.sampler, "a sampler");
            made.IsSmooth = sampler.magFilter != TINYGLTF_TEXTURE_FILTER_NEAREST;
            made.Wrap = sampler.wrapS == TINYGLTF_TEXTURE_WRAP_REPEAT            ? Texture::EWrap::REPEAT
                        : sampler.wrapS == TINYGLTF_TEXTURE_WRAP_MIRRORED_REPEAT ? Texture::EWrap::MIRROR
                                                                                 : Texture::EWrap::CLAMP;
        }
        return Number(number->second);
    }

    // Looks up the mesh that ToRenderer made for the node, so it works only after the objects are
    // done.
    std::string ShapeName(int aNode, size_t aShape) const
    {
        const tinygltf::Node &node = mSource.nodes[size_t(aNode)];
        const auto mesh = mMeshes.find({node.mesh, node.skin});
        if (mesh == mMeshes.end() || aShape >= mModel.Meshes[mesh->second].Shapes.size())
            throw std::runtime_error("a clip moves a shape that \"" + node.name + "\" doesn't have");
        return mModel.Meshes[mesh->second].Shapes[aShape].Name;
    }

    /// Blender writes all shapes into each clip. Those that none of the clips moves are left to scripts.
    void LeaveOutStillShapes(std::vector<MadeClip> &aClips) const
    {
        // Gathered over all clips first: a shape that one clip moves stays in the others too, even
        // where they hold it still.
        std::set<std::pair<int, size_t>> moved;
        for (const MadeClip &clip : aClips)
            for (const auto &[node, shape, keys] : clip.Shapes)
            {
                const std::vector<double> &weights = WeightsOf(mSource.nodes[size_t(node)]);
                // Keys are in percent, so a weight of 0.5 rests at 50. Keys of 50 and 50.005 don't
                // move it, one of 49 does.
                const float still = shape < weights.size() ? float(weights[shape]) * 100 : 0;
                if (std::ranges::any_of(keys, [&](const auto &aKey) { return std::abs(aKey[1] - still) > 0.01f; }))
                    moved.emplace(node, shape);
            }
        for (MadeClip &clip : aClips)
            std::erase_if(clip.Shapes,
                          [&](const auto &aCurve) {
                              return !moved.contains({aCurve.Node, aCurve.Shape});
                          });
    }

    Json ToClip(const std::string &aName, MadeClip aClip)
    {
        // One for each clip and in their order, so both have the same number. Only Motions is
        // moved away; the rest of aClip is still read below.
        mModel.Motions.push_back(std::move(aClip.Motions));
        Json clip = {{"type", "Engine.AnimationClip"}, {"Name", NameFor("Clip", aName)}, {"Length", aClip.Length}};
        for (const auto &[node, shape, keys] : aClip.Shapes)
            clip["Tracks"].push_back({{"Path", mPaths[size_t(node)]},
                                      {"Type", "Engine.SkinnedRenderer"},
                                      {"Member", "ShapeWeights." + ShapeName(node, shape)},
                                      {"Curve", {{"Keys", keys}}}});
        return clip;
    }

    // Has to stand above mSource, which refers into it, as members are set up in this order.
    const Gltf mFile;
    const tinygltf::Model &mSource;
    const std::string mFolder;
    ModelFile mModel;
    Json mAssets = Json::array();
    std::vector<std::string> mPaths;               // of the nodes that the model has
    std::map<std::pair<int, int>, size_t> mMeshes; // by mesh and skin
    std::map<int, size_t> mPictures;
    std::map<std::string, Names> mNames; // by kind
    bool mNeedsMaterial = false;
};
}

bool IsModel(std::string_view aPath)
{
    const std::string path = ToLower(std::string(aPath));
    return path.ends_with(".glb") || path.ends_with(".gltf");
}

MadeModel MakeModel(const fs::path &aFile, const std::string &aFolder) { return Maker(aFile, aFolder).Make(); }
