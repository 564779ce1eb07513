/** Why nothing is recorded or heard: there is no such device, it was taken away, or anything else. */
export class SoundFailure extends Error {
  constructor(
    readonly reason: 'none' | 'gone' | 'broken',
    detail = '',
  ) {
    super(detail || `No sound: ${reason}`);
  }
}
