#pragma once

/// Makes every component class known by its name, for templates: the game and the content build read the same ones.
void registerComponents();
