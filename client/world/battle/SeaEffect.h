#pragma once

#include "client/world/battle/BattlePart.h"
#include "client/world/battle/HeroMoveManager.h"

#include <map>
#include <optional>

/// Lets short effects appear on any cells of a sea for as long as a staged battle is fought. There are so many of them,
/// which take turns: a few come each time, and go again when the next ones have come.
class SeaEffect : public BattlePart
{
public:
    /// The sea.
    Engine::Ref<HeroMoveManager> moveManager;
    /// Seconds from one time to the next.
    float effectInterval = 0.5f;
    /// Seconds until the first ones go.
    float animDuration = 1;
    /// How far behind the middle of their cells they appear.
    float offsetZ = 2;
    /// How many come or go at a time. There should be twice as many, or some go as soon as they come.
    int32_t interateCount = 2;
    /// The battle goes on.
    bool play = false;

    virtual int32_t Count() const = 0;
    /// Gives an effect any cell that no other one has, and tells where that is; the origin if there is none.
    Engine::Vector3 RandomPosition(int32_t aEffect);
    /// Frees all cells.
    virtual void Clear();

    void OnStart() override;

protected:
    // In each frame of a battle.
    void ShowSome();
    void HideSome();

    /// What is put on a cell.
    virtual Engine::Transform *Find(int32_t aEffect) const = 0;
    virtual void Show(int32_t aEffect) = 0;
    virtual void Hide(int32_t) {}

    /// The cells of those that are there.
    std::map<int32_t, int32_t> animPos;

private:
    void Begin() { play = true; }
    void End() { play = false; }
    bool ShowNext();
    bool HideNext();
    std::optional<int32_t> TakeCell(int32_t aEffect);

    float showElapse = 0, hideElapse = 0;
    int32_t showIndex = 0, hideIndex = 0;
};
