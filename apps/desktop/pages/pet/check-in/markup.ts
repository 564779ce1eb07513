/** The panel as it is built, once a page. */
import { Info, LoaderCircle, X } from 'lucide';
import { defaultFeelingLabels, feelingDrawings } from '../../../protocol/check-in-feelings';
import { managerCheckInFeelingCodes } from '../../../protocol/check-ins';
import { strokeIcon, strokesOf } from '../../../protocol/stroke-icon';

const question = 'How are you feeling?';
const longestNote = 500;

const feelings = managerCheckInFeelingCodes.map(
  code => `
      <label class="check-in-feeling-btn" data-code="${code}">
        <input type="radio" name="feeling" value="${code}">
        <span class="check-in-feeling-icon">${strokeIcon(strokesOf(feelingDrawings[code]), { size: 18 })}</span>
        <span class="check-in-feeling-name">${defaultFeelingLabels[code]}</span>
      </label>`,
);

export const checkInMarkup = `
<form class="burrowly-check-in-panel" role="dialog" aria-labelledby="check-in-title">
  <div class="check-in-header">
    <div class="check-in-header-left">
      <div class="check-in-title-row">
        <h3 class="check-in-title" id="check-in-title"></h3>
        <span class="check-in-progress"></span>
      </div>
      <p class="check-in-intro"></p>
    </div>
    <button type="button" class="check-in-close-btn" aria-label="Close check-in" title="Close check-in (Esc)">${strokeIcon(strokesOf(X), { size: 12, width: 2.8 })}</button>
  </div>
  <div class="check-in-body">
    <div class="check-in-error-banner" role="alert" hidden></div>
    <div class="check-in-label" aria-hidden="true">${question}</div>
    <div class="check-in-feelings-grid" role="radiogroup" aria-label="${question}">${feelings.join('')}
    </div>
    <label class="check-in-note-field">
      <span class="check-in-label">Note <span class="check-in-char-counter" aria-hidden="true"></span></span>
      <textarea class="check-in-textarea" maxlength="${longestNote}" rows="3"></textarea>
    </label>
    <div class="check-in-visibility-notice">${strokeIcon(strokesOf(Info), { size: 14 })}<span class="check-in-visibility-text"></span></div>
  </div>
  <p class="check-in-kept" role="status"></p>
  <div class="check-in-footer">
    <button type="submit" class="check-in-submit-btn">
      <span class="check-in-submit-spinner" hidden>${strokeIcon(strokesOf(LoaderCircle), { size: 13, width: 2.8 })}</span>
      <span class="check-in-submit-text"></span>
    </button>
  </div>
</form>`;
