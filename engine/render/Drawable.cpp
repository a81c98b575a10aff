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

static constexpr int32_t USUAL_QUEUE = 3000;

static constexpr uint64_t ToRank(int32_t aLayer, int32_t aOrder, int32_t aQueue)
{
    return uint64_t(aLayer) << 48 | uint64_t(uint32_t(aOrder) ^ 0x80000000) << 16 | uint16_t(aQueue);
}

constinit const uint64_t Drawable::USUAL_RANK = ToRank(0, 0, USUAL_QUEUE);

uint64_t Drawable::Rank() const
{
    const Engine::Material *material = Material.Get();
    return ToRank(mLayer.Rank(), Order, material ? material->DrawnQueue() : USUAL_QUEUE);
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
