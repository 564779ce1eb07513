/*
 * Draws one button per filter and marks the one whose id is `chosen`. It keeps no state: a click
 * only calls `onChoose`.
 */
import type { ReactNode } from 'react';

export function Filters<Id extends string>(props: {
  filters: readonly { id: Id; label: string; icon?: ReactNode }[];
  /**
   * Ids are inferred from `filters` alone, so this can't widen them.
   */
  chosen: NoInfer<Id>;
  onChoose(id: NoInfer<Id>): void;
}) {
  return (
    <div className="filters">
      {props.filters.map(({ id, label, icon }) => (
        <button
          key={id}
          type="button"
          className="filter"
          aria-current={id === props.chosen ? 'true' : undefined}
          onClick={() => props.onChoose(id)}
        >
          {icon}
          {label}
        </button>
      ))}
    </div>
  );
}
