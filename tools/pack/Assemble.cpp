/*
 * Builds a template by recursion: a Builder reads one file, puts in the data of the template that
 * it names, then lays the file's own keys and its "with" changes on top. Each file's result stays
 * in one map of pieces, so a template that is used several times is built once and copied from
 * there. Three things have to move together when data gets a new place: the data, the origins
 * noted for its places, and the references in it. Telling an error goes the other way, from a
 * place in the finished data back to the file that it came from.
 */
#include "tools/pack/Assemble.h"

#include "engine/core/Files.h"
#include "tools/pack/MadePart.h"

#include <algorithm>
#include <nlohmann/json.hpp>

using namespace Engine;
namespace fs = std::filesystem;

namespace
{
/// Of places or paths: "Deck" and "Mast" are "Deck/Mast", but "Deck" and ":Engine.Image" are "Deck:Engine.Image".
std::string Join(const std::string &aOuter, const std::string &aInner, char aBetween)
{
    // With '/' an inner part that begins with ':' is attached directly, with '.' one that begins
    // with '['. So "children" and "[0].rect" become "children[0].rect", and an empty side adds no
    // separator.
    const bool isClose = aOuter.empty() || aInner.empty() || aInner[0] == (aBetween == '/' ? ':' : '[');
    return isClose ? aOuter + aInner : aOuter + aBetween + aInner;
}

std::string Item(const std::string &aList, size_t aIndex) { return aList + "[" + std::to_string(aIndex) + "]"; }

// Takes data of a wrong shape too, since names are looked up before the template has been checked
// as a whole.
std::string TextOf(const Json &aObject, const char *aKey, const char *aOtherwise)
{
    const bool hasText = aObject.is_object() && aObject.contains(aKey) && aObject[aKey].is_string();
    return hasText ? aObject[aKey].get<std::string>() : aOtherwise;
}

// Objects without a usable name all count as "Object", so two of them side by side have the same
// path.
std::string NameOf(const Json &aObject) { return TextOf(aObject, "name", "Object"); }

/// An object of a template that is being built.
struct Spot
{
    // Points into the tree that is being built and owns nothing. Null means that Find had no
    // match.
    Json *Object = nullptr;
    std::string Place, Path; // in the data; by names
    bool IsHidden = false;   // paths lead to another one, of the same name

    // Needs a "children" list that has this index. Of two children named "Star" the second is
    // hidden, because Find stops at the first, and all that is below a hidden object is hidden
    // too.
    Spot Child(size_t aIndex) const
    {
        Json &children = (*Object)["children"];
        const std::string name = NameOf(children[aIndex]);
        const auto isSame = [&](const Json &aOther) { return NameOf(aOther) == name; };
        return {&children[aIndex], Item(Join(Place, "children", '.'), aIndex), Join(Path, name, '/'),
                IsHidden || std::any_of(children.begin(), children.begin() + ptrdiff_t(aIndex), isSame)};
    }

    /// Without an object if there is none at that path.
    Spot Find(const std::string &aPath) const
    {
        if (aPath.empty()) return *this;
        // For "Deck/Mast" this is 4: "Deck" is looked for here and "Mast" below it. For "Mast"
        // alone it is the size, so the rest is empty and the child that is found returns itself.
        const size_t slash = std::min(aPath.find('/'), aPath.size());
        const size_t count = Object->contains("children") ? (*Object)["children"].size() : 0;
        // The first child of that name decides. If the rest of the path isn't below it, later ones
        // of the same name aren't tried.
        for (size_t i = 0; i < count; ++i)
            if (NameOf((*Object)["children"][i]) == aPath.substr(0, slash))
                return Child(i).Find(aPath.substr(std::min(slash + 1, aPath.size())));
        return {};
    }

    /// What leads from the top to something below it, or to a component.
    std::string Refer(const std::string &aInner) const
    {
        // Such a path would lead Find to the first object of that name, so the reference would
        // silently mean the wrong one.
        if (IsHidden) throw JsonError("nothing can refer to this object: another one has the same name beside it");
        return "@" + Join(Path, aInner, '/');
    }
};

// Walks down through lists and objects, and hands over each string value that begins with '@' so
// that it can be changed in place. Keys aren't looked at.
template <class F>
void EachReference(Json &aData, F &&aChange)
{
    if (aData.is_structured())
        for (Json &part : aData) EachReference(part, aChange);
    else if (aData.is_string() && aData.get_ref<const std::string &>().starts_with('@'))
        aChange(aData.get_ref<std::string &>());
}
}

/// Reads a file, and all that it names.
class Assembled::Builder
{
public:
    // Making the builder does all the work; the result stays in the map. The entry is there before
    // the file is read and isn't whole until the end, which is how Copied notices a circle. The
    // reference to it stays valid while nested builders add more entries, as a std::map doesn't
    // move its elements.
    Builder(std::map<fs::path, Piece> &aPieces, const fs::path &aContent, const fs::path &aFile)
        : mPieces(aPieces), mContent(aContent), mFile(aFile), mPiece(aPieces[aFile])
    {
        const Json own = ParseJson(Files::ReadText(mFile));
        // The empty place is the last one that Tell tries, so its search has an end.
        mPiece.Origins[""] = {mFile, ""};
        mPiece.Data = Begin(own);
        Finish(own, "", {&mPiece.Data, "", ""});
        mPiece.IsWhole = true;
    }

private:
    static bool IsCopy(const Json &aOwn) { return aOwn.is_object() && aOwn.contains("template"); }

    const Piece &Copied(const Json &aOwn)
    {
        if (!aOwn["template"].is_string()) throw JsonError("must be the path of a template");
        const auto name = aOwn["template"].get<std::string>();
        const fs::path file = mContent / name;
        if (!fs::is_regular_file(file)) throw JsonError("there is no " + name);
        const auto found = mPieces.find(file);
        // An entry that isn't whole belongs to a builder further up the call chain: A names B, and
        // B names A again.
        if (found != mPieces.end() && !found->second.IsWhole) throw JsonError(name + " would be in itself");
        try
        {
            if (found == mPieces.end()) Builder(mPieces, mContent, file);
        }
        catch (const JsonError &error)
        {
            // Each level puts the name of its template before the message of the level below, so
            // the message shows the way to the fault.
            throw JsonError("in " + name + ", " + error.what());
        }
        return mPieces.at(file);
    }

    /// What others need to find an object: its name, and all that it copies.
    Json Begin(const Json &aOwn)
    {
        if (!aOwn.is_object()) return aOwn; // the check of the whole template tells what is wrong
        Json object = Json::object();
        // The copy has to come first: the name of this file then replaces the one that the
        // template brought along.
        if (IsCopy(aOwn)) ReadAt("template", [&] { object = Copied(aOwn).Data; });
        if (aOwn.contains("name")) object["name"] = aOwn["name"];
        return object;
    }

    // `aFrom` is the place in this file, `aSpot` the object in the built data. The order counts:
    // Settle may only meet what came from the template, so it runs before Add puts this file's
    // children and components there. "with" comes last and thus finds the added children too.
    void Finish(const Json &aOwn, const std::string &aFrom, const Spot &aSpot)
    {
        if (!aOwn.is_object()) return;
        if (IsCopy(aOwn)) ReadAt(Join(aFrom, "template", '.'), [&] { Settle(Copied(aOwn), aSpot); });
        Add(aOwn, aFrom, aSpot);
        if (!IsCopy(aOwn) || !aOwn.contains("with")) return;
        for (const auto &change : aOwn["with"].items())
            Change(change.key(), change.value(), Join(Join(aFrom, "with", '.'), change.key(), '.'), aSpot);
    }

    /// What the copy refers to is further down now.
    void Settle(const Piece &aPiece, const Spot &aSpot)
    {
        // For a copy at "children[2]", the template's "children[0].rect" is noted as
        // "children[2].children[0].rect", still with the file and place where it was written.
        for (const auto &[place, origin] : aPiece.Origins) mPiece.Origins[Join(aSpot.Place, place, '.')] = origin;
        // References in a finished template begin at its own top. In a copy at "Deck/Sail",
        // "@Text:Engine.Label" becomes "@Deck/Sail/Text:Engine.Label". One whose object isn't
        // found below the copy stays as it is. If the copy is hidden, the first reference into it
        // throws.
        const auto move = [&](std::string &aText)
        {
            const std::string inner = aText.substr(1);
            if (aSpot.Find(inner.substr(0, inner.find(':'))).Object) aText = aSpot.Refer(inner);
        };
        for (const char *list : {"components", "children"})
            if (aSpot.Object->contains(list)) EachReference((*aSpot.Object)[list], move);
    }

    /// Puts keys of this file on an object.
    void Add(const Json &aOwn, const std::string &aFrom, const Spot &aSpot)
    {
        for (const auto &entry : aOwn.items())
        {
            const std::string &key = entry.key(), from = Join(aFrom, key, '.'), place = Join(aSpot.Place, key, '.');
            // Begin has set the name already, and Finish deals with the other two. Without
            // "template", a key "with" is an ordinary one.
            if (key == "name" || (IsCopy(aOwn) && (key == "template" || key == "with"))) continue;
            Json &there = (*aSpot.Object)[key];
            // Lists grow behind what the template has, a "rect" that is there keeps the fields
            // that aren't named here, and other values are replaced whole.
            if (key == "children" || key == "components") AddItems(entry.value(), from, there, place, aSpot);
            else if (key == "rect" && there.is_object()) Set(entry.value(), from, there, place, aSpot);
            else
            {
                there = entry.value();
                mPiece.Origins[place] = {mFile, from};
            }
        }
    }

    void AddItems(const Json &aOwn, const std::string &aFrom, Json &aList, const std::string &aPlace, const Spot &aSpot)
    {
        if (!aOwn.is_array()) throw JsonError("must be a list", aFrom);
        if (!aList.is_array()) aList = Json::array();
        const bool areObjects = aPlace.ends_with("children");
        for (size_t i = 0; i < aOwn.size(); ++i)
        {
            const std::string from = Item(aFrom, i);
            // Taken before the list grows. If the template brought two children, the first one of
            // this file gets place 2, while its origin is "children[0]".
            const size_t place = aList.size();
            mPiece.Origins[Item(aPlace, place)] = {mFile, from};
            ReadAt(from, [&] { aList.push_back(areObjects ? Begin(aOwn[i]) : Refer(aOwn[i], aSpot)); });
            // The child must be in the list by now: Child compares its name with those before it,
            // and Finish fills it in place.
            if (areObjects) Finish(aOwn[i], from, aSpot.Child(place));
        }
    }

    /// Changes fields of something that is there.
    void Set(const Json &aFields, const std::string &aFrom, Json &aThing, const std::string &aPlace, const Spot &aSpot)
    {
        if (!aFields.is_object()) throw JsonError("must be an object", aFrom);
        for (const auto &field : aFields.items())
        {
            const std::string from = Join(aFrom, field.key(), '.');
            // Each field is replaced whole, lists and objects too. "@." in it means the object of
            // `aSpot`, not the one that has the "with".
            ReadAt(from, [&] { aThing[field.key()] = Refer(field.value(), aSpot); });
            mPiece.Origins[Join(aPlace, field.key(), '.')] = {mFile, from};
        }
    }

    // "Text:Engine.Label" is cut at 4: "Text" is the object, and the fields go to its component
    // "Engine.Label". "Star" has no colon, so the keys go on the object itself. ":Engine.Image"
    // has an empty path and means the copy.
    void Change(const std::string &aWhat, const Json &aValue, const std::string &aFrom, const Spot &aSpot)
    {
        const size_t colon = std::min(aWhat.find(':'), aWhat.size());
        const Spot spot = aSpot.Find(aWhat.substr(0, colon));
        if (!spot.Object) throw JsonError("the template has no such object", aFrom);
        if (colon == aWhat.size()) return Add(aValue, aFrom, spot);
        std::string others;
        Json &components = (*spot.Object)["components"];
        for (size_t i = 0; i < components.size(); ++i)
        {
            const std::string type = TextOf(components[i], "type", "");
            // With several components of one type, the first is the one that is changed.
            if (type == aWhat.substr(colon + 1))
                return Set(aValue, aFrom, components[i], Item(Join(spot.Place, "components", '.'), i), spot);
            others += (others.empty() ? ", only " : ", ") + type;
        }
        throw JsonError("there is no such component" + others, aFrom);
    }

    /// A value of this file, with references that begin at the top.
    Json Refer(Json aValue, const Spot &aSpot)
    {
        EachReference(aValue,
                      [&](std::string &aText)
                      {
                          if (aText != "@." && !aText.starts_with("@./") && !aText.starts_with("@.:")) return;
                          const std::string written = aText;
                          // On the object "Deck", "@./Text" loses three letters and becomes
                          // "@Deck/Text". "@.:Engine.Image" loses two and becomes
                          // "@Deck:Engine.Image", and "@." becomes "@Deck".
                          aText = aSpot.Refer(aText.substr(aText.starts_with("@./") ? 3 : 2));
                          // Lets Tell show the spelling of the file. If two spellings lead to the
                          // same reference, the later one is kept.
                          mPiece.Written[aText] = written;
                      });
        return aValue;
    }

    std::map<fs::path, Piece> &mPieces;
    const fs::path &mContent;
    const fs::path mFile;
    Piece &mPiece;
};

Assembled::Assembled(const Source &aSource) : mFile(aSource.File)
{
    const std::string file = mFile.string();
    // The file's path must end with the source's own: "game/Assets/A.objtpl" without
    // "Assets/A.objtpl" leaves the content folder "game/". The builder only refers to that
    // temporary path, which lasts until this statement ends, and with it the building.
    Builder(mPieces, file.substr(0, file.size() - aSource.Path.size()), mFile);
}

const Json &Assembled::Data() const { return mPieces.at(mFile).Data; }

std::string Assembled::Tell(const JsonError &aError) const
{
    const auto &origins = mPieces.at(mFile).Origins;
    std::string place = aError.Place();
    auto origin = origins.find(place);
    // Shortens the place until an origin is known. If "rect" is the nearest one,
    // "rect.AnchoredPosition[1]" first loses "[1]" and then ".AnchoredPosition". What was cut off
    // is put behind the origin's place again below.
    for (; origin == origins.end(); origin = origins.find(place))
    {
        const size_t end = place.find_last_of(".[");
        place.resize(end == place.npos ? 0 : end); // the whole template at last
    }
    std::string rest = aError.Place().substr(place.size());
    // Removes one letter or none: Join puts the dot back where one is needed, and a rest such as
    // "[1]" has none.
    rest.erase(0, rest.starts_with('.'));
    const auto &[file, begin] = origin->second;
    std::string reason = aError.Reason();
    // The reason may quote a reference as it was rewritten. The first one that is found between
    // quotes gets its written form back, and the quotes stay.
    for (const auto &[reference, written] : mPieces.at(mFile).Written)
        if (const size_t start = reason.find('"' + reference + '"'); start != reason.npos)
        {
            reason.replace(start + 1, reference.size(), written);
            break;
        }
    return ::Tell(file, Files::ReadText(file), JsonError(reason, Join(begin, rest, '.')));
}

std::vector<fs::path> Assembled::Others() const
{
    std::vector<fs::path> files;
    // Nested builders share the map, so templates that are copied only through others are listed
    // too.
    for (const auto &[file, piece] : mPieces)
        if (file != mFile) files.push_back(file);
    return files;
}
