/*
 * Writes a text of what classes, scripts, scene objects and other objects hold, and compares it
 * with the report before. Create gives the text a file and the log a summary, while Write does the
 * work: it takes everything through one HeapWalk, so that a thing counts where it is first
 * reached, and then lists growth. LastObjects is the state that successive reports share. It has
 * to be rid of ended things before a walk, stay unchanged while the walk compares with it, and be
 * replaced only at the end.
 */
#include "client/console/HeapDumper.h"

#include "client/core/LocalTime.h"
#include "client/core/Log.h"
#include "client/lua/LuaGlobalState.h"
#include "engine/core/Describe.h"
#include "engine/scene/SceneObject.h"

#include <map>

namespace Quillmark::Framework
{
using namespace Engine;
using LuaIntegration::LuaGlobalState;

static const auto description = Describe<HeapDumper>("Quillmark.Framework.HeapDumper").Members<&HeapDumper::Create>();

namespace
{
/// So many things that have grown most stand where one sees them at once, and in the log.
constexpr size_t MOST_GROWN = 10;
}

HeapDumper::Seen HeapDumper::LastObjects;

// The entries themselves stay, because a thing's number minus one is its index, and their sizes
// are still needed to work out growth. HeapWalk matches nothing with a key of 0.
void HeapDumper::Seen::ForgetEnded()
{
    for (const HostHeap::Record &record : Records)
        if (record.Life.expired()) All[record.Number - 1].Key = 0;
    for (const uint32_t number : Scripts.Ended()) All[number - 1].Key = 0;
}

void HeapDumper::Create(bool aWithDetail)
{
    const std::string name = "hostenv_heap_" + LocalTime("%Y.%m.%d-%H.%M.%S");
    const std::string path = Log::LogPath().ToFixedSep().Suffixed(name);
    // Asked before Write, which fills LastObjects.
    const bool isFirst = LastObjects.All.empty();
    std::vector<std::string> grown;
    Files::Write(path, [&](const Files::Pieces &aWrite) { grown = Write(aWithDetail, aWrite); });

    const int64_t size = TypeData::Get(TypeOf<int8_t>()).Size;
    Log::Info(" int8_t " + std::to_string(size) + " " + std::to_string(size));
    Log::Info("the heap's report is " + path);
    for (const std::string &line : grown) Log::Info(line);
    if (isFirst) Log::Info("Go on playing and have another one written: it tells here what has grown.");
}

std::vector<std::string> HeapDumper::Write(bool aWithDetail, const Files::Pieces &aWrite)
{
    LastObjects.ForgetEnded();
    HeapWalk all(LastObjects.All, aWrite);
    HostHeap host(all, aWithDetail);
    Seen seen;
    int64_t modules = WalkClasses(all, host), components = 0, assets = 0;
    if (LuaEnvironment *environment = LuaGlobalState::Instance().LuaEnv())
    {
        LuaHeap scripts(all, host, aWithDetail);
        modules += scripts.Walk(*environment, LastObjects.Scripts);
        seen.Scripts = scripts.TakeThings();
    }
    // BeginObject gives false for two reasons. If Errors has grown, the object has failed and is
    // left out; otherwise the walk has been there already, and the object is added with number and
    // size 0.
    const auto walk = [&](Object &aObject, const Object *aAround)
    {
        const size_t errors = host.Errors.size();
        const bool hasLine = host.BeginObject(aObject); // else the object was reached before, or fails
        if (host.Errors.size() > errors) return int64_t(0);
        const uint32_t number = hasLine ? all.Number() : 0;
        const int64_t size = hasLine ? all.Run() : 0;
        seen.Objects.Add(aObject, aAround, size, number);
        return size;
    };
    // Scene objects and their components go before the rest, so an asset that is first reached
    // through a component counts towards the components' sum and not the assets'.
    std::vector<Object *> others;
    for (Object *object : Objects::All())
        if (object->Is(ClassOf<SceneObject>()))
        {
            auto &owner = static_cast<SceneObject &>(*object);
            const Transform *around = owner.Transform().Parent();
            components += walk(owner, around ? &around->Owner() : nullptr);
            for (Component *component : owner.Components()) components += walk(*component, &owner);
        }
        else if (!object->Is(ClassOf<Component>())) others.push_back(object);
    for (Object *object : others) assets += walk(*object, nullptr);

    const std::pair<const char *, int64_t> sums[] = {{"assembly:", modules},
                                                     {"component:", components},
                                                     {"scriptable:", assets},
                                                     {"total:", modules + components + assets}};
    for (const auto &[name, size] : sums)
    {
        char text[40];
        std::snprintf(text, sizeof text, "%s%.15g ", name, double(size) / M);
        all.Write(text);
    }
    all.Write("\n");
    // Has to come before LastObjects is replaced, since growth is measured against it.
    const std::vector<std::string> grown = WriteGrowth(all, seen.Objects);
    all.Write("-------------------------error:\n");
    for (const std::string &error : host.Errors) all.Write(error + "\n");
    all.Flush();

    // Handed over last: if something throws earlier, the next report still compares with the old
    // one.
    seen.All = all.TakeSeen();
    seen.Records = host.TakeRecords();
    LastObjects = std::move(seen);
    return grown;
}

std::vector<std::string> HeapDumper::WriteGrowth(HeapWalk &aWalk, ObjectGrowth &aObjects)
{
    const auto line = [](const std::string &aName, int64_t aGrowth, const std::string &aRest)
    { return std::pair(aGrowth, aName + " [+" + std::to_string(aGrowth) + "] " + aRest); };

    std::vector<std::pair<int64_t, std::string>> lines;
    for (const ObjectGrowth::Kin &kin : aObjects.Since(LastObjects.Objects))
    {
        std::string name = "[UObj_";
        HeapWalk::AppendName(name, kin.Last->Name());
        name += "_" + std::to_string(kin.Last->InstanceId()) + "]";
        lines.push_back(line(name, kin.Growth, std::to_string(kin.More) + " more"));
    }
    const std::vector<const HeapWalk::News *> news = aWalk.NewsByGrowth();
    size_t others = 0;
    for (const HeapWalk::News *thing : news)
    {
        // The news is sorted by growth, so the first without any ends the search. More than
        // MOST_GROWN are not needed, because no more lines than that are kept in all.
        if (others == MOST_GROWN || thing->Growth <= 0) break;
        if (aObjects.IsNew(thing->Number)) continue; // listed above already
        lines.push_back(line(thing->Name, thing->Growth, std::to_string(thing->Size)));
        ++others;
    }
    // Pairs compare growth first, so the largest comes first and the text settles ties.
    std::ranges::sort(lines, std::greater());
    lines.resize(std::min(lines.size(), MOST_GROWN));

    std::vector<std::string> grown;
    for (const auto &[_, text] : lines)
    {
        grown.push_back(text);
        aWalk.Write(text + "\n");
    }
    aWalk.Write("-------------------------new:\n");
    for (const HeapWalk::News *thing : news) aWalk.Write(thing->Lines);
    return grown;
}

int64_t HeapDumper::WalkClasses(HeapWalk &aWalk, HostHeap &aHost)
{
    // The client's own first. Some are known by several names.
    std::map<std::pair<std::string_view, std::string_view>, const Class *> classes;
    // Several names of one type end in the same entry, so it is walked once. Enums are left out.
    for (const auto &[name, type] : Class::Known())
        if (!type->Self || type->Self->Kind != EKind::ENUM)
            classes[{type->Name.starts_with("Engine.") ? "Engine" : "Assembly-Hostcode", type->Name}] = type;

    int64_t size = 0;
    for (const auto &[name, type] : classes)
    {
        aWalk.Path.assign("[").append(name.first).append("][").append(name.second).append("]");
        // The reporter itself gets a number and a line, but what it holds isn't walked.
        if (type == &ClassOf<HeapDumper>()) aWalk.Ignore(uint64_t(type));
        else if (aHost.BeginClass(*type)) size += aWalk.Run();
    }
    return size;
}
}
