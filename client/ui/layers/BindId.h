#pragma once

#include "engine/core/TypeOf.h"

namespace Quillmark::Framework::UI
{
/// The number by which binder modules know a source, a function or a text. Where a template has a name instead, that
/// stands for a number of its own, far beyond those that people count with: the same one as long as the client runs.
struct BindId
{
    int32_t Number = 0;

    BindId() = default;
    BindId(int32_t aNumber) : Number(aNumber) {}
    /// Throws if it is neither a name nor a whole number.
    explicit BindId(const Engine::Value &aNameOrNumber);

    operator int32_t() const { return Number; }
    /// Empty if the number stands for none.
    static const std::string &NameOf(int32_t aNumber);
};
}

template <>
inline constexpr bool Engine::IS_VALUE<Quillmark::Framework::UI::BindId> = true;
