import { useState } from 'react';
import type { PluginIconName } from '../../../protocol/plugins';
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

export function PluginIcon({ entry: { installed, catalog } }: { entry: PluginEntry }) {
  const icon = installed?.icon ?? catalog?.icon ?? 'plugin';
  const iconDataUrl = installed?.iconDataUrl ?? catalog?.iconDataUrl ?? '';
  const [broken, setBroken] = useState('');
  const Glyph = glyphs[icon];
  return (
    <span className="emblem sign plugin-icon" data-icon={icon}>
      {isSvgDataUrl(iconDataUrl) && iconDataUrl !== broken ? (
        <img src={iconDataUrl} alt="" draggable={false} onError={() => setBroken(iconDataUrl)} />
      ) : (
        <Glyph size={26} />
      )}
    </span>
  );
}
