#pragma once

#include <cstddef>
#include <cstdint>
#include <sys/mman.h>
#include <unistd.h>

namespace tendora {

/// For a fresh block that is about to be filled. Fetching a hundred megabytes from the system a small page at a
/// time takes longer than writing them. Only a wish; a block small enough to lie among others is left alone.
inline void prefer_large_pages(void* block, std::size_t bytes)
{
    if (bytes < 32 << 20)
        return;
    const auto start = reinterpret_cast<std::uintptr_t>(block);
    const std::uintptr_t into_page = start % static_cast<std::uintptr_t>(getpagesize());
    madvise(reinterpret_cast<void*>(start - into_page), bytes + into_page, MADV_HUGEPAGE);
}

} // namespace tendora
