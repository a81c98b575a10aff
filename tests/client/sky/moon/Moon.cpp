/*
 * Tests the way from a date to the moon's picture. LunarSolarConverter turns a solar date into a
 * lunar one, and UNimbMoonController takes the lunar day as the number of a picture, loads it
 * through AssetMgr and publishes it in the global shader values. Its date comes from the clock if
 * there is one, else from its own fields. The held assets are shared state, so the fixture
 * releases them at its end.
 */
#include "client/assets/AssetMgr.h"
#include "client/sky/moon/LunarSolarConverter.h"
#include "client/sky/moon/UNimbMoonController.h"
#include "client/sky/uNimbTimeline.h"
#include "client/sky/values/HashDataCollect.h"
#include "engine/render/Picture.h"
#include "engine/render/ShaderValues.h"
#include "engine/scene/SceneObject.h"
#include "tests/client/assets/Shop.h"
#include "tests/support/Console.h"

#include <limits>

using namespace Engine;
using Quillmark::Framework::AssetManager::AssetMgr;

TEST(LunarCalendar, AgreesWithThePublishedOne)
{
    struct Day
    {
        Solar Date;
        int32_t Day, Month, Year;
        bool IsLeap = false;
    };
    // Dates are written as day, month, year. A leap month repeats the number of the month before
    // it: 22 May 2020 is the 30th of month 4, the next day is the 1st of the leap month 4, and
    // month 5 begins on 21 June. Days before the lunar new year still belong to the old year.
    for (const auto &[date, day, month, year, isLeap] : std::initializer_list<Day>{
             {{12, 2, 1888}, 1, 1, 1888}, // where the tables begin
             {{21, 1, 1890}, 1, 1, 1890},         {{21, 3, 1890}, 1, 2, 1890, true},
             {{25, 6, 1922}, 1, 5, 1922, true},   {{16, 2, 1923}, 1, 1, 1923},
             {{26, 7, 1987}, 1, 6, 1987, true},   {{17, 8, 2012}, 1, 7, 2012}, // new moon six minutes before midnight
             {{4, 2, 2019}, 30, 12, 2018},        {{5, 2, 2019}, 1, 1, 2019},
             {{18, 2, 2019}, 14, 1, 2019},        {{22, 5, 2020}, 30, 4, 2020},
             {{23, 5, 2020}, 1, 4, 2020, true},   {{21, 6, 2020}, 1, 5, 2020},
             {{6, 2, 2027}, 1, 1, 2027},          {{3, 2, 2030}, 1, 1, 2030},
             {{22, 12, 2033}, 1, 11, 2033, true}, {{8, 2, 2111}, 1, 1, 2111},
             {{28, 1, 2112}, 29, 12, 2111}, // and end
             {{29, 1, 2112}, 1, 1, 2112},
         })
    {
        const Lunar lunar = LunarSolarConverter::SolarToLunar(date);
        EXPECT_EQ(std::tuple(lunar.lunarDay, lunar.lunarMonth, lunar.lunarYear, lunar.isLeap),
                  std::tuple(day, month, year, isLeap))
            << date.solarYear << '-' << date.solarMonth << '-' << date.solarDay;
    }
}

TEST(LunarCalendar, NeitherSkipsADayNorEnds)
{
    using Converter = LunarSolarConverter;
    const int64_t begin = Converter::SolarToInt(1888, 2, 12);
    int32_t before = 0;
    // The length of a month is the distance between its first day and that of the next. In
    // December month / 12 adds a year and month % 12 + 1 gives January.
    for (int32_t year = 1888, age = 0; year < 2112; ++year)
        for (int32_t month = 1; month <= 12; ++month)
            for (int64_t day = 1, first = Converter::SolarToInt(year, month, 1),
                         next = Converter::SolarToInt(year + month / 12, month % 12 + 1, 1);
                 day <= next - first; ++day)
            {
                if (first + day - 1 < begin) continue;
                age = Converter::SolarToLunar({int32_t(day), month, year}).lunarDay;
                // Lunar months have 29 or 30 days, so only after one of these may the count begin
                // again at 1. As `before` starts at 0, the first day has to be 1. The assertion
                // stops at the first gap instead of reporting the following days too.
                ASSERT_TRUE(age == before + 1 || (age == 1 && (before == 29 || before == 30)))
                    << year << '-' << month << '-' << day;
                before = age;
            }

    // New moons far outside of the tables, and what is no date at all.
    for (const Solar &date : {Solar(26, 1, 1800), Solar(20, 2, 1700)})
        EXPECT_LE(Converter::SolarToLunar(date).lunarDay, 3) << date.solarYear;
    constexpr int32_t LEAST = std::numeric_limits<int32_t>::min(), MOST = std::numeric_limits<int32_t>::max();
    for (const Solar &date : {Solar(LEAST, LEAST, LEAST), Solar(MOST, MOST, MOST), Solar(0, 0, 0), Solar(0, 1, 2019)})
    {
        // Even for the extremes of the integers, the result has to stay a day that a lunar month
        // can have.
        const int32_t day = Converter::SolarToLunar(date).lunarDay;
        EXPECT_TRUE(day >= 1 && day <= 30) << date.solarYear;
    }
}

namespace
{
/// A game that has pictures of some of the moon's days.
struct Moon : Shop
{
    Moon()
    {
        const Bytes png = Picture(1, 1).ToPng();
        const std::string picture(png.begin(), png.end());
        Pack({{"rendering/moon/moon_1.png", picture}, {"rendering/moon/moon_14.png", picture}});
        Begin();
    }
    ~Moon() override { AssetMgr::releaseAssetReference(); }

    /// After some frames.
    static std::string Face()
    {
        Run(3);
        const Texture *face = ShaderValues::Global.Textures[HashDataCollect::UNimbMoonSampler].Get();
        return face ? face->Name() : "";
    }
};
}

TEST_F(Moon, HasTheFaceOfTheSkysDate)
{
    auto *controller = SceneObject::Make("Moon")->Add<UNimbMoonController>();
    EXPECT_EQ(Face(), "moon_14") << "of its own date, without a clock";

    auto &date = SceneObject::Make("Clock")->Add<uNimbTimeline>()->locationAndDate;
    std::tie(date.day, date.month, date.year) = std::tuple(5, 2, 2019);
    EXPECT_EQ(Face(), "moon_1");
    EXPECT_EQ(controller->m_CurTexName, "moon_1");
    EXPECT_FALSE(controller->IsTimeStateDirty());
    // The picture shown before has been released, so only the new one is held.
    EXPECT_EQ(Held(), 1);

    {
        // Both lines are expected only within this block; the frames after it must not ask for the
        // missing picture again.
        const ExpectedLine missing("moon_2.png not found"),
            none("加载失败 Assets/GameResources/rendering/moon/moon_2.png");
        date.day = 6;
        EXPECT_EQ(Face(), "moon_1") << "as there is no other";
    }
    // `date` refers into the clock and must not be used from here on. The face stays and doesn't
    // go back to that of the controller's own date.
    Destroy(&uNimbTimeline::instance->Owner());
    EXPECT_EQ(Face(), "moon_1") << "and it asks no more";

    AssetMgr::releaseAssetReference();
    Run();
    EXPECT_EQ(Held(), 0);
}
