/*
 * Times the engine's physics against bare structures of Bullet and Box2D: ray casts beside a tree
 * of bounds, moving triggers beside a world of their twins, and a character's step beside a ray
 * cast. Field holds the same square of boxes twice, as colliders in the scene and as volumes in a
 * btDbvt, and one counter walks over both. Each comparison ends its scene before it returns,
 * CompareTriggers by itself and the others through Field's destructor, so they have to run one
 * after the other.
 */
#include "engine/physics/Physics.h"
#include "engine/core/Time.h"
#include "engine/physics/BoxCollider.h"
#include "engine/physics/CharacterController.h"
#include "engine/physics/FlatBody.h"
#include "engine/physics/FlatBox.h"
#include "engine/scene/Frame.h"
#include "engine/scene/SceneObject.h"
#include "support/Compare.h"

#include <BulletCollision/BroadphaseCollision/btDbvt.h>
#include <box2d/box2d.h>

#include <algorithm>

using namespace Engine;

namespace
{
/// A square of boxes, and their bounds in a tree of the library's own.
class Field
{
public:
    explicit Field(int aSide) : mSide(aSide)
    {
        for (int i = 0; i < aSide * aSide; ++i)
        {
            const Vector3 place(i % aSide * 2, 0, i / aSide * 2);
            mBoxes.push_back(SceneObject::Make()->Add<BoxCollider>());
            mBoxes.back()->Transform().SetPosition(place);
            // FromCE takes half the size, so this is a cube of side 1; at a spacing of 2,
            // neighbours leave a gap of 1.
            mTree.insert(btDbvtVolume::FromCE({place.x, place.y, place.z}, {0.5f, 0.5f, 0.5f}), nullptr);
        }
    }
    ~Field() { Application::End(); }

    /// From the sky onto one after the other.
    void Cast() { Keep(Physics::Cast({Next(), {0.1f, -1, 0.1f}})); }
    // The same ray as in Cast, cut off after 40 units of height. Process gets the leaves whose
    // bounds are met, with no test of a shape and no search for the nearest hit, so this is the
    // least that a cast can cost.
    void CastBarely()
    {
        const Vector3 from = Next(), to = from + Vector3(4, -40, 4);
        struct : btDbvt::ICollide
        {
            void Process(const btDbvtNode *aLeaf) override { Keep(aLeaf); }
        } met;
        btDbvt::rayTest(mTree.m_root, {from.x, from.y, from.z}, {to.x, to.y, to.z}, met);
    }
    // A tiny move, which leaves the square as it is but gives the next cast a changed collider. It
    // shares mNext with Next: after moving box 1, the cast aims at box 8.
    void MoveOne() { mBoxes[size_t(++mNext % (mSide * mSide))]->Transform().Move({0, 0.001f, 0}); }

private:
    // Steps of 7 share no factor with 100 or 10,000, so each box has its turn before one comes
    // again. The ray drifts by 0.1 for each unit it falls, 2 in all from a height of 20, and the
    // -2 makes up for that: for box 7 of a side of 10 it starts at (12, 20, -2) and comes down at
    // (14, 0, 0).
    Vector3 Next()
    {
        mNext = (mNext + 7) % (mSide * mSide);
        return {mNext % mSide * 2 - 2, 20, mNext / mSide * 2 - 2};
    }

    int mSide, mNext = 0;
    std::vector<BoxCollider *> mBoxes;
    btDbvt mTree;
};

bool CompareCasts(int aSide)
{
    Field field(aSide);
    const std::string among = " among " + std::to_string(aSide * aSide);
    const bool reached[] = {Compare({"a ray cast" + among, [&] { field.Cast(); }, "the tree of their bounds",
                                     [&] { field.CastBarely(); }, 2}),
                            Compare({"one after a move" + among,
                                     [&]
                                     {
                                         field.MoveOne();
                                         field.Cast();
                                     },
                                     "the tree of their bounds", [&] { field.CastBarely(); }, 3.5})};
    return reached[0] && reached[1];
}

/// Triggers in rows, which move to and fro and touch their neighbours now and then; and the same in a bare world.
bool CompareTriggers()
{
    constexpr int COUNT = 1000;
    std::vector<Transform *> places;
    // Without gravity, as the twins are dynamic and would fall.
    b2World world({0, 0});
    std::vector<b2Body *> twins;
    for (int i = 0; i < COUNT; ++i)
    {
        const Vector3 place(float(i % 40) * 1.1f, float(i / 40) * 1.1f, 0);
        SceneObject *object = SceneObject::Make();
        object->Transform().SetPosition(place);
        object->Add<FlatBody>()->SetIsKinematic(true);
        object->Add<FlatBox>()->SetIsTrigger(true);
        places.push_back(&object->Transform());

        b2BodyDef twin;
        twin.type = b2_dynamicBody; // as other kinds don't touch each other
        twin.position = {place.x, place.y};
        twins.push_back(world.CreateBody(&twin));
        b2PolygonShape box;
        box.SetAsBox(0.5f, 0.5f);
        b2FixtureDef part;
        part.shape = &box;
        part.isSensor = true;
        // Box2D copies the shape and the definitions, so these locals may end with the round.
        twins.back()->CreateFixture(&part);
    }
    int step = 0, bareStep = 0;
    // Neighbours go opposite ways and turn every 8 steps. Boxes 1 and 2 start 0.1 apart and close
    // in by 0.04 a step, so they overlap in the third step and part again after the turn.
    const auto wayOf = [](int aIndex, int aStep) { return (aIndex + aStep / 8) % 2 ? 0.02f : -0.02f; };
    const bool reached = Compare({"a frame of 1,000 moving triggers",
                                  [&]
                                  {
                                      ++step;
                                      for (int i = 0; i < COUNT; ++i) places[size_t(i)]->Move({wayOf(i, step), 0, 0});
                                      Frame::Run(Time::FixedStep);
                                  },
                                  "the library alone",
                                  [&]
                                  {
                                      ++bareStep;
                                      for (int i = 0; i < COUNT; ++i)
                                      {
                                          const b2Vec2 place = twins[size_t(i)]->GetPosition();
                                          twins[size_t(i)]->SetTransform({place.x + wayOf(i, bareStep), place.y}, 0);
                                          // SetTransform doesn't wake a body, and Box2D doesn't
                                          // update contacts between sleeping ones.
                                          twins[size_t(i)]->SetAwake(true);
                                      }
                                      world.Step(Time::FixedStep, 8, 3);
                                  },
                                  2});
    Application::End();
    return reached;
}

/// A character goes in circles, on the ground and against the boxes that stand there.
bool CompareWalk()
{
    Field field(100);
    auto *ground = SceneObject::Make()->Add<BoxCollider>();
    ground->SetSize({1000, 0.5f, 1000});
    auto *walker = SceneObject::Make()->Add<CharacterController>();
    walker->Transform().SetPosition({100, 2, 80});
    float angle = 0;
    return Compare({"a character's step among 10,000",
                    [&]
                    {
                        // Steps of 0.1 that turn by 0.005 make a circle of radius 20 in about
                        // 1,257 steps. From (100, 80) it runs around (100, 100), the middle of the
                        // field. The small step down keeps the character on the ground.
                        angle += 0.005f;
                        walker->Move({0.1f * std::cos(angle), -0.05f, 0.1f * std::sin(angle)});
                    },
                    "a ray cast there", [&] { field.Cast(); }, 6});
}
}

int main()
{
    const bool reached[] = {CompareCasts(10), CompareCasts(100), CompareTriggers(), CompareWalk()};
    return std::ranges::all_of(reached, std::identity()) ? 0 : 1;
}
