# The words that go into signatures and digests. Choose others with -DNAME=word; one file alone is told them.
set(MARIGALE_SIGNATURE_PREFIX bee CACHE STRING "First word in the signature of posts; the server must have the same")
set(MARIGALE_SIGNATURE_SUFFIX meadow CACHE STRING "Last word in the signature of posts; the server must have the same")
set(MARIGALE_DEVICE_FILE_WORD plum CACHE STRING "Word in the digest of the device's rows; with another, no old file is read")
set(MARIGALE_DEVICE_WORD_A bookshelf7 CACHE STRING "First word in a device's credential; with another, no old player is found")
set(MARIGALE_DEVICE_WORD_B lamp CACHE STRING "Second word in a device's credential")
set(MARIGALE_MEDIATION_PARAMETER Qz7mTrpLxa CACHE STRING "What the mediator of advertisements is started with")
set(MARIGALE_ATTRIBUTION_TOKEN marigale0001 CACHE STRING "The game's token at the attribution service; empty for none")
set(MARIGALE_ATTRIBUTION_AMAZON_TOKEN marigale0002 CACHE STRING "The same for the Amazon store")
set(MARIGALE_SUPPORT_APP_KEY marigale_platform_20270114100000001-5ab1e0fca7a1095 CACHE STRING "The game's key at the help desk")
set(MARIGALE_SUPPORT_DOMAIN help.marigale.example CACHE STRING "Where that desk is")

foreach(word MARIGALE_SIGNATURE_PREFIX MARIGALE_SIGNATURE_SUFFIX MARIGALE_DEVICE_FILE_WORD MARIGALE_DEVICE_WORD_A
        MARIGALE_DEVICE_WORD_B MARIGALE_MEDIATION_PARAMETER MARIGALE_ATTRIBUTION_TOKEN MARIGALE_ATTRIBUTION_AMAZON_TOKEN
        MARIGALE_SUPPORT_APP_KEY MARIGALE_SUPPORT_DOMAIN)
  set_property(SOURCE src/common/settings/secret_words.cpp APPEND PROPERTY COMPILE_DEFINITIONS "${word}=\"${${word}}\"")
endforeach()
