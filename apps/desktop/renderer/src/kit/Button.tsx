import { type MouseEvent, type ReactNode, useState } from 'react';

export const buttonVariantClasses = {
  primary: 'btn-primary',
  secondary: 'btn-secondary',
  danger: 'btn-danger',
  success: 'btn-success',
  warning: 'btn-warning',
  accent: 'btn-accent',
} as const;

export type ButtonVariant = keyof typeof buttonVariantClasses;

/** Also what fails at once has been tried. */
const shownAtWorkMs = 600;

export function Button(props: {
  children: ReactNode;
  variant?: ButtonVariant;
  size?: 'normal' | 'compact';
  /** While what it answers goes on, the button shows that it is at work. */
  onClick?(event: MouseEvent<HTMLButtonElement>): unknown;
  disabled?: boolean;
  icon?: ReactNode;
  iconPosition?: 'left' | 'right';
  fullWidth?: boolean;
  ariaLabel?: string;
  title?: string;
  type?: 'button' | 'submit';
  /** Of one that opens something below it. */
  isExpanded?: boolean | undefined;
  /** Whatever is red does, unless it says otherwise. */
  deletes?: boolean;
}) {
  const { variant = 'primary', size, icon, iconPosition = 'left', fullWidth, type = 'button' } = props;
  const classes = [
    'btn',
    buttonVariantClasses[variant],
    size === 'compact' && 'btn-compact',
    fullWidth && 'btn-full',
    icon && 'has-icon',
  ];
  const [isAtWork, setAtWork] = useState(false);
  /** Whoever has pressed it with a key stays there meanwhile. */
  const isResting = isAtWork && props.disabled;
  function press(event: MouseEvent<HTMLButtonElement>): void {
    if (isResting) return;
    const work = props.onClick?.(event);
    if (!(work instanceof Promise)) return;
    setAtWork(true);
    const seen = new Promise(resolve => setTimeout(resolve, shownAtWorkMs));
    void Promise.allSettled([work, seen]).then(() => setAtWork(false));
  }
  const picture = icon && <span className="btn-icon-box">{icon}</span>;
  return (
    <button
      type={type}
      className={classes.filter(Boolean).join(' ')}
      onClick={press}
      disabled={props.disabled && !isResting}
      aria-disabled={isResting || undefined}
      aria-label={props.ariaLabel}
      title={props.title}
      aria-expanded={props.isExpanded}
      aria-busy={isAtWork || undefined}
      data-deletes={props.deletes}
    >
      {iconPosition === 'left' && picture}
      <span className="btn-text">{props.children}</span>
      {iconPosition === 'right' && picture}
    </button>
  );
}
