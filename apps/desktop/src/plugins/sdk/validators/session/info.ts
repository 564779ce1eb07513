/** What a practice tells of its background. */
import type { SessionInfo, SessionInfoCard, SessionInfoSection } from '../../../../../protocol/practice';
import { check, given, ifGiven } from '../../reading';
import { assetOf, type FileOf, httpsUrl, iconOf, lineOf, linesOf, listOf, recordOf } from './reading';

/**
 * Takes the file lookup first and returns the reader proper, so the result fits wherever a
 * function of one value is wanted, such as in `ifGiven`.
 */
export const readInfo =
  (fileOf: FileOf) =>
  (value: unknown): SessionInfo => {
    const fields = ['intro', 'sections', 'citations', 'disclaimer', 'site', 'logo'];
    // Refuses names outside the list before any member is read, so a misspelt member is reported
    // and not passed over.
    const info = recordOf('session info', value, fields);
    // Sections are required, while missing citations become an empty list, so whoever uses the
    // result can loop over both. The `logo` asset comes out as a path under another name,
    // `logoSvgPath`.
    return given({
      intro: ifGiven(info.intro, linesOf('session info intro', 600)),
      sections: listOf(info.sections, 'Session info sections', '1–8', readSection),
      citations:
        ifGiven(info.citations, list => listOf(list, 'Session info citations', 'at most 8', readCitation)) ??
        [],
      disclaimer: ifGiven(info.disclaimer, linesOf('session info disclaimer', 400)),
      site: ifGiven(info.site, readSite),
      logoSvgPath: ifGiven(info.logo, assetOf('session info logo', fileOf, 'svg')),
    });
  };

/**
 * A heading is required, and so is at least one kind of content, which is checked once the parts
 * have been read.
 */
function readSection(value: unknown): SessionInfoSection {
  const section = recordOf('session info section', value, ['heading', 'body', 'items', 'cards']);
  const read: SessionInfoSection = given({
    heading: lineOf('session info heading', 60)(section.heading),
    body: ifGiven(section.body, linesOf('session info body', 2400)),
    items: ifGiven(section.items, items =>
      listOf(items, 'Session info items', '1–8', linesOf('session info item', 200)),
    ),
    cards: ifGiven(section.cards, cards => listOf(cards, 'Session info cards', '1–6', readCard)),
  });
  // `??` finds the first part that is present. Whatever is present is also truthy, since a body
  // has at least one character and the lists at least one entry, so presence is enough to pass.
  check(read.body ?? read.items ?? read.cards, 'Session info section needs a body, items, or cards.');
  return read;
}

function readCard(value: unknown): SessionInfoCard {
  const fields = ['title', 'body', 'url', 'icon', 'detail', 'highlighted'];
  const card = recordOf('session info card', value, fields);
  // The order here decides which fault is told first: a card with a bad url and no title is
  // refused for its url.
  return given({
    url: ifGiven(card.url, httpsUrl('session info card url')),
    icon: ifGiven(card.icon, iconOf('session info card icon')),
    detail: ifGiven(card.detail, lineOf('session info card detail', 160)),
    highlighted: ifGiven(card.highlighted, flag => {
      check(typeof flag === 'boolean', 'Invalid session info card highlighted flag.');
      // False turns into undefined and so leaves no key, which makes it the same as a flag that
      // was left out.
      return flag || undefined;
    }),
    title: lineOf('session info card title', 80)(card.title),
    body: linesOf('session info card body', 600)(card.body),
  });
}

/**
 * The label is required and the url is optional, so a source that isn't online can be named too.
 */
function readCitation(value: unknown): SessionInfo['citations'][number] {
  const citation = recordOf('session citation', value, ['label', 'url']);
  return given({
    url: ifGiven(citation.url, httpsUrl('session citation url')),
    label: lineOf('session citation label', 240)(citation.label),
  });
}

function readSite(value: unknown): { label: string; url: string } {
  const site = recordOf('session info site', value, ['label', 'url']);
  // Both members are required, so nothing can be undefined and the record needs no `given`.
  return {
    label: lineOf('session info site label', 60)(site.label),
    url: httpsUrl('session info site url')(site.url),
  };
}
