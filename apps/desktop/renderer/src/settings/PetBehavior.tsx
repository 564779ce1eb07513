import { useState } from 'react';
import { controlCenterApi, stripIpcErrorPrefix } from '../app/api';
import { useI18n } from '../app/i18n';
import { Button } from '../kit/Button';
import { FractionSlider, SelectRow, ToggleRow } from '../kit/rows';
import { ShortcutRecorder } from './ShortcutRecorder';
import { useMovementPlugin } from './use-movement-plugin';
import type { Settings } from './use-settings';

export function PetBehavior({ settings }: { settings: Settings }) {
  const { t } = useI18n();
  const { state, isLocked, save } = settings;
  const preferences = state?.preferences;
  const hasMovementPlugin = useMovementPlugin();

  const resetPosition = () =>
    settings.run(t('settings.busy.resetting'), async () => {
      settings.setState(await controlCenterApi.resetDefaultPetPosition());
      return t('settings.toast.positionReset');
    });

  return (
    <>
      <SelectRow
        title={t('settings.general.petScale.title')}
        description={t('settings.general.petScale.description')}
        value={preferences?.petScale ?? ''}
        options={state?.petScaleOptions ?? []}
        disabled={isLocked}
        onChange={petScale => save({ petScale: Number(petScale) }, t('settings.toast.petScaleSaved'))}
      />
      <SelectRow
        title={t('settings.general.hudScale.title')}
        description={t('settings.general.hudScale.description')}
        value={preferences?.hudScale ?? ''}
        options={state?.hudScaleOptions ?? []}
        disabled={isLocked}
        onChange={hudScale => save({ hudScale: Number(hudScale) }, t('settings.toast.hudScaleSaved'))}
      />
      <ToggleRow
        title={t('settings.general.idleCursorGaze.title')}
        description={t('settings.general.idleCursorGaze.description')}
        automationId="setting-idle-cursor-gaze-toggle"
        checked={preferences?.idleCursorGazeEnabled ?? true}
        disabled={isLocked}
        onChange={idleCursorGazeEnabled =>
          save({ idleCursorGazeEnabled }, t('settings.toast.idleCursorGazeSaved'))
        }
      />
      <ToggleRow
        title={t('settings.petConfinement.label')}
        description={t('settings.petConfinement.description')}
        automationId="setting-pet-confinement-toggle"
        checked={preferences?.petConfinementEnabled ?? false}
        disabled={isLocked}
        onChange={petConfinementEnabled =>
          save({ petConfinementEnabled }, t('settings.toast.confinementSaved'))
        }
      />
      <ToggleRow
        title={t('settings.petCrossDisplay.label')}
        description={t(
          hasMovementPlugin
            ? 'settings.petCrossDisplay.description'
            : 'settings.petCrossDisplay.helperNoMover',
        )}
        automationId="setting-pet-cross-display-toggle"
        checked={preferences?.petCrossDisplayEnabled ?? false}
        disabled={isLocked || !hasMovementPlugin}
        onChange={petCrossDisplayEnabled =>
          save({ petCrossDisplayEnabled }, t('settings.toast.crossDisplaySaved'))
        }
      />
      <ToggleRow
        title={t('settings.petGravity.label')}
        description={t('settings.petGravity.description')}
        automationId="setting-pet-gravity-toggle"
        checked={preferences?.petGravityEnabled ?? false}
        disabled={isLocked}
        onChange={petGravityEnabled => save({ petGravityEnabled }, t('settings.toast.gravitySaved'))}
      />
      <FractionSlider
        title={t('settings.petBounciness.label')}
        description={t('settings.petBounciness.description')}
        automationId="setting-pet-bounciness-slider"
        value={preferences?.petBounciness ?? 0.5}
        disabled={isLocked}
        onCommit={petBounciness => save({ petBounciness }, t('settings.toast.physicsSaved'))}
      />
      <FractionSlider
        title={t('settings.petFloorFriction.label')}
        description={t('settings.petFloorFriction.description')}
        automationId="setting-pet-floor-friction-slider"
        value={preferences?.petFloorFriction ?? 0.3}
        disabled={isLocked}
        onCommit={petFloorFriction => save({ petFloorFriction }, t('settings.toast.physicsSaved'))}
      />
      <PetToggleShortcut settings={settings} />
      <Button variant="secondary" size="compact" disabled={settings.busyLabel !== ''} onClick={resetPosition}>
        {t('settings.general.resetPosition')}
      </Button>
    </>
  );
}

function PetToggleShortcut({ settings }: { settings: Settings }) {
  const { t } = useI18n();
  const [error, setError] = useState('');
  const accelerator = settings.state?.preferences.petToggleShortcut ?? '';
  const reason = settings.state?.petToggleShortcutStatus?.reason;
  const title = t('settings.general.petToggleShortcut.title');

  function save(requested: string): void {
    setError('');
    settings.run(t('settings.busy.saving'), async () => {
      try {
        const answer = await controlCenterApi.updatePreferences({ petToggleShortcut: requested });
        settings.setState(answer);
        const status = answer.petToggleShortcutStatus;
        const isRegistered =
          status?.status === 'registered' && status.accelerator === requested && !status.reason;
        if (answer.preferences.petToggleShortcut === requested && (!requested || isRegistered))
          return t('settings.toast.petToggleShortcutSaved');
        throw new Error(status?.reason || t('settings.general.petToggleShortcut.failed'));
      } catch (failure) {
        setError(stripIpcErrorPrefix(failure));
        throw failure;
      }
    });
  }

  return (
    <div className="setting">
      <div className="setting-words">
        <b>{title}</b>
        <small>{t('settings.general.petToggleShortcut.description')}</small>
        {settings.state?.shortcutsReachEverywhere === false && (
          <small>{t('settings.shortcut.wayland')}</small>
        )}
        {accelerator && reason && <small className="setting-warning">{reason}</small>}
        {error && <small className="setting-error">{error}</small>}
      </div>
      <ShortcutRecorder
        label={title}
        accelerator={accelerator}
        disabled={settings.isLocked}
        clearable
        onCapture={save}
        onClear={() => save('')}
      />
    </div>
  );
}
