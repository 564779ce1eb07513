/** A screen in sections: their names on the left, and the chosen one beside them. */
import { type ReactNode, useEffect, useRef, useState } from 'react';
import type { MessageKey } from '../../../src/i18n';
import { useI18n } from '../app/i18n';
import { useScrollKept } from '../app/use-scroll-kept';
import { withRing } from './focus-ring';
import type { Icon } from './icons';
import { ToldChange } from './ToldChange';
import './side-nav.css';

/**
 * Nothing here keeps the choice: a press only calls `onChoose`, and the marked button, the heading
 * told and the children change once the caller passes the new `chosen`.
 */
export function SideNav<Id extends string>(props: {
  label: string;
  groups: readonly {
    labelKey: MessageKey;
    items: readonly { id: Id; labelKey: MessageKey; icon: Icon }[];
  }[];
  /**
   * `NoInfer` leaves `Id` to be worked out from `groups` alone, so a `chosen` that no item has is
   * a type error instead of one more member of `Id`.
   */
  chosen: NoInfer<Id>;
  onChoose(id: NoInfer<Id>): void;
  children: ReactNode;
}) {
  const { t } = useI18n();
  // The initializer runs once, so the same Map is passed on at every render, and changes in it
  // draw nothing anew.
  const [scrolled] = useState(() => new Map<string, number>());
  useScrollKept(props.chosen, scrolled);
  const nav = useRef<HTMLElement>(null);
  // Undefined when no item has the chosen id: then nothing is told, and no button carries
  // `aria-current`.
  const section = props.groups.flatMap(({ items }) => items).find(({ id }) => id === props.chosen);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the program may have led from one section to another.
  useEffect(() => {
    // Only a focus that is already in the list moves along; one in the section itself stays there.
    // The effect runs after the render, when `aria-current` is on the new button.
    if (nav.current?.contains(document.activeElement))
      nav.current.querySelector<HTMLElement>('[aria-current]')?.focus(withRing);
  }, [props.chosen]);
  return (
    <div className="with-side-nav">
      <nav ref={nav} className="side-nav" aria-label={props.label}>
        {props.groups.map(({ labelKey, items }) => (
          <div key={labelKey}>
            <h2 className="eyebrow">{t(labelKey)}</h2>
            {items.map(({ id, labelKey, icon: Icon }) => (
              <button
                key={id}
                type="button"
                aria-current={id === props.chosen ? 'page' : undefined}
                onClick={() => props.onChoose(id)}
              >
                <Icon />
                {t(labelKey)}
              </button>
            ))}
          </div>
        ))}
      </nav>
      {section && <ToldChange words={t(section.labelKey)} />}
      <div className="side-nav-section">{props.children}</div>
    </div>
  );
}
