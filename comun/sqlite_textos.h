/// Reading texts that are damaged in the store.
#pragma once

namespace tendora {

/// While it lives, this thread's reads no longer fail at a text that is not UTF-8, but give it with U+FFFD in place
/// of its damaged bytes. Only for what is shown or exported: written back, the damage would stay for good.
class DamagedTextsAreReadable {
public:
    DamagedTextsAreReadable();
    ~DamagedTextsAreReadable();
    DamagedTextsAreReadable(const DamagedTextsAreReadable&) = delete;
    DamagedTextsAreReadable& operator=(const DamagedTextsAreReadable&) = delete;
};

} // namespace tendora
