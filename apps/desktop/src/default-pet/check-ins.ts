/** The default pet's end of check-ins: it asks in a bubble, opens the panel above it, and passes on what is answered there. */
import {
  type CheckInOffer,
  defaultPetCheckInClose,
  defaultPetCheckInEvent,
  defaultPetCheckInOpen,
  defaultPetCheckInSubmit,
  type LateAnswer,
  type ManagerCheckInPetItem,
  type ManagerCheckInPetSnapshot,
  type ManagerCheckInSubmissionInput,
} from '../../protocol/check-ins';
import { escapeHtml } from '../../protocol/markup';
import { t } from '../i18n';
import type { BubbleHandle } from '../pet-window';
import type { Bridge, Stop } from '../platform';
import type { DefaultPet } from './default-pet';
import { listenToOwnPage } from './own-page';

export interface DefaultPetCheckIns {
  /**
   * Asks in a bubble, in place of an earlier one, or tells of an answer that came too late. `presented` hears when people can
   * see it, perhaps at once, and perhaps never.
   */
  presentManagerCheckInOffer(offer: CheckInOffer, presented: () => void): { shown: boolean };
  openDefaultPetCheckIn(): void;
}

export interface DefaultPetCheckInDeps {
  bridge: Pick<Bridge, 'on' | 'handle'>;
  defaultPet: Pick<
    DefaultPet,
    | 'getDefaultPetPage'
    | 'getDefaultPetPaused'
    | 'isDefaultPetElsewhere'
    | 'summonDefaultPet'
    | 'canDefaultPetCarry'
    | 'getDefaultPetPanelState'
    | 'setDefaultPetPanelState'
    | 'setDefaultPetDueCheckIns'
    | 'pluginBubbles'
  >;
  checkIns: {
    getPetSnapshot(): ManagerCheckInPetSnapshot;
    /** Tells it at once, and whenever it may have changed. */
    subscribe(listener: (snapshot: ManagerCheckInPetSnapshot) => void): Stop;
    submit(answer: ManagerCheckInSubmissionInput): Promise<ManagerCheckInPetSnapshot>;
  };
}

const shownMs = 12_000;
const bubbleOwner = 'burrowly.manager-check-ins';

export function createDefaultPetCheckIns(deps: DefaultPetCheckInDeps): DefaultPetCheckIns {
  const { bridge, defaultPet, checkIns } = deps;
  const { getDefaultPetPanelState, setDefaultPetPanelState } = defaultPet;
  const isOpen = () => getDefaultPetPanelState() === 'expanded-check-in';
  let offer: { cycleId: string | undefined; bubble: BubbleHandle } | undefined;

  function open(): void {
    const window = defaultPet.summonDefaultPet();
    if (!window) return;
    // It shall find its words when it appears.
    window.page.keep(defaultPetCheckInEvent, checkIns.getPetSnapshot());
    setDefaultPetPanelState('expanded-check-in');
  }

  /** A panel hides the bubbles below it. Nor does the pet ask where nobody could answer. */
  const wouldBeSeen = () =>
    defaultPet.canDefaultPetCarry() &&
    !defaultPet.getDefaultPetPaused() &&
    !defaultPet.isDefaultPetElsewhere() &&
    getDefaultPetPanelState() === 'collapsed';

  const page = listenToOwnPage(bridge, defaultPet);
  page.hear(defaultPetCheckInOpen, open);
  /** What the organization says to whoever has answered. The panel would hide it, so it waits until that closes. */
  let thanks = '';
  page.hear(defaultPetCheckInClose, () => {
    if (isOpen()) setDefaultPetPanelState('collapsed');
    if (thanks && wouldBeSeen())
      defaultPet.pluginBubbles.show(
        bubbleOwner,
        { markdownHtml: createPartsMarkup([thanks]), priority: 'high', durationMs: shownMs },
        { onAction() {}, onSubmit() {}, onDismiss() {} },
      );
    thanks = '';
  });
  page.answer(defaultPetCheckInSubmit, async answer => {
    const asked = checkIns.getPetSnapshot().activeItem;
    const snapshot = await checkIns.submit(answer);
    thanks = snapshot.isAnswerKept ? '' : (asked?.acknowledgement ?? '');
    return snapshot;
  });
  checkIns.subscribe(snapshot => {
    defaultPet.setDefaultPetDueCheckIns(snapshot.pendingCount);
    if (offer?.cycleId !== snapshot.activeItem?.cycleId) offer?.bubble.dismiss();
    if (isOpen()) defaultPet.getDefaultPetPage()?.keep(defaultPetCheckInEvent, snapshot);
  });

  return {
    presentManagerCheckInOffer({ item, lateAnswer }, presented) {
      offer?.bubble.dismiss();
      if (!wouldBeSeen()) return { shown: false };
      let shown = false;
      const bubble = defaultPet.pluginBubbles.show(
        bubbleOwner,
        {
          markdownHtml: lateAnswer ? createNewsMarkup(lateAnswer) : createOfferMarkup(item),
          priority: 'high',
          durationMs: shownMs,
          ...(item && {
            actions: [
              { id: 'open-manager-check-in', label: t('teams.checkIn.action.checkInNow'), style: 'primary' },
            ],
          }),
        },
        {
          onPresent() {
            if (!wouldBeSeen()) return;
            shown = true;
            presented();
          },
          onAction: open,
          onSubmit() {},
          onDismiss() {},
        },
      );
      offer = { cycleId: item?.cycleId, bubble };
      return { shown };
    },
    openDefaultPetCheckIn: open,
  };
}

/** Each part has its own share of the lines, so that a long introduction never hides who reads the answer. */
const createPartsMarkup = (parts: string[]): string =>
  parts.map(part => `<span class="bubble-part">${escapeHtml(part)}</span>`).join('');

const createOfferMarkup = (item: ManagerCheckInPetItem | null): string =>
  createPartsMarkup(item ? [item.title, item.introduction, t('teams.checkIn.description')] : []);

const createNewsMarkup = ({ note }: LateAnswer): string =>
  createPartsMarkup([
    t('teams.checkIn.late'),
    t('teams.checkIn.lateWhy'),
    ...(note ? [t('teams.checkIn.lateNote')] : []),
  ]);
