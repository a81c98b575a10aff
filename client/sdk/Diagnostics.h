#pragma once

#include <string>

/// What the publisher can switch on to learn how good the players' network is. Scripts know it as `Platform`. From any
/// thread.
class Diagnostics
{
    using Text = const std::string &;

public:
    /// Begins to measure and report what a JSON of the platform's says.
    static void doSwitch(Text aValues);
    /// Reports how the platform finds hosts.
    static void doDohReport(Text aValues);
    /// How long players have stayed where: a JSON, each entry of which becomes a field of the report.
    static void addSceneReport(Text aReportJson);
};
