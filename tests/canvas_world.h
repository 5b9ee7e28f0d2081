#pragma once

#include "engine/canvas/canvas.h"
#include "engine/frame/driving.h"
#include "engine/object/template.h"
#include "test_world.h"

/// A fresh world with one canvas on which tests lay out elements from JSON.
class CanvasWorld : public TestWorld {
 protected:
  void SetUp() override {
    TestWorld::SetUp();
    canvas = &world().create("canvas");
    canvas->add<Canvas>();
  }

  /// Below the canvas, after one frame.
  Ref<Object> show(const std::string& json, Object* parent = nullptr) {
    struct : TemplateSource {
      std::shared_ptr<const void> asset(const char*, const std::string&) override { return nullptr; }
      void problem(const std::string& text) override { ADD_FAILURE() << text; }
    } source;
    Ref<Object> shown = &Template::read(parseJson(json), source)->instantiate(parent ? parent : canvas.get());
    step();
    return shown;
  }

  Ref<Object> canvas;
};
