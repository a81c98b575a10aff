#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>

namespace Engine
{
/// Keeps a log short where something goes wrong again and again, as in each frame: of lines that come with less than a
/// second between one and the next, it lets pass the first, and how many there are by the 10th, the 100th and so on.
class Repeats
{
public:
    /// What there is to write of a line, or nothing. A time in front makes no other line of it.
    std::optional<std::string> Take(std::string_view aText);

    /// The text behind a time like "[2024-03-05 07:05:09.0123]".
    static std::string_view WithoutTime(std::string_view aText);

private:
    struct Repeated
    {
        int64_t Count = 0;
        double Last = 0;
    };
    std::unordered_map<size_t, Repeated> mAll; // by the text's hash
};
}
