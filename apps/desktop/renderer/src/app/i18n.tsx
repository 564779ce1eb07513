/** The texts of the active language, for every component below the provider. */
import { createContext, type ReactNode, useContext, useMemo } from 'react';
import type { I18nSnapshot } from '../../../protocol/control-center';
import type { Translate } from '../../../src/i18n';

export interface I18n extends Omit<I18nSnapshot, 'messages'> {
  t: Translate;
  /** Fetches the texts again, after the language changed. */
  reload(): void;
}

export const defaultI18nContextValue: I18n = {
  locale: 'en',
  localePreference: 'system',
  availableLocales: [],
  // Without a provider a component shows the bare keys instead of failing.
  t: key => key,
  reload: () => {},
};

const I18nContext = createContext(defaultI18nContextValue);

export const useI18n = (): I18n => useContext(I18nContext);

export function I18nProvider(props: {
  snapshot: (Pick<I18nSnapshot, 'messages'> & Partial<I18nSnapshot>) | undefined;
  onReload(): void;
  children: ReactNode;
}) {
  const { snapshot, onReload } = props;
  // The value stays the same object until the snapshot or `onReload` changes, so `onReload` should
  // be stable: a new function on each render would render every reader of the context again.
  const value = useMemo<I18n>(() => {
    if (!snapshot) return { ...defaultI18nContextValue, reload: onReload };
    const { messages, ...languages } = snapshot;
    return {
      ...defaultI18nContextValue,
      ...languages,
      // A key without a text stands for itself, and is filled like one.
      t: (key, values) => fill(messages[key] ?? key, values),
      reload: onReload,
    };
  }, [snapshot, onReload]);
  return <I18nContext value={value}>{props.children}</I18nContext>;
}

function fill(template: string, values: Record<string, string | number | boolean> = {}): string {
  // With only `count` given as 3, '{count} of {total}' becomes '3 of {total}'. `hasOwn` keeps a
  // name such as `constructor` from being found on the prototype.
  return template.replace(/\{(\w+)\}/g, (placeholder, name) =>
    Object.hasOwn(values, name) ? String(values[name]) : placeholder,
  );
}
