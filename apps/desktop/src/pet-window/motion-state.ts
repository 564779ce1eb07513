/** Lets a pet run while its window moves sideways, whoever moves it. */
import { petMotion } from '../../protocol/pet-page';
import type { PetMotionState } from '../../protocol/reactions';
import { restingPositionOf } from '../motion';
import type { DesktopWindow } from '../platform';
import type { PetGaze } from './gaze';

const idleAfterMs = 180;
/** Between two places; slower pets glide. */
const runningStepPx = 3;

export function installMotionStatePublisher(window: DesktopWindow, gaze: PetGaze): void {
  let { x } = restingPositionOf(window.getBounds());
  let shown: PetMotionState | undefined;
  let idleTimer: NodeJS.Timeout | undefined;

  function show(state: PetMotionState): void {
    if (shown === state || window.isDestroyed()) return;
    shown = state;
    gaze.updatePetGaze(window, { motionState: state });
    window.page.send(petMotion, state);
  }

  window.on('move', bounds => {
    gaze.suspendPetGazeForMovement(window);
    const step = restingPositionOf(bounds).x - x;
    x += step;
    if (step >= runningStepPx) show('run-right');
    if (step <= -runningStepPx) show('run-left');
    clearTimeout(idleTimer);
    idleTimer = setTimeout(show, idleAfterMs, 'idle');
  });
  // A page starts at rest, but may have been told to run while it loaded: it has to hear of the end.
  window.page.on('loaded', () => {
    shown = undefined;
    gaze.updatePetGaze(window, { motionState: 'idle' });
  });
  window.on('closed', () => clearTimeout(idleTimer));
}
