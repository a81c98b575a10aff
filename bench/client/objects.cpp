/*
 * Measures what it costs to move many scene objects through ParallelTransPlace in one batch,
 * against setting each Transform by itself. Fleet builds the objects with a chosen grouping and
 * depth, and ComparePlaces hands both ways of writing the same ships to Compare. Each comparison
 * sets up the placer and afterwards tears down both it and the application, so every row in main
 * brings a fleet of its own. A single missed aim makes the program fail.
 */
#include "client/objects/ParallelTransPlace.h"
#include "engine/scene/Frame.h"
#include "engine/scene/SceneObject.h"
#include "support/Compare.h"

#include <algorithm>

using namespace Engine;

namespace
{
using Placer = ParallelTransPlace;
using Transforms = std::vector<Transform *>;

/// As many as the placer takes in a frame: so many side by side, each such squadron with as many levels above it.
Transforms Fleet(int aSiblings, int aLevels)
{
    Transforms fleet;
    for (Transform *above = nullptr; std::ssize(fleet) < Placer::maxLength;)
    {
        // True for the first ship too, so its parents exist before it: with ten siblings a new
        // chain starts at ships 0, 10, 20 and so on. aSiblings must not be 0, as it divides here.
        if (std::ssize(fleet) % aSiblings == 0)
        {
            above = nullptr;
            for (int i = 0; i < aLevels; ++i)
            {
                above = &SceneObject::Make("Sea", above)->Transform();
                above->SetLocalRotation(FromEuler({10, 20, 30}));
            }
        }
        fleet.push_back(&SceneObject::Make("Ship", above)->Transform());
    }
    return fleet;
}

bool ComparePlaces(const std::string &aWork, const Transforms &aFleet, bool aTurned, double aAim)
{
    Vector3 place{1, 2, 3};
    Quaternion turn = FromEuler(place);
    Placer::Init();
    const bool reached = Compare({aWork,
                                  [&]
                                  {
                                      // Both ways step the same vector, so no run writes the
                                      // position that the one before it left.
                                      ++place.x;
                                      for (Transform *ship : aFleet)
                                      {
                                          Placer::setPosition(*ship, place);
                                          if (aTurned) Placer::setRotation(*ship, turn);
                                      }
                                      Placer::doPlace();
                                      Placer::LateUpdate();
                                  },
                                  "written singly",
                                  [&]
                                  {
                                      ++place.x;
                                      for (Transform *ship : aFleet)
                                      {
                                          ship->SetPosition(place);
                                          if (aTurned) ship->SetRotation(turn);
                                      }
                                  },
                                  aAim, double(aFleet.size())});
    Placer::Destroy();
    Application::End();
    return reached;
}
}

int main()
{
    const bool reached[] = {ComparePlaces("a top object placed", Fleet(1, 0), false, 5), // hardly any work to save
                            ComparePlaces("an only child placed", Fleet(1, 1), false, 2.5),
                            ComparePlaces("a sibling placed", Fleet(10, 1), false, 2),
                            ComparePlaces("a sibling placed and turned", Fleet(10, 1), true, 1.2),
                            ComparePlaces("the same, five levels down", Fleet(10, 5), true, 1)};
    // The array is filled before this test, so a miss in one comparison doesn't keep the later
    // ones from running.
    return std::ranges::all_of(reached, std::identity()) ? 0 : 1;
}
