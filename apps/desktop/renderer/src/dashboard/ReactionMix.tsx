/*
 * Draws the reactions as a ring with a legend. The parent passes the ranking and its total;
 * `donutSlices` turns the ranking into dash lengths and offsets, and both the ring and the legend
 * are drawn from those same slices, so their colours match.
 */
import type { Reaction } from '../../../protocol/reactions';
import { useI18n } from '../app/i18n';
import { donutLength, donutSlices, grouped, type Ranked } from './activity';

/** As in the settings, but among other words. */
export function ReactionName({ id }: { id: string }) {
  const { t, locale } = useI18n();
  return t(`settings.reaction.${id as Reaction}.label`).toLocaleLowerCase(locale);
}

export function ReactionMix({ reactions, total }: { reactions: readonly Ranked[]; total: number }) {
  const { t, locale } = useI18n();
  // At most four slices, one per colour. With counts 6, 3, 1, 1 and 1 the fifth is left out of
  // ring and legend, but still counts in the shares, so a twelfth of the ring stays open.
  const slices = donutSlices(reactions);
  // The total, already formatted, for the heading and the middle of the ring. In the legend below,
  // `count` is the slice's own number instead.
  const count = grouped(total, locale);
  return (
    <div className="panel mix">
      <div className="panel-head">
        <h3>{t('dashboard.reactionMix.title')}</h3>
        <small>
          {total > 0 ? t('dashboard.reactionMix.total', { count }) : t('dashboard.reactionMix.waiting')}
        </small>
      </div>
      <div className="donut" role="img" aria-label={t('dashboard.reactionMix.chartLabel')}>
        <svg viewBox="0 0 100 100" aria-hidden="true">
          <circle className="donut-track" cx="50" cy="50" r="40" />
          {slices.map(({ id, colour, dash, offset }) => (
            <circle
              key={id}
              cx="50"
              cy="50"
              r="40"
              stroke={colour}
              strokeDasharray={`${dash} ${donutLength - dash}`}
              strokeDashoffset={offset}
            />
          ))}
        </svg>
        <p>
          <b>{count}</b>
          {t(total === 1 ? 'dashboard.oneReaction' : 'dashboard.reactionMix.reactions')}
        </p>
      </div>
      {slices.length === 0 && <p className="nothing">{t('dashboard.reactionMix.empty')}</p>}
      <ul className="legend">
        {slices.map(({ id, colour, count }) => (
          <li key={id}>
            <span className="dot" style={{ background: colour }} />
            <ReactionName id={id} />
            <span className="count">{grouped(count, locale)}</span>
          </li>
        ))}
      </ul>
    </div>
  );
}
