#pragma once

struct TableLevelItem;

/// Readies the skies behind the toys, before anything is drawn.
void registerSkies();

/// Hangs the sky of a level, by its place in the list: another every few levels, and one of their own for hard and
/// super hard ones. A level that comes round again has the same.
void hangSky(const TableLevelItem& level);
