/*
 * All hooks of a recorder end in Note, which logs the line and then runs the act waiting for it,
 * if any. SceneTest makes such recorders and clears up after them.
 */
#include "Recorder.h"

#include "engine/core/Describe.h"

using namespace Engine;

static const auto description = Describe<Recorder, Component>("Test.Recorder").Members<&Recorder::Stay>();

void Recorder::Note(const std::string &aHook)
{
    const std::string line = aHook + " " + Name();
    Lines.push_back(line);
    if (const auto act = Acts.find(line); act != Acts.end())
    {
        // Taken out before the call, so that the act may set itself again or end this recorder.
        const auto once = std::move(act->second);
        Acts.erase(act);
        once(*this);
    }
}

SceneTest::~SceneTest()
{
    // First, so that no act runs while everything ends. The lines go last, as ending writes more.
    Recorder::Acts.clear();
    Application::End();
    Recorder::Lines.clear();
    EXPECT_EQ(Objects::Count(), 0u);
}

SceneObject *SceneTest::Make(const std::string &aName, SceneObject *aParent)
{
    SceneObject *object = SceneObject::Make(aName, aParent ? &aParent->Transform() : nullptr);
    object->Add<Recorder>();
    return object;
}
