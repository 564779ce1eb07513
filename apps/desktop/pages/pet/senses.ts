/** What the pet feels: clicks, a pointer that comes by, and things that are dropped on it. */
import type { PageHost } from '../../protocol/bridge';
import { type PetDropPayload, petEvent } from '../../protocol/pet-page';
import type { Pointer } from './pointer';

const hoverIntervalMs = 2000;
const mostFiles = 4;
const longestName = 200;
/**
 * A larger file is still told, with name and size but without bytes.
 */
const largestFile = 5 * 1024 * 1024;
const longestText = 256 * 1024;

export function listenToSenses(host: PageHost, { surface, isClickAfterDrag }: Pointer): void {
  let lastHover = Number.NEGATIVE_INFINITY;

  document.addEventListener('click', ({ target, button }) => {
    if (button === 0 && surface.isOnPet(target) && !isClickAfterDrag())
      host.notify(petEvent, 'pet:clicked', {});
  });
  // Comes after two clicks, which the listener above has dealt with on their own.
  document.addEventListener('dblclick', ({ target }) => {
    if (surface.isOnPet(target)) host.notify(petEvent, 'pet:doubleClicked', {});
  });
  document.addEventListener(
    'pointerover',
    ({ target }) => {
      const now = Date.now();
      // Only a told hover starts the wait: of pointers at 0, 1500 and 2100 ms the first and the
      // third are told.
      if (!surface.isOnPet(target) || now - lastHover < hoverIntervalMs) return;
      lastHover = now;
      host.notify(petEvent, 'pet:hover', {});
    },
    { passive: true },
  );

  // Who lets go at once has only entered it.
  for (const type of ['dragenter', 'dragover'] as const)
    document.addEventListener(type, event => {
      // Browsers allow a drop only where these events are cancelled.
      if (surface.isOnPet(event.target)) event.preventDefault();
    });
  document.addEventListener('drop', event => {
    if (!surface.isOnPet(event.target)) return;
    event.preventDefault();
    // Called within the event, because the browser closes the transfer afterwards; `readDrop`
    // takes files or text out before it first waits.
    readDrop(event.dataTransfer).then(
      drop => drop && host.notify(petEvent, 'pet:drop', drop),
      () => {},
    );
  });
}

async function readDrop(dropped: DataTransfer | null): Promise<PetDropPayload | undefined> {
  const files = [...(dropped?.files ?? [])].slice(0, mostFiles);
  // Files win over text that comes with them.
  if (files.length > 0) return { kind: 'files', droppedFiles: await Promise.all(files.map(readFile)) };
  const text = dropped?.getData('text/plain').slice(0, longestText);
  return text ? { kind: 'text', text } : undefined;
}

async function readFile(file: File) {
  // One unreadable file doesn't spoil the others: it goes without bytes, like one that is too
  // large.
  const read = file.size <= largestFile ? await file.arrayBuffer().catch(() => undefined) : undefined;
  return {
    name: file.name.slice(0, longestName),
    sizeBytes: file.size,
    ...(read && { bytes: new Uint8Array(read) }),
  };
}
