#pragma once

#include "client/lua/Callbacks.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"
#include "engine/ui/PointerEvent.h"

namespace Quillmark::Framework::UI
{
/// What a rich text shows a part of itself with; tells when it is pressed.
template <class Base>
class ViewElement : public Base, public Engine::IPointerDown
{
public:
    LuaIntegration::ActionString mClickHandler;
    std::string mParams;

    void SetClickHandler(const LuaIntegration::ActionString &aFunc, const std::string &aParams)
    {
        mClickHandler = aFunc;
        mParams = aParams;
    }

    bool TakesPointer() const override { return bool(mClickHandler); }
    void OnPointerDown(Engine::PointerEvent &aEvent) override
    {
        if (!aEvent.IsMain()) return;
        const std::string params = mParams; // handlers may set the text anew
        mClickHandler.Each([](auto &&aCall) { Engine::Guard("a click handler of a rich text", aCall); }, params);
    }
};

class ViewElementText : public ViewElement<Engine::Label>
{
public:
    /// Of letters and of pictures in the middle of a text, in units.
    static constexpr float LARGEST = 300;

    void OnCreate() override;

protected:
    float Largest() const override { return LARGEST; }
};

class ViewElementImage : public ViewElement<Engine::Image>
{
};
}
