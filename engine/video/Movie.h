#pragma once

#include "engine/audio/Sample.h"

#include <atomic>
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace Engine
{
/// A picture of a movie, as textures take it: row after row from the bottom up, four bytes a pixel, of which the last
/// means nothing.
struct MoviePicture
{
    /// When it is to be seen, in seconds from the movie's beginning.
    double Time = 0;
    int32_t Width = 0, Height = 0;
    /// Pixels from one row to the next: there may be some behind each.
    int32_t RowLength = 0;
    /// Its pixels are to be seen so many times as wide as they are high.
    float Stretch = 1;
    std::vector<uint8_t> Pixels{};
};

/// A movie as FFmpeg decodes it, piece by piece, on any one thread at a time. FFmpeg brings some hundred other
/// libraries along, so what calls it is in a library of its own, which is loaded with the first movie.
class Movie
{
public:
    struct Source
    {
        std::string Path;
        /// In place of a file.
        std::shared_ptr<const std::vector<uint8_t>> Content{};
        /// Where it lies in that file, in bytes; without a size, it is all that follows.
        uint64_t Begin = 0;
        std::optional<uint64_t> Size{};
    };
    /// Throws `std::runtime_error` that says what is wrong, as all here do. What is under way when the flag is set ends
    /// so too.
    static std::unique_ptr<Movie> Open(const Source &aSource, const std::atomic<bool> &aIsToEnd);
    virtual ~Movie() = default;

    virtual bool HasSound() const = 0;

    /// The next picture, in place of another. False if there was none left. While they come too late, those that no
    /// other one needs are left out.
    virtual bool Read(MoviePicture &aPicture, bool aIsLate) = 0;
    /// Adds the next piece, at the mixer's rate. The first sample belongs to the movie's beginning, and there are no
    /// gaps. False if there was none left.
    virtual bool Read(std::vector<Sample> &aSound) = 0;

    /// Where all that has been read is over, in seconds.
    virtual double End() const = 0;
};
}
