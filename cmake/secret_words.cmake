# The words that go into signatures and digests. Choose others with -DNAME=word; one file alone is told them.
set(MARIGALE_SIGNATURE_PREFIX bee CACHE STRING "First word in the signature of posts; the server must have the same")
set(MARIGALE_SIGNATURE_SUFFIX meadow CACHE STRING "Last word in the signature of posts; the server must have the same")
set(MARIGALE_DEVICE_FILE_WORD plum CACHE STRING "Word in the digest of the device's rows; with another, no old file is read")

foreach(word MARIGALE_SIGNATURE_PREFIX MARIGALE_SIGNATURE_SUFFIX MARIGALE_DEVICE_FILE_WORD)
  set_property(SOURCE src/common/settings/secret_words.cpp APPEND PROPERTY COMPILE_DEFINITIONS "${word}=\"${${word}}\"")
endforeach()
