/** The rows that settings are made of: words on the left, a control on the right. */
import { type CSSProperties, type ReactNode, useEffect, useId, useRef, useState } from 'react';
import './rows.css';

interface Words {
  title: string;
  description: string;
}

export const SettingRow = ({ title, description, children }: Words & { children: ReactNode }) => (
  <div className="setting">
    <div className="setting-words">
      <b>{title}</b>
      <small>{description}</small>
    </div>
    {children}
  </div>
);

/** Shows what is stored: the switch moves once the change is. */
export function ToggleRow(
  props: Words & {
    checked: boolean;
    disabled: boolean;
    onChange(checked: boolean): void;
    automationId?: string;
    /** Beside the title. */
    status?: ReactNode;
  },
) {
  const description = useId();
  return (
    <label className="setting">
      <span className="setting-words">
        <b>
          {props.title}
          {props.status}
        </b>
        <small id={description}>{props.description}</small>
      </span>
      <input
        type="checkbox"
        role="switch"
        className="switch"
        aria-checked={props.checked}
        aria-label={props.title}
        aria-describedby={description}
        data-automation-id={props.automationId}
        checked={props.checked}
        disabled={props.disabled}
        onChange={event => props.onChange(event.target.checked)}
      />
    </label>
  );
}

export function SelectRow(
  props: Words & {
    value: string | number;
    options: readonly { value: string | number; label: string }[];
    disabled: boolean;
    /** Gets the chosen option's own value. */
    onChange(value: string | number): void;
    automationId?: string;
  },
) {
  const { options, onChange } = props;
  return (
    <SettingRow title={props.title} description={props.description}>
      <select
        // Screen readers only ever hear of the options that a list began with.
        key={options.length}
        aria-label={props.title}
        aria-invalid={props.value === ''}
        data-automation-id={props.automationId}
        value={props.value}
        disabled={props.disabled}
        onChange={event => onChange(options[event.target.selectedIndex]?.value ?? '')}
      >
        {options.map(({ value, label }) => (
          <option key={value} value={value}>
            {label}
          </option>
        ))}
      </select>
    </SettingRow>
  );
}

const keyboardRestMs = 400;

/**
 * Commits when the pointer lets go, or when the keyboard has come to rest. Whoever presses an arrow many times goes on while
 * the first presses are being saved, and where they stop is saved next.
 */
export function FractionSlider(
  props: Words & {
    value: number;
    disabled: boolean;
    /** Nothing can be committed now. */
    isBusy: boolean;
    onCommit(value: number): void;
    automationId?: string;
  },
) {
  const { value, isBusy, onCommit } = props;
  /** Where its user has put it, until that is stored. */
  const [moved, setMoved] = useState<number>();
  const [isMoving, setMoving] = useState(false);
  const isDragging = useRef(false);
  const committed = useRef<number>(undefined);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  const shown = moved ?? value;

  useEffect(() => {
    if (isBusy || isMoving || moved === undefined) return;
    const isOver = moved === value || moved === committed.current;
    committed.current = isOver ? undefined : moved;
    if (isOver) setMoved(undefined);
    else onCommit(moved);
  }, [isBusy, isMoving, moved, value, onCommit]);
  useEffect(() => () => clearTimeout(timer.current), []);

  function rest(): void {
    isDragging.current = false;
    setMoving(false);
  }

  return (
    <SettingRow title={props.title} description={props.description}>
      <input
        type="range"
        min={0}
        max={1}
        step={0.05}
        aria-label={props.title}
        data-automation-id={props.automationId}
        value={shown}
        style={{ '--filled': `${shown * 100}%` } as CSSProperties}
        disabled={props.disabled}
        onPointerDown={() => {
          isDragging.current = true;
          setMoving(true);
        }}
        onPointerUp={rest}
        onPointerCancel={() => {
          rest();
          setMoved(undefined);
        }}
        onBlur={rest}
        onChange={event => {
          setMoved(event.target.valueAsNumber);
          if (isDragging.current) return;
          setMoving(true);
          clearTimeout(timer.current);
          timer.current = setTimeout(setMoving, keyboardRestMs, false);
        }}
      />
    </SettingRow>
  );
}
