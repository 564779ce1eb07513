/**
 * Shows a screen to tests, which use it as people do: by the words on it. Screens are imported after this, with `await import`,
 * since they look for their page and its host when they load.
 */
import assert from 'node:assert/strict';
import type { TestContext } from 'node:test';
import type { ReactNode } from 'react';
import type { ControlCenterApi } from '../../protocol/control-center';
import { getActiveMessages } from '../../src/i18n';
import { until } from '../../src/testing';
import { openDocument, PageElement, PageField, PageSelect, send } from './test-dom';

/** What the host answers. Whatever else it is asked stays open. */
export type Answers = { [Name in keyof ControlCenterApi]?: (...params: never[]) => unknown };

const page = openDocument();
let answers: Answers = {};
/** What the page wants done, in its order. */
const asked: unknown[][] = [];
const listeners = new Map<string, Set<(...params: unknown[]) => void>>();

export const host = new Proxy({} as ControlCenterApi, {
  get:
    (_, name: keyof ControlCenterApi) =>
    (...params: never[]) => {
      if (/^on[A-Z]/.test(name)) return listen(name, params[0] as never);
      if (!name.startsWith('get')) asked.push([name, ...params]);
      const answer = answers[name];
      return answer ? new Promise(resolve => resolve(answer(...params))) : new Promise(() => {});
    },
});
Object.assign(globalThis, { burrowlyControlCenter: host });
// It would be the host's log.
console.info = () => {};

function listen(name: string, listener: (...params: unknown[]) => void): () => void {
  const all = listeners.get(name) ?? new Set();
  listeners.set(name, all.add(listener));
  return () => all.delete(listener);
}

/** What the host tells by itself. */
export function tell(name: keyof ControlCenterApi, ...params: unknown[]): void {
  for (const listener of listeners.get(name) ?? []) listener(...params);
}

/** What it wants done next, with its parameters. */
export async function nextAsked(): Promise<unknown[] | undefined> {
  await until(() => asked.length > 0);
  return asked.shift();
}
/** What it has wanted done since. */
export const askedSince = (): unknown[][] => asked.splice(0);

const { createElement } = await import('react');
const { createRoot } = await import('react-dom/client');
const { I18nProvider } = await import('./app/i18n');

/** In English, until the test is over. */
export function show(t: TestContext, screen: ReactNode, answered: Answers): void {
  answers = answered;
  asked.length = 0;
  const root = createRoot(page.getElementById('root') as never);
  const snapshot = { locale: 'en' as const, localePreference: 'en' as const, messages: getActiveMessages() };
  root.render(createElement(I18nProvider, { snapshot, onReload() {}, children: screen }));
  t.after(() => root.unmount());
}

const controls = 'button, input, select, textarea, summary';

/** A label's words without those of its control. */
const wordsOf = (element: PageElement): string =>
  element.childNodes
    .map(child =>
      child instanceof PageElement ? (child.matches(controls) ? '' : wordsOf(child)) : child.textContent,
    )
    .join('');

function isNamed(element: PageElement, name: string): boolean {
  const label = element.getAttribute('aria-label');
  if (label !== null) return label === name;
  const id = element.getAttribute('id');
  const around = element.closest('label') ?? (id && page.querySelector(`label[for="${id}"]`));
  return around ? wordsOf(around).trim().startsWith(name) : element.textContent.trim() === name;
}

/** What lies on top comes first. */
function find(name: string, kinds = controls): PageElement | undefined {
  const dialogs = page.querySelectorAll('.modal-overlay').reverse();
  return [...dialogs, page]
    .flatMap(place => place.querySelectorAll(kinds))
    .find(element => isNamed(element, name));
}

/** Nobody is so quick that the page isn't done with what came before. */
const drawn = () => new Promise(setImmediate);

/** What stands there for people to read. */
export const text = (): string => page.body.textContent;
export async function shows(words: string): Promise<void> {
  await until(() => text().includes(words)).catch(() => assert.fail(`“${words}” isn't among: ${text()}`));
  await drawn();
}
export const offers = (name: string): boolean => find(name)?.disabled === false;
export const valueIn = (name: string): unknown => {
  const control = find(name);
  if (control instanceof PageField && /checkbox|radio/.test(control.type)) return control.checked;
  return (control as PageField | undefined)?.value;
};

/** As soon as it is there and can be used. */
async function reach(name: string, kinds: string): Promise<PageElement> {
  await until(() => find(name, kinds)?.disabled === false).catch(() =>
    assert.fail(`Nobody can use “${name}” here: ${text()}`),
  );
  const control = find(name, kinds) as PageElement;
  control.focus();
  return control;
}

/** Sets it as the engine does, past what React watches. */
function setOf(field: PageField, what: 'value' | 'checked', value: unknown): void {
  Object.getOwnPropertyDescriptor(PageField.prototype, what)?.set?.call(field, value);
}

export async function press(name: string): Promise<void> {
  const control = await reach(name, 'button, input, summary');
  if (control instanceof PageField) setOf(control, 'checked', !control.checked);
  const isHeeded = send(control, 'click', { detail: 1 });
  const form = control.getAttribute('type') === 'submit' ? control.closest('form') : null;
  if (isHeeded && form) send(form, 'submit');
  await drawn();
}

export async function type(name: string, words: string): Promise<void> {
  const field = await reach(name, 'input, textarea');
  assert.ok(field instanceof PageField);
  setOf(field, 'value', words);
  send(field, 'input');
  await drawn();
}

export async function choose(name: string, option: string): Promise<void> {
  const list = await reach(name, 'select');
  assert.ok(list instanceof PageSelect);
  assert.ok(list.options.some(({ textContent }) => textContent === option));
  for (const one of list.options) one.selected = one.textContent === option;
  send(list, 'change');
  await drawn();
}

/** By the keyboard, on what has the focus. */
export const pressKey = (key: string, more: object = {}): boolean =>
  send(page.activeElement, 'keydown', { key, code: key, ...more });
export const leaveField = (): void => page.activeElement.blur();
