/** Letters that a courier flies in with. */
import { join } from 'node:path';
import { assetNamePattern } from '../../../../protocol/plugin-settings';
import type { DeliveryHandle, Letter } from '../../capabilities';
import { collectDeclaredPluginFiles } from '../../package';
import type { PluginSdkCalls } from '../api';
import type { PluginSdkContext } from '../context';
import { asNumber, asText, check, isRecord, opaqueId } from '../reading';

/**
 * Picks the routes by their prefix, so a new `ui.delivery…` route in the API becomes a required
 * member of the object below.
 */
type DeliveryRoute = Extract<keyof PluginSdkCalls<'ui'>, `ui.delivery${string}`>;
export type DeliveryCalls = Pick<PluginSdkCalls<'ui'>, DeliveryRoute>;

/**
 * What is remembered of a letter from its sending until it ends, fails to register or is replaced
 * by one with the same key.
 */
interface SentLetter {
  key: string;
  /** Once a courier has it. */
  handle?: DeliveryHandle;
  /**
   * Missing until the plugin subscribes; a letter that ends before that ends unheard.
   */
  listener?(reason: string): void;
}

/**
 * All calls share the map `sent`, keyed by the id that the plugin gets back. An id that isn't in
 * it is answered quietly: dismissing does nothing, and subscribing returns `ok: false`.
 */
export function createDeliveryCalls(context: PluginSdkContext): DeliveryCalls {
  const { needs, host, tell } = context;
  const sent = new Map<string, SentLetter>();

  return {
    async 'ui.delivery'(spec) {
      needs('ui:delivery', 'deliveries');
      // Validation comes before the map is touched, so a refused letter leaves an earlier one with
      // the same key in its place.
      const letter = validateLetter(context, spec);
      // The new one takes its place.
      for (const [id, { key }] of sent) if (key === letter.key) sent.delete(id);
      const deliveryId = opaqueId('delivery');
      const own: SentLetter = { key: letter.key };
      // Stored before the host is awaited. If it were stored afterwards, a letter that ended
      // during registration would come back into the map and stay there.
      sent.set(deliveryId, own);
      try {
        own.handle = await host.delivery.register(context, letter, reason => {
          // Removed first, so that the id is already dead when the listener runs.
          sent.delete(deliveryId);
          own.listener?.(reason);
        });
      } catch (error) {
        sent.delete(deliveryId);
        throw error;
      }
      return { deliveryId };
    },
    'ui.deliveryDismiss': id => sent.get(asText(id))?.handle?.dismiss(),
    'ui.deliverySubscribe'(id, listener) {
      const letter = sent.get(asText(id));
      if (!letter) return { ok: false };
      const run = context.functionOf(listener);
      // A second subscription replaces the first. A failing plugin function ends up as a warning
      // and doesn't reach the host that reported the end.
      letter.listener = reason =>
        run(reason).catch(error => tell('warn', 'plugin callback failed', { reason: error }));
      return { ok: true };
    },
  };
}

const fields = ['key', 'courier', 'title', 'detail', 'expiresAt'];
/**
 * One to 96 letters, digits, underscores, dots, colons or hyphens; `a b` fails for its blank.
 */
export const keyPattern = /^[\w.:-]{1,96}$/;
const weekMs = 7 * 24 * 60 * 60 * 1000;

/**
 * Builds a new letter from checked values instead of passing the plugin's object on. The first
 * failed check throws, so the order of the checks decides which message a letter with several
 * mistakes gets.
 */
export function validateLetter({ manifest, record }: PluginSdkContext, spec: unknown): Letter {
  check(isRecord(spec), 'Invalid delivery descriptor.');
  const isKnown = (name: string) => fields.includes(name);
  check(Object.keys(spec).every(isKnown), 'Invalid delivery descriptor field.');
  const { key, courier } = spec;
  check(typeof key === 'string' && keyPattern.test(key), 'Invalid delivery key.');
  check(isSprite(courier), 'Invalid delivery courier.');
  const title = readWords(spec.title, 160, 'Invalid delivery title.');
  // `readWords` turns a missing title into an empty one, so emptiness needs a check of its own. An
  // empty detail is fine.
  check(title !== '', 'Invalid delivery title.');
  const detail = readWords(spec.detail, 200, 'Invalid delivery detail.');
  const expiresAt = asNumber(spec.expiresAt);
  // With 6.9 days left, 596,160,000 ms is within the 604,800,000 of a week; eight days are too
  // many, and exactly zero is too few.
  const leftMs = expiresAt - Date.now();
  check(leftMs > 0 && leftMs <= weekMs, 'Invalid delivery expiresAt.');
  const sprite = collectDeclaredPluginFiles(manifest).find(
    ({ kind, name }) => kind === 'sprites' && name === courier.name,
  );
  // A declared sprite without a layout is refused like an undeclared one, since the letter needs
  // its frame sizes.
  check(sprite?.layout, 'Delivery courier is not declared by this plugin.');
  const path = join(record.installPath, sprite.relPath);
  return { key, courier: { ...sprite.layout, path }, title, detail, expiresAt };
}

/**
 * Sorting makes the order of the keys irrelevant, while an extra key such as `size` gives
 * `kind,name,size` and is refused.
 */
const isSprite = (value: unknown): value is { kind: 'sprite'; name: string } =>
  isRecord(value) &&
  Object.keys(value).sort().join() === 'kind,name' &&
  value.kind === 'sprite' &&
  typeof value.name === 'string' &&
  assetNamePattern.test(value.name);

/** What is no text counts as none. */
export function readWords(value: unknown, longest: number, message: string): string {
  const words = typeof value === 'string' ? value : '';
  // Line breaks and tabs are control characters, so this also keeps the text to one line. A text
  // of exactly `longest` passes.
  check(words.length <= longest && !/\p{Cc}/u.test(words), message);
  return words;
}
