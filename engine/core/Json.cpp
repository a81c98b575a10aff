/*
 * Turns JSON text into a tree of values, and such a tree into C++ things, guided by descriptions
 * of their types. ParseJson makes the tree; JsonReader::Read picks a way by the kind of the type
 * and comes back to itself for items, fields, map entries and constructor arguments. Errors travel
 * outwards as JsonError, and each ReadAt on the way puts its key or index in front, until the
 * place is complete; FindLine goes through the text once more to give a line for it. Whether
 * mFinder is set decides everywhere between the strict and the lenient rules.
 */
#include "engine/core/Json.h"

#include "engine/core/Call.h"
#include "engine/core/Maths.h"
#include "engine/core/Trimmed.h"

#include <deque>
#include <nlohmann/json.hpp>

namespace Engine
{
namespace
{
void Want(bool aFits, const std::string &aWanted)
{
    // Callers give only the end of the sentence, such as "a number"; where it happened is added by
    // ReadAt further out.
    if (!aFits) throw JsonError("must be " + aWanted);
}

// Place(2) is "[2]". Within and FindLine both rely on the bracket to tell an index from a name.
std::string Place(size_t aIndex) { return std::string("[").append(std::to_string(aIndex)).append("]"); }

void ReadWhole(const Json &aJson, const Type &aType, void *aTarget)
{
    Want(aJson.is_number_integer(), "a whole number");
    // Above the largest int64_t, get<int64_t> would turn the number negative: 18446744073709551615
    // becomes -1. So only UINT64 lets such a number through.
    const bool isHuge = aJson.is_number_unsigned() && !std::in_range<int64_t>(aJson.get<uint64_t>());
    const bool is64 = aType.Kind == EKind::UINT64;
    // The parser keeps 5 as unsigned but -5 as signed, which is how UINT64 refuses what is below
    // zero. For the other types, the answer of To decides.
    if ((isHuge && !is64) || (is64 && !aJson.is_number_unsigned()) || !Value(aJson.get<int64_t>()).To(aType, aTarget))
        throw JsonError(aJson.dump() + " does not fit " + std::to_string(aType.Size * 8) + " bits");
}

Color ReadColor(const std::string &aText)
{
    const std::optional<Color> color = ParseColor(aText);
    Want(color.has_value(), "a colour such as \"#ff8000\" or \"#ff8000c0\"");
    return *color;
}

/// What other programs mean by it where such a thing is wanted, or none if it is taken as it is.
std::optional<Json> Meant(const Json &aJson, const Type &aType)
{
    constexpr double EXACT = 1e15; // below it, fractions are told from whole numbers
    const bool isSingle = aJson.is_number() || aJson.is_boolean();
    switch (aType.Kind)
    {
    // A number or a boolean becomes its JSON spelling, so 5 is read as "5". Null and lists stay,
    // and fail later.
    case EKind::TEXT: return isSingle ? std::optional<Json>(aJson.dump()) : std::nullopt;
    case EKind::SHARED:
        if (!aJson.is_array()) return std::nullopt;
        // An empty list becomes null, which leaves the shared pointer empty.
        return aJson.empty() ? Json() : aJson[0];
    case EKind::CLASS:
        // Plain values such as vectors keep their list, since for them it holds the fields in
        // order.
        if (!aJson.is_array() || aType.Element->IsValue) return std::nullopt;
        return aJson.empty() ? Json::object() : aJson[0];
    case EKind::MAP: // some can't tell an empty object from an empty list
        return aJson.is_array() && aJson.empty() ? std::optional(Json::object()) : std::nullopt;
    default: break;
    }
    // This and the comparison with FLOAT below depend on the order of EKind: BOOL first, then the
    // whole numbers, then FLOAT and DOUBLE.
    if (aType.Kind < EKind::BOOL || aType.Kind > EKind::DOUBLE) return std::nullopt;
    if (aJson.is_string())
    {
        const auto &text = aJson.get_ref<const std::string &>();
        // A text that is no JSON gives a discarded value instead of an exception; that is neither
        // number nor boolean, so the text stays as it is. An empty one counts as 0, which a BOOL
        // then takes as false.
        const Json read = text.empty() ? Json(0) : Json::parse(text, nullptr, false);
        return read.is_number() || read.is_boolean() ? std::optional(read) : std::nullopt;
    }
    if (aType.Kind == EKind::BOOL) return aJson.is_number() ? std::optional<Json>(aJson != 0) : std::nullopt;
    if (aJson.is_boolean()) return int(aJson.get<bool>());
    // EXACT also serves as "nothing to do": it fails the next test, so numbers that are whole
    // already, and those for FLOAT or DOUBLE, are left alone. For a whole type, 3.0 becomes 3,
    // while 3.5 stays and is refused by ReadWhole.
    const double number = aJson.is_number_float() && aType.Kind < EKind::FLOAT ? aJson.get<double>() : EXACT;
    if (std::abs(number) < EXACT && number == std::trunc(number)) return int64_t(number);
    return std::nullopt;
}

/// Whoever goes through a text that is nested deeper would overflow the stack.
bool IsTooDeep(std::string_view aText)
{
    constexpr int MOST = 1000;
    int depth = 0;
    for (size_t i = 0; i < aText.size(); ++i) switch (aText[i])
        {
        // Brackets within texts don't count. A backslash takes the next character with it, so an
        // escaped quote does not end the text.
        case '"':
            for (++i; i < aText.size() && aText[i] != '"'; ++i)
                if (aText[i] == '\\') ++i;
            break;
        case '/': // a comment, or no JSON
        {
            const bool isBlock = aText.substr(i).starts_with("/*");
            i = isBlock ? aText.find("*/", i + 2) : aText.find('\n', i);
            // The comment goes on to the end of the text, so nothing can be nested after it.
            if (i == aText.npos) return false;
            // The end of a block was found at its star. One step more and the loop's own pass the
            // slash too, which would otherwise look like the start of another comment.
            i += isBlock;
            break;
        }
        case '[':
        case '{':
            // The 1000th level still passes, the 1001st does not.
            if (++depth > MOST) return true;
            break;
        case ']':
        case '}': --depth;
        }
    return false;
}

const Member *FindInAnyCase(const Class &aType, std::string_view aName)
{
    // An exact match goes first, so that members whose names differ only in case can each be
    // reached.
    if (const Member *member = aType.Find(aName)) return member;
    // Without the cast, a char above 127 may be negative, for which tolower is undefined.
    const auto isSame = [](char aLeft, char aRight)
    { return std::tolower(uint8_t(aLeft)) == std::tolower(uint8_t(aRight)); };
    for (const Class *type = &aType; type; type = type->Base)
        for (const Member &member : type->Members)
            if (std::ranges::equal(member.Name, aName, isSame)) return &member;
    return nullptr;
}

bool IsField(const Member &aMember) { return aMember.Kind == EMember::FIELD || aMember.Kind == EMember::PROPERTY; }

void Offer(std::string &aNames, std::string_view aName)
{
    // The first name brings the words before it: "has no such field, only Width, Height". Without
    // any names, nothing is added.
    aNames.append(aNames.empty() ? ", only " : ", ").append(aName);
}

std::string NoSuchField(const Class &aType)
{
    std::string fields;
    // Inherited fields are offered too, but not those that can only be read.
    for (const Class *type = &aType; type; type = type->Base)
        for (const Member &member : type->Members)
            if (IsField(member) && member.CanWrite()) Offer(fields, member.Name);
    return std::string(aType.Name) + " has no such field" + fields;
}

std::string NoSuchName(const Class &aEnumeration, const std::string &aName)
{
    std::string names;
    for (const Member &member : aEnumeration.Members)
        if (member.Kind == EMember::CONSTANT) Offer(names, member.Name);
    return "there is no " + std::string(aEnumeration.Name) + " \"" + aName + '"' + names;
}

/// Counts the lines that the parser has gone through.
struct Counted
{
    using difference_type = std::ptrdiff_t;
    using value_type = char;
    using pointer = const char *;
    using reference = const char &;
    using iterator_category = std::input_iterator_tag;

    const char *At;
    // Shared by all copies, since the parser takes the iterator by value and moves its own.
    int32_t *Line;

    reference operator*() const { return *At; }
    Counted &operator++()
    {
        *Line += *At++ == '\n';
        return *this;
    }
    // The step is made on a copy and then taken over. Both point to the same count, so a line
    // break is counted once.
    Counted operator++(int) { return std::exchange(*this, ++Counted(*this)); }
    bool operator==(const Counted &aOther) const { return At == aOther.At; }
};
}

int32_t FindLine(std::string_view aText, const std::string &aPlace)
{
    using EEvent = Json::parse_event_t;
    struct Level
    {
        int32_t Index; // -1 in objects
        std::string Name;
    };
    // One level for each object or list that is open at the moment, the outermost first.
    std::vector<Level> path;
    int32_t line = 1, found = 1;
    const auto compare = [&]
    {
        std::string place;
        for (const auto &[index, name] : path)
            place += index >= 0 ? Place(size_t(index)) : (place.empty() ? "" : ".") + name;
        // What follows the part that matched must end a name, or "Port" would be taken for the
        // beginning of "Ports[2]". The minimum keeps the index inside when place is the longer
        // one.
        const char next = aPlace.c_str()[std::min(place.size(), aPlace.size())];
        // Later matches replace earlier ones, and what lies further in comes later. For
        // "Ports[2]", the key Ports is found first, then its third item; if the list has only two,
        // the line of the key remains.
        if (aPlace.starts_with(place) && (next == '\0' || next == '.' || next == '[')) found = line;
    };
    const auto follow = [&](int, EEvent aEvent, const Json &aKey)
    {
        const bool isEnd = aEvent == EEvent::object_end || aEvent == EEvent::array_end;
        // The level must go before isItem is worked out, which asks about the list around the one
        // that ends.
        if (isEnd) path.pop_back();
        if (aEvent == EEvent::key) path.back().Name = aKey.get<std::string>();
        const bool isItem = aEvent != EEvent::key && !path.empty() && path.back().Index >= 0;
        // An item is compared where it begins, not where it ends, and before its own level is
        // added.
        if (aEvent == EEvent::key || (isItem && !isEnd)) compare();
        // Index is the number of finished items: a single value raises it at once, a nested list
        // or object only at its end, when its level is gone.
        if (aEvent == EEvent::object_start) path.push_back({-1, {}});
        else if (aEvent == EEvent::array_start) path.push_back({0, {}});
        else if (isItem) ++path.back().Index;
        // With false, the parser would drop the element and no longer report what is inside it.
        return true;
    };
    const Counted begin{aText.data(), &line}, end{aText.data() + aText.size(), &line};
    // Comments are allowed and exceptions are off, so a broken text still gives the last line that
    // matched. Only the calls to follow matter here, not the tree.
    [[maybe_unused]] const Json whole = Json::parse(begin, end, follow, false, true);
    return found;
}

/// What may have happened, where a syntax error's own words don't tell.
static const char *Hint(const std::string &aError)
{
    const auto has = [&](const char *aWords) { return aError.find(aWords) != aError.npos; };
    // These are the parser's own words. A second key right after a value, as in {"a": 1 "b": 2},
    // gives the first hint, and [1,] the second. If the wording differs, only the hint is lost.
    if (has("unexpected string literal") || has("unexpected '{'")) return " (is a comma missing before it?)";
    if (has("object key - unexpected '}'") || has("unexpected ']'")) return " (is there a comma too many before it?)";
    return "";
}

JsonError JsonError::Within(const std::string &aOuter) const
{
    // Joining the two would mix a place in this JSON with a line of a text inside it, so the whole
    // inner message becomes the reason.
    if (mPlace.starts_with("line ") && mPlace.find(", column ") != mPlace.npos) // the place is a line of another text
        return JsonError(what(), aOuter);
    // "[2]" within "Ports" gives "Ports[2]", and "Name" within that gives "Ports[2].Name".
    JsonError error(mReason, aOuter + (mPlace.empty() || mPlace[0] == '[' ? "" : ".") + mPlace);
    for (const JsonError &other : Others) error.Others.push_back(other.Within(aOuter));
    return error;
}

Json ParseJson(std::string_view aText)
{
    if (Trimmed(aText).empty()) throw JsonError("there is nothing in it");
    // These are the byte order marks of UTF-16; the parser would only complain about a strange
    // character.
    if (aText.starts_with("\xFF\xFE") || aText.starts_with("\xFE\xFF"))
        throw JsonError("it is written in UTF-16, but must be in UTF-8");
    if (IsTooDeep(aText)) throw JsonError("it is nested too deeply");
    try
    {
        return Json::parse(aText, nullptr, true, true);
    }
    catch (const Json::exception &error)
    {
        const std::string text = error.what(); // "[json.exception.…] parse error at line 1, column 2: …"
        const size_t line = text.find("line "), colon = text.find(": ", line);
        // Some errors, such as a number out of range, name no line. Of those, only the bracketed
        // prefix is cut off.
        if (line == text.npos) throw JsonError(text.substr(text.find("] ") + 2));
        // The part from "line" to the colon becomes the place, in the form that Within recognises,
        // and what follows is the reason.
        throw JsonError(text.substr(colon + 2) + Hint(text), text.substr(line, colon - line));
    }
}

void JsonReader::Read(const Json &aJson, const Type &aType, void *aTarget) const
{
    // Without a finder, the reader is lenient. The replacement goes through here again, so for a
    // whole number the text "3.0" becomes 3.0 and then 3; this ends once Meant has nothing more to
    // change.
    if (!mFinder)
        if (const std::optional<Json> meant = Meant(aJson, aType)) return Read(*meant, aType, aTarget);
    switch (aType.Kind)
    {
    case EKind::NONE:
    case EKind::DELEGATE:
    case EKind::FUNCTION: throw JsonError("can only be set by code");
    case EKind::BOOL:
        Want(aJson.is_boolean(), "true or false");
        Value(aJson.get<bool>()).To(aType, aTarget);
        return;
    case EKind::FLOAT:
    case EKind::DOUBLE:
        Want(aJson.is_number(), "a number");
        Value(aJson.get<double>()).To(aType, aTarget);
        return;
    case EKind::TEXT:
    case EKind::BYTES:
        Want(aJson.is_string(), "a text");
        Value(aJson.get<std::string>()).To(aType, aTarget);
        return;
    case EKind::TEXT_VIEW:
        // The view points into the JSON's own text, so it is good only as long as that JSON lives.
        Want(aJson.is_string(), "a text");
        *static_cast<std::string_view *>(aTarget) = aJson.get_ref<const std::string &>();
        return;
    case EKind::TYPE:
        Want(aJson.is_string() || aJson.is_null(), "the name of a class");
        *static_cast<const Class **>(aTarget) = aJson.is_null() ? nullptr : &FindClass(aJson.get<std::string>());
        return;
    case EKind::ENUM:
        Want(aJson.is_string(), "the name of a " + std::string(aType.Element->Name));
        if (!Value(aJson.get<std::string>()).To(aType, aTarget))
            throw JsonError(NoSuchName(*aType.Element, aJson.get<std::string>()));
        return;
    case EKind::VALUE: *static_cast<Value *>(aTarget) = ReadValue(aJson); return;
    case EKind::REF:
    case EKind::POINTER:
    {
        Want(aJson.is_string() || aJson.is_null(), "the name of a " + std::string(aType.Element->Name) + ", or null");
        Object *object = aJson.is_null() ? nullptr : Find(aJson.get<std::string>(), *aType.Element);
        Want(Value(object).To(aType, aTarget), "a " + std::string(aType.Element->Name));
        return;
    }
    case EKind::SHARED:
    {
        std::shared_ptr<void> record;
        if (!aJson.is_null())
        {
            // The record is read on the side and then boxed as a copy, which needs a type that
            // describes how to copy it.
            if (!aType.Element->Self || !aType.Element->Self->Copy) throw JsonError("can only be set by code");
            // The target changes only after all has been read, so an error leaves the old record
            // in place. Null empties the pointer.
            const Space read(*aType.Element->Self);
            Read(aJson, *aType.Element->Self, read.Get());
            record = Value::From(*aType.Element->Self, read.Get()).If<Boxed>()->Data;
        }
        *static_cast<std::shared_ptr<void> *>(aTarget) = record;
        return;
    }
    case EKind::LIST:
    {
        Want(aJson.is_array(), "a list");
        const auto &list = *static_cast<const ListOperations *>(aType.Operations);
        list.Resize(aTarget, 0); // each item is read into a new one
        // Unlike a map, the list is filled in place: if an item fails, the old content is already
        // gone.
        list.Resize(aTarget, aJson.size());
        constexpr size_t MOST = 100; // errors at a time: nobody reads more
        // A bad item does not stop the rest, so that one attempt shows the errors of many items.
        std::vector<JsonError> errors;
        for (size_t i = 0; i < aJson.size() && errors.size() < MOST; ++i) try
            {
                ReadAt(Place(i), [&] { Read(aJson[i], *aType.Item, list.At(aTarget, i)); });
            }
            catch (const JsonError &error)
            {
                errors.push_back(error);
            }
        if (errors.empty()) return;
        // The first error carries the others, behind those it may have brought from a list further
        // in.
        errors.front().Others.insert(errors.front().Others.end(), errors.begin() + 1, errors.end());
        throw errors.front();
    }
    case EKind::MAP: return ReadMap(aJson, aType, aTarget);
    case EKind::CLASS: return ReadRecord(aJson, aType, aTarget);
    // Every kind without a case of its own is read as a whole number.
    default: return ReadWhole(aJson, aType, aTarget);
    }
}

const Class &JsonReader::ReadType(const Json &aObject)
{
    if (!aObject.is_object() || !aObject.contains("type")) throw JsonError("must be an object with a \"type\"");
    const Json &name = aObject["type"];
    if (!name.is_string()) throw JsonError("must be the name of a class", "type");
    const Class *type = nullptr;
    ReadAt("type", [&] { type = &FindClass(name.get_ref<const std::string &>()); });
    return *type;
}

const Class &JsonReader::FindClass(const std::string &aName)
{
    if (const Class *type = Class::Named(aName)) return *type;
    std::string meant;
    // A short name only leads to a suggestion, since several classes may share it; the caller has
    // to write the full one.
    for (const auto &[name, type] : Class::Known())
        if (type->ShortName() == aName) meant.append(meant.empty() ? ", but " : ", ").append(name);
    throw JsonError("there is no class \"" + aName + '"' + meant);
}

void JsonReader::ReadMember(const Json &aJson, std::string_view aName, const Class &aType, void *aThing) const
{
    const Member *member = mFinder ? aType.Find(aName) : FindInAnyCase(aType, aName);
    const bool isField = member && IsField(*member);
    // The lenient reader leaves here before any of the complaints below, and the member keeps what
    // it holds.
    if (!mFinder && (!isField || !member->CanWrite() || aJson.is_null())) return;
    if (!isField) throw JsonError(NoSuchField(aType));
    if (!member->CanWrite()) throw JsonError("can only be read");
    if (member->Kind == EMember::FIELD)
        return Read(aJson, *member->Type, static_cast<std::byte *>(aThing) + member->Offset);
    // A property is read on the side first, so its setter runs once, with a complete value, and
    // not at all if reading fails.
    const Space value(member->Takes());
    Read(aJson, member->Takes(), value.Get());
    member->Write(aThing, value.Get());
}

static Object *FindNone(const std::string &, const Class &) { throw JsonError("no object can be named here"); }

// The finder that always throws is there on purpose: with none at all, the reader would be
// lenient.
JsonReader JsonReader::Plain() { return JsonReader(&FindNone); }

Object *JsonReader::Find(const std::string &aText, const Class &aWanted) const
{
    return mFinder ? mFinder(aText, aWanted) : FindNone(aText, aWanted);
}

Value JsonReader::ReadValue(const Json &aJson) const
{
    Want(aJson.is_primitive(), "a single value");
    if (aJson.is_boolean()) return aJson.get<bool>();
    if (aJson.is_number_float()) return aJson.get<double>();
    if (aJson.is_number())
    {
        int64_t whole;
        ReadWhole(aJson, TypeOf<int64_t>(), &whole);
        // The smaller type is preferred: 2147483647 is kept in 32 bits, 2147483648 in 64.
        return std::in_range<int32_t>(whole) ? Value(int32_t(whole)) : Value(whole);
    }
    if (!aJson.is_string()) return {};
    const auto &text = aJson.get_ref<const std::string &>();
    // A lenient reader keeps "@name" as a text, while a plain one throws, as its finder knows no
    // objects.
    return mFinder && text.starts_with('@') ? Value(mFinder(text, ClassOf<Object>())) : Value(text);
}

void JsonReader::ReadRecord(const Json &aJson, const Type &aType, void *aRecord) const
{
    const Class &type = *aType.Element;
    if (aJson.is_object())
    {
        // Only the fields that are named change; the others keep what they held. The first error
        // ends it, with the earlier entries already written.
        for (const auto &item : aJson.items())
            ReadAt(item.key(), [&] { ReadMember(item.value(), item.key(), type, aRecord); });
        return;
    }
    if (&type == &ClassOf<Color>() && aJson.is_string())
    {
        *static_cast<Color *>(aRecord) = ReadColor(aJson.get_ref<const std::string &>());
        return;
    }
    // Only what is not an object gets here, in whatever form a Vector3 can be read from. An object
    // has set the quaternion's own fields above.
    if (&type == &ClassOf<Quaternion>())
    {
        Vector3 angles;
        Read(aJson, TypeOf<Vector3>(), &angles);
        *static_cast<Quaternion *>(aRecord) = FromEuler(angles);
        return;
    }

    // Just the fields that the class itself declares, in that order; inherited ones and properties
    // have no part in the short forms.
    std::vector<const Member *> fields;
    for (const Member &member : type.Members)
        if (member.Kind == EMember::FIELD) fields.push_back(&member);
    auto read = [&](const Json &aPart, const Member &aField)
    { Read(aPart, *aField.Type, static_cast<std::byte *>(aRecord) + aField.Offset); };
    // The JSON is handed on whole, even a list, and errors name no further place.
    if (fields.size() == 1) return read(aJson, *fields[0]);

    const size_t least = &type == &ClassOf<Color>() ? 3 : fields.size(); // without its alpha
    const bool isWhole = type.IsValue && aJson.is_array() && aJson.size() >= least && aJson.size() <= fields.size();
    // Constructors come after the list of fields, so a list that fits the fields never reaches
    // them.
    if (!isWhole && mFinder && Construct(aJson, type, aRecord)) return;
    Want(isWhole, type.IsValue ? "a list of " + std::to_string(fields.size())
                               : "an object with fields of " + std::string(type.Name));
    // A colour of three numbers leaves the last field as it was.
    for (size_t i = 0; i < aJson.size(); ++i) ReadAt(Place(i), [&] { read(aJson[i], *fields[i]); });
}

bool JsonReader::Construct(const Json &aJson, const Class &aType, void *aRecord) const
{
    JsonError nearest("fits none");
    for (const Function &constructor : aType.Constructors)
    {
        const std::span<const Parameter> parameters = constructor.Signature->Parameters;
        const bool isList = parameters.size() > 1;
        // A constructor with one parameter gets the JSON as it is, even if that is a list; one
        // with more needs a list of just that length.
        if (parameters.empty() || (isList && !(aJson.is_array() && aJson.size() == parameters.size()))) continue;
        try
        {
            // A deque leaves its elements where they are as it grows, so the addresses taken so
            // far stay valid.
            std::deque<Space> arguments;
            std::vector<void *> addresses;
            for (size_t i = 0; i < parameters.size(); ++i)
            {
                const Type &type = *parameters[i].Type;
                addresses.push_back(arguments.emplace_back(type).Get());
                if (isList) ReadAt(Place(i), [&] { Read(aJson[i], type, addresses[i]); });
                else Read(aJson, type, addresses[i]);
            }
            const Result made(constructor, nullptr, addresses.data());
            return Value::From(made.Type(), made.Get()).To(*aType.Self, aRecord);
        }
        catch (const JsonError &error)
        {
            // The longer place is taken as the closer fit: "[1].x" wins over "[1]". One that
            // failed as a whole has an empty place and never counts; among equals, the first
            // stays.
            if (error.Place().size() > nearest.Place().size()) nearest = error;
        }
    }
    // Some constructor took the JSON in part, so its error says more than the caller's general one
    // would.
    if (!nearest.Place().empty()) throw nearest;
    return false;
}

void JsonReader::ReadMap(const Json &aJson, const Type &aType, void *aMap) const
{
    Want(aJson.is_object(), "an object");
    const auto &map = *static_cast<const MapOperations *>(aType.Operations);
    // Filled on the side and assigned at the end, so that old entries vanish on success and stay
    // after an error.
    const Space read(aType);
    for (const auto &item : aJson.items())
        ReadAt(item.key(),
               [&]
               {
                   const Space key(*aType.Key);
                   // Keys in JSON are texts, whatever the map's key type is, so each one has to be
                   // converted first.
                   if (!Value(item.key()).To(*aType.Key, key.Get())) throw JsonError("is no key for this map");
                   Read(item.value(), *aType.Item, map.Find(read.Get(), key.Get(), true));
               });
    aType.Assign(aMap, read.Get());
}
}
