/*
 * Shows one agent as a card with its status and up to two buttons. One runs the next step through
 * `integrations`, the other asks the parent to open the details. What the step is has been worked
 * out beforehand in the card model; this component only draws it.
 */
import { useI18n } from '../app/i18n';
import { Button } from '../kit/Button';
import { IntegrationLogo } from '../kit/IntegrationLogo';
import { GearIcon, InstallIcon, RefreshArrowsIcon } from '../kit/icons';
import { Pill } from '../kit/Pill';
import { type IntegrationCardModel, toneOf } from './agents';
import type { Integrations } from './use-integrations';

export function IntegrationCard(props: {
  card: IntegrationCardModel;
  isOpen: boolean;
  integrations: Integrations;
  onOpen(): void;
}) {
  const { t } = useI18n();
  const { isOpen, integrations, onOpen } = props;
  const { id, nameKey, descriptionKey, status, next } = props.card;
  const name = t(nameKey);
  // Pi never gets a status or a step from `integrationCards`. Its card therefore has a fixed pill
  // and one full-width button, without the empty `span` that holds the step's place on other
  // cards.
  const isManual = id === 'pi';
  // For these two the step stands to the right of the configure button, for the others to the
  // left.
  const isEditor = id === 'zed' || id === 'devin';
  // Each keeps its side: the agent's answer mustn't move a button under somebody's pointer.
  const step = next ? (
    <Button
      key="step"
      size="compact"
      icon={next.labelKey === 'integrations.update' ? <RefreshArrowsIcon /> : <InstallIcon />}
      ariaLabel={`${t(next.labelKey)}: ${name}`}
      disabled={integrations.controlsDisabled}
      onClick={() => integrations.perform(next)}
    >
      {t(next.labelKey)}
    </Button>
  ) : (
    !isManual && <span key="step" />
  );
  // Stays enabled while `controlsDisabled` holds, since it only opens the details. Both buttons
  // need their keys because they are rendered from an array.
  const configure = (
    <Button
      key="configure"
      variant="secondary"
      size="compact"
      icon={<GearIcon />}
      ariaLabel={`${t(isManual ? 'integrations.viewSetup' : 'integrations.configure')}: ${name}`}
      fullWidth={isManual}
      onClick={onOpen}
    >
      {t(isManual ? 'integrations.viewSetup' : 'integrations.configure')}
    </Button>
  );
  // The screen drops agents that have no status and are no longer awaited, so a card without one
  // is still waiting for its answer.
  const isAsked = !isManual && !status;
  return (
    <li className="glass card integration" data-open={isOpen}>
      <IntegrationLogo id={id} />
      <div className="card-words">
        <h3>
          {name} {isManual && <Pill>{t('integrations.pi.status')}</Pill>}
          {status && <Pill tone={toneOf(status)}>{status.label}</Pill>}
          {isAsked && <Pill tone="slate">{t('integrations.asking')}</Pill>}
        </h3>
        <p>{t(descriptionKey)}</p>
      </div>
      <div className="card-actions">{isEditor ? [configure, step] : [step, configure]}</div>
    </li>
  );
}
