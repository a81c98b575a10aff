#pragma once

#include "client/lua/Callbacks.h"
#include "client/ui/text/StringHandler.h"
#include "engine/scene/IReused.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"

namespace Quillmark::Framework::UI
{
/// Tells a story: the screen darkens, texts appear line by line, stay and go, one after the other, and the darkness
/// lifts.
class BSAText : public Engine::Component, public Engine::IReused
{
public:
    enum class State : int32_t
    {
        Ready,
        BlackFadein,
        TextFadein,
        TextStay,
        TextFadeout,
        BlackFadeout,
    };
    using Callback = LuaIntegration::ActionVoid;

    /// What darkens the screen, and what shows the texts.
    Engine::Ref<Engine::Image> BlackImage;
    Engine::Ref<Engine::Label> ContentText;
    /// Nothing is played there.
    Engine::Ref<Engine::Transform> ParticleRoot;
    void SetParticle(const std::string & /*aEffectAssetPath*/) {}

    /// By name, for `SetFont`.
    std::vector<Engine::Ref<Engine::Font>> SupportedFonts;
    void SetFont(const std::string &aFontName);
    void SetSize(int32_t aSize);

    /// In seconds: for each line that appears and each text that goes; for which a text stays; and of the darkness.
    /// None or less is at once.
    float mFadeTime = 3, mStayTime = 1, mBlackFadeinTime = 3, mBlackFadeoutTime = 3;
    void SetTimeParam(float aFadeTime, float aStayTime, float aBlackFadeinTime, float aBlackFadeoutTime);
    /// The darkness stays until `Pause` is false again.
    bool CustomPlayFadeOut = false;

    /// One more text for this play or the next: all go when the darkness has lifted.
    void AddString(const std::string &aString) { mStringArray.emplace_back(aString); }
    /// Each is called once: when the darkness has lifted, when it has come, when it begins to lift, and when the last
    /// text has appeared.
    void Play(const Callback &aFadeOutEndCallback, const Callback &aFadeInEndCallback,
              const Callback &aFadeOutBeginCallback, const Callback &aLastTextFadeInEndCallback);
    /// The text in hand goes now.
    void Jump2FadeOut() { SetState(State::TextFadeout); }
    State Now() const { return mState; }
    void SetState(State aState);
    /// Nothing goes on.
    bool Pause() const { return mPause; }
    void SetPause(bool aPause);

    void OnEnable() override { Rouse(); }
    void OnDisable() override { Rouse(); }
    void OnReused() override;

private:
    /// Begins to wait for the next change anew, or stops if there will be none.
    void Rouse();
    Engine::Routine Run();
    void CountTime();
    void Advance();
    /// Whether that time is over; what is beyond it counts for the next state.
    bool IsOver(float aTime);
    float PartOf(float aTime) const;
    void ShowBlack(float aAlpha) const;
    void ShowText(const std::string &aText) const;
    static void Call(Callback &aCallback);

    Callback mFadeOutEndCallback, mFadeInEndCallback, mFadeOutBeginCallback, mLastTextFadeInEndCallback;
    std::vector<StringHandler> mStringArray;
    size_t mString = 0, mLine = 0; // the string and the line that appear or go just now
    State mState = State::Ready;
    double mTime = 0;    // since the state began
    double mCounted = 0; // when `mTime` was last brought up to date, on the game's clock
    int64_t mRoutine = 0;
    bool mPause = false;
};
}
