#!/bin/sh
# Becomes the built program, so that nothing else stays beside it.

# Without these, the memory of pictures stays with the program long after they were freed. It hands them on to nobody.
export MALLOC_ARENA_MAX=2 MALLOC_TRIM_THRESHOLD_=131072 MALLOC_MMAP_THRESHOLD_=131072

# The log is mirrored in the terminal, where people look for what concerns them.
export BURROWLY_LOG_LEVEL="${BURROWLY_LOG_LEVEL:-info}"

# Who has no pet yet begins where they are chosen.
if [ $# = 0 ] && [ -z "$BURROWLY_CAPTURE_SESSION_DIR" ] && [ ! -e "${XDG_CONFIG_HOME:-$HOME/.config}/Burrowly" ]; then
  export BURROWLY_INHERITED_WISH='{"route":"pets"}'
fi

# Where the display backend isn't named, the program starts itself anew to name it.
if [ "$BURROWLY_ALLOW_WAYLAND" != 1 ] && [ "$BURROWLY_NATIVE_WAYLAND" != 1 ]; then
  set -- --ozone-platform=x11 "$@"
fi
here=$(dirname "$0")
exec "$here/node.sh" "$here/../apps/desktop/dist/host/bootstrap.js" "$@"
