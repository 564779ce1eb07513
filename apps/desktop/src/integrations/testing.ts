import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';

/** As much of Claude Code as keeps one MCP server. */
const claude = `#!/bin/sh
entry="$HOME/entry"
[ "$1" != mcp ] || [ ! -f "$HOME/.claude.json" ] || exit 1
case "$*" in
  --version) echo "2.1.0 (Claude Code)" ;;
  "mcp list") [ ! -f "$entry" ] || echo "burrowly: $(cat "$entry") - ✔ Connected" ;;
  "mcp get burrowly") read -r command args < "$entry" && printf 'burrowly:\\n  Command: %s\\n  Args: %s\\n' "$command" "$args" ;;
  "mcp add --scope user burrowly -- "*) shift 6; echo "$*" > "$entry" ;;
  "mcp remove --scope user burrowly") rm "$entry" ;;
  *) exit 1 ;;
esac
`;

/** As much of OpenClaw as keeps our plugin, and writes its settings anew. It remembers a removed one as disabled. */
const openclaw = `#!/bin/sh
plugin="$HOME/plugin"
echo "$*" >> "$HOME/told"
case "$*" in
  --version) echo "OpenClaw 2026.9.6 (eb377ac)" ;;
  "config file") echo "$HOME/openclaw.json" ;;
  "plugins list --json") cat "$HOME/listed" 2>/dev/null || { [ -f "$plugin" ] && echo '{"plugins": [{"id": "burrowly"}]}' || echo '{"plugins": []}'; } ;;
  "plugins inspect burrowly --json") cat "$plugin" ;;
  "plugins install npm:@burrowly/openclaw@"*)
    version=\${3##*@}
    echo '{"plugin": {"version": "'$version'", "enabled": false}, "install": {"resolvedName": "@burrowly/openclaw"}}' > "$plugin" ;;
  "plugins enable burrowly "*)
    sed -i s/false/true/ "$plugin"
    rm -f "$HOME/openclaw.json"
    printf '{\\n  "port": 1,\\n  "plugins": [\\n    "burrowly"\\n  ]\\n}\\n' > "$HOME/openclaw.json" ;;
  "plugins uninstall burrowly --force") rm "$plugin" ;;
  *) exit 1 ;;
esac
`;

export const installFakeClaude = (home: string) => install(home, 'claude', claude);
export const installFakeOpenClaw = (home: string) => install(home, 'openclaw', openclaw);

/** Where the program looks for it without being told. */
function install(home: string, name: string, script: string): void {
  mkdirSync(join(home, 'bin'), { recursive: true });
  writeFileSync(join(home, 'bin', name), script, { mode: 0o755 });
}
