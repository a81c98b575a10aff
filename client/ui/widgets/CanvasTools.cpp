/*
 * Builds a name for logs from a value's class and, after a dot, a method's name if one is given.
 */
#include "client/ui/widgets/CanvasTools.h"

#include "engine/core/Describe.h"

using namespace Engine;

static const auto description =
    Describe<CanvasTools>("CanvasTools").Members<&CanvasTools::GetFuncName, &CanvasTools::SetDirty>();

static std::string_view ClassNameOf(const Value &aThing)
{
    if (const auto *object = aThing.If<Ref<Object>>()) return (*object)->Type().ShortName();
    if (const auto *boxed = aThing.If<Boxed>()) return boxed->Type->ShortName();
    if (aThing.If<std::string>()) return "string"; // as scripts call the plain ones
    return aThing.If<bool>() ? "boolean" : "number";
}

std::string CanvasTools::GetFuncName(const Value &aObj, const std::string &aMethod)
{
    // Must come first, since `ClassNameOf` ends with "number" for whatever it doesn't recognise.
    if (aObj.IsNone()) return "<null>";
    std::string name(ClassNameOf(aObj));
    return aMethod.empty() ? name : name + "." + aMethod;
}
