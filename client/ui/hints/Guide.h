#pragma once

#include "client/lua/Callbacks.h"
#include "engine/ui/Canvas.h"

/// A widget that the tutorial has the player press. Scripts get those of a page by their keys, and lift one at a time
/// over the page that darkens all others.
class Guide : public Engine::Component
{
public:
    // For scripts: what it is, and where in the tutorial.
    int32_t guideType = 1, guideGroupID = 0, guideID = 0, partIndex = -1, guid = 0;
    bool isGuide = false, isPart = false;
    std::string guideName;
    /// The id of the page that it is on, which scripts set, and that page's layer, known once it has been lifted.
    int32_t pageId = 0, layer = 0;

    /// "HeroPage/Item/Button": from the nearest page or section down to it.
    std::string GetLuaTableKey();
    /// The same for any object. Both leave it in `path`.
    std::string GetGuideFullPath(const Engine::Transform &aTransform);
    std::string path;
    /// Works `autoGenerateID` out from the group and the place in it, and gives it.
    int32_t ValueChange();
    int32_t autoGenerateID = 0;

    int32_t GetGuideID() const { return guideID; }
    int32_t GetGuideGroupID() const { return guideGroupID; }
    int32_t GetGuideGuid() const { return autoGenerateID; }
    int32_t GetGuideLayId() const { return layer; }
    /// A script knows its parts by names.
    bool ObjectIsPart() const;
    Engine::Vector3 GetGuidePointLocalPosition() const { return Transform().LocalPosition(); }
    /// Its place on the tutorial's own pages, from their middle.
    Engine::Vector3 GetGuideScreenPoint() const;

    /// Called for each click on it while it is lifted, when it is back at its place.
    void SetCallBack(const Quillmark::Framework::LuaIntegration::ActionVoid &aFunction) { mOnClick = aFunction; }
    /// Lifts it, once.
    void SetGuidePointLayer();
    /// As if the player had clicked it.
    void ClickGuideButton(Engine::SceneObject *aObject);
    /// Puts it back without a call: the tutorial goes on elsewhere.
    void JumpGuide();
    /// Puts it back, without the canvas that it may have had before.
    void RestoreLayer();

    void OnStart() override { GetLuaTableKey(); }

private:
    Engine::Ref<Engine::Canvas> mCanvas; // while it is lifted
    Quillmark::Framework::LuaIntegration::ActionVoid mOnClick;
};
