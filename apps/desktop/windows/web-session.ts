/** What pages share: storage in memory, own address schemes, and the way for long parcels. */
import Gio from 'gi://Gio';
import GLib from 'gi://GLib';
import Soup from 'gi://Soup?version=3.0';
import WebKit from 'gi://WebKit2?version=4.1';
import { parcelScheme } from '../protocol/page-world';
import {
  answerScheme,
  longestInlineText,
  schemeAsked,
  serveScheme,
  type WindowRecord,
} from '../protocol/window-process';
import { isWayland } from './backend';
import { newFileName, saveStream, takeStream } from './exchange';
import type { Host } from './host';

export interface WebSession {
  /** Makes room for one more page, in the context of its storage. */
  admit(page: WindowRecord['page']): Room;
  /** Long parcels of the page that knows the key. Answers what ends it. */
  openParcelRoad(key: string, road: ParcelRoad): () => void;
}

export interface Room {
  readonly context: WebKit.WebContext;
  leave(): void;
}

export interface ParcelRoad {
  /** Takes a stored file, and answers the name of the answer's file. */
  asks(file: string): Promise<string | undefined>;
  tells(file: string): undefined;
  /** The page has fetched a file that it was told of. */
  fetched(file: string): void;
}

type Answer = { status: number; headers: Record<string, string>; file?: string | undefined; length?: number };

/** HTTP's word for a request whose head is too large. */
const tooLong = 431;

export function createWebSession(host: Host): WebSession {
  // Each brings a process for the network with it, so it lives no longer than its pages.
  const homes = new Map<string, { context: WebKit.WebContext; pages: number }>();
  const schemes = new Map<string, (request: WebKit.URISchemeRequest) => void>();
  const asked = new Map<number, WebKit.URISchemeRequest>();
  const roads = new Map<string, ParcelRoad>();
  const served = new Set<string>();
  let lastNumber = 0;

  function register(scheme: string, handle: (request: WebKit.URISchemeRequest) => void): void {
    schemes.set(scheme, request => {
      host.worked();
      // A handler that throws would leave the page waiting for good.
      try {
        handle(request);
      } catch (error) {
        console.error(`window process: ${scheme}: ${error}`);
        answer(request, { status: 500, headers: {} });
      }
    });
    for (const { context } of homes.values()) answerIn(context, scheme);
  }

  function answerIn(context: WebKit.WebContext, scheme: string): void {
    context.register_uri_scheme(scheme, request => schemes.get(scheme)?.(request));
    context.get_security_manager().register_uri_scheme_as_cors_enabled(scheme);
  }

  function createContext({ sandbox }: WindowRecord['page']): WebKit.WebContext {
    const context = new WebKit.WebContext({
      website_data_manager: new WebKit.WebsiteDataManager({ is_ephemeral: true }),
      memory_pressure_settings: sandbox ? limitedTo(sandbox.megabytes) : tidied(),
    });
    if (sandbox?.locked) {
      context.set_sandbox_enabled(true);
      if (sandbox.folder) context.add_path_to_sandbox(sandbox.folder, true);
      // The sandbox looks for the desktop's socket only in the user's runtime folder.
      const display = GLib.getenv('WAYLAND_DISPLAY');
      if (isWayland() && display?.startsWith('/')) context.add_path_to_sandbox(display, false);
    }
    // Pets that show the same picture read and decode it once; other people's pages keep nothing.
    const { DOCUMENT_VIEWER, DOCUMENT_BROWSER } = WebKit.CacheModel;
    context.set_cache_model(sandbox ? DOCUMENT_VIEWER : DOCUMENT_BROWSER);
    for (const scheme of schemes.keys()) answerIn(context, scheme);
    return context;
  }

  function admit(page: WindowRecord['page']): Room {
    const home = homes.get(page.storage) ?? { context: createContext(page), pages: 0 };
    homes.set(page.storage, home);
    home.pages++;
    return {
      context: home.context,
      leave() {
        if (--home.pages === 0) homes.delete(page.storage);
      },
    };
  }

  register(parcelScheme, request => {
    const [, key = '', name = ''] = /^[^:]+:\/\/([\w-]+)\/([\w-]+)$/.exec(request.get_uri()) ?? [];
    const road = roads.get(key);
    // Only who knows the key may post: reading the body of a form with a file would end this process.
    if (!road) return answer(request, { status: 404, headers: {} });
    if (request.get_http_method() !== 'POST') {
      road.fetched(name);
      return answer(request, { status: 200, headers: {}, file: name });
    }

    const file = newFileName();
    saveStream(request.get_http_body(), file)
      .then(length => {
        // They stay in memory for as long as the request does.
        host.worked(length);
        return name === 'asks' ? road.asks(file) : road.tells(file);
      })
      .then(answerFile => answer(request, { status: 200, headers: {}, file: answerFile }))
      .catch(error => {
        console.error(`window process: a long parcel was lost: ${error}`);
        answer(request, { status: 500, headers: {} });
      });
  });

  host.on(serveScheme, scheme => {
    if (served.has(scheme)) return;
    served.add(scheme);
    register(scheme, request => {
      const url = request.get_uri();
      const headers: Record<string, string> = {};
      request.get_http_headers()?.foreach((name, value) => {
        headers[name.toLowerCase()] = value;
      });
      const length = [url, ...Object.values(headers)].join().length;
      if (length > longestInlineText) return answer(request, { status: tooLong, headers: {} });
      const number = ++lastNumber;
      asked.set(number, request);
      host.tell(schemeAsked, number, { method: request.get_http_method(), url, headers });
    });
  });

  host.on(answerScheme, (number, response) => {
    const request = asked.get(number);
    asked.delete(number);
    if (request) answer(request, response);
  });

  return {
    admit,
    openParcelRoad(key, road) {
      roads.set(key, road);
      return () => roads.delete(key);
    },
  };
}

/**
 * A process keeps much of the pages that closed, and of what a page no longer shows, until it is told to save memory. From these
 * parts of the limit on it throws away every half minute what it can do without, and then also what it would soon make anew.
 */
function tidied(): WebKit.MemoryPressureSettings {
  const memory = new WebKit.MemoryPressureSettings();
  memory.set_memory_limit(300);
  memory.set_conservative_threshold(0.17);
  memory.set_strict_threshold(0.2);
  return memory;
}

/** For each process. */
function limitedTo(megabytes: number): WebKit.MemoryPressureSettings {
  const memory = new WebKit.MemoryPressureSettings();
  memory.set_memory_limit(megabytes);
  memory.set_kill_threshold(1);
  // Each look reads half a megabyte about itself, which takes several milliseconds.
  memory.set_poll_interval(10);
  return memory;
}

function answer(request: WebKit.URISchemeRequest, { status, headers, file, length = -1 }: Answer): void {
  const stream = file ? takeStream(file) : Gio.MemoryInputStream.new();
  const response = new WebKit.URISchemeResponse({ stream, stream_length: file ? length : 0 });
  const sent = new Soup.MessageHeaders(Soup.MessageHeadersType.RESPONSE);
  // Without these neither fetch nor a canvas may read what an image may show.
  sent.append('Access-Control-Allow-Origin', '*');
  sent.append('Access-Control-Expose-Headers', '*');
  for (const [name, value] of Object.entries(headers)) {
    if (name.toLowerCase() === 'content-type') response.set_content_type(value);
    sent.append(name, value);
  }
  response.set_status(status, null);
  response.set_http_headers(sent);
  request.finish_with_response(response);
}

export const newKey = (): string => GLib.uuid_string_random();
