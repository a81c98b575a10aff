/*
 * Builds a glTF document as JSON whose parts refer to each other by their place in lists. Numbers
 * go into one shared run of bytes, and a view and an accessor tell where each batch lies. `ToText`
 * at last puts those bytes into the document as base64, so that the file stands alone.
 */
#include "Drawing.h"

#include "engine/coding/Base64.h"

static int Add(Drawing::Json &aList, Drawing::Json aEntry)
{
    aList.push_back(std::move(aEntry));
    return int(aList.size()) - 1;
}

int Drawing::AddBytes(std::string_view aBytes, int aType, size_t aSize, const std::string &aKind)
{
    // "VEC3" ends in its width, 3. "MAT4" would give 4 that way, so it is told apart first.
    const size_t width = aKind == "SCALAR" ? 1 : aKind == "MAT4" ? 16 : size_t(aKind.back() - '0');
    const int view =
        Add(All["bufferViews"], {{"buffer", 0}, {"byteOffset", mData.size()}, {"byteLength", aBytes.size()}});
    mData += aBytes;
    // Fills up to a multiple of four, so 6 bytes take 8 and the next batch is aligned. The view's
    // length was taken before that, without the filling.
    mData.resize((mData.size() + 3) / 4 * 4);
    return Add(
        All["accessors"],
        {{"bufferView", view}, {"componentType", aType}, {"count", aBytes.size() / aSize / width}, {"type", aKind}});
}

int Drawing::AddSquare(float aX, float aY, float aZ, float aHalf, Json aMore)
{
    const float l = aX - aHalf, r = aX + aHalf, b = aY - aHalf, t = aY + aHalf;
    Json part = {{"attributes",
                  {{"POSITION", AddNumbers({l, b, aZ, r, b, aZ, r, t, aZ, l, b, aZ, r, t, aZ, l, t, aZ}, "VEC3")},
                   {"NORMAL", AddNumbers({0, 0, 1, 0, 0, 1, 0, 0, 1, 0, 0, 1, 0, 0, 1, 0, 0, 1}, "VEC3")},
                   {"TEXCOORD_0", AddNumbers({0, 1, 1, 1, 1, 0, 0, 1, 1, 0, 0, 0}, "VEC2")}}}};
    // Merges objects key by key, so further attributes join these three, while an array is
    // replaced as a whole.
    part.merge_patch(aMore);
    return AddNode({{"name", "Square"}, {"mesh", Add(All["meshes"], {{"primitives", {part}}})}});
}

int Drawing::AddMaterial(float aRed, float aGreen, float aBlue, const char *aMore)
{
    Json material = {{"pbrMetallicRoughness", {{"baseColorFactor", {aRed, aGreen, aBlue, 1}}}}};
    material.merge_patch(Json::parse(aMore));
    return Add(All["materials"], material);
}

int Drawing::AddNode(Json aNode)
{
    const int node = Add(All["nodes"], std::move(aNode));
    All["scenes"][0]["nodes"].push_back(node);
    return node;
}

void Drawing::AddClip(const char *aName, int aNode, const char *aWhat, const std::vector<float> &aTimes,
                      const std::vector<float> &aValues, const char *aWay)
{
    const std::string what = aWhat;
    const int times = AddNumbers(aTimes, "SCALAR"), values = AddNumbers(aValues, what == "weights"    ? "SCALAR"
                                                                                 : what == "rotation" ? "VEC4"
                                                                                                      : "VEC3");
    Add(All["animations"], {{"name", aName},
                            {"samplers", {{{"input", times}, {"output", values}, {"interpolation", aWay}}}},
                            {"channels", {{{"sampler", 0}, {"target", {{"node", aNode}, {"path", what}}}}}}});
}

std::string Drawing::ToText() const
{
    Json all = All;
    // The bytes are added to a copy, so more can be drawn after this. A list of buffers that a
    // test has set itself stays as it is.
    if (!mData.empty() && !all.contains("buffers"))
        all["buffers"] = {
            {{"byteLength", mData.size()}, {"uri", "data:application/octet-stream;base64," + Engine::ToBase64(mData)}}};
    return all.dump();
}
