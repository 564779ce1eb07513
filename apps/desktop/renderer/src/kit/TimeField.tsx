import { useState } from 'react';

/** A time of day as `HH:MM`, typed as people type it. The engine's own field loses digits when it is drawn anew. */
export function TimeField(props: { value: string; label: string; onChange(value: string): void }) {
  const { value, label, onChange } = props;
  const [typed, setTyped] = useState<string>();
  return (
    <input
      className="time-field"
      inputMode="numeric"
      maxLength={5}
      placeholder="00:00"
      aria-label={label}
      value={typed ?? value}
      onFocus={event => event.currentTarget.select()}
      onBlur={() => setTyped(undefined)}
      onChange={({ target }) => {
        setTyped(target.value);
        onChange(readTime(target.value) ?? '');
      }}
    />
  );
}

/** Also without the colon or the leading zero. */
export function readTime(text: string): string | undefined {
  const [, hours = '', minutes = '00'] = /^(\d{1,2})(?:[:.]?(\d\d))?$/.exec(text.trim()) ?? [];
  if (!hours || Number(hours) > 23 || Number(minutes) > 59) return undefined;
  return `${hours.padStart(2, '0')}:${minutes}`;
}
