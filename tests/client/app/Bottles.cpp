#include "client/app/Player.h"
#include "client/app/SampleGame.h"
#include "engine/core/Files.h"
#include "engine/core/Time.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>

using namespace Engine;

namespace
{
const std::string SECTION = "Main/MainPage/obj_SectionRoot/QuaySection/";

/// Bottles on the quay's line, whose voices come from files and go to files.
class Bottles : public SampleGame
{
protected:
    Bottles()
    {
        std::filesystem::copy(Source("voice/messages"), mFolder / "server");
        Speak(mFolder / "server/5ea5ca9e");
        setenv("VESPER_VOICE", (mFolder / "voice.json").c_str(), 1);
    }
    ~Bottles() override { unsetenv("VESPER_VOICE"); }

    /// What the microphone hears from the next start on.
    void Speak(const std::string &aFile) const
    {
        Files::Write(mFolder / "voice.json", R"({"server": ")" + (mFolder / "server").string() + R"(", "microphone": ")" +
                                                 aFile + R"(", "loudspeakers": ")" + Heard().string() + "\"}");
    }
    std::filesystem::path Heard() const { return mFolder / "heard.wav"; }

    static bool Hangs(const std::string &aPlace)
    {
        const SceneObject *bottle = Player::Find("Quay/Line/" + aPlace + "/Bottle");
        return bottle && bottle->IsActive();
    }
    static Player::Step Tap(const std::string &aPlace)
    {
        return [=]
        {
            const Vector3 place = Player::Find("Quay/Line/" + aPlace + "/Bottle")->Transform().Position();
            Player::Tap(Vector2(Player::Find("Quay/Camera")->Get<Camera>()->WorldToScreen(place - Vector3(0, 0.25f, 0))));
            return true;
        };
    }
    static Player::Step Touch(PointerChange::EKind aKind, Vector2 aAside = {0, 0})
    {
        return [=]
        {
            Input::Tell({aKind, 0, Player::MiddleOf(*Player::Find(SECTION + "Microphone")) + aAside});
            return true;
        };
    }
    /// On the clock of the microphone, which is nobody's but its own.
    static Player::Step Speak(double aSeconds)
    {
        return [=, until = 0.0]() mutable
        {
            const SceneObject *wave = Player::Find(SECTION + "Card/Waves/1");
            if (until == 0 && wave && wave->Get<RectTransform>()) until = Time::Real() + aSeconds;
            return until > 0 && Time::Real() > until;
        };
    }
    static Player::Step Read(const std::string &aText) { return Player::Read(SECTION + "Hint", aText); }
};
}
