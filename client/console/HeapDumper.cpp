#include "client/console/HeapDumper.h"

#include "client/core/LocalTime.h"
#include "client/core/Log.h"
#include "client/lua/LuaGlobalState.h"
#include "engine/core/AllObjects.h"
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
    std::vector<std::string> grown;
    Files::Write(path, [&](const Files::Pieces &aWrite) { grown = Write(aWithDetail, aWrite); });

    const int64_t size = TypeData::Get(TypeOf<int8_t>()).Size;
    Log::Info(" int8_t " + std::to_string(size) + " " + std::to_string(size));
    Log::Info("the heap's report is " + path);
    for (const std::string &line : grown) Log::Info(line);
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
    const auto walk = [&](Object &aObject) { return host.BeginObject(aObject) ? all.Run() : 0; };
    std::vector<Object *> others;
    for (Object *object : AllObjects())
        if (object->Is(ClassOf<SceneObject>()))
        {
            components += walk(*object);
            for (Component *component : static_cast<SceneObject *>(object)->Components())
                components += walk(*component);
        }
        else if (!object->Is(ClassOf<Component>())) others.push_back(object);
    for (Object *object : others) assets += walk(*object);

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
    const std::vector<std::string> grown = WriteGrowth(all);
    all.Write("-------------------------error:\n");
    for (const std::string &error : host.Errors) all.Write(error + "\n");
    all.Flush();

    seen.All = all.TakeSeen();
    seen.Records = host.TakeRecords();
    LastObjects = std::move(seen);
    return grown;
}

std::vector<std::string> HeapDumper::WriteGrowth(HeapWalk &aWalk)
{
    std::vector<std::string> grown;
    const std::vector<const HeapWalk::News *> news = aWalk.NewsByGrowth();
    for (const HeapWalk::News *thing : news)
    {
        if (grown.size() == MOST_GROWN || thing->Growth <= 0) break;
        grown.push_back(thing->Name + " [+" + std::to_string(thing->Growth) + "] " + std::to_string(thing->Size));
        aWalk.Write(grown.back() + "\n");
    }
    aWalk.Write("-------------------------new:\n");
    for (const HeapWalk::News *thing : news) aWalk.Write(thing->Lines);
    return grown;
}

int64_t HeapDumper::WalkClasses(HeapWalk &aWalk, HostHeap &aHost)
{
    // The client's own first. Some are known by several names.
    std::map<std::pair<std::string_view, std::string_view>, const Class *> classes;
    for (const auto &[name, type] : Class::Known())
        if (!type->Self || type->Self->Kind != EKind::ENUM)
            classes[{type->Name.starts_with("Engine.") ? "Engine" : "Assembly-Hostcode", type->Name}] = type;

    int64_t size = 0;
    for (const auto &[name, type] : classes)
    {
        aWalk.Path.assign("[").append(name.first).append("][").append(name.second).append("]");
        if (type == &ClassOf<HeapDumper>()) aWalk.Ignore(uint64_t(type));
        else if (aHost.BeginClass(*type)) size += aWalk.Run();
    }
    return size;
}
}
