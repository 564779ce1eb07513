/**
 * Keeps messages in order although long ones take their time. A task runs at once while the lane is free, and otherwise
 * behind the others. Tasks deal with their own failures.
 */
export type Lane = (task: () => void | Promise<void>) => void;

export function createLane(): Lane {
  let last: Promise<void> | undefined;

  return task => {
    const running = last ? last.then(task) : task();
    if (!(running instanceof Promise)) return;
    last = running;
    running.then(() => {
      if (last === running) last = undefined;
    });
  };
}
