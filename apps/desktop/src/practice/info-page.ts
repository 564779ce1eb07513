/** What people can read about a practice. The texts are a plugin's, the markup is ours. */
import { Check, Leaf } from 'lucide';
import { escapeHtml } from '../../protocol/markup';
import type {
  PracticeSession,
  SessionInfo,
  SessionInfoCard,
  SessionInfoSection,
} from '../../protocol/practice';
import { strokeIcon, strokesOf } from '../../protocol/stroke-icon';
import { getActiveLocaleLang, t } from '../i18n';
import { sessionIconPaths } from './icons';

/** Pictures come inside the page, and there is no script. */
const contentSecurityPolicy =
  "default-src 'none'; img-src data:; font-src data:; style-src 'unsafe-inline'; base-uri 'none'; form-action 'none'; frame-src 'none'";

/** `logo` is a whole SVG picture. */
export function createInfoPage(
  session: PracticeSession,
  info: SessionInfo,
  logo: string | undefined,
): string {
  const { intro, sections, citations, disclaimer, site } = info;
  // A part that is missing stands here as undefined, false or an empty string, and
  // `filter(Boolean)` drops it, so it leaves neither a tag nor a blank line. The order of the
  // entries is the order on the page.
  const body = [
    createHeader(session, logo),
    intro && `<p class="intro">${escapeHtml(intro)}</p>`,
    ...sections.map(createSection),
    citations.length > 0 && createReferences(citations),
    disclaimer && `<p class="disclaimer">${escapeHtml(disclaimer)}</p>`,
    site && createSite(site),
  ];
  // The policy has to come before the title and the body, since a policy in a meta tag governs
  // only what follows it.
  return `<!DOCTYPE html>
<html lang="${getActiveLocaleLang()}">
<head>
<meta charset="utf-8">
<meta http-equiv="Content-Security-Policy" content="${contentSecurityPolicy}">
<title>${escapeHtml(session.title)}</title>
</head>
<body><main>
${body.filter(Boolean).join('\n')}
</main></body>
</html>
`;
}

function createHeader(session: PracticeSession, logo: string | undefined): string {
  // As a picture it can neither run anything nor reach out of its box.
  const picture = logo
    ? `<img src="data:image/svg+xml;base64,${Buffer.from(logo).toString('base64')}" alt="">`
    : strokeIcon(strokesOf(Leaf));
  const rhythm = rhythmOf(session);
  return `<header>
<div class="logo" aria-hidden="true">${picture}</div>
<h1>${escapeHtml(session.title)}</h1>
${session.subtitle ? `<p class="subtitle">${escapeHtml(session.subtitle)}</p>` : ''}
${rhythm ? `<p class="rhythm">${escapeHtml(rhythm)}</p>` : ''}
</header>`;
}

/**
 * For the chosen pattern "box" with the hint "box hint" this gives "box · box hint"; without a
 * hint the name stands alone, with no dot.
 */
function rhythmOf(session: PracticeSession): string | undefined {
  if (session.kind !== 'breathing') return undefined;
  const { patterns, patternId } = session;
  // An id that no pattern has falls back to the first one. With no patterns at all `chosen` is
  // undefined, and the header leaves the line out.
  const chosen = patterns.find(({ id }) => id === patternId) ?? patterns[0];
  return chosen && [chosen.name, chosen.hint].filter(Boolean).join(' · ');
}

function createSection({ heading, body, items, cards }: SessionInfoSection): string {
  const tick = strokeIcon(strokesOf(Check), { width: 3 });
  // Missing items stay undefined and give no list. An empty array is truthy, so it still gives an
  // empty `<ul>`.
  const listed = items?.map(item => `<li>${tick}<span>${escapeHtml(item)}</span></li>`);
  return `<section>
<h2>${escapeHtml(heading)}</h2>
${body ? `<p class="body">${escapeHtml(body)}</p>` : ''}
${listed ? `<ul class="items">${listed.join('')}</ul>` : ''}
${cards ? `<div class="cards">${cards.map(createCard).join('')}</div>` : ''}
</section>`;
}

function createCard({ icon, title, body, detail, url, highlighted }: SessionInfoCard): string {
  // A name that isn't among the drawings gives undefined, so the card appears without a picture
  // instead of failing the page.
  const paths = sessionIconPaths(icon);
  return `<article${highlighted ? ' class="highlighted" aria-current="true"' : ''}>
${paths ? `<div class="icon" aria-hidden="true">${strokeIcon(paths)}</div>` : ''}
<h3>${escapeHtml(title)}</h3>
<p>${escapeHtml(body)}</p>
${detail ? `<p class="detail">${escapeHtml(detail)}</p>` : ''}
${url ? createLink(url, `${t('session.readStudy')} →`) : ''}
</article>`;
}

function createReferences(citations: SessionInfo['citations']): string {
  // The numbers are written as text, counted from 1 in the order given. A citation without an
  // address shows just its label.
  const entries = citations.map(
    ({ label, url }, at) =>
      `<li><span>${at + 1}.</span><span>${escapeHtml(label)}${url ? ` ${createLink(url, t('session.openStudy'))}` : ''}</span></li>`,
  );
  return `<section class="references">
<h2>${escapeHtml(t('session.references'))}</h2>
<ol>${entries.join('')}</ol>
</section>`;
}

function createSite({ label, url }: NonNullable<SessionInfo['site']>): string {
  const address = url.replace(/^https:\/\//, '').replace(/\/$/, '');
  return `<footer>
<a class="site" href="${escapeHtml(url)}">${escapeHtml(label)}</a>
<small>${escapeHtml(address)}</small>
</footer>`;
}

/**
 * The address is escaped as well because it stands in an attribute: "&" is written "&amp;", which
 * the browser reads back as "&".
 */
const createLink = (url: string, text: string): string =>
  `<a href="${escapeHtml(url)}">${escapeHtml(text)}</a>`;
