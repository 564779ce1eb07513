/** The rows that settings are made of: words on the left, a control on the right. */
import { type ComponentProps, type CSSProperties, type ReactNode, useId, useRef } from 'react';
import { SavingSelect } from './SavingSelect';
import './rows.css';
import { useRest } from './use-rest';

interface Words {
  title: string;
  description: string;
}

export const SettingRow = ({
  title,
  description,
  problem,
  children,
}: Words & {
  /** Why what stands in the control can't be saved. */
  problem?: string | undefined;
  children: ReactNode;
}) => (
  <div className="setting">
    <div className="setting-words">
      <b>{title}</b>
      {problem ? <small role="alert">{problem}</small> : <small>{description}</small>}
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
    /** A form saves it later, with a button of its own. */
    isDraft?: boolean;
    /** Gets the chosen option's own value. */
    onChange(value: string | number): void;
    automationId?: string;
  },
) {
  const { options, onChange } = props;
  const choose = (chosen: string) =>
    onChange(options.find(({ value }) => String(value) === chosen)?.value ?? '');
  const List = props.isDraft ? DraftSelect : SavingSelect;
  return (
    <SettingRow title={props.title} description={props.description}>
      <List
        // Screen readers only ever hear of the options that a list began with.
        key={options.length}
        aria-label={props.title}
        aria-invalid={props.value === ''}
        data-automation-id={props.automationId}
        value={String(props.value)}
        disabled={props.disabled}
        onChoose={choose}
      >
        {options.map(({ value, label }) => (
          <option key={value} value={value}>
            {label}
          </option>
        ))}
      </List>
    </SettingRow>
  );
}

const DraftSelect = ({ onChoose, ...others }: ComponentProps<typeof SavingSelect>) => (
  <select {...others} onChange={event => onChoose(event.target.value)} />
);

const keyboardRestMs = 400;

/** Commits when the pointer lets go, or when the keyboard has come to rest. */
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
  const { shown, move, start, rest } = useRest({ value, isBusy, onRest: onCommit });
  const isDragging = useRef(false);

  function letGo(): void {
    isDragging.current = false;
    rest();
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
          start();
        }}
        onPointerUp={letGo}
        onPointerCancel={() => {
          letGo();
          move(undefined);
        }}
        onBlur={letGo}
        onChange={event => {
          move(event.target.valueAsNumber);
          if (!isDragging.current) start(keyboardRestMs);
        }}
      />
    </SettingRow>
  );
}
