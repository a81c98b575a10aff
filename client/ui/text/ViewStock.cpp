/*
 * Hands out the views of a text one by one and reuses those already below the owner. The order is
 * Begin, then NextText and NextImage as the text needs them, then End. Views left over go into a
 * pool for their kind, from which Take serves later requests before it makes new objects.
 */
#include "client/ui/text/ViewStock.h"

#include "engine/ui/Shadow.h"

using namespace Engine;

namespace Quillmark::Framework::UI
{
void ViewStock::Begin(Transform &aOwner)
{
    mOwner = &aOwner;
    mBefore.clear();
    // Gathered backwards, so that the first child is at the back, where Next can take it off
    // cheaply.
    const std::vector<Transform *> &children = aOwner.Children();
    for (auto child = children.rbegin(); child != children.rend(); ++child)
        if (SceneObject &object = (*child)->Owner(); object.Get<ViewElementText>() || object.Get<ViewElementImage>())
            mBefore.push_back(&object);
}

template <class T>
T &ViewStock::Next(Pool &aPool)
{
    while (!mBefore.empty() && !mBefore.back()) mBefore.pop_back();
    T *view = mBefore.empty() ? nullptr : mBefore.back()->Get<T>();
    if (!view)
    {
        // With text, image, text from before and two texts wanted now, the first text is reused,
        // but the second request meets the image. Both remaining views are then put away, and Take
        // gets that last text back from the pool.
        End(); // the rest doesn't fit: new views come behind those that did
        return Take<T>(aPool, *mOwner);
    }
    mBefore.pop_back();
    if (!view->Owner().Active()) view->Owner().SetActive(true);
    return *view;
}

ViewElementText &ViewStock::NextText() { return Next<ViewElementText>(mTexts); }
ViewElementImage &ViewStock::NextImage() { return Next<ViewElementImage>(mImages); }

void ViewStock::End()
{
    for (const Ref<SceneObject> &object : std::exchange(mBefore, {}))
    {
        if (!object) continue;
        if (auto *image = object->Get<ViewElementImage>())
        {
            image->SetClickHandler(nullptr, {});
            Restore(*object, mImages);
        }
        else if (auto *text = object->Get<ViewElementText>())
        {
            text->SetClickHandler(nullptr, {});
            if (auto *outline = object->Get<Outline>()) outline->SetEnabled(false);
            // Before the text itself is put away, or the line would go into the pool as its child
            // and not into mUnderlines.
            TakeUnderline(*text);
            Restore(*object, mTexts);
        }
    }
}

static Image *UnderlineOf(const ViewElementText &aText)
{
    const Transform *child = aText.Transform().Child(0);
    return child ? child->Owner().Get<Image>() : nullptr;
}

Image &ViewStock::Underline(ViewElementText &aText)
{
    Image *line = UnderlineOf(aText);
    return line ? *line : Take<Image>(mUnderlines, aText.Transform());
}

void ViewStock::TakeUnderline(ViewElementText &aText)
{
    if (const Image *line = UnderlineOf(aText)) Restore(line->Owner(), mUnderlines);
}

template <class T>
T &ViewStock::Take(Pool &aPool, Transform &aParent)
{
    SceneObject *object = nullptr;
    // The step of the loop also runs after a find, so the object leaves the pool. References to
    // destroyed objects are dropped on the way.
    for (; !object && !aPool.empty(); aPool.pop_back()) object = aPool.back().Get();
    if (!object) object = SceneObject::Make("View", &aParent);
    object->Transform().SetParent(&aParent, false);
    object->SetLayer(aParent.Owner().Layer());
    object->SetActive(true);
    return *object->GetOrAdd<T>();
}

void ViewStock::Restore(SceneObject &aObject, Pool &aPool)
{
    aObject.SetActive(false);
    // Without a parent it is no longer among the owner's children, so the next Begin doesn't find
    // it.
    aObject.Transform().SetParent(nullptr, false);
    aPool.push_back(&aObject);
}

void ViewStock::Clear()
{
    for (Pool *pool : {&mTexts, &mUnderlines, &mImages})
        for (const Ref<SceneObject> &object : std::exchange(*pool, {})) Destroy(object);
}
}
