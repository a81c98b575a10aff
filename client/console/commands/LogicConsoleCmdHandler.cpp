/*
 * Offers four commands while the component exists: two answer in C++, and "gm" and "error" call
 * into the game's scripts through CallScript. What CallScript throws is left to Commands::Run,
 * which calls commands under Guard. The two receivers are apart from this: they read messages and
 * write the answers to the log.
 */
#include "client/console/commands/LogicConsoleCmdHandler.h"

#include "client/console/commands/Commands.h"
#include "client/core/LogFile.h"
#include "client/files/FileUtils.h"
#include "client/lua/LuaGlobalState.h"
#include "client/net/legacy/PbSerializer.h"
#include "client/sdk/QuillMarkSDKManager.h"
#include "engine/core/AsText.h"
#include "engine/core/Describe.h"
#include "engine/core/Preferences.h"
#include "engine/render/Camera.h"
#include "engine/scene/Scene.h"
#include "protocol/messages/console.pb.h"

#include <cstdlib>

using namespace Engine;
using Quillmark::Framework::FileUtils;
using Quillmark::Framework::LogFile;
using Quillmark::Framework::LuaIntegration::LuaGlobalState;

namespace Quillmark::RuntimeConsoleLite
{
using Handler = LogicConsoleCmdHandler;

static const auto description = Describe<Handler, Component>("Quillmark.RuntimeConsoleLite.LogicConsoleCmdHandler")
                                    .Members<&Handler::Camera, &Handler::ClearDiskAndQuit, &Handler::GM,
                                             &Handler::MakeError, &Handler::OnGMReceive, &Handler::OnGHReceive>();

namespace
{
/// Calls a script's function of that source with the text, whatever is in that.
void CallScript(const std::string &aFunction, const std::string &aText)
{
    LuaEnvironment *scripts = LuaGlobalState::Instance().LuaEnv();
    if (!scripts) throw std::runtime_error("the game's scripts don't run now");
    Delegate<void(const std::string &)> function;
    // The source is turned into a function value first and the text is passed as its argument.
    // Quotes or line breaks in the text therefore can't change the script.
    scripts->Run("return " + aFunction, "console").front().To(TypeOf<decltype(function)>(), &function);
    function(aText);
}

struct Fault
{
    // Script is the body of a function, which MakeError puts around it. In the recursion, "1 +"
    // matters: without it Lua would make a tail call, which runs on forever without filling the
    // stack.
    const char *Name, *Script;
};
/// Faults by their numbers, from 1.
constexpr Fault FAULTS[] = {
    {"a recursion without end", "local function dig(text) return 1 + dig(text) end dig('')"},
    {"a division by zero, which is no error in scripts", ""},
    {"a field of nothing", "local ship; print(ship.name)"},
    {"a field that a class doesn't have", "Engine.Time.Sails = 3"},
    {"a number in the wrong form", "print(string.format('%d', 1.5))"},
    {"an error of the game", "error('the ship has sunk')"},
    {"a value that the client can't take", "Engine.Time.Scale = {}"},
    {"a place beyond a list's end", "print(table.unpack({}, 1, 1e8))"},
    {"an object that has ended", "local ship = Engine.SceneObject('Ship') ship:DestroyNow() ship.Active = true"},
    {"a wrong argument", "Engine.Input.Axis('Sideways')"},
};

/// Reads a message. None, which is logged, if it has no content.
template <class M>
std::optional<M> Deserialize(const Bytes &aPayload)
{
    // An empty payload would be a valid message with default values in protobuf, so it is sorted
    // out before parsing.
    if (!aPayload.empty()) return Net::PbSerializer::Deserialize<M>(AsText(aPayload));
    Console::Info("Deserialize return bytes is invalid!");
    return {};
}
}

void Handler::OnCreate()
{
    Commands::Register("camera", Bind(this, &Handler::Camera), {});
    Commands::Register("ClearDiskAndQuit", [this](const std::string &) { ClearDiskAndQuit(); }, {});
    Commands::Register("gm", Bind(this, &Handler::GM), {});
    // Offers "?" and the numbers from 1 to 10. As there are choices, Commands::Run trims the text,
    // so "error 3 " arrives as "3"; the text of "gm" comes untrimmed.
    std::vector<std::string> choices{"?"};
    for (size_t i = 1; i <= std::size(FAULTS); ++i) choices.push_back(std::to_string(i));
    Commands::Register("error", Bind(this, &Handler::MakeError), choices);
}

void Handler::OnDestroy()
{
    // These names have to match those in OnCreate. The lambda for ClearDiskAndQuit holds a bare
    // this, so it mustn't outlast the component.
    for (const char *name : {"camera", "ClearDiskAndQuit", "gm", "error"}) Commands::Unregister(name);
}

void Handler::Camera(const std::string &)
{
    const std::vector<Component *> cameras = FindAll(ClassOf<Engine::Camera>());
    // Logged as errors, like the lines for each camera below: "obj" tells whether its object is
    // active, "com" whether the component is.
    Console::Error("统计相机" + std::to_string(cameras.size()));
    const auto text = [](bool aValue) { return Value(aValue).ToText(); };
    for (const Component *camera : cameras)
        Console::Error("name=" + camera->Name() + "\r\nobj=" + text(camera->Owner().Active()) +
                       "\r\ncom=" + text(camera->IsActive()));
}

void Handler::ClearDiskAndQuit()
{
    Console::Info("ClearDiskAndQuit");
    // The order counts: the emptied preferences are saved and the log is flushed before the disk
    // is cleared, and quitting comes last.
    Preferences::DeleteAll();
    Preferences::Save();
    LogFile::FlushToFile(); // what waits would be written anew at the end
    FileUtils::ClearDisk();
    SDK::QuillMarkSDKManager::Quit();
}

void Handler::GM(const std::string &aCmd) { CallScript("function(text) Logic.gmLogic:dealGm(text) end", aCmd); }

void Handler::MakeError(const std::string &aText)
{
    // Text of more than two characters becomes 0 and is refused. Comparing the number's own text
    // with the input below also refuses "03" and "3x", which strtoul reads as 3.
    const auto number = aText.size() > 2 ? 0 : size_t(std::strtoul(aText.c_str(), nullptr, 10));
    if (aText == "?")
    {
        Console::Info("");
        for (size_t i = 0; i < std::size(FAULTS); ++i) Console::Info(std::to_string(i + 1) + "、" + FAULTS[i].Name);
        Console::Info("");
    }
    else if (number == 0 || number > std::size(FAULTS) || std::to_string(number) != aText)
        Console::Info("请按照提示输入error类型(error ?)");
    else CallScript(std::string("function() ") + FAULTS[number - 1].Script + " end", "");
}

void Handler::OnGMReceive(const Net::Message &aMessage)
{
    Console::Info("in gm receive handler");
    if (const auto answer = Deserialize<pb::TConsoleExecuteRsp>(aMessage.Payload)) Console::Info(answer->result());
}

void Handler::OnGHReceive(const Net::Message &aMessage)
{
    const auto answer = Deserialize<pb::TGMRet>(aMessage.Payload);
    // An empty payload is logged twice, here and in Deserialize.
    if (!answer) return Console::Info("No message returned!");
    const std::string &text = answer->cmdret();
    // Logs each line on its own: "a\nb" gives "a" and "b". As begin may equal the size, an empty
    // text gives one empty line, and so does a line break at the end. Behind the last line begin
    // is size + 1, which ends the loop.
    for (size_t begin = 0, end; begin <= text.size(); begin = end + 1)
    {
        end = std::min(text.find('\n', begin), text.size());
        Console::Info(text.substr(begin, end - begin));
    }
}
}
