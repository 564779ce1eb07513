import { ShieldIcon } from './icons';

/** What people can rely on. */
export const Boundary = ({ title, text }: { title: string; text: string }) => (
  <div className="note boundary">
    <ShieldIcon />
    <p>
      <b>{title}</b> {text}
    </p>
  </div>
);
