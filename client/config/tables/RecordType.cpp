/*
 * Holds what the types of records share: the list of members, the search by name, a running
 * number, and an Encode and Decode that refuse unless a type overrides them.
 */
#include "client/config/tables/RecordType.h"

#include "engine/core/LowerCase.h"

#include <algorithm>
#include <atomic>
#include <stdexcept>

namespace Quillmark::Framework::Config
{
static std::atomic<uint32_t> lastNumber;

RecordType::RecordType(std::string aName, std::vector<Member> aMembers)
    : mNumber(++lastNumber), mName(std::move(aName)), mMembers(std::move(aMembers)), mIdMember(NONE)
{
    // Going backwards leaves the first match: with the members ID, Name and id, the index ends as
    // 0, not 2.
    for (size_t i = mMembers.size(); i--;)
        if (Engine::ToLower(mMembers[i].Name) == "id") mIdMember = i;
}

size_t RecordType::Find(std::string_view aName) const
{
    // Upper and lower case count here, unlike in the search for the id.
    const auto found = std::ranges::find(mMembers, aName, &Member::Name);
    return found == mMembers.end() ? NONE : size_t(found - mMembers.begin());
}

std::invalid_argument RecordType::NoId() const
{
    return std::invalid_argument(Name() + " has no member named id that holds a whole number");
}

static std::invalid_argument NoMessage()
{
    return std::invalid_argument("it is no message of the protocol: its table must be one of text");
}

std::string RecordType::Encode(const void *) const { throw NoMessage(); }
void RecordType::Decode(std::string_view, void *) const { throw NoMessage(); }
}
