/** A button that becomes the next keys pressed. It shows what is stored, not what was just pressed. */
import { type KeyboardEvent, useState } from 'react';
import { useI18n } from '../app/i18n';
import { Button } from '../kit/Button';
import {
  acceleratorDisplayParts,
  acceleratorFromKeyEvent,
  isMacPlatform,
  isModifierKeyCode,
  isNeededEverywhere,
} from './accelerator';

/**
 * A click arms the button, and the next usable keys go to `onCapture`. Storing them is up to the
 * caller: the new keys appear once they come back as `accelerator`. A second click, plain Escape
 * or leaving the button disarms it without a capture.
 */
export function ShortcutRecorder(props: {
  accelerator: string;
  signs: Record<string, string>;
  disabled: boolean;
  clearable?: boolean;
  label: string;
  onArmed(isArmed: boolean): void;
  onCapture(accelerator: string): void;
  /** No shortcut can be made of what was pressed. The button waits for other keys. */
  onRefuse(): void;
  onClear?(): void;
}) {
  const { accelerator, disabled, clearable, onCapture } = props;
  const { t } = useI18n();
  const [isArmed, setIsArmed] = useState(false);
  // Reports changes only: after a capture has disarmed the button, the blur that follows isn't
  // told again.
  const setArmed = (armed: boolean) => {
    if (armed === isArmed) return;
    setIsArmed(armed);
    props.onArmed(armed);
  };

  function onKeyDown(event: KeyboardEvent): void {
    if (!isArmed) return;
    // While armed, Tab mustn't move the focus away, Enter mustn't click the button, and Escape
    // mustn't reach a dialog around it.
    event.preventDefault();
    event.stopPropagation();
    const { code, metaKey, ctrlKey, altKey, shiftKey } = event.nativeEvent;
    // Modifiers arrive as key presses of their own. For Ctrl+Shift+K the first two end here, and K
    // is captured with both flags set.
    if (isModifierKeyCode(code)) return;
    const isPlainEscape = code === 'Escape' && !metaKey && !ctrlKey && !altKey && !shiftKey;
    const captured = isPlainEscape ? undefined : acceleratorFromKeyEvent(event.nativeEvent);
    const isFree = captured !== undefined && !isNeededEverywhere(captured, props.signs);
    // Refused keys leave the button armed for another try. Otherwise `onArmed(false)` is called
    // before `onCapture`. Escape with a modifier counts as a candidate, not as a way out.
    if (isPlainEscape || isFree) setArmed(false);
    else props.onRefuse();
    if (isFree) onCapture(captured);
  }

  const keys = acceleratorDisplayParts(accelerator, isMacPlatform, props.signs);
  return (
    <div className="recorder">
      <button
        type="button"
        className="recorder-keys"
        aria-pressed={isArmed}
        aria-label={`${props.label}: ${isArmed ? t('settings.shortcut.recording') : keys.join(' ') || t('settings.shortcut.record')}`}
        disabled={disabled}
        onClick={() => setArmed(!isArmed)}
        onBlur={() => setArmed(false)}
        onKeyDown={onKeyDown}
      >
        {isArmed
          ? t('settings.shortcut.recording')
          : keys.length === 0
            ? t('settings.shortcut.record')
            : keys.map(key => <kbd key={key}>{key}</kbd>)}
      </button>
      {clearable && accelerator && !isArmed && (
        <Button
          variant="secondary"
          size="compact"
          ariaLabel={`${t('settings.shortcut.clear')}: ${props.label}`}
          disabled={disabled}
          onClick={props.onClear}
        >
          {t('settings.shortcut.clear')}
        </Button>
      )}
    </div>
  );
}
