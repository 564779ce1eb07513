/*
 * Shows how pets look and move as rows of switches, choices and sliders. Each row reads its value
 * from the shared settings state and hands `save` an object with just the one preference it
 * changes, along with the text that reports success. Resetting the position is no preference, so
 * it goes through `run` and puts the returned state in place itself. A hook tells whether a plugin
 * can move pets, on which one of the switches depends.
 */
import { controlCenterApi } from '../app/api';
import { useI18n } from '../app/i18n';
import { Button } from '../kit/Button';
import { FractionSlider, SelectRow, ToggleRow } from '../kit/rows';
import { ShortcutRow } from '../kit/ShortcutRow';
import { useMovementPlugin } from './use-movement-plugin';
import type { Settings } from './use-settings';

export function PetBehavior({ settings }: { settings: Settings }) {
  const { t } = useI18n();
  // `isLocked` holds back the selects and switches. The reset button looks at `busyLabel` alone,
  // so it waits for a running action but not for the state.
  const { state, isLocked, busyLabel, save } = settings;
  // Undefined until the state has arrived. The rows then show fallbacks: gaze on, the other
  // switches off, bounciness 0.5, friction 0.3, and scales without a value or options.
  const preferences = state?.preferences;
  // Without one, the switch for crossing displays is disabled and its description says why, but it
  // still shows the stored preference.
  const hasMovementPlugin = useMovementPlugin();

  const resetPosition = () =>
    settings.run(t('settings.busy.resetting'), async () => {
      // The answer is the new state and replaces the old one. If the call fails, neither this nor
      // the success text is reached.
      settings.setState(await controlCenterApi.resetDefaultPetPosition());
      return t('settings.toast.positionReset');
    });

  // The selects deal in text, so a scale is turned back into a number before it is saved: '1.5'
  // becomes 1.5. The sliders are disabled only while there is no state, and learn separately that
  // something is busy; they save on commit, and both report with the same text. The shortcut row
  // gets the whole settings object and the name of its preference instead of a value and a
  // handler.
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
        disabled={!state}
        isBusy={busyLabel !== ''}
        onCommit={petBounciness => save({ petBounciness }, t('settings.toast.physicsSaved'))}
      />
      <FractionSlider
        title={t('settings.petFloorFriction.label')}
        description={t('settings.petFloorFriction.description')}
        automationId="setting-pet-floor-friction-slider"
        value={preferences?.petFloorFriction ?? 0.3}
        disabled={!state}
        isBusy={busyLabel !== ''}
        onCommit={petFloorFriction => save({ petFloorFriction }, t('settings.toast.physicsSaved'))}
      />
      <ShortcutRow
        preferences={settings}
        name="petToggleShortcut"
        title={t('settings.general.petToggleShortcut.title')}
        description={t('settings.general.petToggleShortcut.description')}
        saved={t('settings.toast.petToggleShortcutSaved')}
        failed={t('settings.general.petToggleShortcut.failed')}
      />
      <Button variant="secondary" size="compact" disabled={busyLabel !== ''} onClick={resetPosition}>
        {t('settings.general.resetPosition')}
      </Button>
    </>
  );
}
