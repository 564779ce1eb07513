/*
 * Puts three figures of the snapshot side by side: messages sent, reactions sent and the top
 * companion. `Counters` turns each into text, and `Counter` lays out whatever text it is given.
 */
import type { ReactNode } from 'react';
import type { DashboardSnapshot } from '../../../protocol/control-center';
import { useI18n } from '../app/i18n';
import { HeartIcon, PlainStarIcon, SpeechBubbleIcon } from '../kit/icons';
import { grouped, topCompanion } from './activity';

export function Counters({ snapshot }: { snapshot: DashboardSnapshot }) {
  const { t, locale } = useI18n();
  // The two counts are grouped for the locale, while the third value comes from `topCompanion` as
  // text and is shown as it is.
  const { messagesSent, reactionsSent } = snapshot.activity;
  return (
    <dl className="counters">
      <Counter
        icon={<SpeechBubbleIcon />}
        label={t('dashboard.stat.messages')}
        value={grouped(messagesSent, locale)}
        footer={t('dashboard.stat.messages.footer')}
      />
      <Counter
        icon={<HeartIcon />}
        label={t('dashboard.stat.reactions')}
        value={grouped(reactionsSent, locale)}
        footer={t('dashboard.stat.reactions.footer')}
      />
      <Counter
        icon={<PlainStarIcon />}
        label={t('dashboard.stat.topCompanion')}
        value={topCompanion(snapshot)}
        footer={t('dashboard.stat.topCompanion.footer')}
      />
    </dl>
  );
}

/**
 * `value` is a string because a name can stand there as well as a number. The `title` repeats it,
 * so the whole of it can be read on hover if the layout cuts it short.
 */
const Counter = (props: { icon: ReactNode; label: string; value: string; footer: string }) => (
  <div className="glass counter">
    <dt>
      {props.icon}
      {props.label}
    </dt>
    <dd className="counter-value" title={props.value}>
      {props.value}
    </dd>
    <dd className="counter-footer">{props.footer}</dd>
  </div>
);
