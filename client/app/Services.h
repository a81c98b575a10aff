#pragma once

/// Hangs the client's parts into the app host, and into those lower parts that need them.
void ServeAll();
