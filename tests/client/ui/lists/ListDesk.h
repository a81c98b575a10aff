#pragma once

#include "engine/lua/LuaEnvironment.h"
#include "engine/ui/Desk.h"
#include "engine/ui/ScrollRect.h"

/// A row that is at least partly in view: what its first text says, and its edges, counted from the view's start.
struct SeenRow
{
    std::string Text;
    float Start = 0, End = 0;
};

/// A desk of 400 x 400 pixels with scripts, and lists that are dragged, thrown and looked at.
class ListDesk : public Desk
{
protected:
    ListDesk();
    ~ListDesk() override;

    /// The game's Lua state, whose tables rows hand to scripts.
    static Engine::LuaEnvironment &Lua();
    static void Run(const std::string &aScript) { Lua().Run(aScript, "test"); }
    /// Copies an object template to the canvas, where scripts know its component of that class as `list`.
    Engine::SceneObject *AddList(const std::string &aJson, const std::string &aClass);

    /// Holds the finger still at the end, so that nothing goes on by itself.
    void Drag(Engine::Vector2 aFrom, Engine::Vector2 aBy, int aFrames = 10);
    /// Lets go in full flight.
    void Throw(Engine::Vector2 aFrom, Engine::Vector2 aBy, int aFrames = 5);
    static void Pass(double aSeconds);

    /// The rows, in the order in which they lie along the axis. A row is an active object under the content, or under a
    /// group there, that shows a text.
    static std::vector<SeenRow> Seen(const Engine::ScrollRect &aView, bool aIsVertical = true);
    /// Their texts with their starts, rounded: "3@-20 4@80".
    static std::string Look(const Engine::ScrollRect &aView, bool aIsVertical = true);

private:
    void Pull(Engine::Vector2 aFrom, Engine::Vector2 aBy, int aFrames);
};
