/** The part of WebKitGTK and its companions that the window process uses, as gjs offers it. */

declare module 'gi://Soup?version=3.0' {
  namespace Soup {
    enum MessageHeadersType {
      RESPONSE,
    }
    class MessageHeaders {
      constructor(type: MessageHeadersType);
      /**
       * Keeps earlier values of the same name, so two calls with `Set-Cookie` give two headers.
       * `foreach` then visits both.
       */
      append(name: string, value: string): void;
      foreach(each: (name: string, value: string) => void): void;
    }
  }
  export default Soup;
}

declare module 'gi://JavaScriptCore?version=4.1' {
  namespace JavaScriptCore {
    interface Context {}
    class Value {
      /**
       * A value belongs to one context. To answer a script, take the context from the value it
       * sent, through `get_context`.
       */
      static new_string(context: Context, text: string): Value;
      get_context(): Context;
      object_get_property(name: string): Value;
      to_int32(): number;
      to_string(): string;
    }
  }
  export default JavaScriptCore;
}

declare module 'gi://WebKit2?version=4.1' {
  import type Gdk from 'gi://Gdk?version=3.0';
  import type Gio from 'gi://Gio';
  import type GLib from 'gi://GLib';
  import type Gtk from 'gi://Gtk?version=3.0';
  import type JavaScriptCore from 'gi://JavaScriptCore?version=4.1';
  import type Soup from 'gi://Soup?version=3.0';
  import type Cairo from 'cairo';

  namespace WebKit {
    class WebsiteDataManager {
      /**
       * An ephemeral manager keeps cookies, storage and cache in memory, and they are gone when it
       * is.
       */
      constructor(options: { is_ephemeral: boolean });
    }
    enum CacheModel {
      DOCUMENT_VIEWER,
      DOCUMENT_BROWSER,
    }
    interface SecurityManager {
      register_uri_scheme_as_cors_enabled(scheme: string): void;
    }
    // The thresholds are fractions of the limit and must rise from conservative to strict to kill.
    // With a limit of 1000 megabytes, 0.5 starts to free memory at 500, and a kill threshold of
    // 1.5 ends the web process at 1500; a kill threshold of 0 turns that off.
    class MemoryPressureSettings {
      set_memory_limit(megabytes: number): void;
      set_conservative_threshold(timesTheLimit: number): void;
      set_strict_threshold(timesTheLimit: number): void;
      set_kill_threshold(timesTheLimit: number): void;
      set_poll_interval(seconds: number): void;
    }
    class WebContext {
      constructor(options: {
        website_data_manager: WebsiteDataManager;
        /**
         * Is given at construction because WebKit cannot change it on an existing context.
         */
        memory_pressure_settings?: MemoryPressureSettings;
      });
      /**
       * Has to be set before the context starts its first web process, and the same holds for
       * `add_path_to_sandbox`.
       */
      set_sandbox_enabled(enabled: boolean): void;
      add_path_to_sandbox(path: string, readOnly: boolean): void;
      set_cache_model(model: CacheModel): void;
      get_security_manager(): SecurityManager;
      /**
       * Applies to the views of this context. `handle` may answer later, but until the request is
       * finished the page keeps waiting for it.
       */
      register_uri_scheme(scheme: string, handle: (request: URISchemeRequest) => void): void;
    }
    interface URISchemeRequest {
      get_uri(): string;
      get_http_method(): string;
      get_http_headers(): Soup.MessageHeaders | null;
      get_http_body(): Gio.InputStream;
      finish_with_response(response: URISchemeResponse): void;
    }
    class URISchemeResponse {
      /**
       * `stream_length` is in bytes, or -1 when it is not known beforehand.
       */
      constructor(options: { stream: Gio.InputStream; stream_length: number });
      set_status(status: number, reason: string | null): void;
      set_content_type(type: string): void;
      set_http_headers(headers: Soup.MessageHeaders): void;
    }

    enum UserContentInjectedFrames {
      ALL_FRAMES,
      TOP_FRAME,
    }
    // Rules at the USER level give way to the page's own rules unless they are marked
    // `!important`.
    enum UserStyleLevel {
      USER,
    }
    class UserStyleSheet {
      constructor(
        source: string,
        frames: UserContentInjectedFrames,
        level: UserStyleLevel,
        allowed: null,
        blocked: null,
      );
    }
    // Runs the script once the document element exists but before the rest of the page is parsed,
    // so ahead of the page's own scripts.
    enum UserScriptInjectionTime {
      START,
    }
    class UserScript {
      constructor(
        source: string,
        frames: UserContentInjectedFrames,
        time: UserScriptInjectionTime,
        allowed: null,
        blocked: null,
      );
      /**
       * A script in a named world shares the document with the page but not its global variables,
       * so neither sees what the other defines there.
       */
      static new_for_world(
        source: string,
        frames: UserContentInjectedFrames,
        time: UserScriptInjectionTime,
        world: string,
        allowed: null,
        blocked: null,
      ): UserScript;
    }
    interface ScriptMessageReply {
      return_value(value: JavaScriptCore.Value): void;
    }
    interface UserContentFilter {}
    class UserContentFilterStore {
      static new(path: string): UserContentFilterStore;
      /**
       * Compiles the JSON rules in `source` and stores them on disk under `identifier`. Rules that
       * do not compile make `save_finish` throw.
       */
      save(
        identifier: string,
        source: GLib.Bytes,
        cancellable: null,
        ready: (store: UserContentFilterStore, result: Gio.AsyncResult) => void,
      ): void;
      save_finish(result: Gio.AsyncResult): UserContentFilter;
      remove(identifier: string, cancellable: null, ready: () => void): void;
    }
    class UserContentManager {
      add_filter(filter: UserContentFilter): void;
      disconnect(connection: number): void;
      add_script(script: UserScript): void;
      add_style_sheet(sheet: UserStyleSheet): void;
      remove_all_scripts(): void;
      /**
       * Returns false if the name is already registered in that world. Connect to the signal
       * first, since a message can arrive as soon as the name is registered.
       */
      register_script_message_handler_in_world(name: string, world: string): boolean;
      register_script_message_handler_with_reply(name: string, world: string): boolean;
      /**
       * The part after `::` must be the name the handler was registered under, or the signal does
       * not reach this callback.
       */
      connect(
        signal: `script-message-received::${string}`,
        handler: (manager: UserContentManager, message: { get_js_value(): JavaScriptCore.Value }) => void,
      ): number;
      /**
       * Returning true says that the message is handled. The reply may then come later, as long as
       * `reply` is kept until that time.
       */
      connect(
        signal: `script-message-with-reply-received::${string}`,
        handler: (
          manager: UserContentManager,
          value: JavaScriptCore.Value,
          reply: ScriptMessageReply,
        ) => boolean,
      ): number;
    }

    enum HardwareAccelerationPolicy {
      ALWAYS,
      NEVER,
    }
    interface Feature {
      get_identifier(): string;
    }
    class Settings {
      /**
       * Not an array but a boxed list, so it is walked with an index from 0 to `get_length() - 1`.
       */
      static get_all_features(): { get_length(): number; get(at: number): Feature };
      set_feature_enabled(feature: Feature, enabled: boolean): void;
      constructor(options: {
        enable_page_cache: boolean;
        javascript_can_open_windows_automatically: boolean;
        hardware_acceleration_policy: HardwareAccelerationPolicy;
        default_charset: string;
        allow_file_access_from_file_urls: boolean;
      });
    }
    enum AutoplayPolicy {
      ALLOW,
    }
    class WebsitePolicies {
      constructor(options: { autoplay: AutoplayPolicy });
    }
    // A load runs through STARTED, REDIRECTED for each server redirect, COMMITTED once content
    // arrives, and FINISHED. FINISHED also follows a failed load, so it does not prove success.
    enum LoadEvent {
      STARTED,
      REDIRECTED,
      COMMITTED,
      FINISHED,
    }
    enum WebProcessTerminationReason {
      CRASHED,
      EXCEEDED_MEMORY_LIMIT,
      /**
       * The reason that is reported after `terminate_web_process`, which tells a deliberate end
       * from a crash.
       */
      TERMINATED_BY_API,
    }
    enum PolicyDecisionType {
      NAVIGATION_ACTION,
      NEW_WINDOW_ACTION,
      RESPONSE,
    }
    interface PolicyDecision {
      /**
       * Belongs to decisions on navigations and new windows. A RESPONSE decision is of another
       * class without this method, so check the type first.
       */
      get_navigation_action(): { get_request(): { get_uri(): string } };
      /**
       * `use` or `ignore` settles the decision, and it can be called after the handler has
       * returned true.
       */
      use(): void;
      ignore(): void;
    }
    enum ContextMenuAction {
      CUT,
      COPY,
      PASTE,
      SELECT_ALL,
    }
    interface ContextMenuItem {
      get_stock_action(): ContextMenuAction;
    }
    interface ContextMenu {
      /**
       * Gives an array of its own, so items can be removed from the menu while looping over it.
       */
      get_items(): ContextMenuItem[];
      get_n_items(): number;
      remove(item: ContextMenuItem): void;
    }
    interface OptionMenuItem {
      is_enabled(): boolean;
      is_group_label(): boolean;
      is_selected(): boolean;
    }
    /** The list of a `select`. */
    interface OptionMenu {
      get_n_items(): number;
      get_item(at: number): OptionMenuItem;
      activate_item(at: number): void;
      close(): void;
    }
    enum ScriptDialogType {
      PROMPT,
      BEFORE_UNLOAD_CONFIRM,
    }
    // The page's script stands still while the dialog is open. The answer has to be set before
    // `close`, which lets the script continue.
    interface ScriptDialog {
      get_dialog_type(): ScriptDialogType;
      get_message(): string;
      confirm_set_confirmed(confirmed: boolean): void;
      prompt_set_text(text: string): void;
      close(): void;
    }
    enum SnapshotRegion {
      VISIBLE,
    }
    enum SnapshotOptions {
      TRANSPARENT_BACKGROUND,
    }
    type Ready = (view: WebView, result: Gio.AsyncResult) => void;

    class WebView extends Gtk.Widget {
      constructor(options: {
        web_context?: WebContext;
        /**
         * Makes the new view share the web process of an existing one, so a crash or a termination
         * takes both down.
         */
        related_view?: WebView;
        user_content_manager?: UserContentManager;
        settings?: Settings;
        website_policies?: WebsitePolicies;
      });
      readonly is_web_process_responsive: boolean;
      connect(
        signal: 'decide-policy',
        handler: (view: WebView, decision: PolicyDecision, type: PolicyDecisionType) => boolean,
      ): number;
      connect(signal: 'draw', handler: (view: WebView, context: Cairo.Context) => boolean): number;
      connect(signal: 'load-changed', handler: (view: WebView, event: LoadEvent) => void): number;
      /**
       * Returning true keeps WebKit from showing its own error page. A load that a newer one
       * replaces is also reported here, as cancelled.
       */
      connect(
        signal: 'load-failed',
        handler: (
          view: WebView,
          event: LoadEvent,
          url: string,
          error: { code: number; message: string },
        ) => boolean,
      ): number;
      connect(
        signal: 'web-process-terminated',
        handler: (view: WebView, reason: WebProcessTerminationReason) => void,
      ): number;
      connect(
        signal: 'permission-request',
        handler: (view: WebView, request: { deny(): void }) => boolean,
      ): number;
      connect(
        signal: 'run-file-chooser',
        handler: (view: WebView, request: { cancel(): void }) => boolean,
      ): number;
      connect(signal: 'event', handler: (view: WebView, event: Gdk.Event) => boolean): number;
      connect(signal: 'script-dialog', handler: (view: WebView, dialog: ScriptDialog) => boolean): number;
      /**
       * Returning true suppresses the menu; false shows it with whatever items the handler left in
       * it.
       */
      connect(
        signal: 'context-menu',
        handler: (
          view: WebView,
          menu: ContextMenu,
          event: Gdk.Event | null,
          hit: { context_is_editable(): boolean; context_is_selection(): boolean },
        ) => boolean,
      ): number;
      connect(signal: 'show-option-menu', handler: (view: WebView, menu: OptionMenu) => boolean): number;
      connect(
        signal: 'drag-data-received',
        handler: (
          view: WebView,
          context: unknown,
          x: number,
          y: number,
          data: { get_uris(): string[] },
        ) => void,
      ): number;
      connect(signal: string, handler: () => unknown): number;
      get_settings(): Settings;
      load_uri(url: string): void;
      terminate_web_process(): void;
      get_uri(): string | null;
      get_title(): string | null;
      /**
       * A factor, not a percentage: 1 is the normal size and 1.5 is 150%.
       */
      set_zoom_level(factor: number): void;
      /**
       * With an alpha below 1 the view lets through what is behind it, provided that its window
       * has a visual with alpha.
       */
      set_background_color(colour: Gdk.RGBA): void;
      /**
       * `length` is in UTF-8 bytes, or -1 to take the whole text. A null `world` runs the script
       * among the page's own globals, and a null `ready` drops the result along with any error.
       */
      evaluate_javascript(
        script: string,
        length: number,
        world: string | null,
        source: null,
        cancellable: null,
        ready: Ready | null,
      ): void;
      /**
       * `body` is the inside of an async function, so it may use `await` and `return`. The entries
       * of `parameters`, a dictionary of type `a{sv}`, become its arguments by name, which avoids
       * pasting values into the script text.
       */
      call_async_javascript_function(
        body: string,
        length: number,
        parameters: GLib.Variant | null,
        world: string | null,
        source: null,
        cancellable: null,
        ready: Ready | null,
      ): void;
      /**
       * Throws if the script threw or its promise was rejected.
       */
      call_async_javascript_function_finish(result: Gio.AsyncResult): JavaScriptCore.Value;
      get_snapshot(region: SnapshotRegion, options: SnapshotOptions, cancellable: null, ready: Ready): void;
      get_snapshot_finish(result: Gio.AsyncResult): Cairo.Surface;
    }
  }
  export default WebKit;
}
