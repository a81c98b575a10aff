#include "engine/render/Drawable.h"

#include "engine/core/Describe.h"
#include "engine/scene/Transform.h"

namespace Engine
{
static const auto description = Describe<Drawable, Component>("Engine.Drawable")
                                    .Members<&Drawable::Material, &Drawable::Order>()
                                    .Property<&Drawable::SortingLayer, &Drawable::SetSortingLayer>()
                                    .Derived<&Drawable::Bounds>();

static std::vector<Drawable *> active;

const std::vector<Drawable *> &Drawable::Active() { return active; }

uint64_t Drawable::Rank() const
{
    const Engine::Material *material = Material.Get();
    const int32_t queue = material ? material->DrawnQueue() : 3000;
    return uint64_t(mLayer.Rank()) << 48 | uint64_t(uint32_t(Order) ^ 0x80000000) << 16 | uint16_t(queue);
}

Vector3 Drawable::Place() const { return Transform().Position(); }

void Drawable::OnEnable()
{
    mPlace = active.size();
    active.push_back(this);
}

void Drawable::OnDisable()
{
    active[mPlace] = active.back();
    active[mPlace]->mPlace = mPlace;
    active.pop_back();
}
}
