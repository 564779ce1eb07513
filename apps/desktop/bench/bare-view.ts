/** The least that shows a page on this machine: a web view in a window, and nothing else. */
import { spawn } from 'node:child_process';
import { pixelOnScreen } from './pixels';

/** The page is red. Answers how many milliseconds pass from the start of its process to the first red pixel. */
export async function startBareView(): Promise<number> {
  const script = `
    imports.gi.versions.Gtk = '3.0'; imports.gi.versions.WebKit2 = '4.1';
    const { Gtk, WebKit2 } = imports.gi;
    Gtk.init(null);
    const window = new Gtk.Window({ type: Gtk.WindowType.POPUP });
    window.set_default_size(340, 420);
    window.move(100, 100);
    const view = new WebKit2.WebView();
    window.add(view);
    view.load_uri('data:text/html,<!doctype html><body style="background: rgb(200, 0, 0)">');
    window.show_all();
    Gtk.main();`;
  const begin = performance.now();
  const child = spawn('gjs', ['-c', script], { stdio: 'ignore' });
  await pixelOnScreen(110, 110, 'c80000');
  const took = performance.now() - begin;
  child.kill('SIGKILL');
  await pixelOnScreen(110, 110, '808080');
  return took;
}
