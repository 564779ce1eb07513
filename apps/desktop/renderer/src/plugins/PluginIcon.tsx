/*
 * Shows a plugin's own picture or, failing that, a glyph chosen by its icon name. The installed
 * record goes before the catalog's for both. A picture has to be allowed, be an SVG data URL and
 * not have failed to load.
 */
import { useState } from 'react';
import { withoutPluginPictures } from '../../../protocol/control-center-route';
import type { PluginIconName } from '../../../protocol/plugins';
import { useI18n } from '../app/i18n';
import {
  BellIcon,
  ClockIcon,
  CupIcon,
  DropletIcon,
  FocusIcon,
  HeartIcon,
  type Icon,
  LayersIcon,
  PlainStarIcon,
  RepositoryIcon,
} from '../kit/icons';
import type { PluginEntry } from './entries';

/**
 * The record type demands a glyph for each icon name, so a new name won't compile without one.
 */
const glyphs: Record<PluginIconName, Icon> = {
  plugin: LayersIcon,
  bell: BellIcon,
  timer: ClockIcon,
  github: RepositoryIcon,
  heart: HeartIcon,
  sparkles: PlainStarIcon,
  coffee: CupIcon,
  focus: FocusIcon,
  droplet: DropletIcon,
};

/** As a picture's source, an SVG runs no scripts and loads nothing. */
const isSvgDataUrl = (url: string): boolean => /^data:image\/svg\+xml;base64,[A-Za-z0-9+/=]+$/.test(url);

/**
 * Read once, when the module loads.
 */
const showsPictures = !new URLSearchParams(globalThis.location?.search).has(withoutPluginPictures);

export function PluginIcon({ entry: { installed, catalog } }: { entry: PluginEntry }) {
  const icon = installed?.icon ?? catalog?.icon ?? 'plugin';
  const iconDataUrl = installed?.iconDataUrl ?? catalog?.iconDataUrl ?? '';
  const { t } = useI18n();
  // Holds the URL that failed rather than a flag, so a different picture gets its own try.
  const [broken, setBroken] = useState('');
  // Bundled plugins keep their pictures even where the address turns pictures off.
  const isShown = showsPictures || installed?.bundled;
  const Glyph = glyphs[icon];
  return (
    <span
      className="emblem sign plugin-icon"
      data-icon={icon}
      title={installed?.iconIsTooHeavy && t('problem.tooHeavy')}
    >
      {isShown && isSvgDataUrl(iconDataUrl) && iconDataUrl !== broken ? (
        <img src={iconDataUrl} alt="" draggable={false} onError={() => setBroken(iconDataUrl)} />
      ) : (
        <Glyph size={26} />
      )}
    </span>
  );
}
