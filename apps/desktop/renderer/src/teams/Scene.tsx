import type { ReactNode } from 'react';
import colleaguesUrl from './colleagues.webp';

/** What a team is about: words, and three who belong together. */
export const Scene = (props: { eyebrow: string; title: string; text: string; children?: ReactNode }) => (
  <section className="team-scene">
    <div>
      <p className="eyebrow">{props.eyebrow}</p>
      <h2>{props.title}</h2>
      <p>{props.text}</p>
      {props.children}
    </div>
    <img src={colleaguesUrl} alt="" draggable={false} />
  </section>
);
