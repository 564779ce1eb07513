/*
 * Asks the host for its plugins when the effect starts and again at each plugin refresh, and
 * reduces the answer to one boolean. A request that fails sets it back to false, even if a plugin
 * was found before.
 */
import { useEffect, useState } from 'react';
import type { SafePluginRecord } from '../../../protocol/plugins';
import { controlCenterApi } from '../app/api';
import { useLatest } from '../app/use-latest';

/** Whether some plugin may move pets. Until the program tells of one, none does. */
export function useMovementPlugin(): boolean {
  const [isThere, setIsThere] = useState(false);
  const latest = useLatest();
  useEffect(() => {
    const load = () =>
      latest(
        controlCenterApi.getPluginsSnapshot(),
        ({ plugins }) => setIsThere(plugins.some(movesPets)),
        () => setIsThere(false),
      );
    load();
    return controlCenterApi.onPluginsRefresh(load);
  }, [latest]);
  return isThere;
}

/**
 * Both halves count: a plugin that is approved but switched off moves nothing, nor does an enabled
 * one without the approval.
 */
const movesPets = ({ enabled, approvedPermissions }: SafePluginRecord) =>
  enabled && approvedPermissions.includes('pet:move');
