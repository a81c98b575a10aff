/*
 * Shows text in which links are blue and bracketed and emoji stand as pictures, some of them
 * animated. SetVerticesDirty rebuilds everything: WriteLinks rewrites mText and notes where each
 * link stands, FindEmoji searches the result and lists pictures and moving emoji, and Show gets
 * text and pictures. The Move routine then sleeps until a frame is due and has Update change it,
 * while OnPointerClick looks among the links that the last rebuild noted. The remaining functions
 * work on strings or labels handed to them.
 */
#include "client/ui/text/SpriteText.h"

#include "client/core/EnvPath.h"
#include "client/ui/text/NextPlace.h"
#include "client/ui/text/SpriteInfoManager.h"
#include "engine/coding/ParseNumber.h"
#include "engine/core/Describe.h"
#include "engine/core/Time.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Masks.h"

#include <algorithm>

using namespace Engine;
using Quillmark::Framework::Enviornment::Replaced;

static const auto description =
    Describe<SpriteText, InlineLabel>("SpriteText")
        .Members<&SpriteText::SetVerticesDirty, &SpriteText::Update, &SpriteText::imageSize,
                 &SpriteText::imageOffsetY>()
        .Derived<&SpriteText::LinkEvent, &SpriteText::SetHrefClickEvent>("hrefClickEvent")
        .Members<&SpriteText::SetHrefClickEvent, &SpriteText::RegisterHrefEvent, &SpriteText::GetSpriteByName,
                 &SpriteText::GetTextNoHref, &SpriteText::ReplaceRichText, &SpriteText::ReplaceSpaceKey,
                 &SpriteText::TextLineFeed>();

namespace
{
/// "<a=key>shown</a>"
struct Href
{
    size_t Begin, End;
    std::string_view Key, Shown;
};

/// Calls the function for each link, in order.
template <class F>
void EachHref(std::string_view aText, F &&aFunction)
{
    constexpr std::string_view OPEN = "<a=", CLOSE = "</a>";
    NextPlace stop(aText, "> \t\n\v\f\r");
    // Ends the search early: behind the last closing tag no link can be complete, so openings
    // there aren't tried one by one.
    const size_t lastClose = aText.rfind(CLOSE);
    if (lastClose == aText.npos) return;
    for (size_t begin = aText.find(OPEN); begin < lastClose;)
    {
        // In the example at Href, the key goes from 3 up to 6, what is shown from 7 up to 12, and
        // the link ends at 16.
        const size_t key = begin + OPEN.size(), end = stop.From(key);
        if (end >= lastClose) return; // what begins further on isn't closed either
        const size_t shown = end + 1;
        // Without a key, or with a blank or line break in it, this is no link, but one may open
        // further inside.
        if (end == key || aText[end] != '>')
        {
            begin = aText.find(OPEN, begin + 1);
            continue;
        }
        // Found for certain, as the last closing tag lies behind the key's end.
        const size_t close = aText.find(CLOSE, shown);
        aFunction(Href{begin, close + CLOSE.size(), aText.substr(key, end - key), aText.substr(shown, close - shown)});
        begin = aText.find(OPEN, close + CLOSE.size());
    }
}

/// "<quad id=3 size=32 />"
struct Emoji
{
    size_t Begin;
    std::string_view Id, Size;
};

/// A number as the tags have it: "32", "1.5", ".5%". Takes it from the text's beginning; empty if there is none.
std::string_view TakeNumber(std::string_view &aText)
{
    const auto digits = [&](size_t aFrom)
    { return std::min(aText.find_first_not_of("0123456789", aFrom), aText.size()); };
    // "1.5" stops at 1, then takes the point because a digit follows; in "5." the point is left to
    // the caller, whose tag then doesn't match.
    size_t end = digits(0);
    if (end < aText.size() && aText[end] == '.')
        if (const size_t more = digits(end + 1); more > end + 1) end = more;
    if (end > 0 && end < aText.size() && aText[end] == '%') ++end;
    const std::string_view number = aText.substr(0, end);
    aText.remove_prefix(end);
    return number;
}

bool Take(std::string_view &aText, std::string_view aWord)
{
    if (!aText.starts_with(aWord)) return false;
    aText.remove_prefix(aWord.size());
    return true;
}

template <class F>
void EachEmoji(std::string_view aText, F &&aFunction)
{
    constexpr std::string_view OPEN = "<quad id=";
    for (size_t begin = aText.find(OPEN); begin != aText.npos; begin = aText.find(OPEN, begin + 1))
    {
        std::string_view rest = aText.substr(begin + OPEN.size());
        Emoji emoji{begin, TakeNumber(rest), {}};
        if (emoji.Id.empty()) continue;
        if (Take(rest, " size="))
        {
            emoji.Size = TakeNumber(rest);
            if (emoji.Size.empty()) continue;
        }
        // The tag must end exactly like this; with other blanks or attributes it is passed over.
        if (rest.starts_with(" />")) aFunction(emoji);
    }
}

/// 0 if it is no whole number.
int32_t ToWhole(std::string_view aText) { return ParseNumber<int32_t>(aText).value_or(0); }

/// No mask, group or edge of the screen hides all of it.
bool IsSeen(const Image &aImage)
{
    const Engine::Rect &rect = aImage.Rect().Rect();
    const Bounds box{{rect.Center(), 0}, {rect.Size * 0.5f, 0}};
    // Two boxes overlap if their centres are closer than half of both sizes together: an image 20
    // wide and a frame 100 wide meet below 60. Touching edges don't count.
    const auto isIn = [&](SceneObject &aObject)
    {
        const Engine::Rect &frame = aObject.MakeRect().Rect();
        const Bounds here = box.Through(aObject.Transform().FromWorld() * aImage.Transform().ToWorld());
        const Vector2 apart = glm::abs(Vector2(here.Center) - frame.Center());
        const Vector2 reach = Vector2(here.Extents) + frame.Size * 0.5f;
        return apart.x < reach.x && apart.y < reach.y;
    };
    for (const Transform *above = aImage.Transform().Parent(); above; above = above->Parent())
    {
        SceneObject &object = above->Owner();
        if (const auto *group = object.Get<CanvasGroup>(); group && group->IsActive() && group->Alpha <= 0)
            return false;
        const auto *mask = object.Get<RectMask>();
        const auto *canvas = object.Get<Canvas>();
        // The outermost canvas stands for the screen's edges, unless it is placed in the world.
        const bool isScreen = canvas && !canvas->Above() && canvas->Mode != Canvas::EMode::WORLD;
        if (((mask && mask->IsActive()) || isScreen) && !isIn(object)) return false;
    }
    return true;
}
}

void SpriteText::SetText(const std::string &aText)
{
    if (Store(mText, aText)) SetVerticesDirty();
}

void SpriteText::SetVerticesDirty()
{
    MarkMesh();
    const std::string text = WriteLinks();
    // Emptied before FindEmoji fills it again, as its entries are numbers of pictures in the list
    // that is being replaced.
    mMoving.clear();
    // Emoji are found in the text with its links rewritten, so that their places fit what is
    // shown. While switched off there are no pictures; OnEnable rebuilds them.
    Show(text, IsActive() ? FindEmoji(text) : std::vector<Picture>());
    Stop(std::exchange(mMove, 0));
    if (!mMoving.empty()) mMove = Start(Move());
}

void SpriteText::OnEnable()
{
    InlineLabel::OnEnable();
    SetVerticesDirty(); // other emoji may be known by now
}

std::string SpriteText::WriteLinks()
{
    mLinks.clear();
    std::string text;
    size_t last = 0;
    EachHref(mText,
             [&](const Href &aHref)
             {
                 text.append(mText, last, aHref.Begin - last);
                 // Moved on even for a link that shows nothing, which thus drops out of the text.
                 last = aHref.End;
                 if (aHref.Shown.empty()) return;
                 text += "<color=blue>";
                 // The range holds the brackets but not the colour tags: a link that begins the
                 // text and shows "shown" has 12 up to 19.
                 const size_t begin = text.size();
                 text.append("[").append(aHref.Shown).append("]");
                 mLinks.push_back({{begin, text.size()}, Markup::Written(aHref.Key), Markup::Written(aHref.Shown)});
                 text += "</color>";
             });
    return text.append(mText, last);
}

std::vector<SpriteText::Picture> SpriteText::FindEmoji(const std::string &aText)
{
    std::vector<Picture> pictures;
    std::string unknown;
    EachEmoji(aText,
              [&](const Emoji &aEmoji)
              {
                  Picture &picture = pictures.emplace_back(Picture{aEmoji.Begin});
                  // A size that is no whole number, such as "1.5", counts as 0 here, like "0"
                  // itself.
                  if (!aEmoji.Size.empty() && ToWhole(aEmoji.Size) == 0) picture.Size = Vector2(0);
                  const SpriteInfoManager &table = *SpriteInfoManager::Instance();
                  const std::shared_ptr<SpriteInfo> info = table.GetSpriteInfoByID(ToWhole(aEmoji.Id));
                  // An unknown emoji still has its entry, without a sprite, so the list stays in
                  // step with the tags.
                  if (info) picture.Sprite = table.GetSprite(info->name);
                  else if (unknown.empty()) unknown = aEmoji.Id.substr(0, 20);
                  // The picture is kept by its number, as the list may move in memory while it
                  // grows.
                  if (info && info->count > 1) mMoving.push_back({pictures.size() - 1, info, 1, Time::Now()});
              });
    if (!unknown.empty()) Console::Warn("no sprite info:" + unknown); // once for all, as players may write many
    return pictures;
}

Routine SpriteText::Move()
{
    while (!mMoving.empty())
    {
        double next = std::numeric_limits<double>::infinity();
        // With intervals of 0.2 and 0.5 it wakes at 0.2, 0.4 and 0.5. The list isn't empty here,
        // so there is a time to wait for.
        for (const Moving &moving : mMoving) next = std::min(next, moving.Since + moving.Info->interval);
        co_await Seconds(next - Time::Now());
        Update();
    }
}

void SpriteText::Update()
{
    const double now = Time::Now();
    for (Moving &moving : mMoving)
    {
        const SpriteInfo &info = *moving.Info;
        if (now - moving.Since + Time::TOLERANCE < info.interval) continue;
        // Set before the image is looked at: otherwise a hidden emoji would stay due, and Move
        // would wake for it without a pause.
        moving.Since = now;
        Image *image = ImageOf(moving.Picture);
        // Hidden ones keep their frame and go on from it once they are seen again.
        if (!image || !IsSeen(*image)) continue;
        if (moving.Frame < info.count) ++moving.Frame;
        else if (info.loop) moving.Frame = 1;
        if (Sprite *sprite = GetSpriteByName(info.FrameName(moving.Frame))) image->SetSprite(sprite);
    }
    // One that doesn't loop leaves after its last frame, and Move ends when none are left. The
    // count is asked again because the data is shared with the table and may have changed.
    std::erase_if(mMoving, [](const Moving &aMoving)
                  { return aMoving.Info->count < 2 || (!aMoving.Info->loop && aMoving.Frame >= aMoving.Info->count); });
}

void SpriteText::OnPointerClick(PointerEvent &aEvent)
{
    Vector2 point;
    if (!FindPoint(aEvent.Position, aEvent.Camera.Get(), point)) return;
    const Link *link = FindAt(Layout(), mLinks, point);
    const std::shared_ptr<HrefClickEvent> event = mLinkEvent; // listeners may put another in its place
    if (link && event) event->Raise(link->Key, link->Value);
}

Sprite *SpriteText::GetSpriteByName(const std::string &aName)
{
    return SpriteInfoManager::Instance()->GetSprite(aName);
}

std::string SpriteText::GetTextNoHref(const std::string &aText)
{
    std::string text;
    size_t last = 0;
    EachHref(aText,
             [&](const Href &aHref)
             {
                 // Unlike WriteLinks, this adds neither brackets nor colour to what is shown.
                 text.append(aText, last, aHref.Begin - last).append(aHref.Shown);
                 last = aHref.End;
             });
    return text.append(aText, last);
}

std::string SpriteText::ReplaceRichText(const std::string &aText)
{
    constexpr std::string_view COLOR = "<color=";
    std::string colorless;
    NextPlace stop(aText, ">\n");
    size_t last = 0;
    for (size_t begin = aText.find(COLOR); begin != aText.npos;)
    {
        const size_t value = begin + COLOR.size(); // of one character at least, whatever that is
        // The end is looked for from the value's second character, so a ">" that comes first
        // belongs to the value. A line break before the end means that this is no tag.
        const size_t end = value < aText.size() && aText[value] != '\n' ? stop.From(value + 1) : aText.npos;
        const bool isTag = end != aText.npos && aText[end] == '>';
        if (isTag)
        {
            colorless.append(aText, last, begin - last);
            last = end + 1;
        }
        begin = aText.find(COLOR, isTag ? last : begin + 1);
    }
    colorless.append(aText, last);

    // Nothing takes their place: two lines, "one" and "two", become "onetwo".
    for (const char *tag : {"</color>", "<b>", "</b>", "<i>", "</i>", "\n", "\t", "\r"})
        colorless = Replaced(colorless, tag, "");
    return colorless;
}

// The no-break space looks like a blank, but lines don't break at it.
std::string SpriteText::ReplaceSpaceKey(const std::string &aText) { return Replaced(aText, " ", "\u00a0"); }

void SpriteText::TextLineFeed(Label *aLabel, float aWidth)
{
    if (!aLabel) return;
    std::string text = aLabel->Text();
    TextStyle style;
    style.Font = aLabel->Font();
    style.Size = aLabel->Size();
    // Tags are measured as letters and nothing wraps, so the widths add up along one single row.
    style.HasMarkup = style.Wraps = style.IsCut = false;
    TextLayout layout;
    layout.Set(text, style, {});
    float width = 0;
    // Puts in one break at most: with letters 10 wide and a width of 35, the sum is 40 at the
    // fourth, which then starts the second line. A text that fits isn't set again.
    for (const TextLayout::Character &character : layout.Characters())
        if ((width += character.Width) > aWidth)
        {
            text.insert(character.Byte, "\n");
            return aLabel->SetText(text);
        }
}
