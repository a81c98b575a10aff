#pragma once

#include "engine/animation/Animation.h"
#include "engine/particles/ParticleSystem.h"

#include <initializer_list>

/// What staged battles do with the clips and effects that artists give them, which may be missing.
namespace Props
{
/// One of so many, from 0.
size_t Any(size_t aCount);
/// Says so if one of these clips isn't there. To be called once, when the component starts.
void Check(const Engine::Component &aFor, Engine::Animation *aAnimation, std::initializer_list<std::string> aClips);
/// Of a clip, in seconds; "" is the default one.
float LengthOf(Engine::Animation *aAnimation, const std::string &aClip);
/// With all below it; switched on if need be.
void Play(Engine::ParticleSystem *aEffect);
}
