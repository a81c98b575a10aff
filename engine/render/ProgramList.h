#pragma once

#include "engine/render/Shader.h"

namespace Engine
{
/// What a game will soon draw with. The graphics card gets it once this has been read, one program a frame; otherwise
/// all that a new place needs would hold up the frame that shows it first.
///
///   { "type": "Engine.ProgramList", "Programs": [{ "Shader": "Assets/Shaders/sea.shader", "Form": 388 }] }
///
/// Nobody needs to hold it. The log has such an entry for each program that the card gets.
class ProgramList : public Asset
{
public:
    struct Entry
    {
        Ref<Engine::Shader> Shader; // none is the standard one
        int32_t Pass = 0;
        int32_t Form = 0; // bits of `Engine::Programs`
        std::vector<std::string> Keywords;
    };
    std::vector<Entry> Programs;

    void OnRead() override;
};
}
