/*
 * Raises one event to the same method twice, once through a listener that names it as text and
 * once through a bound delegate, and sums up what arrives.
 */
#include "Recorder.h"

#include "engine/core/Describe.h"
#include "engine/scene/Event.h"

using namespace Engine;

namespace
{
using Events = SceneTest;

struct Parcel
{
    int Weight = 0;
};

class Receiver : public Component
{
public:
    void Take(SceneObject &aFrom, const Parcel &aParcel, std::vector<int> aStamps)
    {
        From = &aFrom;
        Sum += aParcel.Weight + int(aStamps.size());
    }
    Ref<SceneObject> From;
    int Sum = 0;
};

const auto parcel = Describe<Parcel>("Test.Parcel").Members<&Parcel::Weight>();
// The listener below finds Take by its name, so the method has to be described.
const auto receiver = Describe<Receiver, Component>("Test.Receiver").Members<&Receiver::Take>();
}

TEST_F(Events, HandAllKindsOfArgumentsToATemplatesListeners)
{
    SceneObject *sender = Make("Sender");
    auto *taker = Make("Taker")->Add<Receiver>();
    Event<SceneObject &, Parcel &, const std::vector<int> &> sent;
    sent.Listeners = {{taker, "Take", {}}};
    sent.Add(Bind(taker, &Receiver::Take));
    Parcel load{10};
    sent.Raise(*sender, load, {1, 2});
    EXPECT_EQ(taker->From.Get(), sender);
    // Two calls of 10 + 2 stamps each. Take gets the stamps by value: were they moved into the
    // first call, the second would count none and the sum would be 22.
    EXPECT_EQ(taker->Sum, 24);
}
