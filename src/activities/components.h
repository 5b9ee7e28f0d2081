/*
 * Declares the one call that registers the components of all events.
 */
#pragma once

void registerActivityComponents();
