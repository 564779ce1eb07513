import type { CommandMode } from '../../../protocol/integrations';

/** What can't be had, such as "local" in an installed program, becomes the usual. */
export function resolveCommandMode(
  requested: unknown,
  { isInstalled, packagesArePublished }: { isInstalled: boolean; packagesArePublished: boolean },
): CommandMode {
  if (!packagesArePublished) return isInstalled ? 'bundled' : 'local';
  if (isInstalled) return requested === 'published' ? 'published' : 'bundled';
  return requested === 'local' ? 'local' : 'published';
}
