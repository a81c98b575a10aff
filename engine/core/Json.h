#pragma once

#include "engine/core/JsonMembers.h"
#include "engine/core/Value.h"

#include <functional>
#include <nlohmann/json_fwd.hpp>
#include <stdexcept>
#include <string>
#include <vector>

namespace Engine
{
using Json = nlohmann::basic_json<JsonMembers>;

/// What is wrong in a JSON text, and where in it: "Ports[2]: must be a text".
class JsonError : public std::runtime_error
{
public:
    explicit JsonError(const std::string &aReason, const std::string &aPlace = {})
        : std::runtime_error(aPlace.empty() ? aReason : aPlace + ": " + aReason), mReason(aReason), mPlace(aPlace)
    {
    }

    /// The same as seen from further out: "Ports" within "components[0]".
    JsonError Within(const std::string &aOuter) const;

    /// Empty if it is the whole text.
    const std::string &Place() const { return mPlace; }
    const std::string &Reason() const { return mReason; }

    /// What is wrong in further items of the same list.
    std::vector<JsonError> Others;

private:
    std::string mReason, mPlace;
};

/// Runs a step of reading or writing. What it throws names the place.
template <class F>
void ReadAt(const std::string &aPlace, F &&aStep)
{
    try
    {
        aStep();
    }
    catch (const JsonError &error)
    {
        throw error.Within(aPlace);
    }
    catch (const std::exception &error) // thrown by a setter
    {
        throw JsonError(error.what(), aPlace);
    }
}

/// `//` starts a comment. Of a syntax error, the place is "line 3, column 8".
Json ParseJson(std::string_view aText);
/// The line, from 1, of a place as errors name it: of the innermost thing around it that the text has.
int32_t FindLine(std::string_view aText, const std::string &aPlace);

/// Fills in described things from JSON: records are objects, or lists of their fields in order if they are plain values
/// such as vectors; a record of one field may be that field alone; and any may be what one of its constructors takes,
/// in a list if that is more than one thing. Enumerations are names, colours lists or "#rrggbb" or "#rrggbbaa",
/// rotations angles in degrees.
class JsonReader
{
public:
    /// Finds the object that a text stands for, where one of that class is wanted. It throws if there is none.
    using Finder = std::function<Object *(const std::string &aText, const Class &aWanted)>;
    explicit JsonReader(Finder aFinder) : mFinder(std::move(aFinder)) {}

    /// For what people write where no object can stand.
    static JsonReader Plain();
    /// For what other programs send: without objects. Names match in any case, and of a record, entries without a field
    /// are passed over, as are those that hold null. Numbers, texts, and true or false may each stand for the others,
    /// and a list for the record that is its first item.
    static JsonReader Lenient() { return JsonReader(); }

    /// Where any value may stand, a text that begins with "@" is an object.
    void Read(const Json &aJson, const Type &aType, void *aTarget) const;
    /// The class that an object names as its "type".
    static const Class &ReadType(const Json &aObject);
    static const Class &FindClass(const std::string &aName);
    /// One field or property of the thing.
    void ReadMember(const Json &aJson, std::string_view aName, const Class &aType, void *aThing) const;

private:
    JsonReader() = default;

    Object *Find(const std::string &aText, const Class &aWanted) const;
    Value ReadValue(const Json &aJson) const;
    void ReadRecord(const Json &aJson, const Type &aType, void *aRecord) const;
    /// False if it is nothing like what the constructors take; throws where one of them takes all but a part.
    bool Construct(const Json &aJson, const Class &aType, void *aRecord) const;
    void ReadMap(const Json &aJson, const Type &aType, void *aMap) const;

    Finder mFinder;
};
}
