#pragma once

#include "client/ui/text/ViewElements.h"

namespace Quillmark::Framework::UI
{
/// The views of a rich text, and those that it keeps for the next one. Where a text is like the one before, its views
/// stay in their places.
class ViewStock
{
public:
    /// All below that object may be used again, from the first on.
    void Begin(Engine::Transform &aOwner);
    ViewElementText &NextText();
    ViewElementImage &NextImage();
    /// Puts away what wasn't needed.
    void End();

    /// The one that it has, or a new one.
    Engine::Image &Underline(ViewElementText &aText);
    void TakeUnderline(ViewElementText &aText);

    /// Ends all that was put away.
    void Clear();

private:
    using Pool = std::vector<Engine::Ref<Engine::SceneObject>>;

    template <class T>
    T &Next(Pool &aPool);
    template <class T>
    static T &Take(Pool &aPool, Engine::Transform &aParent);
    static void Restore(Engine::SceneObject &aObject, Pool &aPool);

    Engine::Ref<Engine::Transform> mOwner;
    std::vector<Engine::Ref<Engine::SceneObject>> mBefore; // from the last to the first
    Pool mTexts, mUnderlines, mImages;
};
}
