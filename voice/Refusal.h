#pragma once

#include <cstdint>
#include <stdexcept>

/// Why something can't be done, by the numbers that scripts know. 2000 and 2019 are the client's own.
enum class ERefusal : int32_t
{
    WRONG_KEY = 2001,     // the game's key or secret isn't one, or the server doesn't take it
    NO_MICROPHONE = 2002, // there is none, or another program has it
    TOO_SHORT = 2003,     // nobody could have said anything
    CANT_WRITE = 2004,    // the device is full
    NO_SERVER = 2005,     // it can't be reached, or has trouble
    UNKNOWN = 2006,       // there is no such message, or no such file
    DAMAGED = 2007,       // nothing that could be heard
    RECORDING = 2008,     // nothing is played meanwhile
};

class Refusal : public std::runtime_error
{
public:
    Refusal(ERefusal aCode, const std::string &aReason) : std::runtime_error(aReason), Code(aCode) {}

    const ERefusal Code;
};
