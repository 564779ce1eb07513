/** How text and addresses enter a pet's page. */
import { pathToFileURL } from 'node:url';

const entities: Record<string, string> = {
  '&': '&amp;',
  '<': '&lt;',
  '>': '&gt;',
  '"': '&quot;',
  "'": '&#39;',
};

/** Every text of a pet, a user, a plugin or a path goes through here. */
export const escapeHtml = (text: string): string =>
  text.replace(/[&<>"']/g, character => entities[character]!);

export const fileAddress = (path: string): string => escapeHtml(pathToFileURL(path).href);

/** For addresses between double quotes in a stylesheet. */
export const escapeCssUrl = (address: string): string =>
  address.replace(/["\\]/g, '\\$&').replaceAll('\n', '');
