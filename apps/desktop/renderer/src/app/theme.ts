/** Light or dark, as the user or the system wants it. */
import { useEffect } from 'react';
import type { AppearanceTheme } from '../../../protocol/preferences';

const systemIsDark = () => globalThis.matchMedia?.('(prefers-color-scheme: dark)');

export function resolveAppearanceTheme(theme: AppearanceTheme): 'light' | 'dark' {
  if (theme === 'light' || theme === 'dark') return theme;
  return systemIsDark()?.matches ? 'dark' : 'light';
}

export function applyAppearanceTheme(theme: AppearanceTheme): void {
  const scheme = resolveAppearanceTheme(theme);
  const { body, documentElement } = document;
  documentElement.dataset.appearanceTheme = theme;
  body.classList.toggle('theme-dark', scheme === 'dark');
  body.classList.toggle('theme-light', scheme === 'light');
  body.style.colorScheme = scheme;
}

/** Keeps the page in the theme, and with `system` in step with the system. */
export function useAppearanceTheme(theme: AppearanceTheme): void {
  useEffect(() => {
    applyAppearanceTheme(theme);
    const query = theme === 'system' ? systemIsDark() : undefined;
    const follow = () => applyAppearanceTheme('system');
    query?.addEventListener('change', follow);
    return () => query?.removeEventListener('change', follow);
  }, [theme]);
}
