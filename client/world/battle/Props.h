#pragma once

#include "engine/animation/Animation.h"
#include "engine/particles/ParticleSystem.h"

#include <initializer_list>

/// What staged battles do with the clips and effects that artists give them, which may be missing.
namespace Props
{
/// A random number from 0 on, below the count.
size_t Any(size_t aCount);
/// Says so if one of these clips isn't there. To be called once, when the component starts.
void Check(const Engine::Component &aFor, Engine::Animation *aAnimation, std::initializer_list<std::string> aClips);
/// How long a clip lasts, in seconds; "" is the default one.
float LengthOf(Engine::Animation *aAnimation, const std::string &aClip);
/// Plays an effect with all below it, and switches its object on if need be.
void Play(Engine::ParticleSystem *aEffect);
}
