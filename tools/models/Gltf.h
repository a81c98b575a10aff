#pragma once

#include <filesystem>
#include <optional>
#include <set>
#include <span>
#include <tiny_gltf.h>

/// A glTF file and the data beside it, out of which nothing can lead. What is wrong throws `std::runtime_error`.
class Gltf
{
public:
    explicit Gltf(const std::filesystem::path &aFile);

    const tinygltf::Model &Model() const { return mModel; }
    /// Files beside it that are a part of it. Pictures aren't.
    const std::set<std::filesystem::path> &Data() const { return mData; }

    /// An entry of one of its lists.
    template <class T>
    static const T &At(const std::vector<T> &aList, int aIndex, const char *aWhat)
    {
        if (aIndex < 0 || size_t(aIndex) >= aList.size())
            throw std::runtime_error("it refers to " + std::string(aWhat) + " that it doesn't have");
        return aList[size_t(aIndex)];
    }

    /// The rows of an accessor, of that many numbers each. For some it is known how many rows there have to be.
    std::vector<double> Numbers(int aAccessor, int aWidth, std::optional<size_t> aCount = {}) const;
    std::span<const uint8_t> Bytes(int aBufferView) const;

private:
    /// The first of so many rows of that size, which are all there.
    const uint8_t *Rows(int aBufferView, size_t aOffset, size_t aStride, size_t aSize, size_t aCount) const;

    tinygltf::Model mModel;
    std::set<std::filesystem::path> mData;
};
