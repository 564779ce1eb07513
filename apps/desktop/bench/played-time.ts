/** Another time for the whole of a program: its host, its windows and its pages. */
import { execFileSync } from 'node:child_process';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { ensureSystemPackages } from '../../../tools/setup.mjs';

export interface PlayedTime {
  /** Of programs that shall believe it. */
  readonly environment: NodeJS.ProcessEnv;
  /** From now on it is `time` for them, and goes on from there. */
  set(time: number): void;
  end(): void;
}

export async function playTime(): Promise<PlayedTime> {
  await ensureSystemPackages(['gcc', 'libc6-dev']);
  const folder = mkdtempSync(join(tmpdir(), 'burrowly-time-'));
  const library = 'played-clock.so';
  const source = fileURLToPath(new URL('played-clock.c', import.meta.url));
  execFileSync('cc', ['-shared', '-fPIC', '-O2', '-o', join(folder, library), source]);
  const ahead = join(folder, 'ahead');
  writeFileSync(ahead, new BigInt64Array(1));
  return {
    environment: {
      LD_PRELOAD: library,
      // The engine takes the folders of this path along into the sandbox of plugins.
      LD_LIBRARY_PATH: folder,
      NODE_OPTIONS: `--import ${new URL('played-timers.mjs', import.meta.url)}`,
    },
    set(time) {
      const seconds = BigInt(Math.round((time - Date.now()) / 1000));
      // In its place, for they look into this very file.
      writeFileSync(ahead, new BigInt64Array([seconds]), { flag: 'r+' });
    },
    end: () => rmSync(folder, { recursive: true }),
  };
}
