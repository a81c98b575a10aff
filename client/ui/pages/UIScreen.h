#pragma once

#include "client/containers/OCDictionary.h"
#include "client/ui/pages/EUIState.h"
#include "client/ui/pages/UIBase.h"
#include "client/ui/pages/UICanvasOrderRoot.h"

namespace Quillmark::UI
{
class UILay;

/// What pages and sections have in common: where they are in their life, their parameters, and the canvas that they
/// bring along.
class UIScreen : public Pool::UIBase
{
public:
    using Param = std::shared_ptr<OCDictionary>;

    /// From the configuration.
    std::string ScriptPath;

    void Show(const Param &aParam);
    void Hide();
    void Close();
    void End();

    int32_t Id() const { return mId; }
    int32_t KeyId() const { return mKeyId; }
    EUIState State() const { return mState; }

    const Param &GetParamBag() const { return mParam; }
    void SetParamBag(const Param &aParam) { mParam = aParam; }
    void ChangeParam(const std::string &aKey, const Engine::Value &aValue);
    /// What the script keeps with them.
    Engine::Value GetParam() const { return mParam ? mParam->GetObject("luaParam") : Engine::Value(); }
    void SaveParam(const Engine::Value &aValue) { ChangeParam("luaParam", aValue); }

    /// None, if it lies on another one's.
    Engine::Ref<Engine::Canvas> UICanvas;
    Engine::Ref<UICanvasOrderRoot> CanvasOrder;

protected:
    /// Gives it a canvas of its own in that layer.
    void TakeCanvas(const UILay *aLay);

    virtual void OnShow(const Param & /*aParam*/) {}
    virtual void OnHide() {}
    virtual void DoDestroy() {}

    int32_t mId = 0, mKeyId = 0;
    EUIState mState = EUIState::NULL_;
    Param mParam;
};
}
