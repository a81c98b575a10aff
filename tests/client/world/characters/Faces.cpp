/*
 * Tests how named facial clips drive the shape weights of a skinned model over time. The fixture
 * turns the sample's model file into objects, keeps its assets, and gives Lua a controller for its
 * renderer. One test compares whole pictures byte by byte to see which expression shows; the other
 * reads single weights at chosen times.
 */
#include "client/world/characters/FacialAnimationController.h"
#include "engine/assets/AssetKind.h"
#include "tests/client/ui/ScriptDesk.h"
#include "tests/support/Folder.h"
#include "tools/models/ModelMaker.h"

using namespace Engine;

namespace
{
/// The sample's captain looks at the camera. Scripts know his `face`, and its two shapes: a smile, and closed eyes.
class Faces : public ScriptDesk
{
protected:
    Faces()
    {
        const Bytes file = MakeModel(Source("content/Assets/GameResources/Models/captain.glb"), "Assets").File;
        std::vector<Object *> objects = AssetKind::Read({"Assets/captain.glb", file, {}})
                                            .Make([](std::string_view, const Class &) { return nullptr; });
        // The first object is the model itself and the others are its assets, which have to be
        // kept for the copy made next.
        for (size_t i = 1; i < objects.size(); ++i) Keep(dynamic_cast<Asset *>(objects[i]));
        SceneObject *captain = SceneObject::Copy(*static_cast<SceneObject *>(objects.front()));
        DestroyNow(objects.front());
        captain->Transform().SetLocalAngles({0, 180, 0});
        // Without its animation the body stands still, so two pictures differ by the face alone.
        DestroyNow(captain->Get(*Class::Named("Engine.Animation")));
        AddCamera({0, 1.4f, -10})->Height = 0.6f;
        mBody = captain->GetBelow<SkinnedRenderer>();
        Lua().Globals().Set("body", mBody);
        Run("face = Quillmark.Framework.FacialAnimationController(body)");
    }

    Bytes Look()
    {
        const Picture picture = Draw();
        const auto *first = reinterpret_cast<const uint8_t *>(picture.Pixels().data());
        // The bytes are copied out because the picture ends with this method.
        return {first, first + picture.Pixels().size_bytes()};
    }

    SkinnedRenderer *mBody = nullptr;
};
}

TEST_F(Faces, ShowOneThingAtATime)
{
    const Bytes plain = Look();
    // The clip smile drives two shapes, of which 99 does not exist on this model and must do no
    // harm.
    Run(R"lua(
        for shape, clip in pairs({ [0] = "smile", [1] = "doze", [99] = "smile" }) do
            face:AddFacialAmination(clip, shape, 0, 1, 0, 2, 100, 1, 0, 1, 0)
        end
        face:Play("smile")
        face:Update(0.999)
    )lua");
    const Bytes smiling = Look();
    EXPECT_NE(smiling, plain);
    Run("face:Play('doze'); face:Update(0.999)");
    EXPECT_NE(Look(), plain);
    EXPECT_NE(Look(), smiling);
    // Playing one clip has to take back the weight that the other one left.
    EXPECT_EQ(mBody->ShapeWeight(0), 0);
    // Removing the same clip twice is allowed, and the face goes plain although it was being
    // played.
    Run("face:RemoveFacialAmination('doze', 1); face:RemoveFacialAmination('doze', 1); face:Update(0.1)");
    EXPECT_EQ(Look(), plain);
    // An unknown name still ends what is playing.
    Run("face:Play('smile'); face:Update(0.999); face:Play('dance'); face:Update(1)");
    EXPECT_EQ(Look(), plain);

    // The controller outlives its renderer here and must bear being played, updated and stopped.
    DestroyNow(mBody);
    Run("face:Play('smile'); face:Update(0.5); face:Stop()");
}

TEST_F(Faces, FadeFromWeightToWeight)
{
    Run("curve = face:AddFacialAmination('smile', 0, 0.5, 1, -5, 2, 80, 1, 0, 2, 1); assert(curve.Length == 4)");
    // Pairs of time and expected weight, in order. At 1 and again at 4 it is half-way to 80, hence
    // 40; between the plays the 7 stays; past the end it is set to 0. The last 1 finds no play
    // left, so 7 stays.
    const std::pair<float, float> weights[] = {{0.4f, 7}, {1, 40}, {1.6f, 7}, {3.4f, 7}, {4, 40}, {4.6f, 0}, {1, 7}};
    for (const auto &[time, weight] : weights)
    {
        mBody->SetShapeWeight(0, 7); // which stays where nothing is to be done
        Run("curve:PlayStatic(" + std::to_string(time) + ")");
        EXPECT_NEAR(mBody->ShapeWeight(0), weight, 0.01f) << time;
    }
    // Two plays show it, the third one doesn't.
    for (const float weight : {40, 40, 7, 40})
    {
        mBody->SetShapeWeight(0, 7);
        Run("curve:Play(); curve:PlayStatic(1)");
        EXPECT_NEAR(mBody->ShapeWeight(0), weight, 0.01f);
    }
    Run("Quillmark.Framework.FacialAnimation(body, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0):Play()"); // of no plays
}
