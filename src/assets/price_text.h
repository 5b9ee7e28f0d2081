#pragma once

#include <string>

/// The price that is so many per cent higher, written the way the store writes this one: "1.990,00 €" and 50 make
/// "2.985,00 €". Empty when there is no number in it.
std::string raisePrice(const std::string& price, int percent);
