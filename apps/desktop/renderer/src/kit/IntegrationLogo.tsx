import claude from './emblems/claude.svg';
import cursor from './emblems/cursor.svg';
import devin from './emblems/devin.svg';
import opencode from './emblems/opencode.svg';
import pi from './emblems/pi.svg';
import vscode from './emblems/vscode.svg';
import zed from './emblems/zed.svg';
import { FallbackIntegrationIcon } from './icons';

const emblems: Record<string, string> = { claude, cursor, devin, opencode, pi, vscode, zed };

/** The door behind which an agent lives. Whoever has none gets a plain sign. */
export function IntegrationLogo({ id }: { id: string }) {
  if (!Object.hasOwn(emblems, id)) return <FallbackIntegrationIcon />;
  return <img className="emblem" src={emblems[id]} alt="" draggable={false} />;
}
