/** What a team could be, and how to join one. */
import { organizationsPageUrl } from '../../../protocol/teams';
import { useI18n } from '../app/i18n';
import { Boundary } from '../kit/Boundary';
import { Button } from '../kit/Button';
import { GlassCard } from '../kit/GlassCard';
import { ExternalLinkIcon, LaptopIcon, RefreshArrowsIcon } from '../kit/icons';
import { Pill } from '../kit/Pill';
import { Scene } from './Scene';
import { Spliced } from './Spliced';
import type { Teams } from './use-teams';

/**
 * Each entry is the middle of two translation keys: step1 stands for teams.join.step1.title and
 * teams.join.step1.text. The list appears in this order, and a further step needs both texts in
 * the translations.
 */
const steps = ['step1', 'step2', 'step3'] as const;

/**
 * Needs no snapshot and keeps no state. Two buttons lead to the same teams.explore, the second of
 * them labelled with the address of the page, without its scheme. They stay usable while an action
 * runs; only refreshing is locked then.
 */
export function JoinGuide({ teams }: { teams: Teams }) {
  const { t } = useI18n();
  // Each step's text gets a line break as its link, and Spliced puts the code element there. A
  // translation that gives "Click", the link and "now" is split into the words before and after,
  // with the code between them. A text that does not use the link appears whole, without the code.
  // The translations must hold no other line break, as Spliced keeps only the first two pieces.
  // The wbr lets the address wrap after its slash in a narrow card.
  return (
    <>
      <Scene
        eyebrow={t('teams.empty.marketing.kicker')}
        title={t('teams.empty.marketing.title')}
        text={t('teams.empty.marketing.description')}
      >
        <div className="badges">
          <Pill>{t('teams.empty.marketing.privateFleet')}</Pill>
          <Pill tone="purple">{t('teams.empty.marketing.internalPlugins')}</Pill>
          <Pill tone="green">{t('teams.empty.marketing.isolatedWorkspaces')}</Pill>
        </div>
        <div className="team-explore">
          <Button icon={<ExternalLinkIcon />} iconPosition="right" onClick={teams.explore}>
            {t('teams.empty.marketing.explore')}
          </Button>
          <button type="button" className="text-button" onClick={teams.explore}>
            {organizationsPageUrl.replace('https://', '')}
          </button>
        </div>
      </Scene>
      <GlassCard className="team-card">
        <header className="team-head">
          <span className="emblem sign">
            <LaptopIcon size={24} />
          </span>
          <div>
            <p className="eyebrow">{t('teams.join.eyebrow')}</p>
            <h2>{t('teams.join.title')}</h2>
          </div>
        </header>
        <p className="hint">{t('teams.join.description')}</p>
        <ol className="team-steps">
          {steps.map(step => (
            <li key={step} className="well">
              <h3>{t(`teams.join.${step}.title`)}</h3>
              <p>
                <Spliced text={t(`teams.join.${step}.text`, { link: '\n' })}>
                  <code>
                    burrowly://teams/
                    <wbr />
                    enroll...
                  </code>
                </Spliced>
              </p>
            </li>
          ))}
        </ol>
        <footer>
          <p>{t('teams.join.waiting')}</p>
          <Button
            variant="secondary"
            size="compact"
            icon={<RefreshArrowsIcon />}
            disabled={teams.running !== ''}
            onClick={teams.refresh}
          >
            {t('teams.join.refresh')}
          </Button>
        </footer>
      </GlassCard>
      <Boundary title={t('teams.join.isolation.title')} text={t('teams.join.isolation.text')} />
    </>
  );
}
