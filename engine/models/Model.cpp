/*
 * Turns the content of a .glb or .gltf asset, which holds the packed form of ModelFile, into
 * engine objects in two stages. Constructing a Model decodes bytes, JSON and pictures and applies
 * the settings beside the file, so damage shows before an object exists. Make runs later, when a
 * finder for outside references is at hand. It moves pictures, meshes and motions out of the
 * Model, so one Model serves a single call.
 */
#include "engine/assets/AssetKind.h"
#include "engine/assets/DataAsset.h"
#include "engine/core/AsText.h"
#include "engine/core/Describe.h"
#include "engine/models/ModelFile.h"

#include <algorithm>
#include <charconv>
#include <nlohmann/json.hpp>

namespace Engine
{
static const auto settings = Describe<ModelSettings>("Engine.ModelSettings").Members<&ModelSettings::Loops>();

namespace
{
/// A model that has been read and decoded: what is left to do is to make its objects.
class Model
{
public:
    // Members are set up in the order of their declaration, not of this list: mFile has to stay
    // declared before mAssets and mTemplate, which are parsed from it.
    explicit Model(const AssetFile &aFile)
        : mName(aFile.Stem()), mFile(ModelFile::Read(aFile.Content)), mAssets(ParseJson(mFile.Assets)),
          mTemplate(ParseJson(mFile.Template))
    {
        for (const ModelFile::Picture &picture : mFile.Pictures)
            mPictures.push_back(Picture::Read(picture.File, picture.Name));
        // Comes after parsing because it edits mAssets, which Make turns into clips later.
        if (!aFile.Settings.empty()) Follow(aFile.Settings);
    }

    std::vector<std::string> References() const { return ReferencesIn(mAssets); }
    std::vector<std::string> Names() const
    {
        // Same order as in Make, which puts the template in front: name 0 belongs to object 1.
        std::vector<std::string> names;
        for (const ModelFile::Picture &picture : mFile.Pictures) names.push_back(picture.Name);
        for (const ModelFile::Mesh &mesh : mFile.Meshes) names.push_back(mesh.Name);
        for (const Json &asset : mAssets) names.push_back(asset.at("Name"));
        return names;
    }

    /// The template first.
    std::vector<Object *> Make(const AssetFinder &aFinder)
    {
        // The first place is kept for the template, which is made last because it may refer to all
        // the others.
        std::vector<Object *> objects{nullptr};
        // "#2" is looked up among the objects made so far, so an asset can refer only to those
        // before it. Other text goes to the outside finder.
        const AssetFinder find = [&](std::string_view aText, const Class &aType)
        { return aText.starts_with('#') ? Find(objects, aText.substr(1), aType) : aFinder(aText, aType); };
        try
        {
            for (size_t i = 0; i < mPictures.size(); ++i)
            {
                auto *texture = New<Texture>(mFile.Pictures[i].Name, std::move(mPictures[i]));
                texture->Wrap = mFile.Pictures[i].Wrap;
                texture->IsSmooth = mFile.Pictures[i].IsSmooth;
                objects.push_back(texture);
            }
            for (ModelFile::Mesh &mesh : mFile.Meshes) objects.push_back(ToMesh(std::move(mesh)));
            // Counts clips only, so materials in the list don't shift which motions a clip gets.
            size_t clip = 0;
            for (const Json &asset : mAssets)
            {
                objects.push_back(ReadObject(asset, find));
                auto *motions = dynamic_cast<AnimationClip *>(objects.back());
                if (motions && clip < mFile.Motions.size()) motions->SetMotions(std::move(mFile.Motions[clip++]));
            }
            SceneObject *top = ReadTemplate(mTemplate, find);
            objects.front() = top;
            top->SetName(mName);
            size_t place = 0;
            Put(top->Transform(), place);
        }
        catch (...)
        {
            for (Object *object : objects) DestroyNow(object);
            throw;
        }
        return objects;
    }

private:
    void Follow(const Bytes &aSettings)
    {
        ModelSettings settings;
        try
        {
            const std::string_view text = AsText(aSettings);
            JsonReader::Plain().Read(ParseJson(text), TypeOf<ModelSettings>(), &settings);
            for (size_t i = 0; i < settings.Loops.size(); ++i)
            {
                // Marks the first clip of that name while it is still JSON. If Loops is "Run",
                // "Fly" and there is no "Fly", the error names Loops[1].
                const auto clip = std::ranges::find_if(
                    mAssets, [&](const Json &aAsset)
                    { return aAsset.at("type") == "Engine.AnimationClip" && aAsset.at("Name") == settings.Loops[i]; });
                if (clip == mAssets.end())
                    throw JsonError("the model has no clip \"" + settings.Loops[i] + '"',
                                    "Loops[" + std::to_string(i) + "]");
                (*clip)["Wrap"] = "LOOP";
            }
        }
        catch (const JsonError &error)
        {
            // A type of its own tells mistakes in the settings from those in the model.
            throw SettingsError(error);
        }
    }

    static Mesh *ToMesh(ModelFile::Mesh aFile)
    {
        auto *mesh = New<Mesh>(std::move(aFile.Name));
        mesh->Set(std::move(aFile.Vertices), std::move(aFile.Parts));
        // Has to follow Set: it takes no vertices and works on those the mesh holds.
        if (!aFile.HasNormals) mesh->FindNormals();
        mesh->Holds = std::move(aFile.Holds);
        mesh->FromMeshToBones = std::move(aFile.FromMeshToBones);
        mesh->Shapes = std::move(aFile.Shapes);
        return mesh;
    }

    /// The object of that number among those of the kind.
    static Object *Find(const std::vector<Object *> &aObjects, std::string_view aNumber, const Class &aType)
    {
        size_t number = 0;
        std::from_chars(aNumber.data(), aNumber.data() + aNumber.size(), number);
        // The number goes down only at objects of the kind: for "#2" it is 2, 1, then 0 at the
        // third, which is returned. The empty first place is passed over.
        for (Object *object : aObjects)
            if (object && object->Is(aType) && number-- == 0) return object;
        throw JsonError("the model has no " + std::string(aType.Label()) + " " + std::string(aNumber));
    }

    // The place is shared by the whole walk, parent before children. For a top with children A and
    // B, and A1 below A, places 0 to 3 go to top, A, A1, B. Once they run out, the remaining
    // objects keep what the template gave them.
    void Put(Transform &aObject, size_t &aPlace) const
    {
        if (aPlace >= mFile.Places.size()) return;
        const ModelFile::Place &place = mFile.Places[aPlace++];
        aObject.SetLocalPosition(place.Position);
        aObject.SetLocalRotation(place.Rotation);
        aObject.SetLocalScale(place.Scale);
        for (Transform *child : aObject.Children()) Put(*child, aPlace);
    }

    const std::string mName;
    ModelFile mFile;
    Json mAssets;
    const Json mTemplate;
    std::vector<Mipmaps> mPictures;
};

AssetDraft ReadModel(AssetFile aFile)
{
    const auto model = std::make_shared<Model>(aFile);
    // References and names are copied now, before Make moves the meshes' names away. The function
    // shares ownership of the model, which keeps the decoded data alive until it is called.
    return {model->References(), [model](const AssetFinder &aFinder) { return model->Make(aFinder); }, model->Names()};
}

const AssetKind models({".glb", ".gltf"}, &ReadModel);
}
}
