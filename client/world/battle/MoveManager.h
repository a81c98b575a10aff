#pragma once

#include "client/world/battle/MoveObject.h"
#include "engine/scene/Transform.h"

#include <vector>

/// Scenery that passes by without end, as if the camera sailed on: pieces come along two lanes, against the z axis. As
/// soon as one has passed the near end, any other joins its lane at the far end.
class MoveManager : public Engine::Component
{
public:
    using Templates = std::vector<Engine::Ref<Engine::SceneObject>>;

    /// The pieces' templates, each with a box collider, which tells how long it is.
    Templates templateLeft, templateRight;
    /// The near end of the lanes, and the far one.
    Engine::Ref<Engine::Transform> sceneStartPoint, sceneEndPoint;
    /// What the pieces are put below: they have its x.
    Engine::Ref<Engine::Transform> leftRoot, middleRoot, rightRoot;
    /// Units a second.
    float speedZ = 10;
    /// The distance between two pieces.
    float space = 5;
    /// How much further away the right lane begins at first.
    float offsetZ = 50;
    std::vector<Engine::Ref<MoveObject>> moveObjectList;

    void InitScene();
    void InitLeft() { InitCol(templateLeft, 0, 0); }
    void InitRight() { InitCol(templateRight, 2, offsetZ); }
    /// Does nothing: the middle stays free.
    void InitMiddle() {}
    /// Fills a lane from its near to its far end.
    void InitCol(const Templates &aTemplates, int32_t aLane, float aOffsetZ);

    /// Is called in each frame.
    void Tick();
    /// Removes a piece that has passed; another one joins the lane.
    void RemoveMoveObject(MoveObject *aPiece, int32_t aLane);
    /// Adds a piece at the far end of the lane, behind all others. None without a template.
    Engine::SceneObject *AppendMoveObject(const Templates &aTemplates, int32_t aLane);

    void OnCreate() override;
    void OnUpdate() override { Tick(); }

private:
    /// Adds a piece of any of the templates, with its near end at that z.
    MoveObject *Add(const Templates &aTemplates, int32_t aLane, float aZ);
};
