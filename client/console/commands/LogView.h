#pragma once

#include "client/console/commands/LogHistory.h"
#include "client/ui/lists/items/ScrollViewAuto.h"
#include "engine/ui/Label.h"

namespace Quillmark::RuntimeConsoleLite
{
/// Shows the log, the newest lines last: all, or only what is grave. It follows them unless somebody reads further up.
class LogView : public Engine::Component
{
public:
    enum class EShown : int32_t
    {
        ALL,
        WARNINGS, // warnings and errors
        ERRORS,
    };

    Engine::Ref<Framework::UI_v2::ScrollViewAuto> List;
    /// Of the buttons that choose what is shown, in that order.
    std::vector<Engine::Ref<Engine::Label>> Names;
    /// Covers the list with a single line, its stack trace below it.
    Engine::Ref<Engine::SceneObject> Whole;
    Engine::Ref<Engine::Label> Text, Trace;

    /// The list, from its end on.
    void Show(EShown aShown);
    void Clear();
    // For the line that is seen as a whole: shows another one so many further on in its place, and copies it to the
    // clipboard.
    void Step(int32_t aLines) { Open(mOpen + aLines); }
    void Copy();
    /// Shows the list again. False if it is there.
    bool Return();

    void OnEnable() override;
    void OnUpdate() override;

private:
    using Line = std::shared_ptr<const LogHistory::Line>;

    bool IsAtEnd() const;
    void Refresh();
    bool Fill(int32_t aIndex, Engine::SceneObject *aRow);
    void Open(int32_t aIndex);

    EShown mShown = EShown::ALL;
    std::vector<Line> mLines; // those in the list
    int32_t mOpen = 0;        // the number of the open line among these
    int64_t mVersion = -1;
    Engine::Vector2 mSize{}; // of the list
    bool mFollows = true;
};
}
