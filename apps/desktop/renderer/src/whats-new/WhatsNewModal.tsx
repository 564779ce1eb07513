/*
 * Draws the dialog with the unread release entries, the newest first, and reports clicks without
 * acting on them itself. The modal walks the entries in the order given and treats the one at
 * index 0 as the newest. Each card turns its text keys into words through the i18n hook and hands
 * link clicks back up with the version they belong to. Picture file names are checked against a
 * pattern before they become part of an image path, and one that fails it draws nothing.
 */
import type { PendingWhatsNew, WhatsNewEntry, WhatsNewLink } from '../../../protocol/whats-new';
import type { MessageKey } from '../../../src/i18n';
import { useI18n } from '../app/i18n';
import { Button } from '../kit/Button';
import { ClearIcon, ExternalLinkIcon } from '../kit/icons';
import { Meadow } from '../kit/Meadow';
import { ModalDialog } from '../kit/ModalDialog';
import { PetSpriteFrame } from '../kit/PetSpriteFrame';
import { builtinPetPreviewUrl } from '../kit/pet-images';
import { spriteLayoutV2 } from '../kit/sprites';
import './whats-new.css';

/**
 * Shared by the dialog, which is labelled by this id, and the newest card's headline, which
 * carries it. If the two differed, the dialog would lose its accessible name.
 */
const titleId = 'whats-new-title';

/** Taken in turn. */
export const whatsNewChipClasses = [
  'whats-new-chip-purple',
  'whats-new-chip-blue',
  'whats-new-chip-orange',
  'whats-new-chip-red',
  'whats-new-chip-yellow',
] as const;

/**
 * Starts with a lower-case letter or digit and can't contain a slash, so a name can't lead out of
 * the pictures' folder. For example, "pets-4.1.png" passes, while "../a.png" fails at its first
 * character and "A.PNG" for its capitals.
 */
export const whatsNewImageNamePattern = /^[a-z0-9][a-z0-9._-]{0,80}\.(?:png|webp|jpg|jpeg|svg)$/u;

type OpenLink = (version: string, linkId: string) => void;

export function WhatsNewModal(props: {
  isOpen: boolean;
  pending: PendingWhatsNew<MessageKey>;
  onClose(): void;
  onOpenLink: OpenLink;
}) {
  const { isOpen, pending, onClose, onOpenLink } = props;
  const { t } = useI18n();
  return (
    <ModalDialog isOpen={isOpen} onClose={onClose} titleId={titleId} className="whats-new-dialog">
      <header className="whats-new-head">
        <p className="eyebrow">{t('whatsNew.eyebrow')}</p>
        <button type="button" className="icon-button" aria-label={t('whatsNew.closeAria')} onClick={onClose}>
          <ClearIcon />
        </button>
      </header>
      <div className="whats-new-entries">
        {pending.entries.map((entry, at) => (
          <WhatsNewEntryCard key={entry.version} entry={entry} isNewest={at === 0} onOpenLink={onOpenLink} />
        ))}
      </div>
      <footer className="whats-new-foot">
        <Button variant="secondary" size="compact" onClick={onClose}>
          {t('whatsNew.dismiss')}
        </Button>
      </footer>
    </ModalDialog>
  );
}

function WhatsNewEntryCard(props: {
  entry: WhatsNewEntry<MessageKey>;
  isNewest: boolean;
  onOpenLink: OpenLink;
}) {
  const { entry, isNewest } = props;
  const { t } = useI18n();
  // Chips may be missing altogether, hence the default; the list is then left out. Their colours
  // repeat after five: the sixth chip has index 5, and 5 % 5 is 0, so it is purple again.
  const { version, items, chipKeys = [], art, artAltKey, links } = entry;
  // Older cards add their version, as in "whats-new-title-4.0.0", because an id may occur only
  // once in a page.
  const headlineId = isNewest ? titleId : `${titleId}-${version}`;
  // Called for the secondary links first and then for the primary ones, so primary buttons stand
  // last whatever the order in the entry. The emphasis is also the button's variant, so a new
  // emphasis needs a variant of the same name and a call below.
  const linksOf = (emphasis: WhatsNewLink['emphasis']) =>
    links
      .filter(link => link.emphasis === emphasis)
      .map(({ id, labelKey }) => (
        <Button
          key={id}
          variant={emphasis}
          size="compact"
          icon={<ExternalLinkIcon />}
          iconPosition="right"
          onClick={() => props.onOpenLink(version, id)}
        >
          {t(labelKey)}
        </Button>
      ));
  return (
    <section
      className={`whats-new-entry ${isNewest ? '' : 'whats-new-entry-older'}`.trim()}
      aria-labelledby={headlineId}
    >
      {entry.showcase === 'built-in-pet' && <Showcase />}
      <div className="whats-new-words">
        <p className="whats-new-version">{t('whatsNew.version', { version })}</p>
        <h2 id={headlineId}>{t(entry.headlineKey)}</h2>
        <p>{t(entry.summaryKey)}</p>
        {chipKeys.length > 0 && (
          <ul className="whats-new-chips" aria-label={t('whatsNew.chipsLabel')}>
            {chipKeys.map((key, at) => (
              <li key={key} className={whatsNewChipClasses[at % whatsNewChipClasses.length]}>
                {t(key)}
              </li>
            ))}
          </ul>
        )}
      </div>
      <Picture name={art} alt={artAltKey && t(artAltKey)} />
      {items.length > 0 && (
        <ul className="whats-new-items">
          {items.map(item => (
            <WhatsNewItemRow key={item.titleKey} item={item} />
          ))}
        </ul>
      )}
      {links.length > 0 && (
        <div className="whats-new-links">
          {linksOf('secondary')}
          {linksOf('primary')}
        </div>
      )}
    </section>
  );
}

/**
 * Pure decoration: the stage is hidden from screen readers, so nothing that a reader must know may
 * be said only here.
 */
function Showcase() {
  const { t } = useI18n();
  return (
    <div className="whats-new-stage" aria-hidden="true">
      <Meadow />
      <span className="twinkle" />
      <span className="twinkle" />
      <span className="twinkle" />
      <PetSpriteFrame
        src={builtinPetPreviewUrl}
        label={t('whatsNew.showcaseLabel')}
        spriteLayout={spriteLayoutV2}
        state="wave"
      />
    </div>
  );
}

/**
 * The picture gets no alternative text and so counts as decoration; title and body have to say
 * everything.
 */
function WhatsNewItemRow({ item }: { item: WhatsNewEntry<MessageKey>['items'][number] }) {
  const { t } = useI18n();
  return (
    <li>
      <strong>{t(item.titleKey)}</strong>
      <small>{t(item.bodyKey)}</small>
      <Picture name={item.image} />
    </li>
  );
}

/** A picture of the page's own, by its file name. */
const Picture = ({ name, alt = '' }: { name: string | undefined; alt?: string | undefined }) =>
  name && whatsNewImageNamePattern.test(name) ? (
    <img className="whats-new-art" src={`whats-new/${name}`} alt={alt} draggable={false} />
  ) : null;
