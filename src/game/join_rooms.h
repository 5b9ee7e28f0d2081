#pragma once

/// Lower rooms ask higher ones through hooks. This joins them all, in one place.
void joinRooms();
