/** What a panel's page may load: its own files, and nothing from anywhere else. */
export const panelCsp =
  "default-src 'none'; script-src 'unsafe-inline' file:; style-src 'unsafe-inline' file:; img-src file: data:; media-src file: data:; font-src file: data:; connect-src 'none'; form-action 'none'; base-uri 'none'; frame-src 'none'; object-src 'none'";

/**
 * The policy comes before everything but the doctype: it counts from where it stands, and a head further down may be
 * part of a comment. The page's own policies go, for together they might allow nothing at all.
 */
export function injectPanelCsp(html: string): string {
  const policy = `<meta http-equiv="Content-Security-Policy" content="${panelCsp}">`;
  const page = html.replace(/<meta\b[^<>]*>/gi, tag => (isPolicy.test(tag) ? '' : tag));
  const doctype = /^\uFEFF?\s*<!doctype[^>]*>/i.exec(page)?.[0] ?? '';
  return doctype + policy + page.slice(doctype.length);
}

const isPolicy = /\bhttp-equiv\s*=\s*["']?content-security-policy["'\s/>]/i;
