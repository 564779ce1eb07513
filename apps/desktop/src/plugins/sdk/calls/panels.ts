/** Windows with pages of the plugin's own. */
import type { PluginPanelHandle } from '../../capabilities';
import { resolveDeclaredAssetPath } from '../../package';
import type { PluginSdkApi, PluginSdkCalls } from '../api';
import type { PluginSdkContext } from '../context';
import { asText, check, clampNumber, isRecord, normalizeJson, opaqueId } from '../reading';

type PanelRoute = Extract<keyof PluginSdkCalls<'ui'>, `ui.panel${string}`>;
export type PanelCalls = Pick<PluginSdkApi, PanelRoute>;

/**
 * Both fields come later than the entry itself: `handle` once the window is open, `tell` once the
 * plugin listens.
 */
type OpenPanel = { handle?: PluginPanelHandle; tell?: (message: unknown) => void };

const mostPanels = 3;
const largestMessage = 32 * 1024;

/**
 * The panels of one plugin share the map `panels`, and its size is also the quota. An entry goes
 * when the window reports its closing or when opening fails, and that frees the place.
 */
export function createPanelCalls(context: PluginSdkContext): PanelCalls {
  const { needs, host, manifest, record, pluginId, signal, state } = context;
  /** Also those that are about to open. */
  const panels = new Map<string, OpenPanel>();

  // Read at the moment of each opening or showing, so it tells whether a command of the user is
  // running right then.
  const isWanted = () => state.userCommandDepth > 0;

  // Throws for unknown and closed panels, and for one that is still opening and has no handle yet.
  function find(panelId: unknown): OpenPanel & { handle: PluginPanelHandle } {
    const panel = panels.get(asText(panelId));
    check(panel?.handle, 'Plugin panel is no longer open.');
    return panel as OpenPanel & { handle: PluginPanelHandle };
  }

  return {
    async 'ui.panel'(spec) {
      needs('ui:panel', 'panels');
      // There is no `await` between this check and the entry in the map, so calls made at the same
      // time can't slip past the limit: of four at once, the fourth is refused.
      check(panels.size < mostPanels, 'Plugin panel quota exceeded.');
      check(isRecord(spec) && typeof spec.panel === 'string', 'Invalid panel spec.');
      // The defaults apply to missing sizes. Sizes out of range are clamped later, so a width of
      // 100 opens at 200.
      const { width = 420, height = 480, title } = spec;
      const panelPath = resolveDeclaredAssetPath(manifest, record.installPath, 'panel', spec.panel);
      const panelId = opaqueId('panel');
      const panel: OpenPanel = {};
      panels.set(panelId, panel);
      state.windowsOpened += 1;
      try {
        panel.handle = await host.panels.open({
          pluginId,
          signal,
          installPath: record.installPath,
          panelPath,
          title: title === undefined ? undefined : asText(title).slice(0, 80),
          width: clampNumber(width, 200, 1200),
          height: clampNumber(height, 160, 900),
          isWanted: isWanted(),
          // Looks `tell` up for each message, because the plugin can subscribe only after it has
          // the id. Messages before that are dropped.
          onMessage: message => panel.tell?.(message),
          onClosed: () => panels.delete(panelId),
        });
      } catch (error) {
        // Without this a failed opening would hold one of the three places for good.
        panels.delete(panelId);
        throw error;
      }
      return { panelId };
    },
    'ui.panelShow'(panelId) {
      const { handle } = find(panelId);
      needs('ui:panel', 'panels');
      handle.show(isWanted());
    },
    'ui.panelHide': panelId => find(panelId).handle.hide(),
    'ui.panelPost'(panelId, message) {
      const { handle } = find(panelId);
      handle.postMessage(normalizeJson(message, largestMessage, 'panel message'));
    },
    'ui.panelClose': panelId => panels.get(asText(panelId))?.handle?.close(),
    'ui.panelOnMessage'(panelId, listener) {
      // One listener per panel: a new one replaces the one before.
      find(panelId).tell = context.listenerOf(listener);
    },
  };
}
