/*
 * Checks the device's facts by loose bounds, since they differ between machines, and its id by
 * form and by staying the same.
 */
#include "engine/core/Device.h"

#include <fstream>
#include <gtest/gtest.h>

using Engine::Device;

TEST(Device, TellsAboutItself)
{
    EXPECT_NE(Device::Name(), "");
    EXPECT_NE(Device::System(), "");
    EXPECT_GT(Device::Memory(), 64);
    EXPECT_GE(Device::GraphicsMemory(), 0);
    EXPECT_GE(Device::ProcessorSpeed(), 0);

    const std::string id = Device::Id();
    EXPECT_EQ(id.size(), 32u);
    EXPECT_EQ(id.find_first_not_of("0123456789abcdef"), std::string::npos);
    EXPECT_EQ(Device::Id(), id);
    std::string machine;
    std::getline(std::ifstream("/etc/machine-id"), machine);
    // Without a readable file machine stays empty, and the check holds anyway.
    EXPECT_NE(id, machine);
}
