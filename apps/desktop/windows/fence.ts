/** Keeps a page to the addresses that it may load. */
import GLib from 'gi://GLib';
import WebKit from 'gi://WebKit2?version=4.1';
import { parcelScheme } from '../protocol/page-world';
import { newFileName, pathOf } from './exchange';

/** By their rules. Making one takes the engine a while, and all plugins' pages have the same. */
const fences = new Map<string, Promise<WebKit.UserContentFilter>>();

/** Settles when the fence stands. Until then the page must load nothing. */
export async function fenceIn(content: WebKit.UserContentManager, mayLoad: readonly string[]): Promise<void> {
  const rules = JSON.stringify(rulesFor(mayLoad));
  const fence = fences.get(rules) ?? build(rules);
  fences.set(rules, fence);
  fence.catch(() => fences.delete(rules));
  content.add_filter(await fence);
}

async function build(rules: string): Promise<WebKit.UserContentFilter> {
  const store = WebKit.UserContentFilterStore.new(pathOf('filters'));
  const name = newFileName();
  const filter = await new Promise<WebKit.UserContentFilter>((resolve, reject) =>
    store.save(name, new GLib.Bytes(new TextEncoder().encode(rules)), null, (_, result) => {
      try {
        resolve(store.save_finish(result));
      } catch (error) {
        reject(error);
      }
    }),
  );
  store.remove(name, null, () => {});
  return filter;
}

function rulesFor(mayLoad: readonly string[]) {
  const open = (start: string, more: object = {}) => ({
    trigger: { 'url-filter': start, 'url-filter-is-case-sensitive': true, ...more },
    action: { type: 'ignore-previous-rules' },
  });
  return [
    { trigger: { 'url-filter': '.*' }, action: { type: 'block' } },
    // Only the host gets the page to another document.
    open('.*', { 'resource-type': ['document'], 'load-context': ['top-frame'] }),
    open(`^${parcelScheme}:`),
    ...mayLoad.map(address => open(`^${literally(address)}${address.endsWith('/') ? '' : '$'}`)),
    // The engine decodes these only behind the fence, and would climb out of the folder by them.
    { trigger: { 'url-filter': '^file:.*%2f' }, action: { type: 'block' } },
  ];
}

const literally = (text: string) => text.replace(/[.*+?^${}()|[\]\\]/g, '\\$&');
