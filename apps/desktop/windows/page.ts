/** One web view with its bridge script. It shows what the host loads, and goes nowhere by itself. */
import Gdk from 'gi://Gdk?version=3.0';
import type Gio from 'gi://Gio';
import GLib from 'gi://GLib';
import JavaScriptCore from 'gi://JavaScriptCore?version=4.1';
import WebKit from 'gi://WebKit2?version=4.1';
import type Cairo from 'cairo';
import {
  type BridgeStart,
  bridgeWorld,
  type PageNews,
  pageHandlers,
  pushName,
  startName,
} from '../protocol/page-world';
import {
  pageAsks,
  pageConsole,
  pageDomReady,
  pageEntered,
  pageFailed,
  pageGone,
  pageLoaded,
  pageMenuAsked,
  pageStuck,
  pageTells,
  pageTitled,
  type WindowRecord,
  type WireBitmap,
} from '../protocol/window-process';
import { isWayland } from './backend';
import { createEarlyKeys, type EarlyKeys } from './early-keys';
import { discard, offerFile, sendText, type WireText } from './exchange';
import { turnOff } from './features';
import { fenceIn } from './fence';
import type { Host } from './host';
import { colourLists, levelRows } from './lists';
import { createPatience } from './patience';
import { sendPicture } from './picture';
import { pointerPlace, toldPointer } from './pointer';
import { forgetProcess, noteProcess, pageProcessOf, watchPulse } from './pulse';
import { stayInside } from './stay-inside';
import { createStroke } from './stroke';
import { followTextSize } from './text-size';
import { newKey, type WebSession } from './web-session';

export interface PageView {
  readonly widget: WebKit.WebView;
  load(url: string, load: number): void;
  zoom(factor: number): void;
  push(parcel: WireText): void;
  answer(request: number, parcel: WireText): void;
  run(code: string): Promise<WireText>;
  capture(): Promise<WireBitmap>;
  /** What made the page ask for its menu last; nothing where it was a key. */
  menuTrigger(): Gdk.Event | null;
  readonly earlyKeys: Pick<EarlyKeys, 'hold' | 'forget'>;
  /** `isLast`: no other page shares its process. */
  end(isLast: boolean): void;
}

type Deps = {
  host: Host;
  session: WebSession;
  /** A page of the same process group that is open already. */
  neighbour: WebKit.WebView | undefined;
  scripts: string;
  painted(): void;
  /** Adds to a picture of the page what the window shows beside it. */
  complete?(picture: Cairo.Surface): Cairo.Surface;
  /** Takes the window's own picture, where it has one. */
  photograph?(): WireBitmap;
  keyboard(wanted: boolean): void;
};

const longestTitle = 1_000;
const longestForeignAnswer = 1024 * 1024;

// What WebKit reports when a newer load takes over.
const cancelled = 302;

export function createPage(id: number, record: WindowRecord, deps: Deps): PageView {
  const { host, session } = deps;
  const pointer = record.offscreen ? toldPointer : pointerPlace;
  const key = newKey();
  const content = new WebKit.UserContentManager();
  const room = session.admit(record.page);
  const fence = record.page.mayLoad && fenceIn(content, record.page.mayLoad);
  const group = record.page.processGroup ?? `page ${id}`;
  /** A view begins its process when it loads, or when the next one shall share it. */
  const mayBegin = <T>(begin: () => T): T => (record.page.sandbox ? noteProcess(group, begin) : begin());
  const view = mayBegin(
    () =>
      new WebKit.WebView({
        ...(deps.neighbour ? { related_view: deps.neighbour } : { web_context: room.context }),
        user_content_manager: content,
        settings: settings(record.page),
        website_policies: new WebKit.WebsitePolicies({ autoplay: WebKit.AutoplayPolicy.ALLOW }),
      }),
  );
  const background = new Gdk.RGBA({ red: 0, green: 0, blue: 0, alpha: 0 });
  if (record.kind === 'ordinary') background.parse(record.backgroundColor ?? '#ffffff');
  view.set_background_color(background);
  view.connect('grab-notify', levelRows);
  const { zoom } = record.page;
  view.set_zoom_level(zoom);
  // What a companion shows has its place in a window that doesn't grow with the desktop's texts.
  const stopFollowing =
    record.kind === 'companion' && followTextSize(size => view.set_zoom_level(zoom / size));

  // Requests

  const asked = new Map<number, (parcel: WireText) => void>();
  let lastRequest = 0;

  function ask(parcel: WireText, answer: (parcel: WireText) => void): void {
    const number = ++lastRequest;
    asked.set(number, answer);
    host.tell(pageAsks, id, number, parcel, pointer());
  }

  // The view keeps `content`, and what listens there keeps the view: together they would outlive the window.
  const listening: number[] = [];

  function handle(name: string, received: (text: string) => void): void {
    content.register_script_message_handler_in_world(name, bridgeWorld);
    const listener = content.connect(`script-message-received::${name}`, (_, message) => {
      host.worked();
      received(message.get_js_value().to_string());
    });
    listening.push(listener);
  }

  function answerTo(name: string, received: (text: string, answer: (text: string) => void) => void): void {
    content.register_script_message_handler_with_reply(name, bridgeWorld);
    const listener = content.connect(`script-message-with-reply-received::${name}`, (_, value, reply) => {
      const context = value.get_context();
      received(value.to_string(), text => reply.return_value(JavaScriptCore.Value.new_string(context, text)));
      return true;
    });
    listening.push(listener);
  }

  /** Files that the page was told of and has not fetched. */
  const offered = new Set<string>();

  function takeBackFiles(): void {
    discard(offered);
    offered.clear();
  }

  answerTo(pageHandlers.asks, (question, answer) =>
    ask({ text: question }, ({ text, file }) => {
      if (file) offered.add(file);
      answer(text === undefined ? `@${file}` : `=${text}`);
    }),
  );
  answerTo(pageHandlers.dropped, (_, answer) => {
    const files = dropped.flatMap(offerFile);
    for (const { file } of files) offered.add(file);
    answer(JSON.stringify(files));
  });
  handle(pageHandlers.tells, text => host.tell(pageTells, id, { text }, pointer()));
  handle(pageHandlers.news, text => hear(JSON.parse(text) as PageNews));

  const closeRoad = session.openParcelRoad(key, {
    // The host answers a file with a file.
    asks: file => new Promise(resolve => ask({ file }, answer => resolve(answer.file))),
    tells: file => void host.tell(pageTells, id, { file }, pointer()),
    fetched: file => void offered.delete(file),
  });

  function hear(news: PageNews): void {
    if (news.kind === 'keyboard') deps.keyboard(news.wanted);
    else if (news.kind === 'takes-keys') earlyKeys.handOver();
    else if (news.kind === 'list') colourLists(news.background, news.text);
    else if (news.kind === 'console') {
      const { level, message, line, source } = news;
      host.tell(pageConsole, id, { level, message, line, source });
    } else if (stage === 'committed') host.tell(pageDomReady, id, load);
  }

  const start: BridgeStart = { argument: JSON.parse(record.page.argument), key };
  content.add_script(inBridgeWorld(`globalThis.${startName} = ${JSON.stringify(start)};`));
  content.add_script(bridgeScript(deps.scripts, record.page.script));
  for (const script of ['own-world', `${record.page.script}.own-world`])
    if (GLib.file_test(`${deps.scripts}/${script}.js`, GLib.FileTest.EXISTS))
      content.add_script(ownWorldScript(deps.scripts, script));
  const look = `${deps.scripts}/${record.page.script}.css`;
  if (GLib.file_test(look, GLib.FileTest.EXISTS)) content.add_style_sheet(styleSheet(look));

  // Loads

  let load = 0;
  let hasEnded = false;
  let stage: 'asked' | 'started' | 'committed' | 'settled' = 'settled';
  /** From the first load to the end of the page's process. */
  let life: { stopWatching?(): void } | undefined;
  /** The one address that may be navigated to. */
  let awaited: string | undefined;

  /** Each wish wakes this process and leaves something in its memory, faster than that can be freed. */
  let isRestless = false;
  const wishes = createPatience(() => {
    isRestless = true;
    view.terminate_web_process();
  });
  function wished(textLength = 0): void {
    host.worked(textLength);
    wishes.try(textLength);
  }

  view.connect('decide-policy', (_, decision, type) => {
    if (type === WebKit.PolicyDecisionType.RESPONSE) {
      wished();
      return false;
    }
    const target = decision.get_navigation_action().get_request().get_uri();
    if (target === awaited) host.worked(target.length);
    else wished(target.length);
    const allowed =
      type === WebKit.PolicyDecisionType.NAVIGATION_ACTION && (target === awaited || staysInDocument(target));
    if (target === awaited) awaited = undefined;
    if (allowed) decision.use();
    else decision.ignore();
    return true;
  });
  const staysInDocument = (target: string) =>
    target.includes('#') && target.split('#')[0] === view.get_uri()?.split('#')[0];

  view.connect('load-changed', (_, event) => {
    host.worked();
    if (event === WebKit.LoadEvent.STARTED && stage === 'asked') stage = 'started';
    if (event === WebKit.LoadEvent.COMMITTED && stage === 'started') {
      stage = 'committed';
      watch();
    }
    if (event !== WebKit.LoadEvent.FINISHED || stage !== 'committed') return;
    stage = 'settled';
    host.tell(pageLoaded, id, load);
    deps.painted();
  });
  view.connect('load-failed', (_, _event, _url, error) => {
    if (stage !== 'settled' && error.code !== cancelled) {
      stage = 'settled';
      host.tell(pageFailed, id, load, error.code, error.message);
    }
    return true;
  });
  view.connect('web-process-terminated', (_, reason) => {
    if (hasEnded) return;
    stage = 'settled';
    endLife();
    asked.clear();
    takeBackFiles();
    host.tell(pageGone, id, isRestless ? 'restless' : endings[reason]);
    isRestless = false;
  });
  view.connect('notify::is-web-process-responsive', () => {
    // On a busy machine this also says it of a process that only takes its time to start.
    if (!view.is_web_process_responsive && !record.page.sandbox) host.tell(pageStuck, id);
  });

  /** Not before the page is there: until then its process may be starting, and nothing of the page's has run that could hang. */
  function watch(): void {
    if (!life || !record.page.sandbox) return;
    if (life.stopWatching) return;
    life.stopWatching = watchPulse(group, { view, hangs: () => host.tell(pageStuck, id) });
    host.tell(pageEntered, id, Number(pageProcessOf(group)));
  }

  function endLife(): void {
    life?.stopWatching?.();
    life = undefined;
  }

  let wasSeen = false;
  view.connect('map', () => {
    wasSeen = true;
  });

  // The page hears of files only when they are dropped, not while they are dragged across it.
  let dragged: string[] = [];
  let dropped: string[] = [];
  view.connect('drag-data-received', (_, _context, _x, _y, data) => {
    dragged = data.get_uris();
  });
  view.connect('drag-drop', () => {
    dropped = dragged;
    return false;
  });

  // What a page might do to its surroundings

  view.connect('notify::title', () => {
    const title = view.get_title() ?? '';
    wished(title.length);
    host.tell(pageTitled, id, title.slice(0, longestTitle));
  });
  view.connect('create', () => {
    wished();
    return null;
  });
  view.connect('permission-request', (_, request) => {
    wished();
    request.deny();
    return true;
  });
  view.connect('enter-fullscreen', () => {
    wished();
    return true;
  });
  view.connect('print', () => {
    wished();
    return true;
  });
  // Whoever may read files asks the host for them.
  view.connect('run-file-chooser', (_, request) => {
    request.cancel();
    return true;
  });
  // A question would stop every page of the process until somebody answers it. Closing it here would end this process.
  view.connect('script-dialog', (_, dialog) => {
    host.worked();
    if (dialog.get_message().startsWith(key)) {
      ask({ text: dialog.get_message().slice(key.length) }, ({ text, file }) => {
        if (text !== undefined) dialog.prompt_set_text(text);
        if (file) discard([file]);
        dialog.close();
      });
      return true;
    }
    wished(dialog.get_message().length);
    if (dialog.get_dialog_type() === WebKit.ScriptDialogType.BEFORE_UNLOAD_CONFIRM)
      dialog.confirm_set_confirmed(true);
    nextTurn().then(() => dialog.close());
    return true;
  });
  let menuTrigger: Gdk.Event | null = null;
  const earlyKeys = createEarlyKeys(view);
  const stroke = record.kind === 'companion' && !isWayland() ? createStroke(host) : undefined;
  // A pinch on a touchpad would enlarge the page beyond its window, for good.
  view.connect('event', (_, event) => {
    host.worked();
    stroke?.(view.get_window(), event);
    return event.get_event_type() === Gdk.EventType.TOUCHPAD_PINCH || earlyKeys.keep(event);
  });
  view.connect('context-menu', (_, menu, event, hit) => {
    // There people expect copy and paste.
    if (hit.context_is_editable() || hit.context_is_selection()) return !keepEditing(menu);
    menuTrigger = event?.copy() ?? null;
    const [known, x, y] = event?.get_coords() ?? [false, 0, 0];
    host.tell(pageMenuAsked, id, known ? { x: Math.round(x), y: Math.round(y) } : { x: 0, y: 0 });
    return true;
  });
  if (record.offscreen) stayInside(view, content);

  return {
    widget: view,
    load(url, number) {
      load = number;
      stage = 'asked';
      life ??= {};
      takeBackFiles();
      const go = () => {
        mayBegin(() => view.load_uri(url));
        awaited = view.get_uri() ?? url;
      };
      if (!fence) return go();
      fence.then(
        () => load === number && go(),
        error => host.tell(pageFailed, id, number, 0, error.message),
      );
    },
    zoom: factor => view.set_zoom_level(factor),
    push({ text, file }) {
      if (file) offered.add(file);
      const parcel = asVariant({ text: text ?? '', file: file ?? '' });
      view.call_async_javascript_function(deliver, -1, parcel, bridgeWorld, null, null, null);
    },
    answer(request, parcel) {
      const answer = asked.get(request);
      asked.delete(request);
      if (answer) answer(parcel);
      else if (parcel.file) discard([parcel.file]);
    },
    run: code =>
      new Promise<string>(resolve => {
        view.call_async_javascript_function(reporting(code), -1, null, null, null, null, (_, result) => {
          let text: string;
          try {
            const answer = view.call_async_javascript_function_finish(result);
            // Nobody needs more of other people's code, and taking a very long text stops every window.
            if (record.page.sandbox && answer.object_get_property('length').to_int32() > longestForeignAnswer)
              throw new Error('The answer is too long');
            text = answer.to_string();
          } catch (error) {
            // A script that doesn't parse, or a page that went away.
            const [, name = 'Error', message = ''] =
              /^(?:(\w*Error): )?(.*)$/s.exec((error as Error).message) ?? [];
            text = JSON.stringify({ name, message });
          }
          resolve(text);
        });
      }).then(sendText),
    capture() {
      // Without a page there is no picture, and merely taking it from WebKit would end this process.
      if (!wasSeen) return Promise.reject(new Error('The window was never shown'));
      if (!life) return Promise.reject(new Error('No page is loaded'));
      if (deps.photograph) return Promise.resolve(deps.photograph());
      const pictured = life;
      return new Promise((resolve, reject) =>
        view.get_snapshot(
          WebKit.SnapshotRegion.VISIBLE,
          WebKit.SnapshotOptions.TRANSPARENT_BACKGROUND,
          null,
          async (_, result: Gio.AsyncResult) => {
            try {
              await nextTurn();
              if (life !== pictured) throw new Error("The page's process ended");
              const snapshot = view.get_snapshot_finish(result);
              const surface = deps.complete?.(snapshot) ?? snapshot;
              const scale = view.get_scale_factor();
              const picture = Gdk.pixbuf_get_from_surface(
                surface,
                0,
                0,
                view.get_allocated_width() * scale,
                view.get_allocated_height() * scale,
              );
              resolve(sendPicture(host, picture, scale));
            } catch (error) {
              reject(error);
            }
          },
        ),
      );
    },
    menuTrigger: () => menuTrigger,
    earlyKeys,
    end(isLast) {
      // The next page of this window may have its number already.
      hasEnded = true;
      load = 0;
      endLife();
      if (stopFollowing) stopFollowing();
      if (isLast) {
        // One that hangs would go on at full speed for ten seconds.
        view.terminate_web_process();
        forgetProcess(group);
      }
      for (const listener of listening) content.disconnect(listener);
      // Otherwise the pages' process keeps them for as long as it shows other pages.
      content.remove_all_scripts();
      closeRoad();
      takeBackFiles();
      room.leave();
      host.collectSoon();
    },
  };
}

const endings = {
  [WebKit.WebProcessTerminationReason.CRASHED]: 'crashed',
  [WebKit.WebProcessTerminationReason.EXCEEDED_MEMORY_LIMIT]: 'out of memory',
  [WebKit.WebProcessTerminationReason.TERMINATED_BY_API]: 'ended',
};

/** WebKit gives up a page's calls just before it tells that the page's process has ended. */
const nextTurn = () =>
  new Promise<void>(resolve =>
    GLib.idle_add(GLib.PRIORITY_DEFAULT, () => {
      resolve();
      return false;
    }),
  );

function settings(page: WindowRecord['page']): WebKit.Settings {
  const { worksHidden, mayLoad, accelerated, sandbox } = page;
  const settings = new WebKit.Settings({
    enable_page_cache: false,
    javascript_can_open_windows_automatically: false,
    // For pages that don't say it of themselves.
    default_charset: 'utf-8',
    // Otherwise nobody learns what fails in it. It reaches nothing but its folder all the same.
    allow_file_access_from_file_urls: sandbox?.folder !== undefined,
    hardware_acceleration_policy: accelerated
      ? WebKit.HardwareAccelerationPolicy.ALWAYS
      : WebKit.HardwareAccelerationPolicy.NEVER,
  });
  // Whom nobody sees nobody should hear. It may ask the host for sounds.
  if (worksHidden)
    for (const feature of ['HiddenPageDOMTimerThrottling', 'WebAudio']) turnOff(settings, feature);
  // Only the host knows who may speak, and when.
  if (sandbox) turnOff(settings, 'SpeechSynthesisAPI');
  // It would ask for a name's address before anybody judges whether the page may go there.
  if (mayLoad) turnOff(settings, 'LinkPreconnect');
  return settings;
}

const editing = [
  WebKit.ContextMenuAction.CUT,
  WebKit.ContextMenuAction.COPY,
  WebKit.ContextMenuAction.PASTE,
  WebKit.ContextMenuAction.SELECT_ALL,
];

/** Takes everything else out of WebKit's own menu, and says whether anything is left. */
function keepEditing(menu: WebKit.ContextMenu): boolean {
  for (const item of menu.get_items()) if (!editing.includes(item.get_stock_action())) menu.remove(item);
  return menu.get_n_items() > 0;
}

const readText = (path: string) => new TextDecoder().decode(GLib.file_get_contents(path)[1]);

/** The same for every parcel: the engine keeps the text of the scripts that it has run. */
const deliver = `globalThis.${pushName}?.(text, file)`;

/** Read from a text, since gjs keeps each variant that a script makes of one. */
function asVariant(values: Record<string, string>): GLib.Variant {
  const pairs = Object.entries(values).map(([name, value]) => `'${name}': <${JSON.stringify(value)}>`);
  return GLib.Variant.parse(new GLib.VariantType('a{sv}'), `{${pairs}}`, null, null);
}

const topFrame = WebKit.UserContentInjectedFrames.TOP_FRAME;
const atStart = WebKit.UserScriptInjectionTime.START;
const kept = new Map<string, WebKit.UserScript>();

const inBridgeWorld = (code: string) =>
  WebKit.UserScript.new_for_world(code, topFrame, atStart, bridgeWorld, null, null);

function keptScript(path: string, make: (code: string) => WebKit.UserScript): WebKit.UserScript {
  const script = kept.get(path) ?? make(readText(path));
  kept.set(path, script);
  return script;
}

/** Any rule of the page's own comes before it. */
const styleSheet = (path: string) =>
  new WebKit.UserStyleSheet(readText(path), topFrame, WebKit.UserStyleLevel.USER, null, null);

const bridgeScript = (folder: string, name: string) => keptScript(`${folder}/${name}.js`, inBridgeWorld);

const ownWorldScript = (folder: string, name: string) =>
  keptScript(`${folder}/${name}.js`, code => new WebKit.UserScript(code, topFrame, atStart, null, null));

/** Tells a failure from a result by itself, since WebKit hands on a failure's text alone. */
const reporting = (code: string) => `
try {
  return JSON.stringify({ value: await (async () => {${code}
  })() });
} catch (error) {
  return JSON.stringify({ name: String(error?.name ?? 'Error'), message: String(error?.message ?? error) });
}`;
