/** The part of the X client library that is used here. */
declare module 'x11' {
  import type { EventEmitter } from 'node:events';
  import type { Duplex } from 'node:stream';

  /** Answering `true` says that the error is dealt with; otherwise the client raises it as well. */
  export type Reply<T> = (error: Error | null | undefined, answer: T) => unknown;

  export interface XClient extends EventEmitter {
    /** Absent until the connection stands. */
    stream?: Duplex;
    atoms: Record<string, number>;
    InternAtom(onlyIfExists: boolean, name: string, reply: Reply<number>): void;
    GetSelectionOwner(selection: number, reply: Reply<number>): void;
    GetProperty(
      remove: 0 | 1,
      window: number,
      property: number,
      type: number,
      offset: number,
      length: number,
      reply: Reply<{ type: number; format: number; bytesAfter: number; data: Buffer }>,
    ): void;
    QueryTree(window: number, reply: Reply<{ children: number[] }>): void;
    GetImage(
      format: 1 | 2,
      drawable: number,
      x: number,
      y: number,
      width: number,
      height: number,
      planes: number,
      reply: Reply<{ data: Buffer }>,
    ): void;
    GetGeometry(
      drawable: number,
      reply: Reply<{ xPos: number; yPos: number; width: number; height: number }>,
    ): void;
    TranslateCoordinates(
      from: number,
      to: number,
      x: number,
      y: number,
      reply: Reply<{ destX: number; destY: number }>,
    ): void;
    /** `mapState` 2 is a window that can be seen. */
    GetWindowAttributes(window: number, reply: Reply<{ mapState: number; overrideRedirect: number }>): void;
    ChangeWindowAttributes(window: number, values: { eventMask: number }, reply: Reply<void>): void;
    ChangeProperty(
      mode: 0 | 1 | 2,
      window: number,
      property: number,
      type: number,
      format: 8 | 16 | 32,
      data: readonly number[],
      reply: Reply<void>,
    ): void;
    /** Answers 0 when it got it. */
    GrabKeyboard(
      window: number,
      ownerEvents: 0 | 1,
      time: number,
      pointerMode: 0 | 1,
      keyboardMode: 0 | 1,
      reply: Reply<number>,
    ): void;
    UngrabKeyboard(time: number): void;
    /** `child` is the one of the window's children that the pointer is in, or 0. */
    QueryPointer(window: number, reply: Reply<{ child: number }>): void;
    GetInputFocus(reply: Reply<{ focus: number }>): void;
    /** Should the window go, the keyboard is where the pointer is (`revertTo` 1). */
    SetInputFocus(window: number, revertTo: 1, reply: Reply<void>): void;
    /** The event goes to `destination` and is about `window`. */
    SendClientMessage(
      destination: number,
      window: number,
      type: number,
      format: 8 | 16 | 32,
      data: readonly number[],
      reply: Reply<void>,
    ): void;
    /** Settles when the server has dealt with every earlier request. */
    sync(): Promise<void>;
    GetKeyboardMapping(first: number, count: number, reply: Reply<number[][]>): void;
    GrabKey(
      window: number,
      ownerEvents: 0 | 1,
      modifiers: number,
      key: number,
      pointerMode: 0 | 1,
      keyboardMode: 0 | 1,
      reply: Reply<void>,
    ): void;
    UngrabKey(window: number, key: number, modifiers: number): void;
    AllocID(): number;
    require(extension: 'sync', reply: Reply<SyncExtension>): void;
    require(extension: 'screen-saver', reply: Reply<ScreenSaverExtension>): void;
    require(extension: 'xinput', reply: Reply<InputExtension>): void;
    require(extension: 'xtest', reply: Reply<TestExtension>): void;
    terminate(): void;
  }

  export interface ScreenSaverExtension {
    /** `idle` are the milliseconds since the last key or pointer event. */
    QueryInfo(drawable: number, reply: Reply<{ idle: number }>): void;
  }

  /** Tells what the pointer does, whoever's window it is over. */
  export interface InputExtension {
    AllMasterDevices: number;
    /** In place of what was selected before. */
    XISelectEvents(window: number, events: { deviceId: number; mask: readonly string[] }): void;
  }

  /** Moves the pointer and presses its buttons as a person does. */
  export interface TestExtension {
    MotionNotify: number;
    KeyPress: number;
    KeyRelease: number;
    ButtonPress: number;
    ButtonRelease: number;
    FakeInput(event: number, detail: number, delay: number, root: number, x: number, y: number): void;
  }

  /** Counters of the server, and alarms that go off when one of them passes a value. */
  export interface SyncExtension {
    TestType: { NegativeTransition: number };
    ListSystemCounters(reply: Reply<{ counter: number; name: string }[]>): void;
    CreateAlarm(id: number, alarm: SyncAlarm): void;
    ChangeAlarm(id: number, alarm: SyncAlarm): void;
  }
  export interface SyncAlarm {
    counter?: number;
    valueType?: number;
    value?: number;
    testType?: number;
    delta?: number;
    /** 0 keeps it silent. */
    events?: 0 | 1;
  }

  export interface XEvent {
    name: string;
    wid?: number;
    /** The number of a button. */
    detail?: number;
    /** Of a window that has come. */
    overrideRedirect?: boolean;
    /** Of a window that was moved. */
    x?: number;
    y?: number;
  }

  export interface XDisplay {
    client: XClient;
    min_keycode: number;
    max_keycode: number;
    /** The bits of a window's number that its program chooses. */
    resource_mask: number;
    screen: { root: number }[];
  }

  const x11: {
    createClient(options: { display?: string; shm?: false }, connected: Reply<XDisplay>): XClient;
    parseDisplay(display: string): { protocol: string; host: string; displayNum: string | number };
    eventMask: { StructureNotify: number; SubstructureNotify: number; PropertyChange: number };
  };
  export default x11;
}
