/*
 * Measures fog in two parts: the time to renew its image around 10, 100 and 1000 ships against a
 * loop that fills plain ellipses, and what MistyCore costs the calling thread per frame and per
 * question. Ships supplies the moving places for both. The first part works without a surface and
 * decides the exit code. The second opens one off screen, keeps one revealer for each ship, steps
 * the time by hand and only prints its medians.
 */
#include "client/world/fog/MistyCore.h"
#include "engine/render/Surface.h"
#include "engine/scene/Frame.h"
#include "support/Compare.h"
#include "support/Frames.h"

#include <cmath>
#include <random>
#include <thread>

using namespace Engine;
using namespace Quillmark::Game::Adventure;

namespace
{
constexpr int32_t SIZE = FogImage::WIDTH;

/// Ships all over the largest world, which sail on by a pixel between two changes of the fog.
class Ships
{
public:
    Ships(int32_t aCount, float aRadius)
    {
        // A fixed seed, so that each run measures the same places.
        std::mt19937 random(1);
        std::uniform_real_distribution<float> place(0, SIZE);
        for (int32_t i = 0; i < aCount; ++i) mSpots.push_back({place(random), place(random), aRadius});
    }

    const std::vector<FogImage::Spot> &Sail()
    {
        // Only X moves, and it wraps at the edge: from SIZE - 0.5 a ship goes on to 0.5.
        for (FogImage::Spot &spot : mSpots) spot.X = std::fmod(spot.X + 1, float(SIZE));
        return mSpots;
    }

private:
    std::vector<FogImage::Spot> mSpots;
};

// Fills an ellipse twice as wide as it is high. With a radius of 16 it reaches 16 rows up and 32
// columns sideways: 32 to the left on the ship's own row gives 1024 / 1024 = 1, which still counts
// as inside.
void Fill(std::vector<uint8_t> &aImage, const FogImage::Spot &aSpot)
{
    const auto [x, y, radius] = aSpot;
    // The ends are exclusive, so a clamped SIZE is a valid end and never an index. A ship at the
    // edge loses what lies outside.
    const auto within = [](float aPlace) { return std::clamp(int32_t(std::nearbyint(aPlace)), 0, SIZE); };
    for (int32_t i = within(y - radius); i < within(y + radius); ++i)
        for (int32_t k = within(x - 2 * radius); k < within(x + 2 * radius); ++k)
        {
            const float up = float(i) - y, right = float(k) - x;
            if (up * up / (radius * radius) + right * right / (4 * radius * radius) <= 1)
                aImage[size_t(i * SIZE + k)] = 255;
        }
}

bool ComparePass(int32_t aCount, double aAim)
{
    constexpr float RADIUS = 16, PROGRESS = 0.35f; // what goes by between two changes
    // A copy, so that both sides start from the same places and each sails on by itself.
    Ships ships(aCount, RADIUS), others = ships;
    FogImage fog(SIZE);
    // Not cleared between rounds: the bound is the filling alone.
    std::vector<uint8_t> image(size_t(SIZE * SIZE));
    return Compare({"the fog around " + std::to_string(aCount) + " ships", [&] { fog.Renew(ships.Sail(), PROGRESS); },
                    "a loop that fills their ellipses",
                    [&]
                    {
                        for (const FogImage::Spot &spot : others.Sail()) Fill(image, spot);
                        Keep(image.front());
                    },
                    aAim});
}

/// What the main thread pays, with 100 ships: for frames that hand over a picture, for the others, and for a question.
void MeasureFog()
{
    const auto surface = Surface::Open({.Width = 64, .Height = 64, .Kind = Surface::EKind::OFF_SCREEN});
    MistyCore &fog = *MistyCore::Instance();
    fog.Init({}, SIZE, SIZE, 1, 0, {});
    std::vector<std::shared_ptr<MistyRevealer>> revealers;
    Ships ships(100, 16);
    for (const FogImage::Spot &spot : ships.Sail())
    {
        revealers.push_back(std::make_shared<MistyRevealer>());
        revealers.back()->SetIsValid(true);
        revealers.back()->SetRadius(spot.Radius);
        MistyCore::AddRevealer(revealers.back());
    }
    std::vector<double> uploads, others;
    // Runs until 200 frames with a new picture are found; the others are as many as happen to come
    // between.
    while (uploads.size() < 200)
    {
        // The spots keep their order, so index i is the same ship in both vectors. Subtracting
        // half of SIZE moves the origin from the corner of the image to its middle.
        const std::vector<FogImage::Spot> &spots = ships.Sail();
        for (size_t i = 0; i < spots.size(); ++i)
            revealers[i]->SetPosition({spots[i].X - SIZE / 2, spots[i].Y - SIZE / 2, 0});
        Time::Step(1.0 / 60);
        const double start = Time::Real();
        fog.OnUpdate();
        // Inside the measured time, so that work left until the texture is used is counted too.
        fog.Texture()->Use(false);
        const double end = Time::Real();
        (fog.BlendFactor() == 0 ? uploads : others).push_back((end - start) * 1000);
        std::this_thread::sleep_for(std::chrono::milliseconds(1)); // the other thread has work to do
    }
    constexpr int QUESTIONS = 1'000'000;
    int32_t visible = 0;
    const double start = Time::Real();
    // Walks over the image row by row, beginning at its corner at -SIZE / 2.
    for (int i = 0; i < QUESTIONS; ++i) visible += fog.IsVisible({i % SIZE - SIZE / 2, i / SIZE % SIZE - SIZE / 2, 0});
    Keep(visible);
    std::printf("fog_upload client %.4f ms\nfog_frame client %.4f ms\nfog_question client %.1f ns\n", Median(uploads),
                Median(others), (Time::Real() - start) / QUESTIONS * 1e9);
    Application::End();
}
}

int main()
{
    // The more ships, the more of their light falls on the same places.
    const bool reached[] = {ComparePass(10, 2.5), ComparePass(100, 1.5), ComparePass(1000, 0.3)};
    MeasureFog();
    // All three comparisons ran when the array was filled, so a missed aim did not hide the
    // results after it.
    return std::ranges::all_of(reached, std::identity()) ? 0 : 1;
}
