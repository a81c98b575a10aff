#pragma once

#include "engine/scene/Event.h"
#include "engine/ui/InputField.h"

/// Tells how high a phone's keyboard is, once for each time that the player writes in the input field on its object:
/// the chat then moves up, and down again at the end. Where no keyboard covers the screen, it tells nothing.
class ChatViewAdaptMobileKeyBoard : public Engine::Component, public Engine::IUpdateSelected
{
public:
    using RequestKeyBoardEvent = Engine::Event<float>;
    using InputFieldEndEditEvent = Engine::Event<std::string>;

    /// The height comes in units of the canvas.
    RequestKeyBoardEvent requestKeyBoardHander;
    /// With the text.
    InputFieldEndEditEvent endEditHander;
    /// In place of all earlier ones.
    void RegisterKeyBoardEvent(const Engine::Delegate<void(float)> &aCall,
                               const Engine::Delegate<void(std::string)> &aEndEditCall);
    float GetKeyboardHeight() const;

    void OnEndEdit(const std::string &aText);
    void OnStart() override;
    void OnUpdateSelected() override;

private:
    bool mIsTold = false;
};
