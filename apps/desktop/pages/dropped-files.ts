/**
 * Gives drops their files. The web view tells a page that something was dropped and keeps back the files, so the window
 * process lists them, and the drop is told again with them.
 */
import type { DroppedFile } from '../protocol/page-world';
import { largestParcel } from '../protocol/window-process';

type Deps = { listFiles(): Promise<DroppedFile[]>; fetchFile(name: string): Promise<Response> };

export function giveDropsTheirFiles({ listFiles, fetchFile }: Deps): void {
  addEventListener(
    'drop',
    event => {
      const { target, dataTransfer } = event;
      if (!event.isTrusted || !dataTransfer?.types.includes('text/uri-list') || dataTransfer.files.length > 0)
        return;
      event.preventDefault();
      event.stopImmediatePropagation();

      const filled = new DataTransfer();
      // Only readable now, while the event is on its way.
      for (const type of dataTransfer.types) filled.setData(type, dataTransfer.getData(type));
      const { clientX, clientY, screenX, screenY } = event;
      const place = { clientX, clientY, screenX, screenY };
      listFiles()
        .then(files => Promise.all(files.map(fileFrom)))
        .then(files => {
          for (const file of files) filled.items.add(file);
          const again = { ...place, dataTransfer: filled, bubbles: true, cancelable: true, composed: true };
          target?.dispatchEvent(new DragEvent('drop', again));
        })
        .catch(reportError);
    },
    true,
  );

  async function fileFrom({ name, size, file }: DroppedFile): Promise<File> {
    if (size <= largestParcel) return new File([await (await fetchFile(file)).blob()], name);
    // Too large to be handed over, but nothing less for whoever looks at the size first.
    return Object.defineProperty(new File([], name), 'size', { value: size });
  }
}
