/*
 * Draws life bars of four kinds and judges them by the pixels and frame costs that come out. The
 * fixture holds a packed sample game; a bar is loaded from it by kind, copied onto the canvas and
 * handed to both the test and its Lua scripts. The tests then set values, draw, and read colour
 * changes along one row or gaps along another. New bars appear at the same place, so the loops
 * over kinds destroy a bar before making one of the next kind.
 */
#include "client/ui/widgets/SectionedBar.h"

#include "client/assets/AssetMgr.h"
#include "client/core/EnvPath.h"
#include "engine/render/FrameCost.h"
#include "engine/ui/Veil.h"
#include "tests/client/assets/Shop.h"
#include "tests/client/ui/ScriptDesk.h"
#include "tests/support/Console.h"

#include <cmath>
#include <limits>

using namespace Engine;
using namespace Quillmark::Framework::AssetManager;
using Quillmark::Framework::Enviornment::EnvPath;
using Quillmark::Framework::UI::SectionedBar;

namespace
{
// The names steer the set-up: a leading "shaded" selects a shader path or a material, the ending
// "Mesh" leaves out the sprites and the magic shield, and the last word is the component's type.
constexpr const char *KINDS[] = {"Lifebar", "LifebarMesh", "shaded Lifebar", "shaded LifebarMesh"};
bool IsMesh(const std::string &aKind) { return aKind.ends_with("Mesh"); }

/// A packed game with the sample's own looks of life bars, and a template for each kind.
class Sample : public Shop
{
public:
    Sample()
    {
        const std::string folder = "Assets/GameResources/UI/Bar/";
        Content content;
        for (const std::string name :
             {"bar.png", "bar.png.settings", "lifebar.shader", "lifebarmesh.shader", "lifebarmesh.mat"})
        {
            const Bytes file = Files::Read(Source("content/" + folder + name));
            // The keys leave out the "Assets/GameResources/" that stands in front when the same
            // files are loaded.
            content["UI/Bar/" + name] = {file.begin(), file.end()};
        }
        for (const std::string kind : KINDS)
        {
            std::string fields;
            if (!IsMesh(kind))
                for (const auto &[field, sprite] : {std::pair("mBloodSprite", "blood"),
                                                    {"mFallSprite", "fall"},
                                                    {"mShieldSprite", "shield"},
                                                    {"mMagicShieldSprite", "magicShield"}})
                    fields += ", \"" + std::string(field) + "\": \"" + folder + "bar.png[" + sprite + "]\"";
            else if (kind.starts_with("shaded")) fields = ", \"mMaterialTemplete\": \"" + folder + "lifebarmesh.mat\"";
            // The type is what follows the last space: "shaded Lifebar" has it at 6 and gives
            // "Lifebar". Without a space rfind gives npos, and npos + 1 wraps to 0, which keeps
            // the whole name.
            content["UI/" + kind + ".objtpl"] =
                R"({ "rect": { "AnchorMin": [0, 0], "AnchorMax": [0, 0], "Pivot": [0, 0], "SizeDelta": [200, 20] },
                     "components": [{ "type": "Quillmark.Framework.UI.)" +
                kind.substr(kind.rfind(' ') + 1) + '"' + fields + "}] }";
        }
        Pack(content);
        Begin();
        AssetMgr::addAssetRef = [](const auto &aReference) { AssetReference::Pool->Restore(aReference); };
    }
    // The hook and the shader path are static and would outlast this object, so both are cleared
    // for whatever test comes next.
    ~Sample() override
    {
        AssetMgr::addAssetRef = nullptr;
        EnvPath::LifeBarShaderPath = "";
    }
    // GoogleTest leaves this pure virtual; an empty one lets the sample be a plain member of
    // another fixture.
    void TestBody() override {}
};

/// A bar along the bottom of the screen, from its left to pixel 200.
class LifeBars : public ScriptDesk
{
protected:
    // Sets the shader path before it loads and copies the template of a kind. The caller has to
    // destroy the owner. The Lua global "bar" means the bar made last.
    SectionedBar *Make(const std::string &aKind)
    {
        const std::string path = aKind.starts_with("shaded") ? "UI/Bar/lifebar.shader" : "";
        Run("local paths = Quillmark.Framework.Enviornment "
            "paths.EnvPath.LifeBarShaderPath = paths.EnvPathString.From('" +
            path + "')");
        const auto found = AssetMgr::Instance->LoadAssetSync("Assets/GameResources/UI/" + aKind + ".objtpl",
                                                             AssetLoadPriority::Normal);
        auto *bar =
            SceneObject::Copy(dynamic_cast<SceneObject &>(*found->Asset()), &mCanvas->Transform())->Get<SectionedBar>();
        AssetMgr::Instance->RuntimeResStore()->RemoveUnusedAssets(0); // what it shows stays
        Lua().Globals().Set("bar", bar);
        return bar;
    }
    /// The pixels of a row at which another colour begins.
    static std::vector<int> Ends(const Picture &aPicture, int aRow = 1)
    {
        std::vector<int> ends;
        // Goes on to 400 so that the end at 200, where the bar meets the background, is found too.
        // Channels count to 255, so a threshold of 40 passes over faint blending.
        for (int x = 1; x < 400; ++x)
            if (glm::distance(Vector4(aPicture.At(x, aRow)), Vector4(aPicture.At(x - 1, aRow))) > 40) ends.push_back(x);
        return ends;
    }
    /// The middles of gaps at the top of a bar of one colour.
    static std::vector<float> Gaps(const Picture &aPicture)
    {
        // Pixels count by the share of green they lost against pixel 3. A gap smeared over pixels
        // 19 and 20 with losses of 0.8 and 0.2 lies at 0.8 * 19.5 + 0.2 * 20.5 = 19.7. It is
        // stored at the first solid pixel after it, so a loss running on to pixel 199 is no gap.
        std::vector<float> gaps;
        float missing = 0, sum = 0;
        for (int x = 0; x < 200; ++x)
        {
            const float gone = 1 - float(aPicture.At(x, 18).g) / float(aPicture.At(3, 18).g);
            if (gone > 0.02f) missing += gone, sum += gone * (float(x) + 0.5f);
            else if (missing > 0) gaps.push_back(std::exchange(sum, 0) / std::exchange(missing, 0));
        }
        return gaps;
    }

    const Sample mSample;
};
}

TEST_F(LifeBars, ShowTheirValuesOneAfterTheOther)
{
    constexpr float NO_NUMBER = std::numeric_limits<float>::quiet_NaN();
    // Ends are pixels of a bar 200 wide: 0.5, 0.2, 0.1 and 0.1 end at 100, 140, 160 and 180. When
    // the sum is over 1, life gives way: a shield of 0.25 leaves it 0.75, hence 150, and the fall
    // finds no room. Negative values and NaN count as 0.
    const struct
    {
        float Life, Shield, Magic, Fall;
        std::vector<int> Ends;
    } cases[] = {
        {1, 0, 0, 0, {200}},
        {0.5f, 0.2f, 0.1f, 0.1f, {100, 140, 160, 180}},
        {0.3f, 0, 0, 0.5f, {60, 160}},
        {0.5f, 0.3f, 0, 0.1f, {100, 160, 180}},
        {1, 0.25f, 0, 0.1f, {150, 200}}, // a shield over the end of a whole life
        {0.9f, 0.4f, 0.9f, 0, {80, 200}},
        {-1, 0, 0, 7, {200}},
        {NO_NUMBER, 0.5f, 0, NO_NUMBER, {100}},
        {0, 0, 0, 0, {}},
    };
    const Kept<Material> other = Engine::Keep(Material::Of(nullptr)); // as in a grey group: it knows no bars
    for (const std::string kind : KINDS)
    {
        SectionedBar *bar = Make(kind);
        auto *veil = bar->Owner().Add<Veil>();
        bar->SetSectionCount(1);
        for (const auto &[life, shield, magic, fall, ends] : cases)
        {
            if (magic > 0 && IsMesh(kind)) continue;
            // The case before left the other material on, which would veil this first drawing too.
            veil->Show(nullptr);
            Lua().Globals().Set("magic", magic);
            bar->SetLifeVaule(life);
            bar->SetShieldValue(shield);
            bar->SetFallVaule(fall);
            if (!IsMesh(kind)) Run("bar:SetMagicShieldValue(magic)");
            EXPECT_EQ(Ends(Draw()), ends) << kind << ": " << life << ", " << shield << ", " << magic << ", " << fall;
            veil->Show(other.Get());
            EXPECT_EQ(Ends(Draw()), ends) << kind << " in a grey group";
        }
        DestroyNow(&bar->Owner());
    }
}

TEST_F(LifeBars, AreCutIntoEqualSections)
{
    // Step is the bar plus two splits, shared among the sections, and First is one split less: 10
    // sections with splits of 1 give (200 + 2) / 10 = 20.2 and 19.2. Two sections have a single
    // gap, so their step doesn't matter.
    const struct
    {
        int32_t Sections;
        float Width, First, Step;
    } cases[] = {{10, 1, 19.2f, 20.2f}, {7, 1, 27.9f, 28.9f}, {3, 2, 66, 68},
                 {2, 30, 100, 0},       {1, 1, 0, 0},         {9, 0, 0, 0}};
    for (const std::string kind : KINDS)
    {
        SectionedBar *bar = Make(kind);
        Run("bar:SetShieldValue(0) bar:SetFallVaule(0) bar:SetLifeVaule(1)");
        if (!IsMesh(kind)) Run("bar:SetMagicShieldValue(0)");
        const auto gaps = [&](int32_t aSections, float aWidth)
        {
            bar->SetSectionCount(aSections);
            bar->SetSectionSplitWidth(aWidth);
            return Gaps(Draw());
        };
        for (const auto &[sections, width, first, step] : cases)
        {
            const std::vector<float> found = gaps(sections, width);
            ASSERT_EQ(found.size(), width > 0 ? sections - 1 : 0) << kind << " of " << sections;
            for (size_t i = 0; i < found.size(); ++i)
                EXPECT_NEAR(found[i], first + step * float(i), 1) << kind << " of " << sections;
        }
        // Besides senseless counts and widths there is {200, 1}: 199 splits of 1 would leave a
        // single pixel for 200 sections. Such a pair must bring the message and an uncut bar, and
        // must not spoil the valid pair set after it.
        const std::pair<int32_t, float> bad[] = {{0, 1},   {-3, 1},    {200, 1}, {2'000'000'000, 0},
                                                 {10, -1}, {3, 1e30f}, {3, NAN}};
        for (const auto &[sections, width] : bad)
        {
            const ExpectedLine line("SectionCount[" + std::to_string(sections) + "] invalid !");
            EXPECT_EQ(gaps(sections, width).size(), 0u) << kind << " of " << sections;
            EXPECT_EQ(Ends(Draw()), std::vector{200}) << "it is still there";
            bar->SetSectionCount(5);
            bar->SetSectionSplitWidth(1);
            EXPECT_EQ(Gaps(Draw()).size(), 4u);
        }
        DestroyNow(&bar->Owner());
    }
}

TEST_F(LifeBars, ShowWhatIsSetAtOnceAndWhatIsWrittenWhenRebuilt)
{
    for (const std::string kind : KINDS)
    {
        SectionedBar *bar = Make(kind);
        const auto end = [&](const char *aScript)
        {
            Run(aScript);
            const std::vector<int> ends = Ends(Draw());
            return ends.empty() ? 0 : ends.front();
        };
        Run("bar:SetSectionCount(1) bar:SetShieldValue(0) bar:SetFallVaule(0)");
        if (!IsMesh(kind)) Run("bar:SetMagicShieldValue(0)");
        EXPECT_EQ(end("bar:SetLifeVaule(0.5)"), 100) << kind;
        // Writing the field leaves the drawing at 100 until Rebuild() takes it to 0.25 * 200 = 50.
        // The narrower rect then gives 0.25 * 100 = 25 without another call.
        EXPECT_EQ(end("bar.BloodValue = 0.25"), 100) << kind;
        EXPECT_EQ(end("bar:Rebuild()"), 50) << kind;
        EXPECT_EQ(end("bar.Rect.SizeDelta = Engine.Vector2(100, 20)"), 25) << kind;
        EXPECT_EQ(end("bar.Material = nil bar:SetLifeVaule(1)"), 100) << kind << " without its shader";

        const auto light = [&](const char *aScript)
        {
            Run(aScript);
            return glm::length(Vector3(Draw().At(50, 10)));
        };
        const float whole = light("");
        EXPECT_EQ(light("bar.Transparency = 0.005"), whole) << "nobody could see that";
        EXPECT_LT(light("bar.Transparency = 0.5"), whole * 0.8f) << kind;
        EXPECT_NEAR(bar->Transparency(), 0.5f, 1e-3);
        DestroyNow(&bar->Owner());
    }
    // Declared before the sum of 1 as well, so that HasCome() can show that it passes silently.
    // The second call adds up to 1.1, so its last part is cut off at 200 instead of 220.
    const ExpectedLine line("The all value can't bigger than 1.");
    Make("LifebarMesh");
    Run("bar:SetValueInfo(0.7, 0.2, 0.1) bar:SetSectionCount(1)"); // that is 1
    EXPECT_FALSE(line.HasCome());
    Run("bar:SetValueInfo(0.5, 0.4, 0.2)");
    EXPECT_EQ(Ends(Draw()), (std::vector{100, 180, 200}));
}

TEST_F(LifeBars, ShareADrawCallAndCostNothingAtRest)
{
    for (const std::string kind : {"Lifebar", "LifebarMesh"})
    {
        std::vector<SectionedBar *> bars;
        for (int i = 0; i < 15; ++i)
        {
            bars.push_back(Make(kind));
            // Steps of 25 keep bars 20 pixels high apart, and the last one, at (182, 350), still
            // ends within 400 pixels.
            bars.back()->Rect().SetAnchoredPosition({i * 13, i * 25});
        }
        Draw();
        for (SectionedBar *bar : bars) bar->SetLifeVaule(0.1f);
        Draw();
        EXPECT_EQ(FrameCost::Last.DrawCalls, 1) << kind;
        // The value is the one already set, so this frame must upload nothing.
        for (SectionedBar *bar : bars) bar->SetLifeVaule(0.1f); // as scripts do it
        Draw();
        EXPECT_EQ(FrameCost::Last.Uploaded, 0) << kind;
        for (SectionedBar *bar : bars) DestroyNow(&bar->Owner());
    }
}
