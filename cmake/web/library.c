// What the C library keeps to itself.
#define processblock processMd5
#define pad padMd5
#define K md5K
#define b64 md5b64
#define to64 md5to64
#include "crypt_md5.c"
#undef processblock
#undef pad
#undef K
#undef b64
#undef to64
#undef KEY_MAX
#undef SALT_MAX
#include "crypt_sha256.c"

void md5Of(const void* bytes, unsigned long size, unsigned char* digest) {
    struct md5 state;
    md5_init(&state);
    md5_update(&state, bytes, size);
    md5_sum(&state, digest);
}

void sha256Of(const void* bytes, unsigned long size, unsigned char* digest) {
    struct sha256 state;
    sha256_init(&state);
    sha256_update(&state, bytes, size);
    sha256_sum(&state, digest);
}
