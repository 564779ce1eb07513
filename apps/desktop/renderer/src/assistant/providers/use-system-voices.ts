import { useEffect, useMemo, useState } from 'react';
import type { ControlCenterApi } from '../../../../protocol/control-center';
import { useI18n } from '../../app/i18n';
import { namedVoices } from './voices';

/** The desktop's voices, and what people call them. It may take seconds to tell them, so ask only where they are shown. */
export function useSystemVoices(
  api: ControlCenterApi,
  isShown: boolean,
): { name: string; label: string }[] | undefined {
  const { locale } = useI18n();
  const [voices, setVoices] = useState<Parameters<typeof namedVoices>[0]>();
  useEffect(() => {
    // The usual voice can be chosen without them.
    if (isShown) api.getSystemVoices().then(setVoices, () => setVoices([]));
  }, [api, isShown]);
  return useMemo(() => voices && namedVoices(voices, locale), [voices, locale]);
}
