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

/** Where the program looks for it without being told. */
export function installFakeClaude(home: string): void {
  mkdirSync(join(home, 'bin'), { recursive: true });
  writeFileSync(join(home, 'bin', 'claude'), claude, { mode: 0o755 });
}
