/*
 * Shows marked-up text as rows of text and image views and lays these out. RefreshView parses the
 * text, cuts it with one PieceCutter shared by all elements, and fills a view for each piece or
 * image. For the layout, Measure breaks the children into rows, Fit derives the size from them and
 * Arrange places them. Rows are thus worked out twice, by the cutter and by BreakRows, and both
 * must agree on row width, spacing and rounding. Changes from outside lead to a delayed refresh,
 * and mIsOld remembers one that is due while the object is inactive.
 */
#include "client/ui/text/QMRichText.h"

#include "client/assets/AssetMgr.h"
#include "client/config/AppConfig.h"
#include "client/ui/text/PieceCutter.h"
#include "client/ui/text/RichTextUtils.h"
#include "client/ui/widgets/UIAlphaBatchCtrl.h"
#include "engine/core/Describe.h"
#include "engine/scene/Routines.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Shadow.h"

#include <algorithm>
#include <cmath>

using namespace Engine;
using Quillmark::AssetManager::AssetReference;
using Quillmark::Framework::AssetManager::AssetMgr;
using Quillmark::Framework::Config::AppConfig;

namespace Quillmark::Framework::UI
{
static const auto description =
    Describe<QMRichText, LayoutGroup>("Quillmark.Framework.UI.QMRichText")
        .Members<&QMRichText::mText, &QMRichText::mWidth, &QMRichText::mHeight, &QMRichText::mWidthMode,
                 &QMRichText::mHeightMode, &QMRichText::mFont, &QMRichText::mFontSize, &QMRichText::mSpacingX,
                 &QMRichText::mSpacingY>()
        .Alias<&QMRichText::mWidth>("Width")
        .Alias<&QMRichText::mHeight>("Height")
        .Alias<&QMRichText::mFontSize>("FontSize")
        .Alias<&QMRichText::mSpacingX>("SpacingX")
        .Alias<&QMRichText::mSpacingY>("SpacingY")
        .Derived<&QMRichText::WidthModeIndex, &QMRichText::SetWidthModeIndex>()
        .Derived<&QMRichText::HeightModeIndex, &QMRichText::SetHeightModeIndex>()
        .Derived<&QMRichText::Font, &QMRichText::SetFont>()
        .Derived<&QMRichText::Text, &QMRichText::SetText>()
        .Derived<&QMRichText::MaxWidth>()
        .Derived<&QMRichText::minWidth>()
        .Derived<&QMRichText::minHeight>()
        .Derived<&QMRichText::IsCenterAlign>()
        .Derived<&QMRichText::IsRightAlign>()
        .Derived<&QMRichText::IsMiddleAlign>()
        .Derived<&QMRichText::IsLowerAlign>()
        .Members<&QMRichText::RefreshView, &QMRichText::GetFont, &QMRichText::RegisterClickHandler,
                 &QMRichText::UnRegisterClickHanlder, &QMRichText::UnAllRegisterClickHandler, &QMRichText::assetRef,
                 &QMRichText::WidthModeFix, &QMRichText::WidthModeAudoFit, &QMRichText::WidthModeSingleLine,
                 &QMRichText::HeightModeFix, &QMRichText::HeightModeAudoFit, &QMRichText::HeightModeOverride>();

/// What separates words; the setting is read once.
static const std::string &SplitChar()
{
    static const std::string separators = AppConfig::Get<&AppConfig::UIConf>().QMRichTextSplitChar;
    return separators;
}

void QMRichText::SetText(const std::string &aText)
{
    if (Store(mText, aText)) RefreshView();
}

/// The modes are bits.
static int32_t ModeOf(int32_t aIndex)
{
    // Index 0 gives 1, 1 gives 2 and 2 gives 4. Others throw before the caller assigns anything,
    // so the mode stays as it was.
    if (aIndex >= 0 && aIndex <= 2) return 1 << aIndex;
    throw std::out_of_range("there are the modes 0 to 2, and no " + std::to_string(aIndex));
}

void QMRichText::SetWidthModeIndex(int32_t aIndex) { mWidthMode = ModeOf(aIndex); }

void QMRichText::SetHeightModeIndex(int32_t aIndex)
{
    mHeightMode = ModeOf(aIndex);
    ShowBackground();
}

void QMRichText::ShowBackground() const
{
    // The background shows only where the height is fixed. As long as no mode is set, the image is
    // left as it is.
    if (auto *image = Owner().Get<Image>(); image && mHeightMode) image->SetEnabled(mHeightMode == HeightModeFix);
}

Font *QMRichText::GetFont(const std::string &aFontName) const
{
    if (!aFontName.empty()) return AssetMgr::GetAssetFont(aFontName, nullptr);
    return (mFont ? mFont : Font::Standard).Get();
}

Vector2 QMRichText::Spacing() const
{
    // Spacings go into the sums that decide where rows break. With one that is not a number, no
    // comparison would hold any more, so such values count as 0.
    const auto finite = [](float aSpacing) { return std::isfinite(aSpacing) ? aSpacing : 0; };
    return {finite(mSpacingX), finite(mSpacingY)};
}

void QMRichText::RefreshView()
{
    // This refresh makes a waiting one needless. Clearing the number also lets RefreshSoon start a
    // new one.
    Stop(std::exchange(mLater, 0));
    // An inactive object only notes that it is out of date, and OnEnable catches up.
    mIsOld = !IsActive();
    if (mIsOld) return;
    // Must be known before any text is cut, as ShowText puts it into the styles. Measure compares
    // it later to notice another scale.
    mPixelsPerUnit = Canvas::PixelsPerUnitAt(Owner());
    // One cutter serves all elements, so that a text goes on in the row where the text or image
    // before it ended. Blanks are kept for lower alignment, where BreakRows starts from the end
    // and may break elsewhere.
    PieceCutter cutter(RowWidth(), Spacing().x, Wraps() ? SplitChar() : std::string_view(), IsLowerAlign());
    LabelElements elements;
    mParser.Parse(mText, elements);
    auto *fade = Owner().GetAbove<UIAlphaBatchCtrl>();
    if (fade && !fade->IsActive()) fade = nullptr;
    mViews.Begin(Transform());
    for (const auto &element : elements)
    {
        // Replaces the alpha of the element's own colour, so views made during a fade start out at
        // its current state. The outline's colour is not touched.
        if (fade) element->Color.a = fade->ShownAlpha();
        const bool isText = element->ElementType() == Define::LabelElementType::Text;
        if (isText) ShowText(static_cast<LabelElementText &>(*element), cutter);
        else ShowImage(static_cast<LabelElementImage &>(*element), cutter);
    }
    mViews.End();
    if (fade) fade->CollectAlphaComp();
    mMaxWidth = elements.empty() ? 0 : PaddingBefore(0) + cutter.Widest();
    Layout::Arrange(Rect());
}

void QMRichText::ForgetListeners()
{
    if (!mClickHandler) return;
    mClickHandler = nullptr;
    // The views still hold the handler that ShowText and ShowImage gave them, and lose it in the
    // next refresh. The mark makes OnEnable do that if it comes before the delayed call.
    mIsOld = true;
    CallLater(Bind(this, &QMRichText::RefreshView), 0);
}

void QMRichText::RefreshSoon()
{
    // While one is waiting, further requests add nothing and don't put it off: many changes within
    // a tenth of a second cost one refresh.
    if (!mLater) mLater = Routines::Start(*this, RefreshLater(), true);
}

Routine QMRichText::RefreshLater()
{
    co_await RealSeconds(0.1);
    RefreshView();
}

/// Writes only what is new, so that all that follows from it can stay.
static void SetSize(UIPart &aView, const Vector2 &aSize)
{
    if (aView.Rect().Size() != aSize) aView.Rect().SetSize(aSize);
}

void QMRichText::ShowText(const LabelElementText &aElement, PieceCutter &aCutter)
{
    // Sizes of 0 or less, which include those that couldn't be read, fall back to that of the
    // widget.
    const int32_t wanted = aElement.Size > 0 ? aElement.Size : mFontSize;
    TextStyle style{.Font = GetFont(aElement.FontName), .Style = aElement.FontStyle, .Color = aElement.Color};
    style.Size = std::clamp(float(wanted), 1.0f, ViewElementText::LARGEST);
    style.Largest = ViewElementText::LARGEST;
    // The cutter needs the letters in one uncut line, as it makes the rows itself.
    style.Wraps = style.IsCut = false;
    style.PixelsPerUnit = mPixelsPerUnit;
    for (const SplitTextInfo &piece : aCutter.Cut(aElement.Content, style))
    {
        ViewElementText &view = mViews.NextText();
        view.SetFont(style.Font.Get());
        view.SetSize(style.Size);
        view.SetStyle(style.Style);
        view.SetColor(style.Color);
        view.SetText(piece.Content);
        SetSize(view, {piece.Width, piece.Height});

        const bool isSeen = !piece.Content.empty();
        // Blank pieces between words can be pressed like the words, but those that merely fill a
        // row can't.
        view.IsTarget = isSeen && !aElement.Params.empty();
        view.SetClickHandler(view.IsTarget ? mClickHandler : nullptr, view.IsTarget ? aElement.Params : std::string());
        // A view may still have an outline from earlier use. It is switched off rather than
        // removed, and a new one is added only when wanted.
        auto *outline = view.Owner().Get<Outline>();
        if (!outline && aElement.IsSetOutline) outline = view.Owner().Add<Outline>();
        if (outline) outline->SetEnabled(aElement.IsSetOutline);
        // Can't be null here: where an outline is wanted and none was found, one has just been
        // added.
        if (aElement.IsSetOutline) outline->SetColor(aElement.OutlineColor);

        if (!isSeen || aElement.Type != Define::TextTypeUnderline)
        {
            mViews.TakeUnderline(view);
            continue;
        }
        Image &line = mViews.Underline(view);
        line.IsTarget = false;
        line.SetColor(style.Color);
        // At 2.6 pixels per unit this gives 3 / 2.6, or about 1.15 units, which is 3 pixels. Below
        // half a pixel per unit it is still one: at 0.4, 1 / 0.4 = 2.5 units.
        const float thickness = std::max(std::round(mPixelsPerUnit), 1.0f) / mPixelsPerUnit; // of whole pixels
        SetSize(line, {piece.Width, thickness});
        line.Rect().SetAnchoredPosition({0, -piece.Height / 2});
    }
}

void QMRichText::ShowImage(const LabelElementImage &aElement, PieceCutter &aCutter)
{
    ViewElementImage &view = mViews.NextImage();
    view.SetColor(aElement.Color);
    // Takes away the picture of an earlier use before the path is applied.
    view.SetSprite(nullptr);
    RichTextUtils::SetSprite(&view, aElement.Path);
    constexpr float WHOLE = 100, MOST = 20; // times `WHOLE`: larger ones could hide the screen
    // Negative scales are let through, as they mirror the picture. Sizes below start at 0 instead:
    // 0.3 becomes 30 units, and 50 is held at 2000.
    const Vector2 scale = glm::clamp(Vector2(aElement.ScaleX, aElement.ScaleY), -MOST, MOST);
    view.Transform().SetLocalScale({scale, 1});
    SetSize(view, WHOLE * glm::clamp(Vector2(aElement.SizeX, aElement.SizeY), 0.0f, MOST));
    view.IsTarget = !aElement.Params.empty();
    view.SetClickHandler(view.IsTarget ? mClickHandler : nullptr, aElement.Params);
    // Tells the cutter what the image takes from the row, so that the next text is cut for the
    // rest. The scale doesn't count.
    aCutter.Take(view.Rect().Size().x);
}

void QMRichText::OnCreate()
{
    LayoutGroup::OnCreate();
    ShowBackground();
}

void QMRichText::OnEnable()
{
    LayoutGroup::OnEnable();
    if (mIsOld) RefreshView();
}

void QMRichText::OnResized()
{
    // Sizes set by Fit are not news and must not lead to another refresh, or each refresh could
    // bring about the next. mGivenSize thus holds the last size that came from elsewhere.
    LayoutGroup::OnResized();
    // A group above may want another size again and again.
    if (!mIsFitting && Store(mGivenSize, Rect().Size())) RefreshSoon();
}

void QMRichText::OnDestroy()
{
    mViews.Clear();
    mClickHandler = nullptr;
    if (!assetRef) return;
    // The asset has to be fetched and destroyed before its reference goes back to the pool, where
    // it may serve others. Shared assets stay.
    if (Object *asset = assetRef->Asset(); asset && !asset->IsShared()) Destroy(asset);
    AssetReference::Pool->Restore(std::exchange(assetRef, nullptr));
}

void QMRichText::Measure(int32_t aAxis)
{
    LayoutGroup::Measure(aAxis);
    if (mPixelsPerUnit != Canvas::PixelsPerUnitAt(Owner())) RefreshSoon(); // letters have other widths now
    BreakRows();
}

/// The blank between two words, or what fills a row in place of one.
static bool IsGap(const RectTransform &aChild)
{
    const auto *text = aChild.Owner().Get<ViewElementText>();
    return text && (text->Text() == " " || text->Text().empty());
}

void QMRichText::BreakRows()
{
    mRows.clear();
    // Where the text's end lies at the bottom, rows fill from there.
    const bool isLower = IsLowerAlign(), wraps = Wraps();
    const size_t count = Children().size();
    const Vector2 spacing = Spacing();
    for (size_t step = 0; step < count; ++step)
    {
        const size_t i = isLower ? count - 1 - step : step;
        const RectTransform &child = *Children()[i];
        const float width = WidthOf(child);
        const bool isGap = isLower && IsGap(child); // a gap stays with the word before it
        // Going backwards, a gap comes up before the word it follows. It joins the row only if
        // that word fits too, otherwise both move to the row above.
        const float withWord = width + (isGap && i > 0 ? spacing.x + WidthOf(*Children()[i - 1]) : 0);
        const float before = mRows.empty() || mRows.back().Width <= 0 ? 0 : mRows.back().Width + spacing.x;
        const bool isFitting = !wraps || before <= 0 || before + withWord <= RowWidth() + PieceCutter::ROUNDING;
        const bool isNew = mRows.empty() || !isFitting;
        if (isNew) mRows.push_back({i, i + 1});
        Row &row = mRows.back();
        // Children are added in front or behind, depending on the direction, so both ends are
        // widened.
        row.Begin = std::min(row.Begin, i);
        row.End = std::max(row.End, i + 1);
        row.Height = std::max(row.Height, child.Size().y);
        // Such a gap ends an upper row and must not count. With rows of 100, no spacing and widths
        // of 60, 5 and 50, the last word has its row, the gap opens another with width 0, and the
        // first word makes that 60.
        if (isGap && isNew && step > 0) continue;
        row.Width = (isNew ? 0 : before) + width;
    }
    if (isLower) std::ranges::reverse(mRows);

    mContent = {};
    for (Row &row : mRows)
    {
        const bool isLast = &row == &mRows.back();
        row.HasEndGap = !isLast && row.End - row.Begin > 1 && IsGap(*Children()[row.End - 1]);
        // Going forwards, the gap was counted, so it is taken off again with its spacing: 60 + 2 +
        // 5 becomes 60. Centred and right-aligned rows then line up by their words.
        if (row.HasEndGap && !isLower) row.Width -= WidthOf(*Children()[row.End - 1]) + spacing.x;
        mContent = {std::max(mContent.x, row.Width), mContent.y + row.Height + (isLast ? 0 : spacing.y)};
    }
}

float QMRichText::WidthOf(const RectTransform &aChild) const
{
    // A child counts for no more than a whole row, as in PieceCutter::Take. BreakRows and Arrange
    // both ask here, so rows are placed as they were measured.
    return std::min(aChild.Size().x, std::max(RowWidth(), 0.0f));
}

void QMRichText::Fit(int32_t aAxis)
{
    const bool isFixed =
        aAxis == 0 ? mWidthMode == WidthModeFix : (mHeightMode & (HeightModeFix | HeightModeOverride)) != 0;
    Vector2 size = Rect().Size();
    size[aAxis] = std::max(0.0f, isFixed ? float(aAxis == 0 ? mWidth : mHeight) : mContent[aAxis] + PaddingOf(aAxis));
    // Setting the size can call OnResized, which must know that it comes from here. The former
    // value is put back, so nested calls don't clear the mark too early.
    const bool wasFitting = std::exchange(mIsFitting, true);
    if (size != Rect().Size()) Rect().SetSize(size);
    mIsFitting = wasFitting;
    SetWish(aAxis, {size[aAxis], -1, -1});
}

void QMRichText::Arrange(int32_t aAxis)
{
    const Vector2 spacing = Spacing();
    float top = StartOf(1, mContent.y);
    for (size_t i = 0; i < mRows.size(); ++i) // hooks of a resized child may bring about other rows
    {
        // A copy, as placing a child may rebuild mRows and leave a reference dangling. The number
        // of children is asked for again at each step for the same reason.
        const Row row = mRows[i];
        float left = StartOf(0, row.Width);
        for (size_t j = row.Begin; j < std::min(row.End, Children().size()); ++j)
        {
            RectTransform &child = *Children()[j];
            const float width = WidthOf(child), height = child.Size().y;
            // Moved back by its own width, the gap doesn't stick out of the row. After a word from
            // 0 to 60 with a spacing of 2, a gap of 5 lies from 57 to 62.
            const bool isEndGap = row.HasEndGap && j + 1 == row.End; // lies behind the last word
            // Across, children follow each other from the row's start. Down, each is centred in
            // its row: a height of 20 in a row of 30 starts 5 below the top.
            if (aAxis == 0) Place(child, 0, isEndGap ? left - width : left, width);
            else Place(child, 1, top + (row.Height - height) / 2, height);
            left += width + spacing.x;
        }
        top += row.Height + spacing.y;
    }
}
}
