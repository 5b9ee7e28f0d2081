/*
 * Makes an OpenGL program out of pieces of source when it is first used, and sets its uniforms by
 * name. `use` must come before `set`, since uniforms go to the program in use and their places are
 * known only once it is linked. Building first tries a kept program with the same fingerprint, and
 * only otherwise compiles, links and keeps the result.
 */
#pragma once

#include <GLES3/gl3.h>

#include <glm/glm.hpp>
#include <initializer_list>
#include <string>
#include <vector>

#include "engine/data/bytes.h"
#include "engine/drawing/kept_programs.h"
#include "engine/drawing/shaders.h"

/// Built when it is first used, so that a first picture need not wait for programs that it lacks.
class Program {
 public:
  // The pointers are kept, not the text, so the sources must live until the first `use`.
  Program(const char* corner, std::initializer_list<const char*> fragment)
      : _corner{shaders::Header, corner}, _fragment{shaders::Header} {
    _fragment.insert(_fragment.end(), fragment);
  }
  // OpenGL ignores the name 0, so a program that was never used needs no check.
  ~Program() { glDeleteProgram(_name); }
  Program(const Program&) = delete;

  void use() {
    if (!_name) build();
    glUseProgram(_name);
  }
  void set(const char* name, float value) { glUniform1f(place(name), value); }
  void set(const char* name, int value) { glUniform1i(place(name), value); }
  void set(const char* name, glm::vec2 value) { glUniform2fv(place(name), 1, &value.x); }
  void set(const char* name, glm::vec3 value) { glUniform3fv(place(name), 1, &value.x); }
  void set(const char* name, glm::vec4 value) { glUniform4fv(place(name), 1, &value.x); }
  void set(const char* name, const glm::mat4& value) { glUniformMatrix4fv(place(name), 1, GL_FALSE, &value[0].x); }

 private:
  void build() {
    _name = glCreateProgram();
    uint64_t sources = 0;
    for (const auto* parts : {&_corner, &_fragment}) {
      for (const char* part : *parts) sources = fingerprint(part, sources);
    }
    if (readKeptProgram(_name, sources)) return;
    // Counts only if it is set before linking.
    glProgramParameteri(_name, GL_PROGRAM_BINARY_RETRIEVABLE_HINT, GL_TRUE);
    attach(GL_VERTEX_SHADER, _corner);
    attach(GL_FRAGMENT_SHADER, _fragment);
    glLinkProgram(_name);
    GLint linked = 0;
    glGetProgramiv(_name, GL_LINK_STATUS, &linked);
    if (!linked) {
      char text[1000] = "";
      glGetProgramInfoLog(_name, sizeof text, nullptr, text);
      throw std::runtime_error(std::string("A drawing program does not link: ") + text);
    }
    keepProgram(_name, sources);
  }
  void attach(GLenum kind, const std::vector<const char*>& parts) {
    GLuint shader = glCreateShader(kind);
    glShaderSource(shader, GLsizei(parts.size()), parts.data(), nullptr);
    glCompileShader(shader);
    GLint compiled = 0;
    glGetShaderiv(shader, GL_COMPILE_STATUS, &compiled);
    if (!compiled) {
      char text[1000] = "";
      glGetShaderInfoLog(shader, sizeof text, nullptr, text);
      throw std::runtime_error(std::string("A drawing program does not compile: ") + text);
    }
    glAttachShader(_name, shader);
    // While attached, the shader is only marked; it goes when the program goes.
    glDeleteShader(shader);
  }
  // Asks the driver once for each name and remembers the answer, even the -1 for a name that the
  // program lacks.
  GLint place(const char* name) {
    for (auto& [known, place] : _places) {
      if (known == name) return place;
    }
    return _places.emplace_back(name, glGetUniformLocation(_name, name)).second;
  }

  std::vector<const char*> _corner, _fragment;
  GLuint _name = 0;
  std::vector<std::pair<std::string, GLint>> _places;
};
