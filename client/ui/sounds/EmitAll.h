/*
 * Emits the named audio events one by one, in their order.
 */
#pragma once

#include "client/audio/AudioMgr.h"

namespace Quillmark::Game::Audio
{
inline void EmitAll(const std::vector<std::string> &aNames)
{
    for (const std::string &name : aNames) Shared::AudioMgr::Instance().EmitAudio(name, true);
}
}
