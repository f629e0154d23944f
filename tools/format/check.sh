#!/bin/sh
# Names each place whose format is not that of .clang-format. With -i it formats all instead.
cd "$(dirname "$0")/../.."
[ $# -gt 0 ] || set -- --dry-run --Werror
find bench cmake server src tests tools -name '*.?pp' -print0 | xargs -0 clang-format-19 "$@"
