/*
 * Gives a name to each signature with which host and scripts call one another. The names are
 * aliases and make no types of their own: ActionBool and ExternalNetPingPongHandler are one type,
 * as are ActionStringInt and ActionSceneTransfer, so overloads can't tell them apart. What counts
 * is the signature, which fixes the kinds of the arguments and of the answer; it has to agree with
 * what the script's function takes and gives. Some callbacks take another as an argument, such as
 * ActionTableCallback, by which the host hands a script something to call in its turn.
 */
#pragma once

#include "engine/core/Maths.h"
#include "engine/lua/LuaTable.h"

namespace Engine
{
// These three are only declared, because the callbacks below pass them as pointers, and that needs
// no more than the name. It spares whoever includes this header the scene's own headers. Code that
// uses such an object, or converts its pointer to that of a base class, must include the class's
// header itself. Types that are passed by reference or given as results, such as the vectors and
// LuaTable, come with the includes above.
class Camera;
class SceneObject;
class Transform;
}

/// The typed callbacks through which the host calls scripts. Read a field of a table as one of them and call it:
/// `table.Get<ActionInt>("onClick")(3)`. A key without a function gives an empty callback; a script's error leaves the
/// call as `Engine::LuaError`.
namespace Quillmark::Framework::LuaIntegration
{
// Takes a plain function type, such as `void(int32_t)`, and is the one place that ties all the
// names below to the engine's delegate. Texts and tables go in by constant reference, so a host
// function that is called through such a type must copy what it wants to keep after the call.
// Results come back by value and belong to the caller. Numbers are converted to the declared kind
// as in any C++ call: a 3 given as the second argument of ActionIntInt arrives as 3.0. The
// parameter names only explain; changing one changes no type, while changing a kind alters each
// place that reads the callback.
template <class F>
using Callback = Engine::Delegate<F>;
using Text = const std::string &;
using Table = const Engine::LuaTable &;

using ActionVoid = Callback<void()>;
using ActionBool = Callback<void(bool aBool)>;
using ActionInt = Callback<void(int32_t aInt)>;
using ActionUint = Callback<void(uint32_t aUint)>;
using ActionFloat = Callback<void(float aFloat)>;
using ActionString = Callback<void(Text aString)>;
using ActionObject = Callback<void(Engine::Object *aObject)>;
using ActionGameObject = Callback<void(Engine::SceneObject *aObject)>;
using ActionTransform = Callback<void(Engine::Transform *aObject)>;
using ActionTable = Callback<void(Table aTable)>;
using LuaEnvUpdate = Callback<void(float aValue)>;

using ActionIntInt = Callback<void(int32_t aInt1, float aInt2)>; // the second is a float in spite of the name
using ActionIntString = Callback<void(int32_t aInt, Text aString)>;
using ActionInt3String = Callback<void(int32_t aInt1, int32_t aInt2, int32_t aInt3, Text aString)>;
using ActionFloatFloat = Callback<void(float aFloat1, float aFloat2)>;
using ActionFloatBool = Callback<void(float aFloat, bool aBool)>;
using ActionFloat2Bool = Callback<void(float aFloat1, float aFloat2, bool aBool)>;
using ActionString2 = Callback<void(Text aString1, Text aString2)>;
using ActionStringBool = Callback<void(Text aStr, bool aBool)>;
using ActionStringInt = Callback<void(Text aString1, int32_t aInt1)>;
using ActionStringInt2 = Callback<void(Text aStr, int32_t aInt1, int32_t aInt2)>;
using ActionObject2 = Callback<void(Engine::Object *aObject1, Engine::Object *aObject2)>;
using ActionVectorBoolInt = Callback<void(const Engine::Vector2 &aVec, bool aBool, int32_t aInt)>;

using ActionTable2 = Callback<void(Table aTable1, Table aTable2)>;
using ActionTable3 = Callback<void(Table aTable1, Table aTable2, Table aTable3)>;
using ActionTableBool = Callback<void(Table aTable, bool aBool)>;
using ActionTableInt = Callback<void(Table aTable, int32_t aInt)>;
using ActionTableFloat = Callback<void(Table aTable, float aFloat)>;
using ActionTableString = Callback<void(Table aTable, Text aString)>;
using ActionTableStringInt = Callback<void(Table aTable, Text aStr, int32_t aInt1)>;
using ActionTableInt2String = Callback<void(Table aTable, int32_t aInt1, int32_t aInt2, Text aString)>;
using ActionTableInt4String =
    Callback<void(Table aTable, int32_t aInt1, int32_t aInt2, int32_t aInt3, int32_t aInt4, Text aString)>;
using ActionTableBytes = Callback<void(Table aTable, const Engine::Bytes &aData)>;
using ActionTableObject = Callback<void(Table aTable, Engine::Object *aObject)>;
using ActionTableCamera = Callback<void(Table aTable, Engine::Camera *aCamera)>;
using ActionTableActionString = Callback<void(Table aTable, const ActionString &aAction)>;
using ActionTableCallback = Callback<void(Table aTable, const ActionVoid &aCallback)>;
using ActionTableIntCallback = Callback<void(Table aTable, int32_t aInt, const ActionVoid &aCallback)>;
using ActionTableIntBoolCallback = Callback<void(Table aTable, int32_t aInt, const ActionBool &aCallback)>;
using ActionTableStringCallback = Callback<void(Table aTable, Text aString, const ActionVoid &aCallback)>;

using ActionBattleCameraSync = Callback<void(const Engine::Vector3 &aPos, const Engine::Quaternion &aRot)>;
using ActionDamageText = Callback<void(Engine::SceneObject *go, const Engine::Vector3 &pos, int32_t type, float value)>;
/// The bytes or the error, and none for the other.
using ActionDownloadDataWithError = Callback<void(const Engine::Value &aData, const Engine::Value &aError)>;
using ActionMomentsScrollViewCheckItem = Callback<bool(int32_t aIndex)>; // it answers, in spite of its name
using ActionSceneTransfer = Callback<void(Text aSceneConfName, int32_t aFieldIndex)>;
using ActionTimelineEvent = Callback<void(Text aEventValue)>;
using ActionUnitAnim = Callback<void(Engine::SceneObject *go, Text aAnimName, float aSpeed)>;
using ExternalNetPingPongHandler = Callback<void(bool aIsPing)>; // what the function answers is not used
using ExternalNetResponseHandler = Callback<void(const Engine::Bytes &aPayload)>;

using FuncBool = Callback<bool()>;
using FuncBoolTable = Callback<bool(Table aTable)>;
using FuncIntInt = Callback<int32_t(int32_t aInt)>;
using FuncFloatInt2 = Callback<float(int32_t aInt1, int32_t aInt2)>;
using FuncPlayVideo = Callback<uint32_t(Text aPath)>;
using FuncString = Callback<std::string()>;
using FuncStringInt = Callback<std::string(int32_t aInt)>;
using FuncStringString = Callback<std::string(Text aStr)>;
using FuncStringTable2Int = Callback<std::string(Table aTable1, Table aTable2, int32_t aInt)>;
using FuncStringTable2Int4 =
    Callback<std::string(Table aTable1, Table aTable2, int32_t aInt, int32_t aInt2, int32_t aInt3, int32_t aInt4)>;
using FuncStringTableInt2 = Callback<std::string(Table aTable, int32_t aInt1, int32_t aInt2)>;
using FuncStringTableInt5 =
    Callback<std::string(Table aTable, int32_t aInt1, int32_t aInt2, int32_t aInt3, int32_t aInt4, int32_t aInt5)>;
using FuncTableTable = Callback<Engine::LuaTable(Table aTable)>;
using FuncTableUILayer = Callback<Engine::LuaTable(Engine::Object *aLayer)>;
using FunctionTable = Callback<Engine::LuaTable()>;
using UpdateItemFunction =
    Callback<bool(int32_t aIndex, int32_t aCurrentSelectIndex, Engine::SceneObject *aItemObject)>;
}
