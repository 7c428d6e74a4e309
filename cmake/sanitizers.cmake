# What every test is run with; ctest reads it first, whoever starts it.

set(ENV{TSAN_OPTIONS} "suppressions=${CMAKE_CURRENT_LIST_DIR}/../pruebas/hilos.txt")

# Else the leak checker now and then dies of a thread of the graphics driver that is just ending.
set(ENV{ASAN_OPTIONS} "intercept_tls_get_addr=0:$ENV{ASAN_OPTIONS}")
