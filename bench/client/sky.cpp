/*
 * Measures what the sky adds to a frame, and compares it with drawing the star and cloud materials
 * through a camera of their own. The player's last step, measure, runs frame after frame: it takes
 * the time since its previous call, draws the bound, then sets up the sky for the next frame.
 * Blocks with the sky alternate with blocks without it, so slow drift falls on both. The ratio to
 * the aim is only printed; the exit code tells whether the player got through its steps.
 */
#include "client/sky/SkyDomeClouds.h"
#include "client/sky/uNimbDomeData.h"
#include "client/sky/uNimbPro.h"
#include "client/sky/uNimbTimeline.h"
#include "engine/core/Console.h"
#include "engine/render/Screen.h"
#include "support/Frames.h"
#include "support/SampleGame.h"
#include "tests/client/app/Player.h"

#include <GLES3/gl3.h>

using namespace Engine;

namespace
{
// A stage is 2 * 8 * 30 = 480 frames. The first 4 of each block of 30 are left out, which leaves 8
// * 26 = 208 times with the sky and as many without.
constexpr int32_t ROUNDS = 8, FRAMES = 30, SETTLING = 4, THINGS = 5000;
constexpr int32_t ALONE = 30; // a layer that nothing else is on

// A sky and nothing else.
const char *const GAME = R"lua(
local Game = { onInit = function() end, lateUpdate = function() end, onDestroy = function() end, update = function() end }
function Game.start()
    require("Framework.Loading").leave()
    Engine.SceneObject.NameLayer(8, "Sky")
    ResourceManager.AssetManager.instance:SyncLoadObj("Sky/Sky.objtpl")
    local eye = Engine.SceneObject("Eye"):Add(Engine.Camera)
    eye.Order, eye.FieldOfView = 50, 60
    eye.Transform.Angles = Engine.Vector3(-20, 0, 0)
    Engine.SceneObject.Find("Start/Camera").Active = false -- it would draw a sky of its own
end
return Game
)lua";

/// What Mesa itself needs for the sky's pixels: the same materials, drawn as they are.
class PixelsAlone
{
public:
    PixelsAlone()
    {
        const uNimbPro &sky = *uNimbPro::instance;
        Add(sky.starMesh.Get(), sky.starMaterial.Get());
        if (const SkyDomeClouds *clouds = SkyDomeClouds::instance.Get())
            Add(uNimbDomeData::MakeMesh(), clouds->GetMaterial());
        mCamera = SceneObject::Copy(*SceneObject::Find("Eye"))->Get<Camera>();
        mCamera->Layers = 1 << ALONE;
        // Disabled, the copy takes no part in the game's own frames, which would otherwise be
        // charged for it; it draws when Draw asks.
        mCamera->SetEnabled(false);
    }

    /// In ms; without the sky, what a picture costs anyway.
    double Draw(bool aHasSky)
    {
        const double start = Time::Real();
        for (const Ref<SceneObject> &part : mParts) part->SetActive(aHasSky);
        mCamera->DrawOn(mTarget);
        for (const Ref<SceneObject> &part : mParts) part->SetActive(false);
        // Waits until the pixels are done; without it the time could cover little more than
        // handing over the commands.
        glFinish();
        return (Time::Real() - start) * 1000;
    }

private:
    void Add(Mesh *aMesh, Material *aMaterial)
    {
        if (!aMesh || !aMaterial) return;
        auto *part = SceneObject::Make("Part")->Add<MeshRenderer>();
        part->SetMesh(aMesh);
        part->SetMaterial(aMaterial);
        part->Owner().SetLayer(ALONE);
        mParts.emplace_back(&part->Owner());
    }

    RenderTexture *mTarget =
        New<RenderTexture>("bound", TargetForm{.Width = Screen::Width(), .Height = Screen::Height()});
    Ref<Camera> mCamera;
    std::vector<Ref<SceneObject>> mParts;
};
}

/// Frames under a sky, in turn with frames without one and with what bounds the difference: while the hour stays, while
/// it goes by, and then among many things that the sky has nothing to do with.
int main()
{
    Console::Shown = ELine::WARNING;
    constexpr int32_t STAGES = 3;
    std::optional<PixelsAlone> bound;
    std::vector<double> with[STAGES], without[STAGES], bounds, emptyBounds, changes;
    int32_t frame = 0;
    double last = 0;
    const auto measure = [&]
    {
        // The previous call set last after drawing its bound, so the bound doesn't count here. On
        // the first call last is still 0 and the result is huge, but frame 0 is among the settling
        // ones.
        const double taken = (Time::Real() - last) * 1000;
        // Made on the first call and not before, since the constructor needs the Eye and the sky
        // of the running game.
        if (!bound) bound.emplace();
        const auto stage = [&] { return frame / (2 * ROUNDS * FRAMES); };
        const auto isBare = [&] { return frame / FRAMES % 2 == 1; };
        (isBare() ? emptyBounds : bounds).push_back(bound->Draw(!isBare()));
        if (frame % FRAMES >= SETTLING) (isBare() ? without : with)[stage()].push_back(taken);
        const int32_t before = stage();
        ++frame;
        if (stage() == STAGES)
        {
            Application::Quit();
            return true;
        }
        // frame has just moved on, so this holds on one call only, when it reaches 960.
        if (stage() != before && stage() == STAGES - 1)
            for (int32_t i = 0; i < THINGS; ++i)
                SceneObject::Make("Thing")->Add<MeshRenderer>()->Owner().SetLayer(ALONE);
        uNimbPro::instance->Owner().SetActive(!isBare());
        last = Time::Real();
        if (stage() > 0 && !isBare())
        {
            // The hour follows the frame number: 12.48 at frame 480. As last is already set, the
            // change counts towards the coming frame as well as in changes.
            uNimbTimeline::instance->SetTimeline(12 + float(frame) / 1000);
            changes.push_back((Time::Real() - last) * 1e6);
        }
        return false;
    };
    SampleGame game({{"Lua/Game/LuaApp.lua", GAME}}, 2 * STAGES * ROUNDS * FRAMES + 1000);
    const Player player({[] { return SceneObject::Find("Eye") != nullptr; }, Player::Wait(30), measure});
    game.Run();
    if (!player.IsDone()) return EXIT_FAILURE;

    const double mesas = Median(bounds) - Median(emptyBounds);
    std::printf("sky_new_hour client %.1f us\n", Median(changes));
    std::printf("sky_frame mesa %.3f ms\n", mesas);
    constexpr const char *NAMES[STAGES] = {"still", "moving", "moving_among_many"};
    for (int32_t stage = 0; stage < STAGES; ++stage)
    {
        // With 5 ms under the sky and 2 ms without, ours is 3 ms; if Mesa alone needs 2.5 ms, the
        // ratio is 1.2.
        const double ours = Median(with[stage]) - Median(without[stage]);
        std::printf("sky_%s client %.3f ms: %.2f times as long as Mesa alone (aim 1.2)\n", NAMES[stage], ours,
                    ours / mesas);
    }
}
