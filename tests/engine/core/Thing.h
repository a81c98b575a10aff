#pragma once

#include "engine/core/Object.h"

/// An object with nothing but a name and last words.
class Thing : public Engine::Object
{
public:
    explicit Thing(std::string aName = "Thing") : mName(std::move(aName)) {}

    const std::string &Name() const override { return mName; }
    void SetName(std::string aName) override { mName = std::move(aName); }

    std::function<void()> LastWords;

protected:
    void OnEnd() override
    {
        if (LastWords) LastWords();
    }

private:
    std::string mName;
};
