/*
 * Keeps the enabled players in two lists and advances all of them in the animation phase, the
 * `IsLast` ones second. Enabling and disabling both ask `IsLast` for the list, so its answer must
 * stay the same in between.
 */
#include "engine/animation/AnimationPlayer.h"

#include "engine/core/Describe.h"
#include "engine/core/Time.h"
#include "engine/scene/Frame.h"

namespace Engine
{
static const auto description =
    Describe<AnimationPlayer, Component>("Engine.AnimationPlayer").Members<&AnimationPlayer::Advance>();

namespace
{
std::vector<Ref<AnimationPlayer>> active[2]; // the second ones, which are `IsLast`, after all others

void AdvanceAll()
{
    // Walks a copy of each list, since a player may enable or disable others while it advances.
    // One that has ended or been switched off by then is still in the copy, hence the check.
    for (const auto &players : active)
        for (const Ref<AnimationPlayer> &player : std::vector(players))
            if (player && player->IsActive())
                Guard([&] { return player->CallName("Advance"); },
                      [&] { player->Advance(player->IgnoresTimeScale ? Time::UnscaledDelta() : Time::Delta()); });
}

const bool registered = (Frame::On(EPhase::ANIMATION, &AdvanceAll), true);
}

void AnimationPlayer::OnEnable() { active[IsLast()].push_back(this); }
void AnimationPlayer::OnDisable() { std::erase(active[IsLast()], Ref(this)); }

AnimationPose &AnimationPlayer::Pose()
{
    if (!mPose) mPose = std::make_unique<AnimationPose>(Owner());
    return *mPose;
}
}
