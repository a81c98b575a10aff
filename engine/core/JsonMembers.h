/*
 * Keeps key-value pairs in a linked list and finds a key by walking it while there are few. Past
 * FEW members a hash table of places in the list joins it, and from then on every change has to
 * reach both. This works because list nodes stay put: the table's keys are views of the strings
 * inside the nodes, and its values are iterators to them. Additions all go through emplace, where
 * the first value given for a key stays.
 */
#pragma once

#include <compare>
#include <list>
#include <memory>
#include <string_view>
#include <unordered_map>

namespace Engine
{
/// The members of a JSON object, in the order in which they came. However many they are, each is found at once.
template <class Key, class T, class, class Allocator>
class JsonMembers
{
    using Members = std::list<std::pair<const Key, T>, Allocator>;

public:
    using key_type = Key;
    using mapped_type = T;
    using value_type = typename Members::value_type;
    using size_type = typename Members::size_type;
    using iterator = typename Members::iterator;
    using const_iterator = typename Members::const_iterator;
    using key_compare = std::equal_to<>;

    JsonMembers() = default;
    // Copies member by member, since the other's table points into the other's list. A move can
    // take both fields, as the nodes keep their addresses.
    JsonMembers(const JsonMembers &aOther) : JsonMembers(aOther.begin(), aOther.end()) {}
    JsonMembers(JsonMembers &&) = default;
    JsonMembers &operator=(JsonMembers &&) = default;
    template <class I>
    JsonMembers(I aFirst, I aLast)
    {
        insert(aFirst, aLast);
    }
    // Order counts: the same members in another order are unequal.
    bool operator==(const JsonMembers &aOther) const { return mMembers == aOther.mMembers; }
    std::partial_ordering operator<=>(const JsonMembers &aOther) const { return mMembers <=> aOther.mMembers; }

    iterator begin() { return mMembers.begin(); }
    iterator end() { return mMembers.end(); }
    const_iterator begin() const { return mMembers.begin(); }
    const_iterator end() const { return mMembers.end(); }
    const_iterator cbegin() const { return begin(); }
    const_iterator cend() const { return end(); }
    size_type size() const { return mMembers.size(); }
    size_type max_size() const { return mMembers.max_size(); }
    bool empty() const { return mMembers.empty(); }

    iterator find(std::string_view aKey)
    {
        if (mPlaces)
        {
            const auto place = mPlaces->find(aKey);
            return place == mPlaces->end() ? end() : place->second;
        }
        iterator member = begin();
        while (member != end() && member->first != aKey) ++member;
        return member;
    }
    const_iterator find(std::string_view aKey) const { return const_cast<JsonMembers *>(this)->find(aKey); }
    size_type count(std::string_view aKey) const { return find(aKey) != end(); }

    template <class K>
    T &operator[](K &&aKey)
    {
        // A missing key is added with a value made from nullptr; a known one keeps its value.
        return emplace(std::forward<K>(aKey), nullptr).first->second;
    }
    template <class K, class V>
    std::pair<iterator, bool> emplace(K &&aKey, V &&aValue)
    {
        if (const iterator known = find(aKey); known != end()) return {known, false};
        mMembers.emplace_back(std::forward<K>(aKey), std::forward<V>(aValue));
        const iterator member = std::prev(end());
        // The view must be of the key in the node, not of aKey, which may have been moved from or
        // may end with the call.
        if (mPlaces) mPlaces->emplace(member->first, member);
        else if (size() > FEW)
        {
            // The 17th member brings the table, filled with all 17 at once. It stays even if
            // erasing makes them few again.
            mPlaces = std::make_unique<Places>();
            for (iterator each = begin(); each != end(); ++each) mPlaces->emplace(each->first, each);
        }
        return {member, true};
    }
    std::pair<iterator, bool> insert(const value_type &aMember) { return emplace(aMember.first, aMember.second); }
    template <class I>
    void insert(I aFirst, I aLast)
    {
        for (; aFirst != aLast; ++aFirst) emplace(aFirst->first, aFirst->second);
    }

    iterator erase(iterator aMember)
    {
        // The table goes first, while the key that its entry looks at still exists.
        if (mPlaces) mPlaces->erase(aMember->first);
        return mMembers.erase(aMember);
    }
    iterator erase(iterator aFirst, iterator aLast)
    {
        while (aFirst != aLast) aFirst = erase(aFirst);
        return aLast;
    }
    size_type erase(std::string_view aKey)
    {
        const iterator member = find(aKey);
        if (member == end()) return 0;
        erase(member);
        return 1;
    }
    void clear()
    {
        // Leftover entries would lead find to nodes that are gone.
        mPlaces.reset();
        mMembers.clear();
    }

private:
    static constexpr size_type FEW = 16; // members are looked through as fast as a table
    using Places = std::unordered_map<std::string_view, iterator>;

    Members mMembers;
    std::unique_ptr<Places> mPlaces; // of more than a few
};
}
