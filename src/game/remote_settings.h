#pragma once

/// Lists what each remote setting changes. Read it from top to bottom.
void joinRemoteSettings();
/// What the service said last time holds until it answers again. Once the player is read.
void applyStoredRemoteSettings();
