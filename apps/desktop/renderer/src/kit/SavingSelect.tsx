import { type ComponentProps, useRef } from 'react';
import { useRest } from './use-rest';

/** The engine takes letters for one word as long as they follow each other within a second. */
const keyboardRestMs = 1000;

/**
 * A list that is saved by itself. The closed one takes each arrow and each letter of the keyboard for a choice: only the
 * one at which its user stops, leaves or presses Enter is saved.
 */
export function SavingSelect({
  value,
  disabled = false,
  onChoose,
  ...others
}: Omit<ComponentProps<'select'>, 'value' | 'onChange' | 'onKeyDown' | 'onPointerDown' | 'onBlur'> & {
  value: string;
  onChoose(value: string): void;
}) {
  const { shown, isMoving, move, start, rest } = useRest({ value, isBusy: disabled, onRest: onChoose });
  const isWalking = useRef(false);
  return (
    <select
      {...others}
      value={shown}
      disabled={disabled}
      onPointerDown={() => {
        isWalking.current = false;
      }}
      onKeyDown={event => {
        // Both open the list, where people see what they choose.
        isWalking.current = !['Enter', ' '].includes(event.key);
        if (event.key !== 'Enter' || !isMoving) return;
        event.preventDefault();
        rest();
      }}
      onBlur={rest}
      onChange={event => {
        move(event.target.value);
        if (isWalking.current) start(keyboardRestMs);
        else rest();
      }}
    />
  );
}
