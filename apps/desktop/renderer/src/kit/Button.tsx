import type { MouseEvent, ReactNode } from 'react';

export const buttonVariantClasses = {
  primary: 'btn-primary',
  secondary: 'btn-secondary',
  danger: 'btn-danger',
  success: 'btn-success',
  warning: 'btn-warning',
  accent: 'btn-accent',
} as const;

export type ButtonVariant = keyof typeof buttonVariantClasses;

export function Button(props: {
  children: ReactNode;
  variant?: ButtonVariant;
  size?: 'normal' | 'compact';
  onClick?(event: MouseEvent<HTMLButtonElement>): void;
  disabled?: boolean;
  icon?: ReactNode;
  iconPosition?: 'left' | 'right';
  fullWidth?: boolean;
  ariaLabel?: string;
  title?: string;
  type?: 'button' | 'submit';
  /** Of one that opens something below it. */
  isExpanded?: boolean | undefined;
  /** Though it isn't red. */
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
  const picture = icon && <span className="btn-icon-box">{icon}</span>;
  return (
    <button
      type={type}
      className={classes.filter(Boolean).join(' ')}
      onClick={props.onClick}
      disabled={props.disabled}
      aria-label={props.ariaLabel}
      title={props.title}
      aria-expanded={props.isExpanded}
      data-deletes={props.deletes}
    >
      {iconPosition === 'left' && picture}
      <span className="btn-text">{props.children}</span>
      {iconPosition === 'right' && picture}
    </button>
  );
}
