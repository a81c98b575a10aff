/*
 * Keeps the lists of active drawables, packs their drawing order into one number, and counts how
 * many show each material. That count decides whether a drawable may change its material or needs
 * a copy, so materials must be exchanged through the setter.
 */
#include "engine/render/Drawable.h"

#include "engine/core/Describe.h"
#include "engine/scene/SceneObject.h"

namespace Engine
{
static const auto description = Describe<Drawable, Component>("Engine.Drawable")
                                    .Members<&Drawable::Order>()
                                    .Property<&Drawable::Material, &Drawable::SetMaterial>()
                                    .Derived<&Drawable::OwnMaterial>()
                                    .Property<&Drawable::SortingLayer, &Drawable::SetSortingLayer>()
                                    .Derived<&Drawable::Bounds>();

static std::vector<Drawable *> things, screens;

const std::vector<Drawable *> &Drawable::Active(bool aForScreens) { return aForScreens ? screens : things; }

// Compared from the top bit down: clear or solid, 15 bits of layer, 32 of order, 16 of queue.
// Flipping the order's sign bit makes negative ones sort first: -1 becomes 0x7fffffff, 0 becomes
// 0x80000000. Layers above 32767 would wrap around.
static constexpr uint64_t ToRank(int32_t aLayer, int32_t aOrder, int32_t aQueue)
{
    const bool isClear = aQueue > Material::LAST_SOLID_QUEUE;
    return uint64_t(isClear) << 63 | uint64_t(aLayer & 0x7fff) << 48 | uint64_t(uint32_t(aOrder) ^ 0x80000000) << 16 |
           uint16_t(aQueue);
}

constinit const uint64_t Drawable::USUAL_RANK = ToRank(0, 0, Material::CLEAR_QUEUE);

uint64_t Drawable::Rank() const
{
    const Engine::Material *material = Material();
    const int32_t usual = UsualQueue();
    return ToRank(mLayer.Rank(), Order, material ? material->DrawnQueue(usual) : usual);
}

void Drawable::SetMaterial(Engine::Material *aMaterial)
{
    // Setting the same material again leaves its count as it was.
    if (Engine::Material *before = Material()) --before->mUsers;
    if (aMaterial) ++aMaterial->mUsers;
    mMaterial = aMaterial;
}

Material *Drawable::OwnMaterial()
{
    Engine::Material *shown = Material();
    // What a copy has begun with belongs to its object, and stays as it is: scripts put it back after a hit.
    const bool isOwn = shown && (shown->mOwner == this || (shown->mUsers == 1 && shown->mOwner != &Owner()));
    // A material made for this drawable is its own, as is one that nobody else shows, unless it
    // belongs to the object; shared ones are copied in any case.
    if (isOwn && !shown->IsShared()) return shown;
    const Kept<Engine::Material> own = Engine::Material::MakeOwn(shown, *this);
    if (!own->Name().ends_with("(Instance)")) own->SetName(own->Name() + " (Instance)");
    SetMaterial(own.Get());
    return own.Get();
}

void Drawable::OnEnd()
{
    Component::OnEnd();
    // Gives the use back, so that a last remaining user counts as the only one.
    SetMaterial(nullptr);
}

Vector3 Drawable::Place() const { return Transform().Position(); }

Reception Drawable::Reception() const { return {.Layer = Transform().Layer()}; }

void Drawable::OnEnable()
{
    auto &active = IsForScreens() ? screens : things;
    mPlace = active.size();
    active.push_back(this);
}

void Drawable::OnDisable()
{
    auto &active = IsForScreens() ? screens : things;
    // The last one fills the gap, so removal takes no search but changes the order: A, B, C
    // without A is C, B. `IsForScreens` must answer as it did in `OnEnable`, or `mPlace` points
    // into the wrong list.
    active[mPlace] = active.back();
    active[mPlace]->mPlace = mPlace;
    active.pop_back();
}
}
