/*
 * Times how fast text components are rewritten, rebuilt and laid out, each against a bound
 * measured in the same run: plain labels, fewer lines or shorter text. main first sets the
 * standard font and fills one sprite atlas, which the inline pictures need before a line is made.
 * Each comparison then builds its own canvases, hands two pieces of work to Compare and destroys
 * what it built. The exit code is 0 only if all comparisons reached their aims.
 */
#include "client/ui/text/BSAText.h"
#include "client/ui/text/CLInlineText.h"
#include "client/ui/text/ScrollText.h"
#include "client/ui/text/SpriteInfoManager.h"
#include "client/ui/text/SpriteText.h"
#include "engine/core/Files.h"
#include "engine/render/Renderer.h"
#include "engine/scene/Frame.h"
#include "engine/ui/Canvas.h"
#include "support/Compare.h"

using namespace Engine;
using Quillmark::Framework::UI::BSAText;
using Quillmark::UI::ScrollText;

namespace
{
// Filled by main before the first chat is made: AddLine copies its sprites into lines of
// CLInlineText, and SpriteInfoManager is loaded with the same atlas.
SpriteAtlas *emoji;

/// What a line says, around a name, two pictures and a link.
using Wording = std::string (*)(const std::string &aName);

/// Lines of a chat, one below the other.
template <class T>
class Chat
{
public:
    // The lines are made empty and then written in one go, so a finished chat has already been
    // through one Canvas::Update.
    Chat(int aCount, Wording aWording) : mWording(aWording), mCanvas(*SceneObject::Make("Canvas")), mCount(aCount)
    {
        mCanvas.Add<Canvas>();
        for (int i = 0; i < aCount; ++i) AddLine();
        Write();
    }
    ~Chat() { DestroyNow(&mCanvas); }
    Chat(const Chat &) = delete;

    /// Another text in each.
    void Write()
    {
        // The number has five digits each time: 10001 for the first text, 19999 for the 9,999th,
        // 10000 for the next. So all texts are of equal length, and yet a line never gets the one
        // it already holds.
        for (T *line : mLines) line->SetText(mWording("Captain " + std::to_string(10'000 + ++mWritten % 10'000)));
        Canvas::Update();
    }
    /// Other lines in their place.
    void MakeAnew()
    {
        // The exchange empties mLines before the new lines are made. AddLine places a line by the
        // size of mLines, so without this the new ones would start below the old.
        for (T *line : std::exchange(mLines, {})) DestroyNow(&line->Owner());
        for (int i = 0; i < mCount; ++i) AddLine();
        Write();
    }

private:
    void AddLine()
    {
        SceneObject *object = SceneObject::Make("Line", &mCanvas.Transform());
        object->MakeRect().SetSizeDelta({900, 30});
        // Read before the line joins mLines: the first lies at 0, the third at -60.
        object->MakeRect().SetAnchoredPosition({0, -30 * std::ssize(mLines)});
        T *line = mLines.emplace_back(object->Add<T>());
        // Only this type is handed its pictures line by line; for SpriteText, main loads them into
        // SpriteInfoManager.
        if constexpr (std::is_same_v<T, CLInlineText>)
        {
            line->maxSize = {24, 24};
            line->NoImage = false;
            line->sprites = emoji->Sprites;
        }
    }

    const Wording mWording;
    SceneObject &mCanvas;
    const int mCount;
    std::vector<T *> mLines;
    int mWritten = 0;
};

// The bound: the same words without pictures or a link, so that the difference is the cost of the
// markup.
std::string WritePlainly(const std::string &aName)
{
    return aName + " greets all who sail today [the harbour], and brings them gold and rum";
}
std::string WriteInline(const std::string &aName)
{
    return aName + " greets [#smile] all who sail today [-5#the harbour:city_7], and brings [#gold] them gold and rum";
}
std::string WriteSprites(const std::string &aName)
{
    return aName + " greets <quad id=1 /> all who sail today <a=city_7>the harbour</a>, and brings <quad id=2 /> them "
                   "gold and rum";
}

constexpr int LINES = 100;

template <class T>
bool CompareWithLabels(const std::string &aName, Wording aWording)
{
    // Both chats exist before either is timed, so the first filling of the lines is not measured.
    Chat<T> ours(LINES, aWording);
    Chat<Label> plain(LINES, &WritePlainly);
    const bool isWritten = Compare(
        {"a line of " + aName + " written", [&] { ours.Write(); }, "a label", [&] { plain.Write(); }, 2.5, LINES});
    // isWritten stands last so that the second comparison runs even when the first has missed its
    // aim.
    return Compare({"a line of " + aName + " made", [&] { ours.MakeAnew(); }, "a label", [&] { plain.MakeAnew(); }, 2.5,
                    LINES}) &&
           isWritten;
}

/// The same work for each; but the triangles of many leave the processor's caches.
template <class T>
bool CompareCounts(const std::string &aName, Wording aWording)
{
    constexpr int TIMES = 10;
    // Both sides write 1000 texts, in one round of 1000 lines or in ten rounds of 100.
    Chat<T> many(LINES * TIMES, aWording), few(LINES, aWording);
    const auto writeFew = [&]
    {
        for (int i = 0; i < TIMES; ++i) few.Write();
    };
    return Compare(
        {"one of 1000 lines of " + aName, [&] { many.Write(); }, "one of 100", writeFew, 1.6, LINES * TIMES});
}

/// A text that is twice as long may take twice as long, to be read and to be drawn.
template <class T>
bool CompareLengths(const std::string &aPattern)
{
    SceneObject *canvas = SceneObject::Make("Canvas");
    canvas->Add<Canvas>();
    T *line = SceneObject::Make("Line", &canvas->Transform())->Add<T>();
    line->SetCut(false);
    const auto write = [&](const std::string &aText)
    {
        // Emptied first, so that the text that follows is a change even when the same string is
        // written again and again.
        line->SetText("");
        line->SetText(aText);
        Canvas::Update();
    };
    // Ends at the first whole pattern that reaches 10,000: "[#smile]" stops at exactly 10,000
    // characters, "[1#" at 10,002.
    std::string text;
    while (text.size() < 10'000) text += aPattern;
    const std::string twice = text + text;
    const auto writeTwice = [&]
    {
        write(text);
        write(text);
    };
    // Work that grows with the square of the length would take 4 units here against 2 x 1, a ratio
    // of 2 and thus well over 1.3.
    const bool reached =
        Compare({"20,000 characters of \"" + aPattern + "\"", [&] { write(twice); }, "2 x 10,000", writeTwice, 1.3});
    DestroyNow(canvas);
    return reached;
}

/// Frames in which a hundred texts that are too long for their rects, and as many stories, wait for what comes next.
/// The former are drawn a little wider.
bool CompareRest(Surface &aSurface)
{
    // The 50 frames of a round add up to only 5 microseconds of game time.
    constexpr double MOMENT = 1e-7; // so that all go on waiting
    constexpr int FRAMES = 50;
    const Renderer renderer(aSurface);
    // Both pages hold the same labels; only the waiting one also gets a marquee and a story on
    // each line.
    const auto makePage = [](bool aIsWaiting)
    {
        SceneObject *canvas = SceneObject::Make("Canvas");
        canvas->Add<Canvas>();
        for (int i = 0; i < LINES; ++i)
        {
            SceneObject *object = SceneObject::Make("Line", &canvas->Transform());
            auto *label = object->Add<Label>();
            label->SetText(WritePlainly("Ann"));
            label->SetWraps(false);
            label->SetScroll(Vector2(0)); // the same part of it is seen
            if (!aIsWaiting) continue;
            object->Add<ScrollText>();
            auto *story = object->Add<BSAText>();
            story->SetTimeParam(0, 1, 0, 0);
            story->Play(nullptr, nullptr, nullptr, nullptr);
        }
        return canvas;
    };
    SceneObject *waiting = makePage(true), *plain = makePage(false);
    // One page is switched off before the other is switched on, so each side is timed with its own
    // page alone. The switching is part of both sides.
    const auto draw = [&](SceneObject *aPage, SceneObject *aOther)
    {
        aOther->SetActive(false);
        aPage->SetActive(true);
        for (int i = 0; i < FRAMES; ++i)
        {
            Frame::Run(MOMENT);
            aSurface.Present();
        }
    };
    const bool reached = Compare({"a frame with 100 marquees and stories that wait", [&] { draw(waiting, plain); },
                                  "with plain labels", [&] { draw(plain, waiting); }, 1.2, FRAMES});
    DestroyNow(waiting);
    DestroyNow(plain);
    return reached;
}
}

int main()
{
    const auto surface = Surface::Open({.VerticalSync = false});
    auto *font = New<Font>("sans", Files::Read(SAMPLE_CONTENT "/Resources/Fonts/standard.ttf"));
    Font::Standard = font;
    emoji = New<SpriteAtlas>();
    SpriteInfoList &list = *New<SpriteInfoList>();
    for (const char *name : {"smile", "gold"})
    {
        Sprite *sprite = Sprite::Of(New<Texture>(name, Picture(24, 24, Pixel(255))), 100);
        sprite->SetName(name);
        emoji->Sprites.emplace_back(sprite);
        // Read after the sprite was added, so the numbers are 1 for smile and 2 for gold, the ids
        // that WriteSprites asks for.
        const int32_t number = int32_t(emoji->Sprites.size());
        list.list.push_back(std::make_shared<SpriteInfo>(SpriteInfo{number, name, name}));
    }
    SpriteInfoManager::Instance()->LoadFromJson(&list, emoji);

    // From here on &= is used, as it evaluates its right side in any case: a missed aim does not
    // skip the later comparisons.
    bool reached = CompareRest(*surface);
    reached &= CompareWithLabels<CLInlineText>("CLInlineText", &WriteInline);
    reached &= CompareWithLabels<SpriteText>("SpriteText", &WriteSprites);
    reached &= CompareCounts<Label>("Label", &WritePlainly);
    reached &= CompareCounts<CLInlineText>("CLInlineText", &WriteInline);
    reached &= CompareCounts<SpriteText>("SpriteText", &WriteSprites);
    // Unfinished markup as well as whole. A reader that searched to the end of the text from each
    // "[" would need some 50 million steps for 10,000 of them, and four times as many for 20,000.
    for (const char *pattern : {"[", "[1#", "[-1#a]", "[#smile]"}) reached &= CompareLengths<CLInlineText>(pattern);
    for (const char *pattern : {"<a=", "<a=k>", "<a=k>b</a>", "<quad id=1 />"})
        reached &= CompareLengths<SpriteText>(pattern);
    Application::End();
    return reached ? 0 : 1;
}
