/*
 * Shows which reactions were used, how often each companion was active, and when something last
 * happened. All of it is derived from one snapshot on each render, and the card holds no state.
 * The helpers in `./activity` do the ranking and measuring, while the card picks what to show and
 * writes numbers and times for the reader's locale.
 */
import type { DashboardSnapshot } from '../../../protocol/control-center';
import { writeTime } from '../app/dates';
import { useI18n } from '../app/i18n';
import { GlassCard } from '../kit/GlassCard';
import { ActivityIcon } from '../kit/icons';
import { PetSpriteFrame } from '../kit/PetSpriteFrame';
import { Pill } from '../kit/Pill';
import { installedSpritesheetUrl } from '../kit/pet-images';
import { companionBars, grouped, ranked, totalOf } from './activity';
import { ReactionMix, ReactionName } from './ReactionMix';

export function ActivityCard({ snapshot }: { snapshot: DashboardSnapshot }) {
  const { t, locale } = useI18n();
  // `lastActivityAt` is compared with undefined further down, not tested for truth, so only a
  // missing time reads as none.
  const { reactionCounts, lastActivityAt } = snapshot.activity;
  // Kept whole here: the list below shows the first six, but `ReactionMix` and its total take in
  // the rest too. With eight kinds, two are missing from the list and still count in the mix.
  const reactions = ranked(reactionCounts);
  // `width` is used as a percentage of the track. A bar may come without its `pet`; the face then
  // stays empty, while name and count are shown all the same.
  const bars = companionBars(snapshot);
  return (
    <GlassCard className="activity">
      <h2 className="card-title">
        <ActivityIcon />
        {t('dashboard.activity.title')}
      </h2>
      <div className="top-reactions">
        <h3>{t('dashboard.activity.topReactions')}</h3>
        {reactions.length === 0 && <p className="nothing">{t('dashboard.activity.noReactions')}</p>}
        <ul>
          {reactions.slice(0, 6).map(({ id, count }) => (
            <li key={id}>
              <b>{grouped(count, locale)}</b> <ReactionName id={id} />
            </li>
          ))}
        </ul>
      </div>
      <ReactionMix reactions={reactions} total={totalOf(reactions)} />
      <div className="panel companions">
        <div className="panel-head">
          <h3>{t('dashboard.companions.title')}</h3>
          <small>{t('dashboard.companions.subtitle')}</small>
        </div>
        {bars.length === 0 && <p className="nothing">{t('dashboard.companions.empty')}</p>}
        <ul>
          {bars.map(({ id, label, pet, count, width }) => (
            <li key={id}>
              <span className="companion-face">
                {pet && (
                  <PetSpriteFrame
                    src={installedSpritesheetUrl(id)}
                    label=""
                    spriteLayout={pet.spriteLayout}
                    size="face"
                  />
                )}
              </span>
              <span className="companion-name">{label}</span>
              <span className="count">{grouped(count, locale)}</span>
              <span className="track">
                <span className="bar" style={{ width: `${width}%` }} />
              </span>
            </li>
          ))}
        </ul>
      </div>
      <Pill tone="slate">
        {t('dashboard.lastActive.label')}
        {lastActivityAt === undefined
          ? t('dashboard.lastActive.none')
          : writeTime(lastActivityAt, locale, 'whole')}
      </Pill>
    </GlassCard>
  );
}
