/*
 * Flattens the objects below a canvas into a list of elements in drawing order and makes a mesh of
 * it. `Refresh` gathers the list again only when the version of the tree has changed; otherwise it
 * walks the list it has and compares groups, clips, places and looks with what it kept. Elements
 * name their group and clip by number, and these name the one around them in the same way.
 * `Compose` hands everything to the mesh once a step reports a change. `Hit` reads the same list,
 * so its boxes and groups are those of the last `Refresh`.
 */
#include "engine/ui/CanvasContent.h"

#include "engine/core/Type.h"
#include "engine/text/Font.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/LiveGraphic.h"
#include "engine/ui/Masks.h"
#include "engine/ui/ScreenPoint.h"
#include "engine/ui/Veil.h"

#include <algorithm>
#include <cmath>

namespace Engine
{
namespace
{
/// The same for all that can be seen: places are worked out anew whenever something above has moved.
bool IsAsBefore(const CanvasMesh::Way &aLeft, const CanvasMesh::Way &aRight)
{
    // The axes get the tighter limit because they are multiplied by the positions in a mesh: an
    // error of 1e-5 at 100 units from the origin is a shift of 0.001, which is just what the place
    // itself may be off by.
    for (int i = 0; i < 4; ++i)
        if (glm::any(glm::greaterThan(glm::abs(aLeft[i] - aRight[i]), Vector3(i < 3 ? 1e-5f : 1e-3f)))) return false;
    return true;
}

/// The box along the canvas's axes around a rect that is placed on it.
Bounds FindBox(const Rect &aRect, const Matrix &aPlace, CanvasMesh::Box &aBox)
{
    // The rect lies at z = 0 with no depth, so any z in the result comes from the matrix. Callers
    // use that to tell whether it is tilted out of the canvas's plane.
    const Bounds box = Bounds{{aRect.Center(), 0}, {aRect.Size * 0.5f, 0}}.Through(aPlace);
    aBox = {Vector2(box.Center - box.Extents), Vector2(box.Center + box.Extents)};
    return box;
}

/// Some shape, which cuts others.
bool CanMask(const Component &aComponent)
{
    // `Gather` and `GatherBelow` both ask this, so that a mask above a canvas and one inside it
    // count towards the depth by the same rule.
    return aComponent.IsActive() && aComponent.Type().Is(ClassOf<Graphic>()) &&
           !aComponent.Type().Is(ClassOf<LiveGraphic>());
}
}

void CanvasContent::Refresh(Canvas &aCanvas)
{
    const Transform &place = aCanvas.Transform();
    // Groups, clips and elements hold plain pointers into the tree, so this comes before any step
    // that follows them.
    bool isOld = mTreeVersion != place.TreeVersion();
    if (isOld) Gather(aCanvas);

    // A new size of pixels, or an emptied sheet, and all letters are to be drawn anew.
    const int32_t sheet = Font::SheetVersion();
    const float pixelsPerUnit = aCanvas.PixelsPerUnit();
    // Two statements rather than one `||`, since both new values must be kept even when the first
    // has already changed. The sheet's version was read before any mesh is made below, so a change
    // amid that shows in the next `Refresh`.
    const bool isSheetNew = std::exchange(mSheetVersion, sheet) != sheet;
    const bool isScaleNew = std::exchange(mPixelsPerUnit, pixelsPerUnit) != pixelsPerUnit;
    if (isSheetNew || isScaleNew)
        for (const Element &element : mElements)
            if (element.What && element.What->HasLetters()) element.What->mIsMeshOld = true;

    const Matrix fromWorld = place.FromWorld();
    // `|=` runs every step, even when an earlier one has found a change: each also brings its own
    // state up to date, which `Compose` and `Hit` read.
    isOld |= RefreshGroups();
    isOld |= RefreshClips(fromWorld);
    isOld |= RefreshElements(aCanvas, fromWorld);
    isOld |= RefreshOrigin(aCanvas);
    if (isOld || !mMesh.FollowLives(fromWorld)) Compose(aCanvas, fromWorld);
}

void CanvasContent::Gather(Canvas &aCanvas)
{
    mGroups.clear();
    mClips.clear();
    // `mBefore` is empty here, as the end of this method leaves it so; the swap thus empties
    // `mElements` and keeps the old list to take over from. With 80 elements before, room is made
    // for 90.
    mElements.swap(mBefore);
    mElements.reserve(mBefore.size() + mBefore.size() / 8); // there may be some more than in the last frame
    mTreeVersion = aCanvas.Transform().TreeVersion();

    // What holds for the canvas as a whole stands above it.
    std::vector<const SceneObject *> path;
    // The path starts at the parent, because `GatherBelow` looks at the canvas's own object. It is
    // walked from the outermost object down, so that each group and clip comes after the one its
    // `Above` names.
    for (const Transform *above = aCanvas.Transform().Parent(); above; above = above->Parent())
        path.push_back(&above->Owner());
    int32_t group = -1, clip = -1;
    uint8_t depth = 0;
    const Veil *veil = nullptr;
    // Groups and veils are left alone here, so they still reach into a canvas that is sorted
    // alone.
    const auto beginAlone = [&](const Canvas *aOther) // masks don't cut canvases below them that are drawn alone
    {
        if (!aOther || !aOther->IsActive() || !aOther->IsSortedAlone()) return;
        clip = -1;
        depth = 0;
    };
    for (auto object = path.rbegin(); object != path.rend(); ++object)
    {
        beginAlone((*object)->Get<Canvas>());
        if (const auto *own = (*object)->Get<CanvasGroup>(); own && own->IsActive())
        {
            mGroups.push_back({own, group});
            group = int32_t(mGroups.size()) - 1;
        }
        if (const auto *own = (*object)->Get<RectMask>(); own && own->IsActive())
        {
            mClips.push_back({own, clip});
            clip = int32_t(mClips.size()) - 1;
        }
        if (const auto *own = (*object)->Get<Veil>(); own && own->Look) veil = own;
        const auto *mask = (*object)->Get<Mask>();
        const auto hasShape = [&]
        { return std::ranges::any_of((*object)->Components(), [](Component *aOne) { return CanMask(*aOne); }); };
        // A mask without a shape cuts nothing and must not count, or the elements here would ask
        // for a depth that no mask has opened.
        if (mask && mask->IsActive() && hasShape()) ++depth;
    }
    beginAlone(&aCanvas);
    // Lets `GatherBelow` tell this canvas from nested ones; without it the canvas would take
    // itself for a nested one and stop at once.
    mTop = &aCanvas.Owner();
    GatherBelow(aCanvas.Owner(), group, clip, depth, veil);
    std::vector<Element>().swap(mBefore);
}

// Goes over the components twice: first for what holds for the object, then for its graphics, so
// that it doesn't matter whether a group or mask stands before or after a graphic. Its parameters
// are copies, so what is changed here reaches the children but not the siblings.
void CanvasContent::GatherBelow(const SceneObject &aObject, int32_t aGroup, int32_t aClip, uint8_t aDepth,
                                const Veil *aVeil)
{
    const RectMask *clip = nullptr;
    const Mask *mask = nullptr;
    const int32_t groupAbove = aGroup;
    const std::vector<Component *> &components = aObject.Components();
    for (size_t i = 1; i < components.size(); ++i) // the first is the transform
    {
        Component *component = components[i];
        const Class &type = component->Type();
        if (type.Is(ClassOf<Graphic>())) continue;
        if (type.Is(ClassOf<Veil>()) && static_cast<Veil *>(component)->Look) aVeil = static_cast<Veil *>(component);
        if (!component->IsActive()) continue;
        if (type.Is(ClassOf<Canvas>()) && &aObject != mTop)
        {
            auto *nested = static_cast<Canvas *>(component);
            // A nested canvas takes one place in the order and gathers what is on and below it by
            // itself, hence the return. One that is sorted alone gets no place here at all.
            if (!nested->IsSortedAlone())
                mElements.push_back({nullptr, nested, groupAbove, aClip, EMask::NONE, aDepth});
            return;
        }
        if (type.Is(ClassOf<RectMask>())) clip = static_cast<RectMask *>(component);
        else if (type.Is(ClassOf<Mask>())) mask = static_cast<Mask *>(component);
        else if (type.Is(ClassOf<CanvasGroup>()))
        {
            mGroups.push_back({static_cast<CanvasGroup *>(component), aGroup});
            aGroup = int32_t(mGroups.size()) - 1;
        }
    }
    Graphic *shape = nullptr; // the mask's: it cuts all that comes after it
    const uint8_t depth = aDepth;
    for (size_t i = 1; i < components.size(); ++i)
    {
        Component *component = components[i];
        if (!component->IsActive() || !component->Type().Is(ClassOf<Graphic>())) continue;
        auto *graphic = static_cast<Graphic *>(component);
        // Only the first graphic that can mask becomes the shape. It begins the mask at the depth
        // around it, and later graphics of the object and all children lie one deeper: with a
        // depth of 1 around it, the shape has 1 and the rest 2.
        const bool isShape = mask && !shape && CanMask(*graphic);
        const EMask use = !isShape ? EMask::NONE : mask->ShowsGraphic() ? EMask::BEGIN : EMask::BEGIN_UNSEEN;
        Element &element = mElements.emplace_back(Element{graphic, nullptr, aGroup, aClip, use, aDepth});
        element.IsLive = component->Type().Is(ClassOf<LiveGraphic>());
        // Most others stay where they are when one comes or goes.
        if (graphic->mElement < mBefore.size())
            if (const Element &before = mBefore[graphic->mElement]; before.What == graphic)
            {
                // With these taken over, `RefreshElements` finds a graphic that has stayed put
                // unchanged. The old number may belong to another canvas or an older list, so it
                // counts only if the same graphic is found there; the old pointers are compared,
                // never followed.
                element.Version = before.Version;
                element.ToCanvas = before.ToCanvas;
                element.Box = before.Box;
                element.LiesFlat = before.LiesFlat;
            }
        graphic->mElement = uint32_t(mElements.size()) - 1;
        const Ref<Material> veil = aVeil && aVeil->HoldsFor(*graphic) ? aVeil->Look : nullptr;
        const bool isNew = std::exchange(graphic->mVeil, veil) != veil;
        if (isNew && graphic->Material()) graphic->MarkMesh(); // some make their triangles for their own material
        if (!isShape) continue;
        shape = graphic;
        ++aDepth;
    }

    // The clip holds for the children only; graphics on the object of the `RectMask` itself stay
    // under the clip above, unlike with a group, which holds for them too.
    int32_t childClip = aClip;
    if (clip)
    {
        mClips.push_back({clip, aClip});
        childClip = int32_t(mClips.size()) - 1;
    }
    for (const Transform *child : aObject.Transform().Children())
        if (child->Owner().Active()) GatherBelow(child->Owner(), aGroup, childClip, aDepth, aVeil);
    // Closes the mask after everything that it cuts, with the same shape and the depth at which it
    // began.
    if (shape) mElements.push_back({shape, nullptr, aGroup, aClip, EMask::END, depth});
}

// One pass is enough, since the group above stands earlier in the list and is up to date already.
// Alphas multiply: 0.5 inside 0.5 gives 0.25, unless the inner group ignores those above.
bool CanvasContent::RefreshGroups()
{
    bool isOld = false;
    for (Group &group : mGroups)
    {
        const bool hasAbove = group.Above >= 0 && !group.What->IgnoresGroupsAbove;
        const Group *above = hasAbove ? &mGroups[size_t(group.Above)] : nullptr;
        const float alpha = group.What->Alpha * (above ? above->Alpha : 1);
        isOld |= std::exchange(group.Alpha, alpha) != alpha;
        // Not reported as a change, because it doesn't alter the mesh: `Hit` reads it from here.
        group.BlocksPointers = group.What->BlocksPointers && (!above || above->BlocksPointers);
    }
    return isOld;
}

bool CanvasContent::RefreshClips(const Matrix &aFromWorld)
{
    bool isOld = false;
    for (Clip &clip : mClips)
    {
        CanvasMesh::Box box;
        FindBox(clip.What->Rect().Rect(), aFromWorld * clip.What->Transform().ToWorld(), box);
        if (clip.Above >= 0) box = box.Within(mClips[size_t(clip.Above)].Box);
        // The comparison is with the box last stored, not with that of the last frame, so a slow
        // drift adds up until it passes this limit and is taken over.
        constexpr float ROUNDING = 1e-3f;
        if (glm::distance(box.Min, clip.Box.Min) < ROUNDING && glm::distance(box.Max, clip.Box.Max) < ROUNDING)
            continue;
        clip.Box = box;
        isOld = true;
    }
    return isOld;
}

bool CanvasContent::RefreshElements(Canvas &aCanvas, const Matrix &aFromWorld)
{
    const uint32_t canvasVersion = aCanvas.Transform().Version();
    const bool hasMoved = std::exchange(mCanvasVersion, canvasVersion) != canvasVersion;
    bool isOld = false;
    for (Element &element : mElements)
    {
        if (!element.What) continue;
        Graphic &graphic = *element.What;
        const Transform &place = graphic.Transform();
        const bool isMeshOld = graphic.mIsMeshOld;
        if (isMeshOld) graphic.MakeMesh();
        const uint32_t version = place.Version();
        // When the canvas has moved, the `||` skips the exchange, which is why the version is
        // stored once more below.
        const bool mayHaveMoved = hasMoved || std::exchange(element.Version, version) != version;
        if (mayHaveMoved || isMeshOld)
        {
            element.Version = version;
            const Matrix toCanvas = aFromWorld * place.ToWorld();
            const CanvasMesh::Way way(toCanvas);
            const bool isAsBefore = IsAsBefore(way, element.ToCanvas);
            if (!isAsBefore) element.ToCanvas = way;
            if (!isAsBefore || isMeshOld)
            {
                const Bounds box = FindBox(graphic.Rect().Rect(), toCanvas, element.Box);
                constexpr float UNSEEN = 0.05f;
                // Flatness counts the farthest point from the plane: a centre at 0.02 with extents
                // of 0.02 reaches 0.04 and is flat, while 0.03 and 0.03 reach 0.06 and are not.
                // What isn't flat is batched as if it covered everything, and `Hit` doesn't rely
                // on its box.
                element.LiesFlat = std::abs(box.Center.z) + box.Extents.z < UNSEEN;
                isOld |= !element.IsLive;
            }
        }
        isOld |= std::exchange(element.IsMaskable, graphic.IsMaskable) != graphic.IsMaskable;
        // The exchange stands first so that the mark is cleared for live graphics too. They are
        // asked for their colour whenever they are drawn, so the mesh need not be put together for
        // it.
        isOld |= std::exchange(graphic.mIsLookOld, false) && !element.IsLive;
    }
    return isOld;
}

bool CanvasContent::RefreshOrigin(const Canvas &aCanvas)
{
    const Canvas &outermost = aCanvas.Outermost();
    const Vector2 place = outermost.Transform().PointFromWorld(aCanvas.Transform().Position());
    const Vector2 origin = (outermost.Owner().MakeRect().Size() * 0.5f + place) * mPixelsPerUnit;
    // Only the part of a pixel counts. From 100 to 103.01 the rest is 0.01, so letters still sit
    // on whole pixels and the old origin stays; from 100 to 100.4 it is 0.4, and they must be
    // placed anew.
    const Vector2 moved = glm::abs(origin - mOrigin - glm::round(origin - mOrigin));
    constexpr float UNSEEN = 0.02f;
    if (moved.x < UNSEEN && moved.y < UNSEEN) return false;
    mOrigin = origin;
    return std::ranges::any_of(mElements,
                               [](const Element &aElement) { return aElement.What && aElement.What->HasLetters(); });
}

const CanvasContent::Element *CanvasContent::FindScrolled(const Graphic &aGraphic) const
{
    // A carrier named by the guise goes before the graphic itself. Whichever it is, it needs a
    // scroll and a place in this canvas's list.
    if (!aGraphic.mGuise) return nullptr;
    const Graphic *other = aGraphic.mGuise->Carrier.Get(), *carrier = other ? other : &aGraphic;
    if (!carrier->Scroll() || carrier->mElement >= mElements.size()) return nullptr;
    const Element &element = mElements[carrier->mElement];
    return element.What == carrier ? &element : nullptr; // otherwise the number is another canvas's
}

void CanvasContent::Compose(const Canvas &aCanvas, const Matrix &aFromWorld)
{
    const Camera *camera = aCanvas.SeenBy();
    // Seen straight, live graphics can be given a room in the canvas's plane. Otherwise they get
    // none, and count as covering everything.
    const bool isSeenStraight =
        aCanvas.Outermost().Mode != Canvas::EMode::WORLD && !(camera && camera->HasPerspective());
    mMesh.Begin(mPixelsPerUnit, mOrigin);
    for (const Element &element : mElements)
    {
        if (element.Nested)
        {
            mMesh.Add(*element.Nested);
            continue;
        }
        const bool isCut = element.IsMaskable && element.Clip >= 0, isMask = element.Mask != EMask::NONE;
        Graphic &graphic = *element.What;
        const CanvasMesh::Box *clip = isCut ? &mClips[size_t(element.Clip)].Box : nullptr;
        const float alpha = element.Group >= 0 ? mGroups[size_t(element.Group)].Alpha : 1;
        // What can't be masked is drawn at depth 0, as if no mask were around it. The shape of a
        // mask keeps its depth in any case, so that its beginning and end match.
        const uint8_t depth = element.IsMaskable || isMask ? element.Depth : uint8_t(0);
        if (element.IsLive)
        {
            mMesh.Add(
                {static_cast<LiveGraphic *>(element.What), alpha, depth, clip ? std::optional(*clip) : std::nullopt},
                isSeenStraight ? &aFromWorld : nullptr);
            continue;
        }
        const Element *scrolled = FindScrolled(graphic);
        CanvasMesh::Box window;
        // Scrolled graphics are cut to the carrier's rect as well, or they would show outside it
        // once moved. The mesh is given a pointer to `window`, which therefore lives outside the
        // lambda.
        if (scrolled) window = clip ? scrolled->Box.Within(*clip) : scrolled->Box;
        const auto add = [&](const UIMesh &aMesh, Texture *aPicture)
        {
            mMesh.Add({.What = graphic,
                       .Mesh = aMesh,
                       .Picture = aPicture,
                       .ToCanvas = element.ToCanvas,
                       .Scroll = scrolled ? *scrolled->What->Scroll() : Vector2(0),
                       .Alpha = alpha,
                       .Mask = element.Mask,
                       .Depth = depth,
                       .LiesFlat = element.LiesFlat,
                       .Clip = scrolled ? &window : clip});
        };
        // The end of a mask comes through here as well and adds the shape's mesh a second time.
        add(graphic.mMesh, graphic.Picture());
        if (isMask) continue; // further layers of a mask cut nothing
        for (const Graphic::Layer &layer : graphic.Layers()) add(layer.Mesh, layer.Picture.Get());
    }
    mMesh.End();
}

void CanvasContent::Hit(const Canvas &aCanvas, const Vector2 &aScreenPoint, std::vector<Graphic *> &aHits) const
{
    const Camera *camera = aCanvas.SeenBy();
    Vector2 point;
    // A point that can't be brought onto the canvas's rect ends the search for nested canvases
    // too.
    if (!ScreenPoint::ToRect(aCanvas.Owner().MakeRect(), aScreenPoint, camera, point)) return;
    const bool takesPointers = aCanvas.TakesPointers();
    // Climbs to the root of the tree, past the canvas, and asks every active filter on the way.
    const auto isLetThrough = [&](const Graphic &aGraphic)
    {
        bool isCut = aGraphic.IsMaskable; // by masks further up
        for (const Transform *above = &aGraphic.Transform(); above; above = above->Parent())
        {
            const std::vector<Component *> components = above->Owner().Components(); // filters may change the list
            bool isAlone = false;
            for (Component *component : components)
            {
                if (!component->IsActive()) continue;
                if (component->Is(ClassOf<Canvas>())) isAlone |= static_cast<Canvas *>(component)->IsSortedAlone();
                const auto *filter = dynamic_cast<IPointerFilter *>(component);
                const bool counts = filter && (isCut || !filter->IsMask());
                if (counts && !filter->LetsThrough(aScreenPoint, camera)) return false;
            }
            // Changed only after the whole object has been asked: masks beside a canvas that is
            // sorted alone still count, those further up don't. Filters that aren't masks count
            // all the way up.
            isCut &= !isAlone;
        }
        return true;
    };
    for (const Element &element : mElements)
    {
        // Nested canvases are asked even if this one takes no pointers; they decide that for
        // themselves. Doing it at their place in the list keeps the hits in drawing order.
        if (element.Nested) element.Nested->Content().Hit(*element.Nested, aScreenPoint, aHits);
        if (!element.What || !takesPointers || element.Mask == EMask::END) continue;
        Graphic &graphic = *element.What;
        // The cheap tests stand first, and the climb through the filters and the graphic's own
        // test come last. The box is in the canvas's plane, so it can rule out only what lies
        // flat.
        if (!graphic.IsTarget || (element.LiesFlat && !element.Box.Has(point))) continue;
        if (element.Group >= 0 && !mGroups[size_t(element.Group)].BlocksPointers) continue;
        if (!ScreenPoint::IsIn(graphic.Rect(), aScreenPoint, camera) || !isLetThrough(graphic)) continue;
        if (graphic.IsHit(aScreenPoint, camera)) aHits.push_back(&graphic);
    }
}
}
