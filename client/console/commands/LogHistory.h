#pragma once

#include "engine/core/Console.h"

#include <deque>
#include <memory>

namespace Quillmark::RuntimeConsoleLite
{
/// The latest lines of the log, whichever threads have written them, for the console to show. Main thread only. Plain
/// lines, warnings and errors are kept apart: none push out others.
class LogHistory
{
public:
    static constexpr size_t MOST = 500; // of each grade

    enum class EGrade : int32_t
    {
        PLAIN,
        WARNING,
        ERROR,
        COUNT,
    };

    struct Line
    {
        Engine::ELine Kind = Engine::ELine::PLAIN;
        std::string Text{}, Trace{};
        /// Whether the line is a command that was entered; its answer follows.
        bool IsCommand = false;
        /// Lines in a row that say the same, whatever time they tell in front of it.
        int32_t Count = 1;

        /// The text without time and level.
        std::string_view Message() const;
        EGrade Grade() const
        {
            using enum Engine::ELine;
            return Kind == PLAIN ? EGrade::PLAIN : Kind == WARNING ? EGrade::WARNING : EGrade::ERROR;
        }
    };

    /// Keeps lines from now on.
    static void Begin();
    /// Lets go of the lines, and keeps no more.
    static void End();
    static bool IsKept();

    static void Add(Line aLine);
    static void Clear();

    /// The oldest first.
    static const std::deque<std::shared_ptr<const Line>> &Lines();
    /// A number that changes with the lines. To ask for it also adds what other threads have written meanwhile.
    static int64_t Version();
};
}
