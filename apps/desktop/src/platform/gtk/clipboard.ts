import { readClipboard, writeClipboard } from '../../../protocol/window-process';
import type { ReportFailure } from '../emitter';
import type { Clipboard } from '../platform';
import type { Exchange } from './exchange';
import type { WindowProcess } from './window-process';

export function createClipboard(gtk: WindowProcess, exchange: Exchange, report: ReportFailure): Clipboard {
  let writing: Promise<void> | undefined;

  return {
    async readText() {
      await writing;
      return exchange.receiveText(await gtk.ask(readClipboard));
    },
    writeText(text) {
      const wire = exchange.sendText(text);
      if (!(wire instanceof Promise)) gtk.order(writeClipboard, wire);
      else
        writing = wire.then(
          file => gtk.order(writeClipboard, file),
          error => report('the clipboard stays as it was', error),
        );
    },
  };
}
