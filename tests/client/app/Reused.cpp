#include "client/ui/binding/LuaPart.h"
#include "engine/core/Describe.h"
#include "engine/scene/Event.h"
#include "engine/scene/Template.h"
#include "tests/client/app/Host.h"

#include <regex>

using namespace Engine;
using Quillmark::Framework::LuaIntegration::LuaGlobalState;
using Quillmark::UI::LuaPart;
using Quillmark::UI::LuaPartItem;

namespace
{
/// What some need to have something to wait for: an effect, a clip, a state or a group, which are numbered from 0.
const std::map<std::string_view, std::string> FIELDS = {
    {"Quillmark.Framework.SceneEx.EffectExtended", R"("TimeLength": 3)"},
    {"Quillmark.Framework.SpriteAsset.SpriteAnim", R"("mAnimations": [{ "mName": "Wave.objtpl" }])"},
    {"Quillmark.Framework.UI.AnimPlayer", R"("GroupInfoList": [{ "StateInfoList": [{ "Name": "Wave.objtpl" }] }])"},
    {"Quillmark.Framework.UI.UIEffect", R"("mAssetPathArr": ["", "Wave.objtpl"])"},
    {"Quillmark.Framework.UI.UIEffect3D", R"("mDefaultAssetPath": "Wave.objtpl")"},
    {"Quillmark.Framework.UI.UIEffectAnimation", R"("mGroupInfoArr": [{ "GroupTime": 3 }, { "GroupTime": 3 }])"},
};

/// These hold none: they take functions away, or call them at once where there is nothing to do.
const std::regex
    HOLDS_NONE(":(Remove|UnRegister|PreloadAllAnimAsset)"
               "|SkeletonController widget:(SetAnimation|SetLuaCompleteListener)"         // without a skeleton
               "|Rect widget:(CreateGroupInfo|Refresh|Play.*Anim|SetGuideFadeInCallback)" // without entries
               "|View(Base|NormalGrid) widget:AddItem|TableView widget:SetParam"
               "|Slidewell widget:JumpToDataIndex");

/// Lists in a row stay filled, and so go on to ask who fills them.
const std::regex LISTS("^[\\w.]*\\b(QuillEnhanceScrollView|Layout(Bidirection)?ScrollRect|SliderList|Slidewell"
                       "|ScrollViewAuto(WithRectItem|WithSeparator|WithSubItem)?|ScrollViewPile"
                       "|QuillInfiniteItemLayout) widget:");

/// These go on to be told, whoever the object serves.
const std::regex KEPT(" widget:CallLater\\("                  // until the call
                      "|InputField widget.OnValidate "        // what may be written in a field
                      "|^Quillmark.Game.InputEvent widget:"   // what players do anywhere
                      "|^TweenValue widget:SetGetter"         // where a number is shown when it runs
                      "|^SlidewellUI.Slidewell.Tween widget:" // a list's own
                      "|^Guide widget:SetCallBack"            // the press that a tutorial waits for
                      "|^RedDot widget:SetLuaFunction"        // that the object ends
                      "|^Battle\\w*Hero widget:PlayAction");  // the end of an action, unless the ship is hidden before

bool IsFunction(const Type &aType) { return aType.Kind == EKind::DELEGATE || aType.Kind == EKind::FUNCTION; }

std::string Argument(const Type &aType)
{
    if (IsFunction(aType)) return "fresh()";
    if (aType.Kind == EKind::TEXT) return "'Wave.objtpl'";
    if (aType.Kind == EKind::POINTER) return aType.Element->Is(ClassOf<SceneObject>()) ? "widget.Owner" : "nil";
    return aType.Kind == EKind::BOOL ? "true" : "1";
}

/// The scripts that give functions to a widget by that member.
std::vector<std::string> Ways(const Member &aMember)
{
    const std::string name(aMember.Name);
    if (aMember.Kind == EMember::FIELD || aMember.Kind == EMember::PROPERTY)
    {
        const Class *type = aMember.Type->Element;
        if (type && type->Is(ClassOf<EventBase>())) return {"widget." + name + ":Add(fresh())"};
        if (IsFunction(*aMember.Type) && aMember.CanWrite()) return {"widget." + name + " = fresh()"};
    }
    std::vector<std::string> ways;
    for (const Function &function : aMember.Kind == EMember::METHOD ? aMember.Functions : std::vector<Function>())
    {
        std::string arguments;
        for (const Parameter &parameter : function.Signature->Parameters)
            arguments += (arguments.empty() ? "" : ", ") + Argument(*parameter.Type);
        if (arguments.find("fresh") != arguments.npos) ways.push_back("widget:" + name + "(" + arguments + ")");
    }
    return ways;
}

class Reused : public Host
{
protected:
    /// A row whose only widget is of that class.
    static LuaPart *AddRow(const Class &aType)
    {
        std::string fields;
        for (const Class *type = &aType; type; type = type->Base)
            if (const auto found = FIELDS.find(type->Name); found != FIELDS.end()) fields = ", " + found->second;
        const SceneObject *row = SceneObject::Copy(*ReadTemplate(
            R"({ "components": [{ "type": "Engine.Animation" }, { "type": "Quillmark.UI.LuaPart", "luaParts": [
                { "PartName": "widget", "ObjPart": "@", "PartType": ")" +
                std::string(aType.ShortName()) + R"(" }] }, { "type": ")" + std::string(aType.Name) + '"' + fields +
                " }] }",
            "row"));
        row->Get<LuaPart>()->GetLuaTableParts();
        return row->Get<LuaPart>();
    }
    /// The ways in which functions were given that somebody holds.
    static std::set<std::string> Held()
    {
        LuaGlobalState::Instance().LuaEnv()->Tick(); // lets go what the host has
        Do("where = left()");
        std::istringstream lines(LuaGlobalState::Globals().Get<std::string>("where"));
        std::set<std::string> held;
        for (std::string line; std::getline(lines, line);) held.insert(line);
        return held;
    }
};
}

TEST_F(Reused, WidgetsForgetWhateverScriptsHaveHungOntoThem)
{
    Files::Write(mFolder / "content/Assets/GameResources/Wave.objtpl",
                 R"({ "components": [{ "type": "Quillmark.Framework.SceneEx.EffectExtended", "TimeLength": 3 }] })");
    Open("Quillmark.Vesper.VesperApp");
    Do(R"lua(
        local held = setmetatable({}, { __mode = "k" })
        function fresh()
            local way = where
            local function listener() return way end
            held[listener] = way
            return listener
        end
        function left()
            widget = nil
            collectgarbage()
            collectgarbage()
            local ways = ""
            for _, way in pairs(held) do ways = ways .. way .. "\n" end
            return ways
        end)lua");
    const ExpectedLine any(""); // most of them miss others beside them
    std::vector<Ref<LuaPart>> rows;
    std::set<std::string> all;
    for (const auto &[name, type] : Class::Known())
    {
        const bool isOnlyOne = type->Find("Instance") || type->Find("instance"); // and serves the whole game
        if (!type->Is(ClassOf<Component>()) || type->Is(ClassOf<Transform>()) || !type->Create || isOnlyOne) continue;
        for (const Class *owner = type; owner; owner = owner->Base)
            for (const Member &member : owner->Members)
                for (const std::string &way : Ways(member))
                {
                    const std::string where = std::string(type->Name) + " " + way;
                    if (!all.insert(where).second) continue; // by another name
                    rows.push_back(AddRow(*type));
                    auto globals = LuaGlobalState::Globals();
                    globals.Set("where", where);
                    globals.Set("widget", rows.back()->Owner().Get(*type));
                    Do("pcall(function() " + way + " end)");
                }
    }
    EXPECT_GT(all.size(), 500u);

    const std::set<std::string> held = Held();
    for (const std::string &way : all)
        EXPECT_TRUE(held.contains(way) || std::regex_search(way, HOLDS_NONE)) << way << " has nothing to wait for";
    for (const Ref<LuaPart> &row : rows)
    {
        for (const int entry : {1, 2}) row->ShowEntry(entry);
        row->ClearItems();
    }
    for (const std::string &way : Held())
        EXPECT_TRUE(std::regex_search(way, KEPT) || std::regex_search(way, LISTS)) << way;
}
