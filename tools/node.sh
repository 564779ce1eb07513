#!/bin/sh
# Node.js for our tools and for the program from its sources: the system's own, unless that was too old for them.
PATH="$(dirname "$(readlink -f "$0")")/../.setup/node/bin:$PATH"
export PATH
exec node "$@"
