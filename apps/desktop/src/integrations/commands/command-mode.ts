import type { CommandMode } from '../../../protocol/integrations';

/** What can't be had, such as "local" in an installed program, becomes the usual. */
export function resolveCommandMode(requested: unknown, isInstalled: boolean): CommandMode {
  if (isInstalled) return requested === 'published' ? 'published' : 'bundled';
  return requested === 'local' ? 'local' : 'published';
}
