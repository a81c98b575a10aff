#pragma once

#include "engine/scene/Event.h"
#include "engine/scene/SceneObject.h"

#include <map>
#include <unordered_map>

enum class EMood
{
    CALM,
    WILD,
};

class Sailor;

struct Order
{
    std::string Text;
    Engine::Ref<Engine::SceneObject> Where;
    std::vector<Order> Then;
};

/// A component with a field of each kind that templates know and copies take over.
class Sailor : public Engine::Component
{
public:
    bool Awake = false;
    int8_t Age = 30;
    uint64_t Number = 0;
    float Speed = 1;
    EMood Mood = EMood::CALM;
    std::string Motto = "Ahoy";
    Engine::Vector3 Place{};
    Engine::Color Coat{};
    Engine::Quaternion Turn{1, 0, 0, 0};
    Engine::Rect Cabin{};
    Engine::Ref<Engine::SceneObject> Mast;
    Engine::Ref<Sailor> Mate;
    std::vector<Engine::Ref<Sailor>> Crew;
    std::vector<std::string> Ports;
    std::map<std::string, Engine::Ref<Sailor>> Posts;
    std::unordered_map<Engine::Ref<Sailor>, int> Debts;
    Order First;
    std::shared_ptr<Order> Secret;
    Engine::Value Anything;
    const Engine::Class *Trade = nullptr;
    Engine::Event<int> Arrived;
    Engine::Event<> Left;
    Engine::Delegate<void()> Called;

    const std::string &Rank() const { return mRank; }
    void SetRank(std::string_view aRank) { mRank = aRank; }
    Sailor *Captain() const { return mCaptain.Get(); }
    void SetCaptain(Sailor *aCaptain) { mCaptain = aCaptain; }

    void Rest(int aDays) { Rested += aDays; }
    void Wave() { ++Waves; }
    int Rested = 0, Waves = 0;

private:
    std::string mRank = "mate";
    Engine::Ref<Sailor> mCaptain;
};

/// The template of a ship whose captain has all fields set, with a mate on its deck.
extern const std::string_view SHIP;
/// Whether all is as that template says, with references inside this very ship.
void ExpectShip(const Engine::SceneObject &aShip);
