/** The panel as it is built, once a page. */
import { Info, LoaderCircle, X } from 'lucide';
import { feelingDrawings } from '../../../protocol/check-in-feelings';
import { type ManagerCheckInLabels, managerCheckInFeelingCodes } from '../../../protocol/check-ins';
import { strokeIcon, strokesOf } from '../../../protocol/stroke-icon';

/** Where an organization has no words of its own. */
export const defaultFeelingLabels: ManagerCheckInLabels = {
  good: 'Good',
  steady: 'Steady',
  stretched: 'Stretched',
  struggling: 'Struggling',
  need_support: 'Need support',
};

/**
 * It is used twice in the markup: as the visible label, which is hidden from screen readers, and
 * as the name of the radio group, so they hear it once.
 */
const question = 'How are you feeling?';
/**
 * It becomes the `maxlength` of the textarea, and the counter in the panel reads it back from
 * there, so an empty note shows "0 / 500" without a second constant.
 */
const longestNote = 500;

/**
 * One radio for each code, in the order of the list. The shared `name` lets only one be checked,
 * and none is at first, so Share stays disabled until somebody chooses. The `value` is sent as the
 * `feelingCode` of the answer. By `data-code` the panel finds the name to fill in, which stays
 * empty here because each item may bring labels of its own. A code added to the list also needs a
 * drawing and a default label.
 */
const feelings = managerCheckInFeelingCodes.map(
  code => `
      <label class="check-in-feeling-btn" data-code="${code}">
        <input type="radio" name="feeling" value="${code}">
        <span class="check-in-feeling-icon">${strokeIcon(strokesOf(feelingDrawings[code]), { size: 18 })}</span>
        <span class="check-in-feeling-name"></span>
      </label>`,
);

/** What it is about, who reads the answer, and how to share it stay in sight, however little room there is. */
export const checkInMarkup = `
<form class="carried-card burrowly-check-in-panel" role="dialog" aria-labelledby="check-in-title" data-keyboard>
  <div class="check-in-header">
    <h3 class="check-in-title" id="check-in-title"></h3>
    <span class="check-in-progress"></span>
    <button type="button" class="check-in-close-btn" aria-label="Close check-in" title="Close check-in (Esc)">${strokeIcon(strokesOf(X), { size: 12, width: 2.8 })}</button>
  </div>
  <div class="check-in-body">
    <p class="check-in-intro"></p>
    <div class="check-in-label" aria-hidden="true">${question}</div>
    <div class="check-in-feelings-grid" role="radiogroup" aria-label="${question}">${feelings.join('')}
    </div>
    <p class="check-in-unread" role="status" hidden></p>
    <label class="check-in-note-field">
      <span class="check-in-label">Note <span class="check-in-char-counter" aria-hidden="true"></span></span>
      <textarea class="card-field check-in-textarea" maxlength="${longestNote}" rows="3"></textarea>
    </label>
  </div>
  <p class="check-in-kept" role="status"></p>
  <div class="check-in-error-banner" role="alert" hidden></div>
  <div class="check-in-footer">
    <div class="check-in-visibility-notice">${strokeIcon(strokesOf(Info), { size: 14 })}<span class="check-in-visibility-text"></span></div>
    <button type="submit" class="check-in-submit-btn">
      <span class="check-in-submit-spinner" hidden>${strokeIcon(strokesOf(LoaderCircle), { size: 13, width: 2.8 })}</span>
      <span class="check-in-submit-text"></span>
    </button>
  </div>
</form>`;
