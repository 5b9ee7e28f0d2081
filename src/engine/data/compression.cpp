/*
 * Packs bytes into a zstd frame and unpacks them again. The caller has to keep the original size,
 * as uncompress makes its buffer from that.
 */
#include "engine/data/compression.h"

#include <zstd.h>

#include <memory>
#include <stdexcept>

std::string compress(std::string_view bytes) {
  constexpr int Level = 6;  // more costs the build much time and saves little
  std::unique_ptr<ZSTD_CCtx, decltype(&ZSTD_freeCCtx)> state(ZSTD_createCCtx(), ZSTD_freeCCtx);
  ZSTD_CCtx_setParameter(state.get(), ZSTD_c_compressionLevel, Level);
  ZSTD_CCtx_setParameter(state.get(), ZSTD_c_checksumFlag, 1);
  // The bound is the most that zstd can need for this input, so the output can't run out of room.
  std::string result(ZSTD_compressBound(bytes.size()), '\0');
  size_t size = ZSTD_compress2(state.get(), result.data(), result.size(), bytes.data(), bytes.size());
  if (ZSTD_isError(size)) throw std::runtime_error(ZSTD_getErrorName(size));
  result.resize(size);
  result.shrink_to_fit();
  return result;
}

std::string uncompress(std::string_view compressed, size_t size) {
  // One state for each thread, used again by later calls, since two threads can't share one at the
  // same time.
  thread_local std::unique_ptr<ZSTD_DCtx, decltype(&ZSTD_freeDCtx)> state(ZSTD_createDCtx(), ZSTD_freeDCtx);
  std::string result(size, '\0');
  size_t made = ZSTD_decompressDCtx(state.get(), result.data(), size, compressed.data(), compressed.size());
  // Longer content fails for want of room and a wrong checksum is an error too; shorter content
  // shows only in the count.
  if (ZSTD_isError(made) || made != size) throw std::runtime_error("it is damaged");
  return result;
}
