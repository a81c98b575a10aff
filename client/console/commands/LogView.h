#pragma once

#include "client/console/commands/LogHistory.h"
#include "client/ui/lists/ScrollViewAuto.h"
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
        WARNINGS, // and errors
        ERRORS,
    };

    Engine::Ref<Framework::UI_v2::ScrollViewAuto> List;
    /// Of the buttons that choose what is shown, in that order.
    std::vector<Engine::Ref<Engine::Label>> Names;
    /// Covers the list with a single line, its stack trace below it.
    Engine::Ref<Engine::SceneObject> Whole;
    Engine::Ref<Engine::Label> Text;

    /// From its end on.
    void Show(EShown aShown);
    void Clear() { LogHistory::Clear(); }
    /// The line that is seen as a whole goes to the clipboard.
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
    void Open(const LogHistory::Line &aLine);

    EShown mShown = EShown::ALL;
    std::vector<Line> mLines; // those in the list
    int64_t mVersion = -1;
};
}
