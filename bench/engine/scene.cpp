/*
 * Times three kinds of work on scene objects against a plainer way to do the same, and turns the
 * three outcomes into the exit code. Every comparison builds its own scene, hands Compare the
 * engine's work, a bound and the factor to stay within, and calls Application::End before it
 * returns, so that the next one starts afresh. main lets all three run before it looks at the
 * outcomes, so one miss does not keep the others from being measured.
 */
#include "engine/core/Describe.h"
#include "engine/scene/Frame.h"
#include "engine/scene/SceneObject.h"
#include "support/Compare.h"

using namespace Engine;

namespace
{
class Ticker : public Component
{
public:
    void OnUpdate() override { ++Count; }
    int Count = 0;
};

class Sailor : public Component
{
public:
    Ref<SceneObject> Ship;
    Ref<Sailor> Mate;
    float Speed = 0;
    int Age = 0;
    std::string Rank;
};

const auto tickers = Describe<Ticker, Component>("Bench.Ticker");
const auto sailors = Describe<Sailor, Component>("Bench.Sailor")
                         .Members<&Sailor::Ship, &Sailor::Mate, &Sailor::Speed, &Sailor::Age, &Sailor::Rank>();

bool CompareFrames()
{
    std::vector<Component *> components;
    // Every ticker sits on an object of its own, so a frame has 10,000 objects to go through and
    // not one object with many components.
    for (int i = 0; i < 10'000; ++i) components.push_back(SceneObject::Make()->Add<Ticker>());
    const bool reached = Compare({"a component's update in a frame", [] { Frame::Run(0.001); }, "a virtual call",
                                  [&]
                                  {
                                      for (Component *component : components) component->OnUpdate();
                                  },
                                  3, double(components.size())});
    Application::End();
    return reached;
}

/// A ship with nine sailors below, who know it and each other.
SceneObject *BuildShip(SceneObject *aShip)
{
    Ref<Sailor> last;
    for (int i = 0; i < 10; ++i)
    {
        // The first sailor goes on the ship itself, the other nine on children of it: ten objects
        // in all.
        auto *sailor = (i == 0 ? aShip : SceneObject::Make("Sailor", &aShip->Transform()))->Add<Sailor>();
        sailor->Ship = aShip;
        // Nothing on the first pass, then the sailor before, so the references form a chain within
        // the tree.
        sailor->Mate = last;
        sailor->Speed = 2.5f;
        sailor->Age = 30 + i;
        sailor->Rank = "mate";
        last = sailor;
    }
    return aShip;
}

bool CompareCopies()
{
    SceneObject *pattern = BuildShip(SceneObject::MakeTemplate("Ship"));
    // Both sides end their ship in the same way, so the cost of ending weighs equally on them.
    auto end = [](SceneObject *aShip)
    {
        DestroyNow(aShip);
        Objects::Sweep();
    };
    const bool reached =
        Compare({"a template of ten objects copied and ended", [&] { end(SceneObject::Copy(*pattern)); },
                 "built by hand", [&] { end(BuildShip(SceneObject::Make("Ship"))); }, 2});
    end(pattern);
    Application::End();
    return reached;
}

bool CompareTransforms()
{
    struct Bare
    {
        Vector3 Position{};
        Quaternion Rotation = FromEuler({10, 20, 30});
        Vector3 Scale{1, 1, 1};
        Matrix ToWorld{1};
        const Bare *Parent = nullptr;
    };
    std::vector<Transform *> transforms;
    std::vector<Bare> bare;
    // Needed, as the entries point at each other and growth would move them. The tree stays below
    // it: 90 roots with 10 children and 100 grandchildren each make 90 * 111 = 9,990.
    bare.reserve(10'000);
    // Takes itself as its first argument to recurse. A parent is pushed before its children, an
    // order the bound relies on.
    auto add = [&](auto &&aAdd, Transform *aParent, const Bare *aBareParent, int aDepth) -> void
    {
        Transform &transform = SceneObject::Make("Place", aParent)->Transform();
        transform.SetLocalRotation(FromEuler({10, 20, 30}));
        transforms.push_back(&transform);
        bare.push_back({.Parent = aBareParent});
        const Bare *own = &bare.back();
        for (int i = 0; aDepth < 2 && i < 10; ++i) aAdd(aAdd, &transform, own, aDepth + 1);
    };
    for (int i = 0; i < 90; ++i) add(add, nullptr, nullptr, 0);

    float x = 0;
    const bool reached = Compare({"a transform moved and its matrix read",
                                  [&]
                                  {
                                      // Changes in every run, so that no position equals the one
                                      // set before.
                                      ++x;
                                      for (Transform *transform : transforms) transform->SetLocalPosition({x, 2, 3});
                                      for (Transform *transform : transforms) Keep(transform->ToWorld());
                                  },
                                  "the matrices alone",
                                  [&]
                                  {
                                      ++x;
                                      for (Bare &place : bare) place.Position = {x, 2, 3};
                                      for (Bare &place : bare)
                                      {
                                          place.ToWorld = Placement(place.Position, place.Rotation, place.Scale);
                                          // The parent stands earlier in the vector, so its matrix
                                          // is already the one of this run.
                                          if (place.Parent) place.ToWorld = place.Parent->ToWorld * place.ToWorld;
                                          Keep(place.ToWorld);
                                      }
                                  },
                                  2, double(transforms.size())});
    Application::End();
    return reached;
}
}

int main()
{
    const bool reached[] = {CompareFrames(), CompareCopies(), CompareTransforms()};
    return reached[0] && reached[1] && reached[2] ? 0 : 1;
}
