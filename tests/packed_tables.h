#pragma once

#include "assets/encrypt_util.h"
#include "assets/res_manager.h"
#include "engine/files/files.h"

/// From now on the game's tables and texts are those that ship.
inline void usePackedTables() {
  ResUtil::SetDataPath(PACKED_CONTENT);
  EncryptUtil::setSettings(readRecord<CipherSettings>(readFile(PACKED_CONTENT "/cipher.json").value()).value());
}
