/**
 * A disk on which a program dies after a chosen change: nothing that it does later reaches it. So one process can live through
 * hundreds of deaths. A power cut also takes away what nobody had flushed by then, names and contents alike, except in the
 * folder that changed last: folders reach a disk in any order.
 */
import fs from 'node:fs';
import { syncBuiltinESMExports } from 'node:module';
import { basename, dirname, join } from 'node:path';

export interface Death {
  /** Counted from 1. */
  afterChange: number;
  byPowerCut: boolean;
}

export interface MortalProgram {
  run(): Promise<unknown>;
  /** Ends what would go on without its process. */
  stop?(): Promise<unknown>;
  /** A folder for what it throws away. */
  trash: string;
}

interface Unflushed {
  /** The folder whose flush makes the change last, or the file's number for a content. */
  place: string | number;
  undo(): void;
}

/** Beyond those of a system. */
let lastProcessId = 2 ** 22;

/** Answers what the program has changed, and whether it died. */
export async function runOnMortalDisk(
  { run, stop, trash }: MortalProgram,
  death?: Death,
): Promise<{ changes: string[]; hasDied: boolean }> {
  const disk = mountMortalDisk(trash, death);
  const { pid } = process;
  const write = process.stderr.write;
  // Nobody hears the dead.
  process.stderr.write = () => true;
  // What it leaves with its number belongs to nobody.
  Object.defineProperty(process, 'pid', { value: ++lastProcessId });
  try {
    await run().catch(error => {
      if (!disk.isLost()) throw error;
    });
    const outcome = { changes: [...disk.changes], hasDied: disk.isLost() };
    disk.lose();
    await stop?.().catch(() => {});
    return outcome;
  } finally {
    Object.defineProperty(process, 'pid', { value: pid });
    process.stderr.write = write;
    disk.unmount();
  }
}

/** From here on every change goes through the mortal disk. */
function mountMortalDisk(trash: string, death?: Death) {
  const real = { ...fs, open: fs.promises.open };
  const paths = new Map<number, string>();
  const contents: number[] = [];
  const changes: string[] = [];
  let unflushed: Unflushed[] = [];
  let isLost = false;

  const refuseTheDead = () => {
    if (isLost) throw new Error('Its program is dead.');
  };
  const changed = (what: string, place: string | number, undo: () => void) => {
    unflushed.push({ place, undo });
    if (changes.push(what) !== death?.afterChange) return;
    if (death.byPowerCut)
      for (const lost of unflushed.reverse())
        if (lost.place !== place && (typeof lost.place === 'number' || real.existsSync(lost.place)))
          lost.undo();
    isLost = true;
    refuseTheDead();
  };
  /** Takes away what stands at a path, and answers what puts it back. */
  const throwAway = (path: string) => {
    const thrown = join(trash, `${changes.length}-${basename(path)}`);
    if (!real.existsSync(path)) return () => {};
    real.renameSync(path, thrown);
    return () => real.renameSync(thrown, path);
  };

  /** Whatever is written into it later, too, is lost until somebody flushes it. */
  const created = (path: string) => {
    if (real.statSync(path).isFile()) {
      const content = real.openSync(path, 'r+');
      contents.push(content);
      unflushed.push({ place: real.fstatSync(content).ino, undo: () => real.ftruncateSync(content) });
    }
    changed(`create ${basename(path)}`, dirname(path), () => throwAway(path));
  };
  const written = (path: string) => changed(`write ${basename(path)}`, dirname(path), () => {});
  const flushed = (fd: number) => {
    const stats = real.fstatSync(fd);
    const place = stats.isDirectory() ? paths.get(fd) : stats.ino;
    unflushed = unflushed.filter(change => change.place !== place);
  };

  const onDisk = {
    rename(from: string, to: string) {
      const putBack = real.existsSync(to) && real.statSync(to).isFile() ? throwAway(to) : () => {};
      real.renameSync(from, to);
      changed(`rename ${basename(from)} to ${basename(to)}`, dirname(to), () => {
        real.renameSync(to, from);
        putBack();
      });
    },
    rm(path: string, options?: fs.RmOptions) {
      if (!real.existsSync(path)) return real.rmSync(path, options);
      changed(`delete ${basename(path)}`, dirname(path), throwAway(path));
    },
    unlink(path: string) {
      if (!real.existsSync(path)) return real.unlinkSync(path);
      changed(`delete ${basename(path)}`, dirname(path), throwAway(path));
    },
    rmdir(path: string) {
      const { mode } = real.statSync(path);
      real.rmdirSync(path);
      changed(`delete ${basename(path)}`, dirname(path), () => real.mkdirSync(path, { mode }));
    },
    mkdir(path: string, options: fs.MakeDirectoryOptions) {
      if (real.existsSync(path)) return real.mkdirSync(path, options);
      real.mkdirSync(path, options);
      created(path);
    },
  };

  const replaced: (() => void)[] = [];
  const replace = (target: object, operations: object) => {
    const before = Object.keys(operations).map(name => [name, target[name as keyof typeof target]]);
    replaced.push(() => Object.assign(target, Object.fromEntries(before)));
    Object.assign(target, operations);
  };
  for (const [name, operation] of Object.entries(onDisk) as [string, (...args: unknown[]) => void][]) {
    const ofTheLiving = (...args: unknown[]) => {
      refuseTheDead();
      operation(...args);
    };
    replace(fs, { [`${name}Sync`]: ofTheLiving });
    replace(fs.promises, { [name]: async (...args: unknown[]) => ofTheLiving(...args) });
  }
  const opened = (fd: number, path: string, isNew: boolean) => {
    paths.set(fd, path);
    if (isNew) created(path);
  };
  replace(fs, {
    openSync(path: string, flags: string, mode?: number) {
      const isNew = !real.existsSync(path);
      if (isNew) refuseTheDead();
      const fd = real.openSync(path, flags, mode);
      try {
        opened(fd, path, isNew);
      } catch (death) {
        real.closeSync(fd);
        throw death;
      }
      return fd;
    },
    fsyncSync: flushed,
  });
  replace(fs.promises, {
    async open(path: string, flags?: string | number, mode?: number) {
      const isNew = !real.existsSync(path);
      if (isNew) refuseTheDead();
      const handle = await real.open(path, flags, mode);
      try {
        opened(handle.fd, path, isNew);
      } catch (death) {
        await handle.close();
        throw death;
      }
      const writeFile = handle.writeFile.bind(handle);
      return Object.assign(handle, {
        sync: async () => flushed(handle.fd),
        async writeFile(content: string) {
          await writeFile(content);
          written(path);
        },
      });
    },
    async writeFile(path: string, content: Buffer, options: { flag: string; mode: number }) {
      const handle = await fs.promises.open(path, options.flag, options.mode);
      await handle.writeFile(content);
      await handle.close();
    },
  });
  syncBuiltinESMExports();

  return {
    changes,
    isLost: () => isLost,
    lose() {
      isLost = true;
    },
    unmount() {
      for (const putBack of replaced.reverse()) putBack();
      syncBuiltinESMExports();
      for (const content of contents) real.closeSync(content);
    },
  };
}
