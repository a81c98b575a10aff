/*
 * Plays a narration as a chain of states, driven by a coroutine. Run waits and calls Advance,
 * which counts the time, draws the current state and moves on when its time is over. SetState,
 * SetPause, SetTimeParam and switching the component on or off go through Rouse, which starts the
 * wait anew or leaves it stopped. Time left over from a state is carried into the next one, so a
 * slow frame doesn't lengthen the play. Callbacks are called after the state has changed, since
 * they may steer the play themselves.
 */
#include "client/ui/text/BSAText.h"

#include "client/core/Log.h"
#include "engine/core/Describe.h"
#include "engine/core/Time.h"

#include <algorithm>
#include <cmath>

using namespace Engine;

namespace Quillmark::Framework::UI
{
using State = BSAText::State;

static const auto states = Describe<State>("Quillmark.Framework.UI.BSAText.State")
                               .Members<State::Ready, State::BlackFadein, State::TextFadein, State::TextStay,
                                        State::TextFadeout, State::BlackFadeout>();
static const auto description =
    Describe<BSAText, Component>("Quillmark.Framework.UI.BSAText")
        .Members<&BSAText::BlackImage, &BSAText::ParticleRoot, &BSAText::ContentText, &BSAText::SupportedFonts,
                 &BSAText::mFadeTime, &BSAText::mStayTime, &BSAText::mBlackFadeinTime, &BSAText::mBlackFadeoutTime,
                 &BSAText::CustomPlayFadeOut>()
        .Members<&BSAText::AddString, &BSAText::SetFont, &BSAText::SetSize, &BSAText::SetTimeParam,
                 &BSAText::SetParticle, &BSAText::Play, &BSAText::Jump2FadeOut, &BSAText::SetState>()
        .Defaults<&BSAText::Play>({nullptr, nullptr, nullptr, nullptr})
        .Derived<&BSAText::Pause, &BSAText::SetPause>()
        .Derived<&BSAText::Now>("mState");

void BSAText::SetFont(const std::string &aFontName)
{
    const auto font = std::ranges::find_if(SupportedFonts,
                                           [&](const Ref<Font> &aFont) { return aFont && aFont->Name() == aFontName; });
    if (font == SupportedFonts.end()) return Log::Warn("Not have font:" + aFontName);
    if (ContentText) ContentText->SetFont(font->Get());
}

void BSAText::SetSize(int32_t aSize)
{
    if (ContentText) ContentText->SetSize(float(std::max(aSize, 1)));
}

void BSAText::SetTimeParam(float aFadeTime, float aStayTime, float aBlackFadeinTime, float aBlackFadeoutTime)
{
    mFadeTime = aFadeTime;
    mStayTime = aStayTime;
    mBlackFadeinTime = aBlackFadeinTime;
    mBlackFadeoutTime = aBlackFadeoutTime;
    // A stay in progress sleeps for a time worked out from the old values, so the wait has to
    // begin anew.
    Rouse();
}

void BSAText::Play(const Callback &aFadeOutEndCallback, const Callback &aFadeInEndCallback,
                   const Callback &aFadeOutBeginCallback, const Callback &aLastTextFadeInEndCallback)
{
    mFadeOutEndCallback = aFadeOutEndCallback;
    mFadeInEndCallback = aFadeInEndCallback;
    mFadeOutBeginCallback = aFadeOutBeginCallback;
    mLastTextFadeInEndCallback = aLastTextFadeInEndCallback;
    for (StringHandler &text : mStringArray) text.Hide();
    ShowText({});
    // A pause set in another state stays in force.
    if (mState == State::BlackFadeout) mPause = false; // `CustomPlayFadeOut` has held the last play there
    mString = mLine = 0;
    SetState(State::BlackFadein);
    // Cleared after SetState, whose Rouse still adds the time run up by the former play.
    mTime = 0;
    if (mRoutine) Advance(); // darkness that takes no time is there at once
}

void BSAText::OnReused()
{
    mFadeOutEndCallback = mFadeInEndCallback = mFadeOutBeginCallback = mLastTextFadeInEndCallback = nullptr;
}

void BSAText::SetState(State aState)
{
    mState = aState;
    // Set before Rouse, so that no routine starts when the fade-out is to be held. The callback
    // comes last and may already lift the pause.
    if (aState == State::BlackFadeout) mPause = CustomPlayFadeOut;
    Rouse();
    if (aState == State::BlackFadeout) Call(mFadeOutBeginCallback);
}

void BSAText::SetPause(bool aPause)
{
    mPause = aPause;
    Rouse();
}

void BSAText::Rouse()
{
    // Must come before the routine's number is cleared: CountTime adds time only while there is
    // one. That is how paused or switched-off time stays out of mTime.
    CountTime();
    Stop(std::exchange(mRoutine, 0));
    if (mState != State::Ready && !mPause && IsActive()) mRoutine = Start(Run());
}

Routine BSAText::Run()
{
    for (;;)
    {
        // Nothing changes on the screen during a stay, so it sleeps through the rest at once: with
        // 0.25 of 1 second gone, it waits 0.75.
        if (mState == State::TextStay) co_await Seconds(std::max(0.0, mStayTime - mTime));
        else co_await NextFrame();
        Advance();
    }
}

void BSAText::CountTime()
{
    const double now = Time::Now();
    if (mRoutine) mTime += now - mCounted;
    mCounted = now;
}

void BSAText::Advance()
{
    CountTime();
    const bool hasText = mString < mStringArray.size();
    switch (mState)
    {
    case State::Ready: break;
    case State::BlackFadein:
        ShowBlack(PartOf(mBlackFadeinTime));
        if (!IsOver(mBlackFadeinTime)) break;
        // Without a text the dark screen still stays for mStayTime before it lifts.
        SetState(hasText ? State::TextFadein : State::TextStay);
        Call(mFadeInEndCallback);
        break;
    case State::TextFadein:
        if (hasText)
        {
            StringHandler &text = mStringArray[mString];
            if (text.SetAlpha(mLine, PartOf(mFadeTime))) ShowText(text.GetString());
            // The line is counted only once its time is over. With two lines of 3 seconds each,
            // the first ends at 3 and the state remains; the second makes mLine 2, and the stay
            // begins.
            if (!IsOver(mFadeTime) || ++mLine < text.LineCount()) break;
        }
        SetState(State::TextStay);
        if (mString + 1 == mStringArray.size()) Call(mLastTextFadeInEndCallback);
        break;
    case State::TextStay:
        if (!IsOver(mStayTime)) break;
        if (!hasText) SetState(State::BlackFadeout);
        // Or else it has come only while there was nothing to show.
        else SetState(mLine < mStringArray[mString].LineCount() ? State::TextFadein : State::TextFadeout);
        break;
    case State::TextFadeout:
        if (hasText)
        {
            StringHandler &text = mStringArray[mString];
            if (text.Fade(1 - PartOf(mFadeTime))) ShowText(text.GetString());
            if (!IsOver(mFadeTime)) break;
            // The next text begins with its first line.
            mLine = 0;
            if (++mString < mStringArray.size())
            {
                SetState(State::TextFadein);
                break;
            }
        }
        ShowText({});
        // Without a text, IsOver hasn't taken anything off, and the darkness would begin to lift
        // partway.
        mTime = 0;
        SetState(State::BlackFadeout);
        break;
    case State::BlackFadeout:
        ShowBlack(1 - PartOf(mBlackFadeoutTime));
        if (!IsOver(mBlackFadeoutTime)) break;
        // Cleared before the callback, which may add texts and call Play for the next narration.
        mStringArray.clear();
        mString = mLine = 0;
        SetState(State::Ready);
        Call(mFadeOutEndCallback);
        break;
    }
}

bool BSAText::IsOver(float aTime)
{
    // Takes the state's time off when it is over: at 3.02 of 3 seconds, 0.02 remains for the next
    // state. The tolerance lets it end slightly early, and max keeps the rest from going below
    // zero. A time of zero or less is over at once and takes nothing off.
    if (aTime > 0 && mTime < aTime - Time::TOLERANCE) return false;
    if (aTime > 0) mTime = std::max(0.0, mTime - aTime);
    return true;
}

// From 0 to 1: 1.5 of 3 seconds gives 0.5, and no time at all gives 1.
float BSAText::PartOf(float aTime) const { return aTime > 0 ? float(std::min(mTime / aTime, 1.0)) : 1; }

void BSAText::ShowBlack(float aAlpha) const
{
    if (!BlackImage) return;
    Color color = BlackImage->Color();
    // Rounded to steps of 1/255: 0.5 becomes 128/255, and frames close together give the same
    // color.
    color.a = std::round(aAlpha * 255) / 255; // nothing is drawn anew for less than can be seen
    BlackImage->SetColor(color);
}

void BSAText::ShowText(const std::string &aText) const
{
    if (ContentText) ContentText->SetText(aText);
}

void BSAText::Call(Callback &aCallback)
{
    // Emptied before the call: a callback that calls Play sets new ones, which must not be wiped
    // afterwards.
    const Callback callback = std::exchange(aCallback, nullptr);
    callback.Each([](auto &&aCall) { Guard("a callback of a narration", aCall); });
}
}
