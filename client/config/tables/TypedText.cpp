/*
 * Turns text into values of a type known by its description, and back, for more kinds than
 * ConfigUtils handles itself. Read and Append give the kinds it knows straight to ConfigUtils;
 * others go by way of strings in the same shape, one, an array or rows, so that ConfigUtils does
 * the splitting and joining and the helpers here convert each string. The helpers for lists call
 * themselves one level down until they reach a single value.
 */
#include "client/config/tables/TypedText.h"

#include "client/config/tables/ConfigUtils.h"
#include "engine/core/LowerCase.h"
#include "engine/core/Trimmed.h"
#include "engine/core/TypeOf.h"

#include <algorithm>

using namespace Engine;

namespace Quillmark::Framework::Config
{
namespace
{
const ListOperations &ListOf(const Type &aType) { return *static_cast<const ListOperations *>(aType.Operations); }

// Rests on the order of EKind: the kinds of single values must lie between BOOL and ENUM.
bool IsSingle(const Type &aType) { return aType.Kind >= EKind::BOOL && aType.Kind <= EKind::ENUM; }

/// Spreadsheets write what is true as TRUE, and people an enumeration by its name or number.
[[gnu::cold]] void Read(const std::string &aText, const Type &aType, void *aPlace)
{
    const std::string text(Trimmed(aText)), word = ToLower(text);
    // For an INT32, 2.5 holds a point, so isWhole is false and the text is refused rather than
    // rounded. Empty text counts as 0. An enumeration's number is read as int64_t first, while a
    // name goes to the conversion as text.
    const bool isWhole = text.find_first_not_of("+-0123456789") == text.npos;
    const bool wantsWhole = aType.Kind >= EKind::INT8 && aType.Kind <= EKind::UINT64;
    Value value = text;
    int64_t number = 0;
    if (aType.Kind == EKind::BOOL && (word == "true" || word == "false")) value = word == "true";
    else if (text.empty() || (aType.Kind == EKind::ENUM && isWhole && value.To(Engine::TypeOf<int64_t>(), &number)))
        value = number;
    if (!IsSingle(aType) || (wantsWhole && !isWhole) || !value.To(aType, aPlace))
        throw BadText('"' + text + "\" is no " + TypedText::NameOf(aType));
}

template <class T>
void Read(const std::vector<T> &aTexts, const Type &aType, void *aList)
{
    // Resized first, as there must be a place for each item before it is read. If a text throws,
    // the items read before it remain in the list.
    ListOf(aType).Resize(aList, aTexts.size());
    for (size_t i = 0; i < aTexts.size(); ++i) Read(aTexts[i], *aType.Item, ListOf(aType).At(aList, i));
}

[[gnu::cold]] void Write(std::string &aText, const Type &aType, const void *aValue)
{
    const Value value = Value::From(aType, aValue);
    aText = value.ToText();
    if (aType.Kind != EKind::ENUM) return;
    const auto &members = aType.Element->Members;
    // A number that no member has keeps the text that ToText gave.
    const auto *member = std::ranges::find(members, value.ToInt64(), &Member::Number);
    if (member != members.end()) aText = member->Name;
}

template <class T>
void Write(std::vector<T> &aTexts, const Type &aType, const void *aList)
{
    aTexts.resize(ListOf(aType).Count(aList));
    for (size_t i = 0; i < aTexts.size(); ++i)
        Write(aTexts[i], *aType.Item, ListOf(aType).At(const_cast<void *>(aList), i));
}

/// Calls the function with room for as many texts as such a value has.
template <class F>
void WithTexts(const Type &aType, F &&aFunction)
{
    const int32_t dimension = TypedText::DimensionOf(aType);
    if (dimension == 0) aFunction(std::string());
    else if (dimension == 1) aFunction(std::vector<std::string>());
    else aFunction(Rows<std::string>());
}
}

void TypedText::Read(std::string_view aText, const Type &aType, void *aPlace)
{
    const EMemberKind kind = KindOf(aType);
    if (kind != EMemberKind::OTHER) return ConfigUtils::ParseTo(kind, aText, aPlace);
    WithTexts(aType,
              [&]<class T>(T aTexts)
              {
                  ConfigUtils::ParseTo(KindOf(Engine::TypeOf<T>()), aText, &aTexts);
                  // The namespace is needed, for inside the class the plain name finds only
                  // TypedText's own Read.
                  Config::Read(aTexts, aType, aPlace);
              });
}

void TypedText::Append(std::string &aText, const Type &aType, const void *aValue)
{
    const EMemberKind kind = KindOf(aType);
    if (kind != EMemberKind::OTHER) return ConfigUtils::AppendText(aText, {kind, aValue});
    WithTexts(aType,
              [&]<class T>(T aTexts)
              {
                  Write(aTexts, aType, aValue);
                  ConfigUtils::AppendText(aText, {KindOf(Engine::TypeOf<T>()), &aTexts});
              });
}

int32_t TypedText::DimensionOf(const Type &aType)
{
    // A list of lists of bool gives 1 + 1 + 0 = 2.
    return aType.Kind == EKind::LIST ? 1 + DimensionOf(*aType.Item) : 0;
}

std::string TypedText::NameOf(const Type &aType)
{
    const EMemberKind kind = KindOf(aType);
    if (kind != EMemberKind::OTHER) return std::string(ConfigUtils::NameOf(kind));
    if (aType.Kind == EKind::LIST) return NameOf(*aType.Item) + "[]";
    if (aType.Element) return std::string(aType.Element->Label());
    if (aType.Kind == EKind::BOOL) return "bool";
    return IsSingle(aType) ? "number" : "unknown";
}
}
