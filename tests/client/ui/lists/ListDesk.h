#pragma once

#include "engine/ui/ScrollRect.h"
#include "tests/client/ui/ScriptDesk.h"

/// A row that is at least partly in view: what its first text says, and its edges, counted from the view's start.
struct SeenRow
{
    std::string Text;
    float Start = 0, End = 0;
};

/// A desk with lists that are dragged, thrown and looked at. The game is halted, and they do all the same.
class ListDesk : public ScriptDesk
{
protected:
    ListDesk();

    /// Scripts know it as `list`.
    Engine::SceneObject *AddList(const std::string &aJson, const std::string &aClass)
    {
        return AddFor("list", aJson, aClass);
    }

    /// Holds the finger still at the end, so that nothing goes on by itself.
    void Drag(Engine::Vector2 aFrom, Engine::Vector2 aBy, int aFrames = 10);
    /// Lets go in full flight.
    void Throw(Engine::Vector2 aFrom, Engine::Vector2 aBy, int aFrames = 5);

    /// The rows, in the order in which they lie along the axis. A row is an active object under the content, or under a
    /// group there, that shows a text.
    static std::vector<SeenRow> Seen(const Engine::ScrollRect &aView, bool aIsVertical = true);
    /// Their texts with their starts, rounded: "3@-20 4@80".
    static std::string Look(const Engine::ScrollRect &aView, bool aIsVertical = true);

    /// For a moment each, it gets sizes, places and speeds that no list has. It never fills more than some screens, and
    /// is full again afterwards.
    static void ExpectToOutliveAnyNumber(Engine::ScrollRect &aView, bool aIsVertical = true);

private:
    void Pull(Engine::Vector2 aFrom, Engine::Vector2 aBy, int aFrames);
};
