/*
 * Builds the scene that the tests of ships and effects share: 25 cubes as cells, the managers, and
 * a model and a leader for each ship asked for. Begin puts the JSON together with the help of
 * Joined, loads it and keeps its object in mScene, which derived fixtures search for children by
 * name. It therefore has to run before they look anything up.
 */
#pragma once

#include "client/world/battle/EventManager.h"
#include "client/world/battle/HeroMoveManager.h"
#include "tests/client/world/effects/Field.h"

/// A field with a sea: 25 cells, 10 units apart.
class Sea : public Field
{
protected:
    /// With fields of its manager, and further children of its object. Ships, and those who lead them, go below
    /// "Models" and "Leaders".
    HeroMoveManager *Begin(const std::string &aFields, const std::vector<std::string> &aLeaders = {},
                           const std::string &aChildren = "")
    {
        std::vector<std::string> cells, models, leaders;
        // Cell n stands at x = n / 5 * 10 and z = n % 5 * 10, so cell 7 is at (10, 1, 20).
        for (int cell = 0; cell < 25; ++cell)
            cells.push_back(R"({ "name": "Cube)" + std::to_string(cell) + R"(", "position": [)" +
                            std::to_string(cell / 5 * 10) + ", 1, " + std::to_string(cell % 5 * 10) +
                            R"(], "components": [{ "type": "Engine.MeshRenderer" }] })");
        for (const std::string &leader : aLeaders)
        {
            models.push_back(R"({ "components": [{ "type": "Engine.CharacterController" }] })");
            // The leader's text lands right behind its type, so it must be empty or start with a
            // comma, as must aFields and aChildren.
            leaders.push_back(R"({ "position": [0, 3, 0], "components": [{ "type": "MoveHero")" + leader + "}] }");
        }
        mScene = Put("sea",
                     R"({ "name": "Sea", "components": [{ "type": "EventManager" }, { "type": "HeroMoveManager",
                "mapRoot": "@Cells", "modelRoot": "@Models", "chaseRoot": "@Leaders" )" +
                         aFields + R"( }], "children": [
                { "name": "Cells", "children": [)" +
                         Joined(cells) + R"(] }, { "name": "Models", "children": [)" + Joined(models) + R"(] },
                { "name": "Leaders", "children": [)" +
                         Joined(leaders) + "] }" + aChildren + "] }",
                     "HeroMoveManager");
        return mScene->Get<HeroMoveManager>();
    }

    static std::string Joined(const std::vector<std::string> &aParts)
    {
        std::string all;
        for (const std::string &part : aParts) all += (all.empty() ? "" : ", ") + part;
        return all;
    }

    // Null until Begin has run, and out of date once a test destroys the scene.
    Engine::SceneObject *mScene = nullptr;
};
