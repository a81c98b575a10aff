/*
 * Reports the height of the on-screen keyboard while the input field beside it is being written
 * in, and passes on the text when that ends. OnStart ties OnEndEdit to the field; OnUpdateSelected
 * raises the height and sets a flag against repeats, which OnEndEdit clears for the next time.
 */
#include "client/ui/text/ChatViewAdaptMobileKeyBoard.h"

#include "engine/core/Describe.h"
#include "engine/ui/Canvas.h"

using namespace Engine;
using Adapter = ChatViewAdaptMobileKeyBoard;

static const auto description =
    Describe<Adapter, Component>("ChatViewAdaptMobileKeyBoard")
        .Members<&Adapter::requestKeyBoardHander, &Adapter::endEditHander, &Adapter::RegisterKeyBoardEvent,
                 &Adapter::GetKeyboardHeight, &Adapter::OnEndEdit>()
        .Defaults<&Adapter::RegisterKeyBoardEvent>({Value(), Value()});

void Adapter::RegisterKeyBoardEvent(const Delegate<void(float)> &aCall, const Delegate<void(std::string)> &aEndEditCall)
{
    requestKeyBoardHander.Set(aCall);
    endEditHander.Set(aEndEditCall);
}

float Adapter::GetKeyboardHeight() const
{
    // Screen pixels become canvas units: 900 pixels at 3 per unit are 300. Without a keyboard it
    // is 0.
    return Input::KeyboardHeight().value_or(0) / Canvas::PixelsPerUnitAt(Owner());
}

void Adapter::OnStart()
{
    if (auto *field = Owner().Get<InputField>()) field->OnEndEdit.Keep(Bind(this, &Adapter::OnEndEdit));
}

void Adapter::OnUpdateSelected()
{
    const auto *field = mIsTold ? nullptr : Owner().Get<InputField>();
    if (!field || !field->IsWriting()) return;
    const float height = GetKeyboardHeight(); // it slides in after the first touch
    if (height <= 0) return;
    mIsTold = true;
    requestKeyBoardHander.Raise(height);
}

void Adapter::OnEndEdit(const std::string &aText)
{
    if (!Input::KeyboardHeight()) return;
    mIsTold = false;
    endEditHander.Raise(aText);
}
