#pragma once

#include "client/ui/effects/EffectHolder.h"

namespace Quillmark::Framework::UI
{
/// Shows an effect that stays a thing of the world, where this object is. Each lives until it is stopped or another
/// takes its place, or, after `ActiveEffect`, until its time is over.
class UIEffect3D : public EffectHolder
{
public:
    const std::string &DefaultAssetPath() const { return mDefaultAssetPath; }
    void SetDefaultAssetPath(const std::string &aPath) { mDefaultAssetPath = aPath; }

    /// The callback gets true if the effect has run to its end.
    void Play(const ActionBool &aEndCallback) { PlayWithPath(mDefaultAssetPath, aEndCallback); }
    void PlayWithPath(const std::string &aAssetPath, const ActionBool &aEndCallback);
    /// From now on, its time runs.
    void ActiveEffect();
    void Stop() { OnEffectEnd(false); }
    void OnEffectEnd(bool aIsPlayEnd);
};
}
