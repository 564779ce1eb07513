#!/bin/sh
# Starts the program, also for a link. With another word behind it, it is the command that talks to the running one.

folder=$(dirname "$(readlink -f "$0")")

case ${1-} in
  '' | *:* | --ozone-platform*) ;;
  *) exec "$folder/node" "$folder/app/node_modules/@burrowly/cli/dist/index.js" "$@" ;;
esac

# As in tools/run.sh of the sources.
export MALLOC_ARENA_MAX=2 MALLOC_TRIM_THRESHOLD_=131072 MALLOC_MMAP_THRESHOLD_=131072
if [ $# = 0 ] && [ ! -e "${XDG_CONFIG_HOME:-$HOME/.config}/Burrowly" ]; then
  export BURROWLY_INHERITED_WISH='{"route":"pets"}'
fi
exec "$folder/node" "$folder/app/dist/host/bootstrap.js" "$@"
