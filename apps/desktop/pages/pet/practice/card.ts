/** The card above the pet: what all practices have in common, and where each puts its own. */
import { make, makeIcon } from './elements';
import { icons } from './icons';

/**
 * Builds the elements of a practice's card and hands back those that others fill, hide or listen
 * to. No texts are written and no listeners added here; the practices do their part through the
 * returned object. The type is taken from what createCard() returns, so a part added there is
 * known everywhere at once. Inner elements are made before the ones that hold them, because make()
 * appends its content right away.
 */
export type Card = ReturnType<typeof createCard>;

export function createCard() {
  const headerIcon = make('span', 'session-header-icon');
  const title = make('span', 'session-header-title');
  const chevron = makeIcon('session-header-chevron', icons.chevronDown);
  const subtitle = make('span', 'session-header-subtitle');
  const source = make('span', 'session-header-source');
  const titleRow = make('span', 'session-header-title-row', title, chevron);
  const titles = make('span', 'session-header-titles', titleRow, subtitle, source);
  const practiceSwitch = make('button', 'session-header-switch', headerIcon, titles);
  // A level means something only together with the heading role. The button and its wrapper both
  // carry it, so either can have that role.
  practiceSwitch.ariaLevel = '2';
  const heading = make('div', 'session-header-heading', practiceSwitch);
  heading.ariaLevel = '2';
  const countValue = make('span', 'count-value');
  const countUnit = make('span', 'count-unit');
  const count = make('span', 'session-header-count', countValue, countUnit);
  const audioButton = make('button', 'session-close-btn session-audio-btn');
  const closeButton = make('button', 'session-close-btn');
  closeButton.innerHTML = icons.close;
  const header = make('div', 'session-card-header', heading, count, audioButton, closeButton);

  const menu = make('div', 'session-practice-menu');
  menu.role = 'menu';
  const practiceRows = make('div', 'session-practice-rows');

  const dots = make('span', 'session-dots');
  const dotsBarFill = make('span', 'session-dots-bar-fill');
  const dotsBar = make('span', 'session-dots-bar', dotsBarFill);
  const dotsCount = make('span', 'session-dots-count');
  // Dots and bar both stand in the row, and the practice hides the one it doesn't use.
  const dotsRow = make('div', 'session-dots-row', dots, dotsBar, dotsCount);

  const timer = makeLabeledTile(icons.timer);
  const lungs = makeIcon('session-lungs', icons.lungs);
  // The picture says nothing that a screen reader should read out.
  lungs.ariaHidden = 'true';
  const phaseWord = make('span', 'session-tile-value');
  // Lungs and word share the tile. A practice that swaps them has to swap them back when it ends,
  // as grounding does in end().
  const lungsTile = make('div', 'session-tile is-middle', lungs, phaseWord);
  const pace = makeLabeledTile(icons.waveform);
  const tiles = make('div', 'session-tiles', timer.tile, lungsTile, pace.tile);
  // Empty until a practice adds its segments, which are later found by their order.
  const steps = make('div', 'session-steps');

  const infoButton = make('button', 'session-info-btn');
  infoButton.innerHTML = icons.info;
  const restartButton = make('button', 'session-ghost-btn');
  const primaryButton = make('button', 'session-primary-btn');
  const spacer = make('span', 'session-controls-spacer');
  const controls = make('div', 'session-controls', infoButton, spacer, restartButton, primaryButton);
  const footerText = make('span', 'session-footer-text');
  // A function, because an element can stand in one place only: the same paw appended twice would
  // just move to the end.
  const paw = () => makeIcon('session-footer-paw', icons.paw);
  const footer = make('div', 'session-footer', paw(), footerText, paw());

  const sharedRows = [dotsRow, tiles, steps];
  // What doesn't fit a low screen scrolls between header and buttons.
  const body = make('div', 'session-card-body', practiceRows, ...sharedRows);
  // The menu and the controls are outside the body, so they stay put while it scrolls.
  const element = make('div', 'session-card', header, menu, body, controls, footer);
  element.dataset.keyboard = '';

  return {
    element,
    body,
    header: {
      icon: headerIcon,
      title,
      subtitle,
      source,
      chevron,
      heading,
      practiceSwitch,
      count,
      countValue,
      countUnit,
    },
    menu,
    practiceRows,
    sharedRows,
    /** One for each round, or a bar where there are too many. */
    dots: { box: dots, bar: dotsBar, barFill: dotsBarFill, count: dotsCount },
    /** The three tiles. The middle one shows lungs or a word. */
    timer,
    middle: { tile: lungsTile, lungs, phaseWord },
    pace,
    steps,
    controls,
    audioButton,
    closeButton,
    infoButton,
    restartButton,
    primaryButton,
    footerText,
  };
}

/**
 * Returns the inner parts too, so that a practice can write value and label without searching for
 * them.
 */
function makeLabeledTile(iconSvg: string) {
  const icon = makeIcon('session-tile-icon', iconSvg);
  const value = make('span', 'session-tile-value');
  const label = make('span', 'session-tile-label');
  const tile = make('div', 'session-tile', icon, make('span', 'session-tile-content', value, label));
  return { tile, icon, value, label };
}
