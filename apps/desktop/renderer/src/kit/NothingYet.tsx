import type { ReactNode } from 'react';
import { Meadow } from './Meadow';

/** A screen on which there is nothing yet, and how to begin. */
export const NothingYet = (props: { title: string; text: string; children?: ReactNode }) => (
  <div className="nothing-yet">
    <div className="nobody-home">
      <Meadow />
    </div>
    <h2>{props.title}</h2>
    <p>{props.text}</p>
    {props.children}
  </div>
);
