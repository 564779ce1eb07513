/** What dialogs and panels are made of, where they show and change more than settings. */
import { cloneElement, type ReactElement, type ReactNode, useId, useState } from 'react';
import type { MessageKey } from '../../../src/i18n';
import { useI18n } from '../app/i18n';
import { DisclosureChevronIcon } from './icons';
import { Pill, type PillTone } from './Pill';

export function Section(props: {
  eyebrow: MessageKey;
  title: MessageKey;
  className?: string;
  children: ReactNode;
}) {
  const { t } = useI18n();
  return (
    <section className={`section ${props.className ?? ''}`.trim()}>
      <div>
        <p className="eyebrow">{t(props.eyebrow)}</p>
        <h3>{t(props.title)}</h3>
      </div>
      {props.children}
    </section>
  );
}

/** How something is doing. */
export const StatusRow = (props: { title?: string; details: ReactNode; status: string; tone: PillTone }) => (
  <div className="well status-row">
    <p>
      {props.title && <b>{props.title}</b>}
      {props.details}
    </p>
    <Pill tone={props.tone}>{props.status}</Pill>
  </div>
);

/** A control as wide as its place, below its name. */
export function Field(props: {
  caption: string;
  /** How it stands with what is asked for, beside its name. */
  status?: ReactNode;
  /** The control. */
  children: ReactElement<{ 'aria-labelledby'?: string }>;
}) {
  const caption = useId();
  return (
    // biome-ignore lint/a11y/noLabelWithoutControl: the control is its child.
    <label className="field">
      <span className="field-caption" id={caption}>
        <span className="eyebrow">{props.caption}</span>
        {props.status}
      </span>
      {/* Otherwise what stands in it would be read out as a part of its name. */}
      {cloneElement(props.children, { 'aria-labelledby': caption })}
    </label>
  );
}

/** What nobody types, such as a path or a command. */
export const CodeFact = ({ caption, value }: { caption: string; value: string }) => (
  <p className="field">
    <span className="eyebrow">{caption}</span>
    <code>{value}</code>
  </p>
);

/** What few want to see opens at a click. */
export function Disclosure(props: {
  eyebrow?: string;
  title: string;
  /** From the start; later only clicks change it. */
  isOpen?: boolean;
  children: ReactNode;
}) {
  const [isOpen, setOpen] = useState(props.isOpen ?? false);
  return (
    <details
      className="disclosure"
      open={isOpen}
      onToggle={({ currentTarget }) => setOpen(currentTarget.open)}
    >
      {/* biome-ignore lint/a11y/useSemanticElements: the engine tells screen readers neither that it can be pressed nor whether it is open. */}
      <summary role="button" aria-expanded={isOpen}>
        <span>
          {props.eyebrow && <span className="eyebrow">{props.eyebrow}</span>}
          <b>{props.title}</b>
        </span>
        <DisclosureChevronIcon />
      </summary>
      {props.children}
    </details>
  );
}
