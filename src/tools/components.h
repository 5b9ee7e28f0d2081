#pragma once

/// The developers' panel, overlays and samples, for templates.
void registerToolComponents();
