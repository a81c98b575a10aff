#pragma once

#include "engine/scene/SceneObject.h"

namespace Quillmark::Framework::UI
{
/// What an object sounds like when it is pressed and let go.
struct UIAudio
{
    explicit UIAudio(Engine::SceneObject *aObject = nullptr) : Obj(aObject) {}

    Engine::Ref<Engine::SceneObject> Obj;
    bool playPressAudio = true;
    std::string pressAudioPath;
    bool playUpAudio = false;
    std::string upAudioPath;
};

/// Keeps that for tools; nobody plays it.
class UIBindAudio : public Engine::Component
{
public:
    std::vector<UIAudio> Audios;
};
}
