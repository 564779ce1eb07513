/*
 * Turns an integration's id into its bundled picture, or into a general icon when there is none
 * for it.
 */
import claude from '../../../assets/integrations/claude.svg';
import cursor from '../../../assets/integrations/cursor.svg';
import devin from '../../../assets/integrations/devin.svg';
import opencode from '../../../assets/integrations/opencode.svg';
import pi from '../../../assets/integrations/pi.svg';
import vscode from '../../../assets/integrations/vscode.svg';
import zed from '../../../assets/integrations/zed.svg';
import { FallbackIntegrationIcon } from './icons';

const emblems: Record<string, string> = { claude, cursor, devin, opencode, pi, vscode, zed };

/** The door behind which an agent lives. Whoever has none gets a plain sign. */
export function IntegrationLogo({ id }: { id: string }) {
  // Own keys only: an id such as `constructor` would otherwise find what every object inherits,
  // and that would become the picture's address.
  if (!Object.hasOwn(emblems, id)) return <FallbackIntegrationIcon />;
  return <img className="emblem" src={emblems[id]} alt="" draggable={false} />;
}
