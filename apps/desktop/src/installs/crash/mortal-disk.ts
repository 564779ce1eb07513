/**
 * A disk on which this process dies after a chosen change. A power cut also takes away what nobody had flushed by then,
 * names and contents alike, except in the folder that changed last: folders reach a disk in any order.
 */
import fs from 'node:fs';
import { syncBuiltinESMExports } from 'node:module';
import { basename, dirname, join } from 'node:path';

export interface Death {
  /** Counted from 1; 0 for a process that lives. */
  afterChange: number;
  byPowerCut: boolean;
}

interface Unflushed {
  /** The folder whose flush makes the change last, or the file's number for a content. */
  place: string | number;
  undo(): void;
}

/** From here on every change goes through the mortal disk. Each is told of before the process may die of it. */
export function mountMortalDisk(death: Death, trash: string, onChange: (change: string) => void): void {
  const real = { ...fs, open: fs.promises.open };
  const paths = new Map<number, string>();
  let unflushed: Unflushed[] = [];
  let changes = 0;

  const changed = (what: string, place: string | number, undo: () => void) => {
    unflushed.push({ place, undo });
    onChange(what);
    if (++changes !== death.afterChange) return;
    if (death.byPowerCut)
      for (const lost of unflushed.reverse())
        if (lost.place !== place && (typeof lost.place === 'number' || real.existsSync(lost.place)))
          lost.undo();
    process.kill(process.pid, 'SIGKILL');
  };
  /** Takes away what stands at a path, and answers what puts it back. */
  const throwAway = (path: string) => {
    const thrown = join(trash, `${changes}-${basename(path)}`);
    if (!real.existsSync(path)) return () => {};
    real.renameSync(path, thrown);
    return () => real.renameSync(thrown, path);
  };

  /** Whatever is written into it later, too, is lost until somebody flushes it. */
  const created = (path: string) => {
    if (real.statSync(path).isFile()) {
      const content = real.openSync(path, 'r+');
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

  for (const [name, operation] of Object.entries(onDisk) as [string, (...args: unknown[]) => void][]) {
    Object.assign(fs, { [`${name}Sync`]: operation });
    Object.assign(fs.promises, { [name]: async (...args: unknown[]) => operation(...args) });
  }
  const opened = (fd: number, path: string, isNew: boolean) => {
    paths.set(fd, path);
    if (isNew) created(path);
  };
  Object.assign(fs, {
    openSync(path: string, flags: string, mode?: number) {
      const isNew = !real.existsSync(path);
      const fd = real.openSync(path, flags, mode);
      opened(fd, path, isNew);
      return fd;
    },
    fsyncSync: flushed,
  });
  Object.assign(fs.promises, {
    async open(path: string, flags?: string | number, mode?: number) {
      const isNew = !real.existsSync(path);
      const handle = await real.open(path, flags, mode);
      opened(handle.fd, path, isNew);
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
}
