#include "engine/physics/Physics.h"
#include "engine/physics/BoxCollider.h"
#include "engine/scene/Frame.h"
#include "engine/scene/SceneObject.h"
#include "support/Compare.h"

#include <btBulletCollisionCommon.h>

using namespace Engine;

namespace
{
/// A square of boxes, and the same in a bare world of the library's own.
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
            auto *twin = new btCollisionObject;
            twin->setCollisionShape(&mShape);
            twin->getWorldTransform().setIdentity();
            twin->getWorldTransform().setOrigin({place.x, place.y, place.z});
            mWorld.addCollisionObject(twin);
            mTwins.emplace_back(twin);
        }
    }
    ~Field()
    {
        for (const auto &twin : mTwins) mWorld.removeCollisionObject(twin.get());
        Application::End();
    }

    /// From the sky onto one after the other.
    void Cast() { Keep(Physics::Cast({Next(), {0.1f, -1, 0.1f}})); }
    void CastBarely()
    {
        const Vector3 from = Next(), to = from + Vector3(4, -40, 4);
        const btVector3 begin(from.x, from.y, from.z), end(to.x, to.y, to.z);
        btCollisionWorld::ClosestRayResultCallback result(begin, end);
        mWorld.rayTest(begin, end, result);
        Keep(result);
    }
    void MoveOne() { mBoxes[size_t(++mNext % (mSide * mSide))]->Transform().Move({0, 0.001f, 0}); }

private:
    Vector3 Next()
    {
        mNext = (mNext + 7) % (mSide * mSide);
        return {mNext % mSide * 2 - 2, 20, mNext / mSide * 2 - 2};
    }

    int mSide, mNext = 0;
    std::vector<BoxCollider *> mBoxes;
    btDefaultCollisionConfiguration mConfiguration;
    btCollisionDispatcher mDispatcher{&mConfiguration};
    btDbvtBroadphase mBroadphase;
    btCollisionWorld mWorld{&mDispatcher, &mBroadphase, &mConfiguration};
    btBoxShape mShape{{0.5f, 0.5f, 0.5f}};
    std::vector<std::unique_ptr<btCollisionObject>> mTwins;
};

bool CompareCasts(int aSide)
{
    Field field(aSide);
    const std::string among = " among " + std::to_string(aSide * aSide);
    const bool reached[] = {
        Compare({"a ray cast" + among, [&] { field.Cast(); }, "the library's own", [&] { field.CastBarely(); }, 1}),
        Compare({"one after a move" + among,
                 [&]
                 {
                     field.MoveOne();
                     field.Cast();
                 },
                 "the library's own", [&] { field.CastBarely(); }, 1})};
    return reached[0] && reached[1];
}
}

int main()
{
    const bool few = CompareCasts(10), many = CompareCasts(100);
    return few && many ? 0 : 1;
}
