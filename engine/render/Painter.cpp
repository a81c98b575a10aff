#include "engine/render/Painter.h"

#include "engine/render/FrameCost.h"
#include "engine/render/Screen.h"

#include <GLES3/gl3.h>
#include <algorithm>

namespace Engine
{
FrameCost FrameCost::Now, FrameCost::Last;

namespace
{
constexpr const char *DISTANCE = R"(
#pragma fragment
void main()
{
    // A pixel covers so many texels, each a sixteenth of the way from 0 to 1; edges are softened over about one.
    vec2 texels = fwidth(uv) * vec2(textureSize(_MainTex, 0));
    float soft = max(extra.y, (texels.x + texels.y) * 0.3 / 16.0);
    float distance = texture(_MainTex, uv).r;
    result = tint * smoothstep(max(extra.x - soft, 0.0), extra.x + soft, distance);
})";

void Blend(ShaderText::EBlend aBlend)
{
    using enum ShaderText::EBlend;
    if (aBlend == NONE)
    {
        glDisable(GL_BLEND);
        return;
    }
    glEnable(GL_BLEND);
    // Colours are multiplied by alpha already.
    glBlendFunc(aBlend == MULTIPLY ? GL_DST_COLOR : GL_ONE, aBlend == ADD ? GL_ONE : GL_ONE_MINUS_SRC_ALPHA);
}

void UseWhite(GLuint &aTexture)
{
    glActiveTexture(GL_TEXTURE0);
    if (!aTexture)
    {
        constexpr Pixel WHITE(255);
        glGenTextures(1, &aTexture);
        glBindTexture(GL_TEXTURE_2D, aTexture);
        glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, 1, 1, 0, GL_RGBA, GL_UNSIGNED_BYTE, &WHITE);
        // As all others are: for each way of looking up, the card makes a program of its own.
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
    }
    glBindTexture(GL_TEXTURE_2D, aTexture);
}

/// Counts the masks around each pixel.
void Mask(const Paint &aPaint, bool &aHasCounts)
{
    using enum Paint::EMask;
    const bool isSeen = aPaint.Mask == NONE;
    glColorMask(isSeen, isSeen, isSeen, isSeen);
    if (aPaint.Mask == NONE && aPaint.Depth == 0)
    {
        glDisable(GL_STENCIL_TEST);
        return;
    }
    if (!std::exchange(aHasCounts, true)) glClear(GL_STENCIL_BUFFER_BIT);
    glEnable(GL_STENCIL_TEST);
    glStencilFunc(GL_EQUAL, aPaint.Mask == END ? aPaint.Depth + 1 : aPaint.Depth, 0xff);
    glStencilOp(GL_KEEP, GL_KEEP, aPaint.Mask == NONE ? GL_KEEP : aPaint.Mask == END ? GL_DECR : GL_INCR);
}
}

Painter::Painter()
    : mStandard("the standard shader", ShaderText::Read("")),
      mDistance("the shader of letters", ShaderText::Read(DISTANCE))
{
    // Without a graphics card the processor's other cores draw, and begin only when told. A card is better left alone.
    constexpr size_t PORTION = 3500 * 6; // some ms of work
    if (Screen::CardName().starts_with("llvmpipe")) mPortion = mPortionLeft = PORTION;
}

Painter::~Painter()
{
    if (mWhite) glDeleteTextures(1, &mWhite);
}

void Painter::SetView(const Matrix &aToView, float aPixelsPerUnit)
{
    Flush();
    mToView = aToView;
    mPixelsPerUnit = aPixelsPerUnit;
}

void Painter::Add(const Quad &aQuad, const Paint &aPaint)
{
    mQuads.push_back(aQuad);
    if (!mRuns.empty())
    {
        Paint &last = mRuns.back().Paint;
        Paint alike = aPaint;
        alike.NeedsMipmaps = last.NeedsMipmaps;
        if (alike == last)
        {
            last.NeedsMipmaps |= aPaint.NeedsMipmaps;
            mRuns.back().End = mQuads.size();
            return;
        }
    }
    mRuns.push_back({aPaint, mQuads.size()});
}

void Painter::Draw(const MeshBuffer &aMesh, size_t aFirst, size_t aCount, const Paint &aPaint, const Matrix &aToWorld)
{
    Flush();
    aMesh.Use();
    DrawIndices(aFirst, aCount, aPaint, mToView * aToWorld);
}

void Painter::Fill(const Paint &aPaint)
{
    Flush();
    const auto corner = [](float aX, float aY) { return Vertex{{aX * 2 - 1, aY * 2 - 1, 0}, Pixel(255), {aX, aY}}; };
    const Quad quad{corner(0, 0), corner(0, 1), corner(1, 1), corner(1, 0)};
    mBuffer.SetQuads({&quad, 1});
    DrawIndices(0, 6, aPaint, Matrix(1));
}

void Painter::Flush()
{
    if (mQuads.empty()) return;
    mBuffer.SetQuads(mQuads);
    size_t begin = 0;
    for (const Run &run : mRuns)
    {
        DrawIndices(begin * 6, (run.End - begin) * 6, run.Paint, mToView);
        begin = run.End;
    }
    mQuads.clear();
    mRuns.clear();
}

void Painter::DrawIndices(size_t aFirst, size_t aCount, const Paint &aPaint, const Matrix &aToView)
{
    if (aPaint.Mask == Paint::EMask::BEGIN)
    {
        // First as a picture like others: a mask counts once where its own triangles overlap, and would hide some.
        Paint picture = aPaint;
        picture.Mask = Paint::EMask::NONE;
        DrawIndices(aFirst, aCount, picture, aToView);
    }

    Shader *shader = aPaint.Material ? aPaint.Material->Shader.Get() : nullptr;
    Programs &programs = shader ? shader->Programs() : aPaint.IsDistance ? mDistance : mStandard;
    const uint32_t form =
        uint32_t(aPaint.IsFlat) * Programs::FLAT | uint32_t(aPaint.Mask != Paint::EMask::NONE) * Programs::CUT;
    static const ShaderValues NONE;
    const ShaderValues &own = aPaint.Material ? *aPaint.Material : NONE;

    if (aPaint.Picture) aPaint.Picture->Use(aPaint.NeedsMipmaps);
    else UseWhite(mWhite);
    Mask(aPaint, mHasMasks);
    const ShaderText &text = programs.Text();
    for (size_t pass = 0; pass < text.Passes.size(); ++pass)
    {
        Program &program = programs.Get(pass, form, {&own, &ShaderValues::Global});
        program.Use();
        program.SetPlacement(aToView);
        program.SetValues({&own, &ShaderValues::Global, &text.Defaults});
        Blend(text.Passes[pass].Blend);
        DrawTriangles(aFirst, aCount);
        FrameCost &cost = FrameCost::Now;
        ++cost.DrawCalls;
        cost.Triangles += int32_t(aCount / 3);
        cost.Vertices += int32_t(aCount);
    }
}

void Painter::DrawTriangles(size_t aFirst, size_t aCount)
{
    while (aCount > 0)
    {
        const size_t count = std::min(aCount, mPortionLeft);
        glDrawElements(GL_TRIANGLES, GLsizei(count), GL_UNSIGNED_INT,
                       reinterpret_cast<const void *>(aFirst * sizeof(uint32_t)));
        aFirst += count;
        aCount -= count;
        mPortionLeft -= count;
        if (mPortionLeft > 0) continue;
        glFlush();
        mPortionLeft = mPortion;
    }
}
}
