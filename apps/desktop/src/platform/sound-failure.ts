import type { SoundReport } from '../../protocol/sound-process';

/** Why nothing is recorded or heard. */
export class SoundFailure extends Error {
  constructor(
    readonly reason: NonNullable<SoundReport['failure']>['reason'],
    detail = '',
  ) {
    super(detail || `No sound: ${reason}`);
  }
}
