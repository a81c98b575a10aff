#pragma once

/// Has the client's higher parts serve the lower ones that need them.
void ServeAll();
