#!/bin/sh
# Runs a TypeScript program of ours, on a fresh clone too.
node="$(dirname "$0")/node.sh"
# `npm pack --dry-run` builds for that, and hands its wish on to every npm below it.
unset npm_config_dry_run
"$node" "$(dirname "$0")/prepare.mjs" && exec "$node" --import tsx "$@"
