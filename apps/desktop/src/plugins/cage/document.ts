/** The empty document in which a plugin runs, and the plugin's module, both as addresses that hold all there is. */
import { pathToFileURL } from 'node:url';

/** Scripts come from `data:` addresses, and nothing else comes from anywhere. */
const policy = [
  "default-src 'none'",
  'script-src data:',
  "connect-src 'none'",
  "worker-src 'none'",
  "frame-src 'none'",
  "object-src 'none'",
  "img-src 'none'",
  "media-src 'none'",
  "font-src 'none'",
  "style-src 'none'",
  "form-action 'none'",
  "base-uri 'none'",
].join('; ');

const html = `<!doctype html><meta charset="utf-8"><meta http-equiv="Content-Security-Policy" content="${policy}">`;

export const pluginHtmlUrl = `data:text/html;charset=utf-8,${encodeURIComponent(html)}`;

/** Failures in it name the file, not this endless address. */
export function buildPluginModuleUrl(code: string, path: string): string {
  const source = pathToFileURL(path).href.replace(/\s/g, '%20');
  return `data:text/javascript;charset=utf-8,${encodeURIComponent(`${code}\n//# sourceURL=${source}`)}`;
}
