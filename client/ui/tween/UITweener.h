#pragma once

#include "client/audio/AudioEventTrigger.h"
#include "client/ui/tween/EventDelegate.h"
#include "engine/animation/AnimationCurve.h"
#include "engine/scene/IReused.h"

namespace Quillmark::UI
{
enum class TweenDirection : int32_t
{
    Reverse = -1,
    Toggle = 0,
    Forward = 1,
};

/// The base of all movements on screens: takes something of its object from a start to an end and back, in its time and
/// along its curve. Where a movement stands is told by a factor from 0 to 1.
class UITweener : public Engine::Component, public Engine::IReused
{
public:
    enum class Method : int32_t
    {
        Linear,
        EaseIn,
        EaseOut,
        EaseInOut,
        BounceIn,
        BounceOut,
    };
    enum class Style : int32_t
    {
        Once,
        Loop,
        PingPong,
    };
    /// When a page plays it.
    enum class TweenTypeOfPage : int32_t
    {
        Open,
        Close,
    };

    /// Under which scripts find it.
    std::string tweenName;
    /// Plays each time it is enabled.
    bool autoPlay = false;
    Method method = Method::Linear;
    Style style = Style::Once;
    /// Bends the factor, after the method.
    std::shared_ptr<Engine::AnimationCurve> animationCurve = Straight();
    bool ignoreTimeScale = false;
    float delay = 0, duration = 1;
    bool steeperCurves = false;
    /// 0: in none.
    int32_t tweenGroup = 0;
    TweenTypeOfPage tweenType = TweenTypeOfPage::Open;
    /// At least one must be set, or the sounds of its object's `AudioEventTrigger` are not heard.
    bool playForwardAudio = false, playReverseAudio = false;
    /// Moves after all else has.
    bool inLateUpdate = false;

    /// Starts it, or turns it round on its way. A curve of that name takes the place of its own. The last argument is
    /// for pages: whether they open or close.
    void PlayLogic(bool aForward, const std::string &aCurveDataPath, bool aIsStartOrClose);
    /// The same, unless it plays.
    void Play(bool aForward, const std::string &aCurveDataPath, bool aIsStartOrClose);
    /// Turns it round.
    void Toggle();
    void Stop() { mPlaying = false; }
    void Pause() { mPaused = true; }
    void Continue() { mPaused = false; }

    virtual void ResetToBeginning();
    void ResetToInit();
    virtual void ResetToEnd();
    void ResetState();
    void Reset();
    void Destroy();

    bool isPlaying() const { return mPlaying; }
    /// A second's part of the way; below 0 backwards.
    float amountPerDelta();
    float tweenFactor() const { return float(mFactor); }
    void SetTweenFactor(float aFactor);
    /// Tells of a change, and of the very first one.
    TweenDirection direction();
    Engine::Delegate<void(TweenDirection aDirection)> changeDirEvent;
    virtual float GetTweenTime() { return delay + duration; }

    /// Shows the movement at that point.
    void Sample(float aFactor, bool aIsFinished);

    // What it moves, and between which values.
    virtual void SetStartToCurrentValue() {}
    virtual void SetEndToCurrentValue() {}
    virtual void SetCurrentValueToStart() {}
    virtual void SetCurrentValueToEnd() {}

    // What is called at its end: these replace what is there, "Ex" only adds, "Add" does so unless it is there already.
    using Callback = EventDelegate::Callback;
    EventDelegate::List onFinished;
    void SetOnFinished(const Callback &aDel);
    void SetOnFinished(const std::shared_ptr<EventDelegate> &aDel) { EventDelegate::Set(onFinished, aDel); }
    void SetOnFinishedEx(const Callback &aDel);
    void SetOneShotOnFinished(const Callback &aDel);
    void SetOneShotOnFinishedEx(const Callback &aDel);
    void AddOnFinished(const Callback &aDel);
    void AddOnFinished(const EventDelegate &aDel);
    void RemoveOnFinished(const Callback &aDel) { RemoveOnFinished(EventDelegate(aDel)); }
    void RemoveOnFinished(const EventDelegate &aDel);
    void ClearOnFinished();
    void ForgetListeners() override { ClearOnFinished(); }
    void OnReused() override;
    /// Or a method of that name on that object, with the movement as its argument.
    Engine::Ref<Engine::SceneObject> eventReceiver;
    std::string callWhenFinished;

    /// The one whose end is being told, or none.
    static Engine::Ref<UITweener> current;
    /// Scripts switch it off for a silent start, and it is on again then. Starts make no sound anyway.
    static bool audioSwitch;
    /// "Root\Panel\Button".
    static std::string GetHierarchy(const Engine::SceneObject &aObject);

    void OnCreate() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnStart() override { OnUpdate(); }
    void OnUpdate() override;
    void OnLateUpdate() override;

protected:
    /// Moves its object. The factor can lie beyond 0 and 1, where the curve does.
    virtual void OnFactor(float aFactor, bool aIsFinished) = 0;
    virtual void OnPlayStart() {}
    virtual void OnPlayClose() {}
    /// It has come to its end, and may begin again.
    virtual void OnEnded() {}

    /// The object's movement of that class, made if need be, from its beginning and in that time.
    template <class T>
    static T *Begin(Engine::SceneObject &aObject, float aDuration)
    {
        return static_cast<T *>(Begin(Engine::ClassOf<T>(), aObject, aDuration));
    }
    static UITweener *Begin(const Engine::Class &aType, Engine::SceneObject &aObject, float aDuration);
    /// To be called on one that begins: where no time is given, it is at its end.
    void Settle();

    static std::shared_ptr<Engine::AnimationCurve> Straight();
    /// No curve is a straight one.
    static float At(const std::shared_ptr<Engine::AnimationCurve> &aCurve, float aFactor);
    /// The curve of that name; the other one if there is none, which is logged.
    static std::shared_ptr<Engine::AnimationCurve> LoadCurve(const std::string &aName, Engine::Object *aPage,
                                                             const std::shared_ptr<Engine::AnimationCurve> &aElse);

    /// A page that opens, not one that closes.
    bool mIsOpenOrClose = true;

private:
    friend class CompositeTween;

    double Now() const;
    void Advance();
    void Finish();
    void TellEnd();
    float Shaped(float aFactor) const;

    /// Plays what a movement in that direction passes up to there, and has not been heard.
    void PlayPassed(TweenDirection aDirection, float aFactor);

    Engine::Ref<AudioEventTrigger> mAudioEventTrigger;
    std::vector<size_t> mHeard; // entries of the trigger that have played in this pass
    EventDelegate::List *mTemp = nullptr;
    TweenDirection mLastDir = TweenDirection::Toggle;
    TweenDirection mHeardDir = TweenDirection::Toggle; // whose entries play in this pass
    double mStartTime = 0;
    float mDuration = 0, mAmountPerDelta = 1000;
    double mFactor = 0; // a movement may take days
    bool mInit = false, mStarted = false, mPlaying = false, mPaused = false;
    bool mIsPart = false; // of a movement under way, in which it has not come to its end yet
};
}
