#pragma once

#include "client/lua/Callbacks.h"
#include "engine/ui/Label.h"

/// Tells the player that there is something new behind its widget, and how much. Scripts know what counts as news.
class RedDot : public Engine::Component
{
public:
    /// In the scripts' tree of markers.
    int32_t redDotId = 0;
    /// Shows the number.
    Engine::Ref<Engine::Label> text;
    // For scripts alone.
    bool autoRegister = false;
    std::string comment;
    /// Of the news that it tells of.
    std::vector<int32_t> Keys;

    /// No other marker has it.
    int32_t GetId() const { return Owner().InstanceId(); }
    int32_t GetRedDotId() const { return redDotId; }
    void SetRedDotId(int32_t aId) { redDotId = aId; }
    void SetComment(const std::string &aComment) { comment = aComment; }

    /// Entries that are no whole numbers leave 0.
    void SetKeys(const Engine::LuaTable &aKeys);
    /// The same table until other keys are set.
    Engine::LuaTable GetKeys();
    void Collect(int32_t aKey, int32_t aValue);

    /// Shows it with that number; 0 hides it.
    void SetTextByNumber(int32_t aNumber);
    /// A table with the picture on its object as `image`; none if there is no picture.
    Engine::LuaTable GetImage() const;
    Engine::SceneObject *GetEffect() const { return effectObj.Get(); }
    void SetEffect(Engine::SceneObject *aEffect) { effectObj = aEffect; }
    Engine::Ref<Engine::SceneObject> effectObj;

    /// Called once, when the marker ends.
    void SetLuaFunction(const Quillmark::Framework::LuaIntegration::ActionVoid &aFunction) { mOnEnd = aFunction; }

protected:
    void OnEnd() override;

private:
    Engine::LuaTable mTable; // none until somebody asks for it
    Quillmark::Framework::LuaIntegration::ActionVoid mOnEnd;
};
