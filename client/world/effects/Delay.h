#pragma once

#include "engine/scene/Component.h"

namespace Quillmark::Art
{
/// Holds back the parts of an effect whenever it is shown: its own particles and animations, and all children. After a
/// while they begin together.
class Delay : public Engine::Component
{
public:
    /// In seconds.
    float delayTime = 1;

    /// Lets them wait once more, in place of any other waiting. Then they play once or again and again: all below, or
    /// the object's own.
    void InvokePlay(bool aLoop, bool aIncludeChildren);
    // What comes of that; animations may call these too.
    void DelayPlayAllLoop() { Begin(true, true); }
    void DelayPlaySelfLoop() { Begin(true, false); }
    void DelayPlayAllOnce() { Begin(false, true); }
    void DelayPlaySelfOnce() { Begin(false, false); }

    void OnCreate() override { Hold(); }
    void OnEnable() override;

private:
    void Hold();
    void HideChildren();
    void Begin(bool aLoop, bool aIncludeChildren);

    int64_t mCall = 0;
};
}
