#pragma once

#include <string>

/// A warning or an error in the console fails the running test, unless the test said that it would come.
class ExpectedLine
{
public:
    /// Until the end of its life, one line or more that contains the text must come.
    explicit ExpectedLine(std::string aPart);
    ~ExpectedLine();
    ExpectedLine(const ExpectedLine &) = delete;

    bool HasCome() const { return mCame; }

private:
    const bool &mCame;
};
