/*
 * Loads two sound banks when the component is created, and posts two events on testObj at each
 * click. If no object is set, SoundManager plays them on its default object.
 */
#include "client/audio/PlayerVectorSound.h"

#include "client/audio/SoundManager.h"
#include "engine/core/Describe.h"

using namespace Engine;

static const auto description = Describe<PlayerVectorSound, Component>("PlayerVectorSound")
                                    .Members<&PlayerVectorSound::testObj, &PlayerVectorSound::ClickButton>();

void PlayerVectorSound::OnCreate()
{
    for (const char *bank : {"H_bingjingfashi", "SpatialAudio"}) SoundManager::Instance().PreLoad(bank);
}

void PlayerVectorSound::ClickButton()
{
    for (const char *event : {"PlayDialogue", "Play_H_bingjingfashi_Aoyi_Effect"})
        SoundManager::Instance().PlayAudioDesSceneObj(event, testObj.Get());
}
