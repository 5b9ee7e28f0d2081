/*
 * Saves linked programs in the driver's own binary form and loads them again, one file for each
 * `sources` number. A file starts with the driver's fingerprint, the binary's fingerprint and its
 * format, and reading compares both fingerprints before the driver gets the bytes. Both functions
 * need a current GL context.
 */
#include "engine/drawing/kept_programs.h"

#include "engine/data/bytes.h"
#include "engine/files/files.h"

namespace {

std::string fileOf(uint64_t sources) { return fmt::format("{}/programs/{:016x}", dataFolder(), sources); }

/// Another one after an update of the driver.
uint64_t driverPrint() {
  uint64_t print = 0;
  for (GLenum part : {GL_VENDOR, GL_RENDERER, GL_VERSION}) {
    if (auto text = reinterpret_cast<const char*>(glGetString(part))) print = fingerprint(text, print);
  }
  return print;
}

}  // namespace

bool readKeptProgram(GLuint program, uint64_t sources) {
  const auto file = readFile(fileOf(sources));
  // The head takes 8 + 8 + 4 = 20 bytes; a shorter file can't hold it.
  if (!file || file->size() < 2 * sizeof(uint64_t) + sizeof(GLenum)) return false;
  ByteReader reader(*file);
  const auto driver = reader.read<uint64_t>(), print = reader.read<uint64_t>();
  const auto format = reader.read<GLenum>();
  const std::string_view built = reader.take(file->size() - 2 * sizeof(uint64_t) - sizeof(GLenum));
  if (driver != driverPrint() || print != fingerprint(built, format)) return false;
  glProgramBinary(program, format, built.data(), GLsizei(built.size()));
  GLint taken = 0;
  // A driver may still refuse a binary that matches; the link status tells.
  glGetProgramiv(program, GL_LINK_STATUS, &taken);
  return taken != 0;
}

void keepProgram(GLuint program, uint64_t sources) {
  GLint size = 0;
  glGetProgramiv(program, GL_PROGRAM_BINARY_LENGTH, &size);
  if (size <= 0) return;  // this driver gives none
  std::string built(size_t(size), '\0');
  GLsizei written = 0;
  GLenum format = 0;
  glGetProgramBinary(program, size, &written, &format, built.data());
  if (written <= 0) return;
  built.resize(size_t(written));
  ByteWriter writer;
  // The order has to stay the one in which readKeptProgram() reads.
  writer.write(driverPrint());
  writer.write(fingerprint(built, format));
  writer.write(format);
  writeFile(fileOf(sources), writer.bytes + built);
}
