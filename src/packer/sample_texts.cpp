/*
 * Takes sample texts out of a template's labels, walking from an object to its children. Texts
 * that stay are listed as empty, so the places in the list still match the labels in document
 * order.
 */
#include "packer/sample_texts.h"

#include <algorithm>

namespace {

/// "Label", and "Label#2" for another one on the same object.
bool isLabel(const std::string& member) { return member.substr(0, member.find('#')) == "Label"; }

bool hasTextKey(const Json& part) {
  for (const char* keyed : {"LocaleRichText", "LocaleText", "ActivityLocaleText"}) {
    if (!readText(memberOf(part, keyed), "key").empty()) return true;
  }
  return false;
}

// "fixed" is erased from a label in both cases; "text" goes only where it was taken.
void take(Json& part, Json& taken) {
  if (!part.is_object()) return;
  const bool isKeyed = hasTextKey(part);
  for (auto& [member, label] : part.items()) {
    if (!isLabel(member) || !label.is_object()) continue;
    const bool stays = isKeyed || readBool(label, "fixed");
    taken.push_back(stays ? "" : readText(label, "text"));
    label.erase("fixed");
    if (!stays) label.erase("text");
  }
  if (auto children = part.find("children"); children != part.end()) {
    for (Json& child : *children) take(child, taken);
  }
}

}  // namespace

Json takeSampleTexts(Json& part) {
  Json taken = Json::array();
  take(part, taken);
  // A list of nothing but empty texts tells nothing, so null is returned instead.
  const bool any = std::ranges::any_of(taken, [](const Json& text) { return text != ""; });
  return any ? taken : Json();
}
