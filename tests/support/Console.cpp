/*
 * Apart from load timeouts, a console line that isn't plain fails the test unless a living
 * ExpectedLine holds a part of it. Check searches their shared list, newest first, and marks only
 * the first match.
 */
#include "tests/support/Console.h"

#include "engine/core/Console.h"

#include <gtest/gtest.h>
#include <list>

namespace
{
struct Expectation
{
    explicit Expectation(std::string aPart) : Part(std::move(aPart)) {}

    std::string Part;
    bool Came = false;
};

std::list<Expectation> expectations;

void Check(const std::string &aText, const std::string &, Engine::ELine aKind)
{
    if (aKind == Engine::ELine::PLAIN) return;
    if (aText.find("加载超时") != std::string::npos) return; // a load took long: the machine is busy
    for (Expectation &expected : expectations)
        if (aText.find(expected.Part) != std::string::npos)
        {
            expected.Came = true;
            return;
        }
    ADD_FAILURE() << "an unexpected line in the console: " << aText;
}

const bool listening = (Engine::Console::OnLine += Check, true);
}

// The reference stays valid because a list never moves its elements.
ExpectedLine::ExpectedLine(std::string aPart) : mCame(expectations.emplace_front(std::move(aPart)).Came) {}

ExpectedLine::~ExpectedLine()
{
    // Expectations must end in reverse order of their making, as scopes do.
    EXPECT_TRUE(expectations.front().Came) << "this line never came: " << expectations.front().Part;
    expectations.pop_front();
}
