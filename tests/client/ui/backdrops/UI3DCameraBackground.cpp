/*
 * Gives a camera a background by script and looks at two corners of the screen after each change,
 * while a green sprite in the middle has to stay in front. The component keeps its state from step
 * to step, so their order matters.
 */
#include "client/ui/backdrops/UI3DCameraBackground.h"

#include "engine/render/PixelTexture.h"
#include "tests/client/ui/ScriptDesk.h"
#include "tests/support/Console.h"

using namespace Engine;
using Quillmark::UI::UI3DCameraBackground;

class CameraBackgrounds : public ScriptDesk
{
};

TEST_F(CameraBackgrounds, LieBehindAllThatTheCameraDraws)
{
    mSurface->Resize(40, 20);
    Camera *camera = AddCamera();
    AddSprite({0, 0, 0}, GREEN, 4);
    // As wide and high as the picture, whatever the camera sees.
    Material *material = MaterialOf(R"(
        #pragma vertex
        void main() { Place(); gl_Position = vec4(position.xy, 0, 1); }
        #pragma fragment
        void main() { result = texture(_MainTex, uv); })");
    Picture picture(2, 2, RED);
    picture.At(0, 0) = BLUE; // the texture's own origin
    auto *texture = New<PixelTexture>("harbour", picture);
    // Unsmoothed, each quarter of the picture keeps its pure colour.
    texture->IsSmooth = false;
    Keep(texture);
    Lua().Globals().Set("camera", camera);
    Lua().Globals().Set("material", material);
    Lua().Globals().Set("texture", texture);

    Run("back = camera.Owner:Add(Quillmark.UI.UI3DCameraBackground)");
    {
        // Without a material the calls log this line and show nothing.
        const ExpectedLine line("需要先设定backgroundMat!");
        Run("back:SetBackgroundSize(-1, 1, 1, -1) back:SetBackgroundTex(texture) back:SetBackgroundTex(nil)");
    }
    const auto expect = [this](Pixel aUpperLeft, Pixel aLowerRight, const char *aWhen)
    {
        const Picture seen = Draw();
        // Rows count from below, so 18 of 20 is near the top.
        EXPECT_EQ(seen.At(1, 18), aUpperLeft) << aWhen;
        EXPECT_EQ(seen.At(38, 1), aLowerRight) << aWhen;
        EXPECT_EQ(seen.At(20, 10), GREEN) << aWhen;
    };
    expect(BLACK, BLACK, "nothing yet");
    Run(R"lua(
        back.backgroundMat = material
        back:SetBackgroundTex(texture)
        back:SetBackgroundSize(-1, 1, 1, -1))lua");
    expect(BLUE, RED, "the first corner above");
    // The numbers are left, top, right and bottom from -1 to 1, as the shader takes positions
    // unchanged. A right edge at 0 is the middle of the screen.
    Run("back:SetBackgroundSize(-1, 1, 0, -1)");
    expect(BLUE, BLACK, "the left half alone");
    Run("back:SetBackgroundTex(nil)");
    expect(BLACK, BLACK, "taken away");
    // No texture is given anew, yet the earlier one comes back.
    Run("back:SetBackgroundSize(-1, 1, 1, -1) back:SetPostEffect()");
    expect(BLUE, RED, "there again");
    Run("material:Destroy()");
    expect(BLACK, BLACK, "without its material");
    Run("back:Clear() back:Destroy()");
    expect(BLACK, BLACK, "gone");
}
