/*
 * Builds the scene that UI tests draw and touch: a surface of 200 by 100, a canvas with a
 * raycaster, an event system, and a standard font that falls back to a Chinese one. Parts are then
 * put on that canvas or inside one another. Each pointer change is told to the input and followed
 * by one frame, so a test can check its effect right after the call.
 */
#include "Desk.h"

#include "tests/support/Folder.h"

using namespace Engine;

Desk::Desk()
{
    mSurface->Resize(200, 100);
    SceneObject *object = SceneObject::Make("Canvas");
    mCanvas = object->Add<Canvas>();
    object->Add<GraphicRaycaster>();
    SceneObject::Make("Events")->Add<EventSystem>();

    auto *font = New<Font>("sans", Files::Read(Source("content/Resources/Fonts/standard.ttf")));
    auto *chinese = New<Font>("chinese", Files::Read(Source("content/Resources/Fonts/chinese.ttf")));
    font->Fallbacks = {chinese};
    Font::Standard = font;
    Keep(font);
    Keep(chinese);
}

SceneObject *Desk::Add(const std::string &aJson)
{
    SceneObject *made = ReadTemplate(aJson, "test");
    SceneObject *copy = SceneObject::Copy(*made, &mCanvas->Transform());
    DestroyNow(made);
    return copy;
}

SceneObject &Desk::PlaceNew(Vector2 aPosition, Vector2 aSize, Transform *aParent)
{
    SceneObject *object = SceneObject::Make("Part", aParent ? aParent : &mCanvas->Transform());
    RectTransform &rect = object->MakeRect();
    // With the pivot and both anchors at the parent's lower left corner, the anchored position is
    // the part's own lower left corner and the size delta its whole size.
    rect.SetPivot({0, 0});
    rect.SetAnchorMin({0, 0});
    rect.SetAnchorMax({0, 0});
    rect.SetSizeDelta(aSize);
    rect.SetAnchoredPosition(aPosition);
    return *object;
}

Image *Desk::AddImage(Vector2 aPosition, Vector2 aSize, Color aColor, Transform *aParent)
{
    auto *image = AddPart<Image>(aPosition, aSize, aParent);
    image->Owner().SetName("Image");
    image->SetColor(aColor);
    return image;
}

void Desk::Do(PointerChange::EKind aKind, Vector2 aPoint, int32_t aPointer)
{
    Input::Tell({aKind, aPointer, aPoint});
    Frame::Run(0.02);
}

// Takes two frames, one for each change.
void Desk::Click(Vector2 aPoint)
{
    Press(aPoint);
    Release(aPoint);
}
