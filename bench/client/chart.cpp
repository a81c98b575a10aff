/*
 * Plays the sample game as far as the chart, sends the fleet sailing and measures 300 frames
 * there, printing medians for the client's whole frame, its layout and its submission, and for a
 * bare drawing of the water and fog. The player's last step does the measuring: it notes the time
 * since it last ended, then draws the bound. Taking the time anew after that drawing keeps the
 * bound out of the client's next frame.
 */
#include "engine/core/Console.h"
#include "engine/render/Camera.h"
#include "engine/render/MeshRenderer.h"
#include "engine/render/RenderTexture.h"
#include "engine/render/Screen.h"
#include "support/Frames.h"
#include "support/SampleGame.h"
#include "tests/client/app/Player.h"

#include <GLES3/gl3.h>

using namespace Engine;

namespace
{
constexpr int32_t FRAMES = 300;
constexpr int32_t ALONE = 30; // a layer that nothing else is on

/// What Mesa itself needs for the chart's pixels: its water and its fog, each as one square that fills the picture.
class PixelsAlone
{
public:
    PixelsAlone()
    {
        SceneObject &chart = *SceneObject::Find("Chart");
        auto *eye = chart.Transform().Find("Camera")->Owner().Get<Camera>();
        mCamera = SceneObject::Copy(eye->Owner())->Get<Camera>();
        // Layers is a set of bits, one for each layer, so this camera sees layer 30 alone. It
        // stays disabled, and Draw calls it by hand.
        mCamera->Layers = 1 << ALONE;
        mCamera->SetEnabled(false);

        auto *water = SceneObject::Make("Water")->Add<MeshRenderer>();
        mWater = &water->Owner();
        mWater->SetLayer(ALONE);
        water->SetMaterial(chart.Transform().Find("Water")->Owner().Get<MeshRenderer>()->Material());
        // Half the picture's width and height in the scene: a shape of 2 and a height of 10 give a
        // reach of 10 by 5 around the camera.
        const Vector2 reach = Vector2(eye->Shape(), 1) * eye->Height * 0.5f, middle(eye->Transform().Position());
        std::vector<MeshVertex> corners;
        // A field's corners say where on the map they are: this one has them where the picture's are.
        constexpr Vector2 WAYS[] = {{-1, 1}, {1, 1}, {1, -1}, {-1, -1}};
        for (size_t i = 0; i < 4; ++i)
        {
            const Vector2 place = middle + WAYS[i] * reach;
            // From a place in the scene to one on the map: (3, 1.5) becomes (1 - 1, 1 + 1), which
            // is (0, 2).
            const Vector2 field(place.x / 3 - place.y / 1.5f, place.x / 3 + place.y / 1.5f);
            corners.push_back({.Position = {place, 3}, .Color = Vector4(field - WAYS[i] * 0.5f, i, i)});
        }
        // Two triangles that share the diagonal from the first corner to the third.
        water->OwnMesh()->Set(corners, {{0, 1, 2, 0, 2, 3}});

        // The fog is not copied: the chart's own renderers move to the layer that the bare camera
        // draws. They are known by a lower-case "fog" in the shader's name, and those without a
        // material or shader are passed over.
        for (MeshRenderer *renderer : chart.GetAllBelow<MeshRenderer>())
            if (renderer->Material() && renderer->Material()->Shader &&
                renderer->Material()->Shader->Name().find("fog") != std::string::npos)
                renderer->Owner().SetLayer(ALONE);
    }

    /// In ms.
    double Draw()
    {
        const double start = Time::Real();
        // The square is active only while it is drawn here, so that it does not add to the game's
        // own frames.
        mWater->SetActive(true);
        mCamera->DrawOn(mTarget);
        mWater->SetActive(false);
        // Waits until the drawing is really done. Without it the time would cover little more than
        // handing over the commands.
        glFinish();
        return (Time::Real() - start) * 1000;
    }

private:
    RenderTexture *mTarget =
        New<RenderTexture>("bound", TargetForm{.Width = Screen::Width(), .Height = Screen::Height()});
    Ref<Camera> mCamera;
    Ref<SceneObject> mWater;
};
}

/// The sample's chart while the fleet sails on it, with its fog and names, frame by frame in turn with its bound.
int main()
{
    Console::Shown = ELine::WARNING;
    FrameCost::IsTimed = true;
    // Empty until the chart is open, because its constructor looks for the chart, its camera and
    // its water by name.
    std::optional<PixelsAlone> bound;
    std::vector<double> frames, bounds, layouts, submissions;
    double last = 0;
    const auto measure = [&]
    {
        const double taken = (Time::Real() - last) * 1000;
        // The first call has no earlier one to count from, so it only sets up and draws the bound.
        // That leaves 301 bounds for 300 frames.
        if (!bound) bound.emplace();
        else
        {
            frames.push_back(taken);
            layouts.push_back((FrameCost::Last.Layout + FrameCost::Last.Meshes) * 1000);
            submissions.push_back(FrameCost::Last.Submission * 1000);
        }
        bounds.push_back(bound->Draw());
        last = Time::Real();
        if (frames.size() == FRAMES) Application::Quit();
        return frames.size() == FRAMES;
    };
    SampleGame game({}, 5000);
    const Player player({Player::KnowTheGame(), Player::SetSailAs("Ada"), Player::Click("Main/MainPage/Bottom/Chart"),
                         Player::Wait(60),
                         []
                         {
                             // A tap at 35% of the width and height, which is (350, 175) on a
                             // screen of 1000 by 500.
                             Player::Tap(Vector2(Screen::Width(), Screen::Height()) * 0.35f);
                             return true;
                         },
                         Player::Wait(10), measure});
    game.Run();
    // Without all steps done the samples are incomplete, so no medians are printed.
    if (!player.IsDone()) return EXIT_FAILURE;
    const double ours = Median(frames), mesas = Median(bounds);
    std::printf("chart_frame client %.3f ms\nchart_frame mesa %.3f ms\n", ours, mesas);
    std::printf("chart_layout client %.3f ms\nchart_submission client %.3f ms\n", Median(layouts), Median(submissions));
    // The ratio is for reading only: main ends with success whatever it is.
    std::printf("the chart takes %.2f times as long as Mesa alone (aim 1.7)\n", ours / mesas);
}
