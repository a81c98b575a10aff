/*
 * Plays named states, each a set of clips with children to show or hide, in groups that run side
 * by side. Play finds the state's group, records it in mRunning, starts the clips on the group's
 * layer and then sets the children. On an inactive object it leaves a request that OnEnable
 * carries out. A callback hears true when its state has run out, and false when it is refused,
 * replaced or dropped; taking it out of its record before calling it keeps it from being answered
 * twice.
 */
#include "client/ui/animation/AnimPlayer.h"

#include "client/audio/AudioMgr.h"
#include "client/core/Log.h"
#include "engine/core/Describe.h"
#include "engine/scene/Routine.h"
#include "engine/scene/WarnOnce.h"

#include <algorithm>

using namespace Engine;

namespace Quillmark::Framework::UI
{
using Game::Shared::AudioMgr;
using Player = AnimPlayer;

static const auto objects = Describe<Player::VisibleInfo>("Quillmark.Framework.UI.AnimPlayer.VisibleInfo")
                                .Members<&Player::VisibleInfo::Name, &Player::VisibleInfo::Visible>()
                                .Constructor<>();
static const auto states =
    Describe<Player::AnimStateInfo>("Quillmark.Framework.UI.AnimPlayer.AnimStateInfo")
        .Members<&Player::AnimStateInfo::Name, &Player::AnimStateInfo::VisibleInfoList,
                 &Player::AnimStateInfo::AnimationClipNameList, &Player::AnimStateInfo::AudioEvent>()
        .Constructor<>();
static const auto groups = Describe<Player::AnimGroupInfo>("Quillmark.Framework.UI.AnimPlayer.AnimGroupInfo")
                               .Members<&Player::AnimGroupInfo::GroupIndex, &Player::AnimGroupInfo::DefaultStateName,
                                        &Player::AnimGroupInfo::StateInfoList>()
                               .Constructor<>();
static const auto description =
    Describe<Player, StateAnimationType>("Quillmark.Framework.UI.AnimPlayer")
        .Members<&Player::GroupInfoList, &Player::Play, &Player::SampleAnim, &Player::PauseAnim, &Player::ResumeAnim,
                 &Player::GetRuntimeStateNames, &Player::Clean, &Player::GetStateInfo, &Player::GetStateAnimName,
                 &Player::UpdateActiveAnimSpeed>()
        .Defaults<&Player::Play>({nullptr, false})
        .Defaults<&Player::SampleAnim>({0.0});

void Player::OnCreate()
{
    if (!Clips()) Log::Fatal("AnimPlayer " + Name() + " must has a Animation Component!");
}

// Searches again as long as nothing was found, so it also works before OnCreate and may return
// null.
Animation *Player::Clips()
{
    if (!mAnimation) mAnimation = Owner().Get<Animation>();
    return mAnimation.Get();
}

Player::Clip Player::FindClip(const std::string &aName)
{
    Animation *clips = Clips();
    return clips && !aName.empty() ? clips->Find(aName) : nullptr;
}

// The first match wins. The group is its position in GroupInfoList and not its GroupIndex; empty
// entries count, so after one at 0 the next group is 1.
std::shared_ptr<Player::AnimStateInfo> Player::GetStateInfo(const std::string &aStateName, int32_t &aGrpIndex) const
{
    for (size_t i = 0; i < GroupInfoList.size(); ++i)
        if (const auto &group = GroupInfoList[i])
            for (const auto &state : group->StateInfoList)
                if (state && state->Name == aStateName)
                {
                    aGrpIndex = int32_t(i);
                    return state;
                }
    aGrpIndex = -1;
    return nullptr;
}

std::shared_ptr<Player::AnimStateInfo> Player::Find(const std::string &aStateName, int32_t &aGroup) const
{
    if (aStateName.empty())
    {
        Log::Fatal("AnimPlayer: " + Name() + " play anim err! AnimName is empty.");
        return nullptr;
    }
    const auto state = GetStateInfo(aStateName, aGroup);
    if (!state) Log::Warn("AnimPlayer: " + Name() + " don't contain state: " + aStateName + "!");
    return state;
}

// Of clips with equal length the first is kept. The result is null if no clip was found.
Player::Clip Player::FindLongest(const AnimStateInfo &aState)
{
    Clip longest;
    for (const std::string &name : aState.AnimationClipNameList)
        if (const Clip clip = FindClip(name); !clip)
            Log::Warn((longest ? longest->Name : "") + " has empty animation clip! " + name);
        else if (!longest || clip->Length() > longest->Length()) longest = clip;
    return longest;
}

std::string Player::GetStateAnimName(const std::shared_ptr<AnimStateInfo> &aStateInfo)
{
    const Clip longest = aStateInfo ? FindLongest(*aStateInfo) : nullptr;
    return longest ? longest->Name : "";
}

void Player::Play(const std::string &aStateName, const ActionBool &aCallback, bool aForceUpdate)
{
    int32_t group = -1;
    const auto state = Find(aStateName, group);
    if (!state || IsEnding()) return Answer({aCallback}, false);
    if (!IsActive()) // or the object appears just now, and `OnEnable` is still to come
    {
        // Only the latest request of a group is kept; the one it displaces hears false at once.
        const Request replaced = std::exchange(mRequests[group], {aStateName, aCallback, aForceUpdate});
        return Answer({replaced.Callback}, false);
    }
    const auto running = mRunning.find(group);
    // A state stays in mRunning after its clips have ended, so playing it again takes
    // aForceUpdate.
    const bool isThere = running != mRunning.end() && running->second->State == aStateName && !aForceUpdate;
    if (!Clips() || isThere) return Answer({aCallback}, false);

    // All is done before anybody hears of it, and may have it play something else.
    if (mInPausing && running != mRunning.end()) SetSpeed(running->second->State, 1);
    const auto begun = std::make_shared<Running>(aStateName, aCallback, FindLongest(*state));
    // Recorded before anything is shown or answered, because both may call Play again for this
    // group.
    const auto replaced = std::exchange(mRunning[group], begun);
    // Comes after the old state's speed went back to 1, so a clip that both states use ends up at
    // 0 and waits for ResumeAnim.
    if (mInPausing) SetSpeed(aStateName, 0);
    if (!state->AudioEvent.empty()) AudioMgr::Instance().EmitAudio(state->AudioEvent);
    Begin(*state, group);
    if (aCallback) Start(WaitForEnd(begun));
    Show(*state, group);
    // Emptying the callback also ends the WaitForEnd of the replaced state.
    if (replaced) Answer({std::exchange(replaced->Callback, nullptr)}, false);
}

void Player::Begin(const AnimStateInfo &aState, int32_t aGroup)
{
    bool isFirst = true; // it takes the place of what the group has played
    for (const std::string &name : aState.AnimationClipNameList)
        if (const Clip clip = FindClip(name))
        {
            // Set before Play, so that the clip starts on the layer of its group. Three clips pass
            // false, true, true; a missing one doesn't use up the first turn.
            clip->Layer = aGroup;
            Clips()->Play(name, !std::exchange(isFirst, false));
        }
}

void Player::Show(const AnimStateInfo &aState, int32_t aGroup)
{
    const auto playing = [&]
    {
        const auto found = mRunning.find(aGroup);
        return found == mRunning.end() ? "" : found->second->State;
    };
    // Showing a child can run code that destroys this player or plays another state. The loop then
    // stops, so that the old state doesn't undo what the new one has shown.
    const Ref<Player> self = this;
    // Taken from mRunning and not from aState, as SampleAnim may show a state other than the one
    // its group is running.
    const std::string before = playing();
    for (const auto &info : std::vector(aState.VisibleInfoList))
    {
        if (!self || playing() != before) return;
        if (!info || info->Name.empty()) continue;
        if (Engine::Transform *child = Transform().Find(info->Name)) child->Owner().SetActive(info->Visible);
        else WarnOnce(Owner(), "there is no \"" + info->Name + "\" to show or hide in the state " + aState.Name);
    }
}

void Player::SampleAnim(const std::string &aStateName, float aNormalizeTime)
{
    int32_t group = -1;
    const auto state = Find(aStateName, group);
    if (!state) return;
    if (!Owner().IsActiveInScene()) return Log::Fatal("Current object is not active " + Name() + ".");
    // Leaves a state that already runs in the group. Otherwise this one now counts as running, and
    // Play refuses it unless forced.
    mRunning.try_emplace(group, std::make_shared<Running>(aStateName));
    // 1.7 becomes 1, and -0.5 becomes 0.
    const float time = aNormalizeTime > 0 ? std::min(aNormalizeTime, 1.f) : 0; // also of what is no number
    for (const std::string &name : state->AnimationClipNameList)
        if (const Clip clip = FindClip(name))
        {
            clip->Layer = group;
            clip->SetNormalizedTime(time);
            clip->Play.Clip->Sample(Owner(), clip->Time());
        }
    Show(*state, group);
}

void Player::PauseAnim()
{
    mInPausing = true;
    UpdateActiveAnimSpeed(0);
}

void Player::ResumeAnim()
{
    mInPausing = false;
    UpdateActiveAnimSpeed(1);
}

void Player::UpdateActiveAnimSpeed(float aSpeed)
{
    for (const auto &[group, running] : mRunning) SetSpeed(running->State, aSpeed);
}

void Player::SetSpeed(const std::string &aStateName, float aSpeed)
{
    int32_t group = -1;
    const auto state = GetStateInfo(aStateName, group);
    for (const std::string &name : state ? state->AnimationClipNameList : std::vector<std::string>())
        if (const Clip clip = FindClip(name)) clip->SetSpeed(aSpeed);
}

std::vector<std::string> Player::GetRuntimeStateNames() const
{
    std::vector<std::string> names;
    for (const auto &[group, running] : mRunning) names.push_back(running->State);
    return names;
}

// The clips aren't stopped, and requests waiting for OnEnable stay.
void Player::Clean() { Answer(Forget(), false); }

// Hands the callbacks back instead of calling them, so that callers can finish their own changes
// before a listener runs.
std::vector<Player::ActionBool> Player::Forget()
{
    if (mInPausing) UpdateActiveAnimSpeed(1); // `ResumeAnim` wouldn't find these clips any more
    std::vector<ActionBool> callbacks;
    for (auto &[group, running] : std::exchange(mRunning, {}))
        callbacks.push_back(std::exchange(running->Callback, nullptr));
    return callbacks;
}

void Player::Answer(const std::vector<ActionBool> &aCallbacks, bool aIsDone) const
{
    const auto guard = [this](const auto &aCall) { Guard([this] { return CallName("Play"); }, aCall); };
    for (const ActionBool &callback : aCallbacks) callback.Each(guard, aIsDone);
}

void Player::OnEnable()
{
    const std::vector<ActionBool> dropped = Forget();
    // Taken out first, since Play may add new requests meanwhile.
    const auto requests = std::exchange(mRequests, {});
    for (const auto &[group, request] : requests) Play(request.State, request.Callback, request.IsForced);
    // A single request is enough to leave out the defaults of all groups, not just its own.
    if (requests.empty())
        for (const auto &group : std::vector(GroupInfoList))
            if (group && !group->DefaultStateName.empty()) Play(group->DefaultStateName, {}, false);
    Answer(dropped, false);
}

// Drops the callbacks without an answer, unlike Clean; a WaitForEnd still under way sees that its
// callback is gone and ends.
void Player::OnReused()
{
    mRequests.clear();
    for (auto &[group, running] : mRunning) running->Callback = nullptr;
    if (mInPausing) ResumeAnim();
}

void Player::OnEnd()
{
    std::vector<ActionBool> left = Forget();
    for (const auto &[group, request] : std::exchange(mRequests, {})) left.push_back(request.Callback);
    // Answered only when both records are empty. A listener that calls Play now gets false, as the
    // player is ending.
    Answer(left, false);
    StateAnimationType::OnEnd();
}

// Shares ownership of the record, which may leave mRunning before the routine ends.
Routine Player::WaitForEnd(std::shared_ptr<Running> aRunning)
{
    const auto goesOn = [&]
    { return !IsActive() || mInPausing || (aRunning->Longest && mAnimation && aRunning->Longest->IsPlaying); };
    // Waits at least one frame, so true never arrives from within Play. Time spent paused or
    // inactive counts as still playing, and a state without clips is done at the first frame that
    // is neither.
    do
    {
        co_await NextFrame();
    } while (aRunning->Callback && goesOn());
    Answer({std::exchange(aRunning->Callback, nullptr)}, true);
}
}
