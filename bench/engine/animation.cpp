/*
 * Prints the median frame time of 50 characters with 30 bones each: idle, with one clip, between
 * two clips, and the last again with all world matrices read before each frame. PathOf names the
 * bones both for the clips and for the scene objects, so the two agree. The measurements build on
 * each other and must keep their order. No surface is opened, and nothing is judged.
 */
#include "engine/animation/Animation.h"
#include "engine/core/Time.h"
#include "engine/scene/Frame.h"

#include <algorithm>
#include <cstdio>

using namespace Engine;

namespace
{
constexpr int CHARACTERS = 50, BONES = 30;

/// A trunk, from which limbs of four bones each grow.
std::string PathOf(int aBone)
{
    // Bone 0 is "Hips" and bone 3 "Hips/Trunk1/Trunk2/Trunk3". Bone 13 follows three trunk parts
    // with "/Limb3/Limb3", which puts it below bone 8. A parent always has a lower number than its
    // child.
    std::string path = "Hips";
    for (int i = 1; i <= (aBone < 6 ? aBone : aBone % 5); ++i) path += "/Trunk" + std::to_string(i);
    for (int i = 0; aBone >= 6 && i <= (aBone - 6) / 5 % 5; ++i) path += "/Limb" + std::to_string(aBone % 5);
    return path;
}

/// A second of 30 keys a bone, as programs for artists write them: all turn, and few move.
AnimationClip *MakeClip(const char *aName, float aTurn)
{
    std::vector<AnimationClip::Motion> motions;
    for (int bone = 0; bone < BONES; ++bone)
    {
        AnimationClip::Motion motion{PathOf(bone), {{0, {0, 0.1f, 0}}}, {}, {{0, {1, 1, 1}}}, false};
        // 31 keys, as both ends are included. The sine is back at about 0 at the last one, so the
        // loop closes without a jump.
        for (int i = 0; i <= 30; ++i)
        {
            const float time = float(i) / 30, wave = std::sin(time * 6.2832f);
            motion.Rotations.push_back({time, FromEuler({wave * aTurn, float(bone), 0})});
            if (bone == 0) motion.Positions.push_back({time, {0, 1 + wave / 10, 0}});
        }
        motions.push_back(motion);
    }
    auto *clip = New<AnimationClip>();
    clip->SetName(aName);
    clip->Wrap = EAnimationWrap::LOOP;
    clip->SetMotions(motions);
    return clip;
}

void PrintFrame(
    const char *aWork, const std::function<void()> &aBefore = [] {})
{
    std::vector<double> times;
    for (int i = 0; i < 300; ++i)
    {
        // Runs before the clock starts: its own time is left out, and only its effect on the frame
        // shows.
        aBefore();
        const double start = Time::Real();
        Frame::Run(1.0 / 60);
        times.push_back((Time::Real() - start) * 1000);
    }
    // Puts the median in its place without sorting the rest; index 150 is the upper of the two
    // middle values.
    std::ranges::nth_element(times, times.begin() + 150);
    std::printf("%s client %.4f ms\n", aWork, times[150]);
}
}

int main()
{
    AnimationClip *walk = MakeClip("walk", 20), *run = MakeClip("run", 40);
    std::vector<Animation *> all;
    for (int i = 0; i < CHARACTERS; ++i)
    {
        SceneObject *character = SceneObject::Make("Character");
        for (int bone = 0; bone < BONES; ++bone)
        {
            const std::string path = PathOf(bone);
            const size_t slash = path.rfind('/');
            Transform *parent = &character->Transform();
            // The parent is already there, as bones are made in rising order. "Hips" has no slash
            // and stays directly below the character; npos + 1 is 0, so its whole name is used
            // below.
            if (slash != path.npos) parent = parent->Find(std::string_view(path).substr(0, slash));
            SceneObject::Make(path.substr(slash + 1), parent);
        }
        all.push_back(character->Add<Animation>());
        all.back()->Clips = {walk, run};
        // Otherwise the idle measurement could include a clip that is playing.
        all.back()->PlaysAtStart = false;
    }
    PrintFrame("characters_idle");
    for (Animation *animation : all) animation->Play("walk");
    PrintFrame("characters_one_clip");
    // The fade takes 1000 s. The jump of 400 s leads well into it, and the two measurements of 300
    // frames add only 10 s, so both clips count throughout.
    for (Animation *animation : all) animation->CrossFade("run", 1000);
    Frame::Run(400); // and far from over
    PrintFrame("characters_two_clips");
    PrintFrame("characters_two_clips_drawn",
               [&]
               {
                   for (const Animation *animation : all)
                       for (const Component *place : animation->Owner().GetAllBelow(ClassOf<Transform>()))
                           static_cast<const Transform *>(place)->ToWorld();
               });
    DestroyNow(walk);
    DestroyNow(run);
    Application::End();
}
