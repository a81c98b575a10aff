#pragma once

#include "engine/scene/Frame.h"
#include "engine/scene/Scene.h"

#include <functional>
#include <gtest/gtest.h>
#include <map>

/// Writes down its hooks as they come, "OnUpdate Ship", and does in them what the test asks for.
class Recorder : public Engine::Component
{
public:
    static inline std::vector<std::string> Lines;
    static inline std::map<std::string, std::function<void(Recorder &)>> Acts;

    void OnCreate() override { Note("OnCreate"); }
    void OnEnable() override { Note("OnEnable"); }
    void OnDisable() override { Note("OnDisable"); }
    void OnStart() override { Note("OnStart"); }
    void OnStep() override { Note("OnStep"); }
    void OnUpdate() override { Note("OnUpdate"); }
    void OnLateUpdate() override { Note("OnLateUpdate"); }
    void OnDestroy() override { Note("OnDestroy"); }
    void OnPause(bool aPaused) override { Note(aPaused ? "OnPause" : "OnResume"); }
    void OnQuit() override { Note("OnQuit"); }
    void OnParentChanged() override { Note("OnParentChanged"); }
    void OnChildrenChanged() override { Note("OnChildrenChanged"); }
    void OnResized() override { Note("OnResized"); }

    void Stay() { Note("Stay"); }
    void Note(const std::string &aHook);
};

/// Each test begins without scenes, and with the recorder empty.
class SceneTest : public testing::Test
{
protected:
    ~SceneTest() override;

    /// An object with a recorder, which must not be heard of yet.
    static Engine::SceneObject *Make(const std::string &aName, Engine::SceneObject *aParent = nullptr);

    /// What was written down since the last call.
    static std::vector<std::string> Heard() { return std::exchange(Recorder::Lines, {}); }
};

using Lines = std::vector<std::string>;
