#pragma once

#include "client/assets/manager/AssetReference.h"
#include "client/ui/text/Parser.h"
#include "client/ui/text/ViewStock.h"
#include "engine/scene/IReused.h"
#include "engine/ui/LayoutGroup.h"

namespace Quillmark::Framework::UI
{
class PieceCutter;

/// Shows texts and pictures in rows, as the markup that `Parser` reads describes them; some can be pressed. It takes
/// the size that its modes give it.
class QMRichText : public Engine::LayoutGroup, public Engine::IReused
{
public:
    std::string mText;
    const std::string &Text() const { return mText; }
    /// Shown at once; while the object is switched off, as soon as it is on again.
    void SetText(const std::string &aText);
    /// After other settings, which alone change nothing.
    void RefreshView();

    /// Rows are no longer than that, with the padding.
    int32_t mWidth = 100;
    int32_t mHeight = 100;
    /// By number: that width; that at most; or all in one row.
    int32_t WidthModeIndex() const { return IndexOf(mWidthMode); }
    void SetWidthModeIndex(int32_t aIndex);
    /// By number: that height; as high as its rows; or that height without the picture on its own object.
    int32_t HeightModeIndex() const { return IndexOf(mHeightMode); }
    void SetHeightModeIndex(int32_t aIndex);

    static constexpr int32_t WidthModeFix = 1, WidthModeAudoFit = 2, WidthModeSingleLine = 4;
    static constexpr int32_t HeightModeFix = 1, HeightModeAudoFit = 2, HeightModeOverride = 4;
    /// What the numbers stand for. As long as nobody sets them, all is in one row, and it fits that.
    int32_t mWidthMode = 0, mHeightMode = 0;

    /// For texts that don't name their own; none is the standard one.
    Engine::Ref<Engine::Font> mFont;
    int32_t mFontSize = 16;
    /// By the file's name; without one, that of the widget.
    Engine::Font *GetFont(const std::string &aFontName) const;
    Engine::Font *Font() const { return GetFont({}); }
    void SetFont(Engine::Font *aFont) { mFont = aFont; }
    /// Between neighbours, and between rows.
    float mSpacingX = 0, mSpacingY = 1;

    /// How far the longest row reached when the text was cut.
    float MaxWidth() const { return mMaxWidth; }
    float minWidth() const { return Rect().Size().x; }
    float minHeight() const { return Rect().Size().y; }
    bool IsCenterAlign() const { return AlignmentAlong(0) == 0.5f; }
    bool IsRightAlign() const { return AlignmentAlong(0) == 1; }
    bool IsMiddleAlign() const { return AlignmentAlong(1) == 0.5f; }
    bool IsLowerAlign() const { return AlignmentAlong(1) == 1; }

    /// Called with the "params" of what was pressed. Texts that are there already don't know of it.
    void RegisterClickHandler(const LuaIntegration::ActionString &aHandler) { mClickHandler += aHandler; }
    void UnRegisterClickHanlder(const LuaIntegration::ActionString &aHandler) { mClickHandler -= aHandler; }
    void UnAllRegisterClickHandler() { mClickHandler = nullptr; }
    /// Texts that are there already learn of the next ones with the next frame.
    void ForgetListeners() override;

    /// Something that ends with it.
    Quillmark::AssetManager::AssetReferencePtr assetRef;

    void OnCreate() override;
    void OnEnable() override;
    void OnStart() override { RefreshView(); }
    void OnResized() override;
    void OnDestroy() override;

    void Measure(int32_t aAxis) override;
    void Fit(int32_t aAxis) override;
    void Arrange(int32_t aAxis) override;

private:
    /// From one child up to another.
    struct Row
    {
        size_t Begin, End;
        float Width = 0, Height = 0;
        bool HasEndGap = false; // a blank at its end, which takes no room
    };

    static int32_t IndexOf(int32_t aMode) { return aMode / 2; }
    bool Wraps() const { return mWidthMode == WidthModeFix || mWidthMode == WidthModeAudoFit; }
    float RowWidth() const { return float(mWidth) - PaddingOf(0); }
    Engine::Vector2 Spacing() const;

    void RefreshSoon();
    Engine::Routine RefreshLater();
    void ShowText(const LabelElementText &aElement, PieceCutter &aCutter);
    void ShowImage(const LabelElementImage &aElement, PieceCutter &aCutter);
    void ShowBackground() const;
    float WidthOf(const Engine::RectTransform &aChild) const;
    void BreakRows();

    LuaIntegration::ActionString mClickHandler;
    Parser mParser;
    ViewStock mViews;
    std::vector<Row> mRows;
    Engine::Vector2 mContent{}; // of all rows, without the padding
    float mMaxWidth = 0;
    float mPixelsPerUnit = 1; // those for which the text was cut
    bool mIsOld = false;      // it couldn't be shown while it was switched off
    bool mIsFitting = false;
    Engine::Vector2 mGivenSize{}; // the last one that others have given it
    int64_t mLater = 0;
};
}
