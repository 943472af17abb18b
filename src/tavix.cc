// What libtavix.so holds beside the archives that are linked in: the two functions with which the compiler registers
// the destructors of objects that live as long as the process, or as a thread.
//
// A process may end while its threads still draw and scan, and its last functions may call the library, too. Both would
// crash on tables that are gone. So nothing is destroyed at the end of the process.

#include <unistd.h>

extern "C" {

int __cxa_thread_atexit_impl(void (*destroy)(void*), void* object, void* library);

int __cxa_atexit(void (*)(void*), void*, void*) { return 0; }

int __cxa_thread_atexit(void (*destroy)(void*), void* object, void* library) {
  const bool is_main_thread = gettid() == getpid();
  return is_main_thread ? 0 : __cxa_thread_atexit_impl(destroy, object, library);
}

}  // extern "C"
