/** A plugin's bubble once it is judged: its texts are screened, and its pictures are paths. */
import type { PluginBubbleHudItem, PluginBubbleSpec, PluginTone } from '@burrowly/plugin-sdk';

/**
 * The picked fields keep the SDK's types. All that is declared here is optional, so a reader must
 * cope with a bubble that has none of it.
 */
export interface PluginBubbleDescriptor
  extends Pick<
    PluginBubbleSpec,
    'accent' | 'dismissOn' | 'durationMs' | 'priority' | 'sticky' | 'text' | 'tone'
  > {
  /**
   * Either `true` or absent, as with `pin`; there is no `false` to tell apart from a missing
   * value.
   */
  dynamic?: true;
  pin?: true;
  markdownHtml?: string;
  iconName?: string;
  svgPath?: string;
  imagePath?: string;
  hud?: PluginBubbleHud;
  indicator?: PluginBubbleIndicatorDescriptor;
  actions?: PluginBubbleActionDescriptor[];
  input?: PluginBubbleInputDescriptor;
}

export interface PluginBubbleHud {
  items: (Pick<PluginBubbleHudItem, 'value' | 'label' | 'tone'> & { iconName?: string; svgPath?: string })[];
}

export interface PluginBubbleIndicatorDescriptor {
  label?: string;
  tone?: PluginTone;
  iconName?: string;
  iconSvgPath?: string;
  imagePath?: string;
  color?: string;
  background?: string;
  borderColor?: string;
}

/**
 * `style` and `dismissesBubble` are required, so whoever builds an action settles both and its
 * reader needs no defaults.
 */
export interface PluginBubbleActionDescriptor {
  id: string;
  label: string;
  style: 'default' | 'primary' | 'danger';
  iconName?: string;
  dismissesBubble: boolean;
}

/**
 * One shape for all three types. The compiler doesn't tie `options` to `select`, nor a numeric
 * `default` to `number`.
 */
export interface PluginBubbleInputDescriptor {
  id: string;
  type: 'text' | 'number' | 'select';
  placeholder?: string;
  submitLabel?: string;
  default?: string | number;
  options?: { value: string; label: string }[];
}
