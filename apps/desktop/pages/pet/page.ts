/** The script of a pet's window. It shows what the host says, and tells the host what people do to the pet. */
import type { PageHost } from '../../protocol/bridge';
import {
  petContentState,
  petGaze,
  petMotion,
  petReactionState,
  petReady,
  petScaleOverride,
} from '../../protocol/pet-page';
import { listenToBubbles } from './bubbles';
import { createPointer } from './pointer';
import { listenToSenses } from './senses';
import { answerSoundRequests } from './sounds';
import { answerSpeechRequests } from './speech';
import { showSpriteStrips } from './sprite-strip';
import { createStage } from './stage';
import { createSurface } from './surface';

export function startPetPage(host: PageHost): void {
  const root = document.documentElement;
  const stage = createStage();
  showSpriteStrips(host);
  answerSoundRequests(host);
  answerSpeechRequests(host);

  host.on(petScaleOverride, stage.setScale);
  host.on(petMotion, motion => whenReady(() => stage.animate('motionState', motion)));
  host.on(petReactionState, state => whenReady(() => stage.animate('reactionState', state)));
  host.on(petGaze, ({ index }) => whenReady(() => stage.look(index)));
  host.on(petContentState, content =>
    whenReady(() => {
      root.dataset.petAssetName = content.assetName;
      root.dataset.petDisplayName = content.displayName;
      stage.replace(content.bodyHtml, content.reactionState);
    }),
  );

  whenReady(() => {
    stage.settle();
    const surface = createSurface(host);
    const pointer = createPointer(host, surface);
    listenToBubbles(host, pointer);
    listenToSenses(host, pointer);
    pointer.report(false, 'ready', true);
    host.notify(petReady);
  });
}

/** What arrives while the document loads waits for it, in order. */
function whenReady(act: () => void): void {
  if (document.readyState === 'loading') document.addEventListener('DOMContentLoaded', act, { once: true });
  else act();
}
