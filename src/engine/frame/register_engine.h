#pragma once

/// Lists every component class and kind of asset of the engine; the first call of any program on it.
void registerEngine();
