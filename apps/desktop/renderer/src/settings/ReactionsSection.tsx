/** Which animation a pet plays for what an agent does. */
import { useRef } from 'react';
import type { ReactionAnimationSettingsSnapshot } from '../../../protocol/control-center';
import type { PreferencePatch } from '../../../protocol/preferences';
import type { PetSpriteState, Reaction } from '../../../protocol/reactions';
import { controlCenterApi } from '../app/api';
import { useI18n } from '../app/i18n';
import { Button } from '../kit/Button';
import { GlassCard } from '../kit/GlassCard';
import { AtlasFrames } from '../kit/PetSpriteFrame';
import { SelectRow } from '../kit/rows';
import { SavingSelect } from '../kit/SavingSelect';
import { selectSpriteFrames } from '../kit/sprites';
import type { Settings } from './use-settings';

/**
 * The patch field is optional; this is its type without undefined.
 */
type Overrides = NonNullable<PreferencePatch['reactionAnimationOverrides']>;

/** Until the Control Center closes. */
let overridesBeforeReset: Overrides | undefined;

/**
 * Lists the reactions with a preview and a choice of animation. Only departures from the defaults
 * are stored as overrides, so an empty object means that every reaction plays its default.
 */
export function ReactionsSection({ settings }: { settings: Settings }) {
  const { t } = useI18n();
  const { state, reactions, isLocked, save } = settings;
  const overrides = state?.preferences.reactionAnimationOverrides ?? {};
  const hasOverrides = Object.keys(overrides).length > 0;
  // The choices come from the reactions snapshot, so they stay locked until that has loaded, even
  // when the preferences are already there.
  const isDisabled = isLocked || !reactions;
  const saveOverride = useOverrideSaving(settings);
  return (
    <GlassCard className="settings-card">
      <div className="settings-head">
        <div>
          <p className="eyebrow">{t('settings.reactions.eyebrow')}</p>
          <h2>{t('settings.reactions.title')}</h2>
        </div>
        {!hasOverrides && overridesBeforeReset ? (
          <Button
            variant="secondary"
            size="compact"
            disabled={isLocked}
            onClick={() =>
              save({ reactionAnimationOverrides: overridesBeforeReset }, t('settings.toast.reactionSaved'))
            }
          >
            {t('settings.reactions.undoReset')}
          </Button>
        ) : (
          <Button
            variant="secondary"
            size="compact"
            disabled={isLocked || !hasOverrides}
            onClick={() => {
              // Remembered before the save empties them. The variable lives in the module, so the
              // undo button is still offered after the user has visited another section. If the
              // save does not go through, the overrides remain and so does the reset button.
              overridesBeforeReset = overrides;
              save({ reactionAnimationOverrides: {} }, t('settings.toast.reactionsReset'));
            }}
          >
            {t('settings.reactions.resetDefaults')}
          </Button>
        )}
      </div>
      <p className="settings-intro">{t('settings.reactions.description')}</p>
      <SelectRow
        title={t('settings.waitingAnimationDuration.title')}
        description={t('settings.waitingAnimationDuration.description')}
        automationId="setting-waiting-animation-duration"
        value={state?.preferences.waitingAnimationDurationMs ?? ''}
        options={reactions?.waitingAnimationDurationOptions ?? []}
        disabled={isDisabled}
        onChange={duration =>
          save({ waitingAnimationDurationMs: Number(duration) }, t('settings.toast.waitingAnimationSaved'))
        }
      />
      <ul className="reactions">
        {reactions?.reactions.map(({ id, label, description, defaultAnimation }) => {
          // A reaction without an entry shows its default. Every row therefore has a value to
          // select, overridden or not.
          const animation = overrides[id] ?? defaultAnimation;
          return (
            <li key={id}>
              <div className="reaction-preview">
                {reactions.previewSpriteUrl && <ReactionPreview settings={reactions} state={animation} />}
              </div>
              <div className="setting-words">
                <b>{label}</b>
                <small>{description}</small>
              </div>
              <SavingSelect
                aria-label={label}
                value={animation}
                disabled={isDisabled}
                onChoose={animation => saveOverride(id, animation as PetSpriteState)}
              >
                {reactions.animations.map(({ id, label }) => (
                  <option key={id} value={id}>
                    {label}
                  </option>
                ))}
              </SavingSelect>
            </li>
          );
        })}
      </ul>
    </GlassCard>
  );
}

/** One save after another, each on top of what the host then has: two quick choices both last. */
function useOverrideSaving({ run, setState, setReactions }: Settings) {
  const { t } = useI18n();
  // The tail of the queue. A ref keeps it across renders, so a choice made after a render still
  // waits for the one before it.
  const last = useRef<Promise<unknown>>(Promise.resolve());
  return (reaction: Reaction, animation: PetSpriteState) => {
    // The settings are read only when this choice's turn comes. Reading them at the click would
    // let two quick choices start from the same overrides, and the second would wipe out the
    // first.
    last.current = last.current.then(() =>
      run(t('settings.busy.saving'), async () => {
        const known = await controlCenterApi.getReactionAnimationSettings();
        // Takes this reaction out and keeps the rest; the underscore only receives the value that
        // is dropped.
        const { [reaction]: _, ...others } = known.overrides;
        // Choosing the default removes the override instead of storing it. With A and B
        // overridden, setting A to its default sends just B; setting it to another animation sends
        // both.
        const isDefault = known.reactions.some(
          ({ id, defaultAnimation }) => id === reaction && defaultAnimation === animation,
        );
        const saved = await controlCenterApi.updatePreferences({
          reactionAnimationOverrides: isDefault ? others : { ...others, [reaction]: animation },
        });
        setState(saved);
        // The overrides are held in two places, the preferences and the reactions snapshot. known
        // was read before the update, so its overrides are replaced with the saved ones to keep
        // the two in step.
        setReactions({ ...known, overrides: saved.preferences.reactionAnimationOverrides ?? {} });
        return t('settings.toast.reactionSaved');
      }),
    );
  };
}

const previewBox = { width: 72, height: 78 };

/**
 * Plays the frames of one animation from the preview sprite. The caller renders it only when there
 * is a sprite URL.
 */
function ReactionPreview(props: { settings: ReactionAnimationSettingsSnapshot; state: PetSpriteState }) {
  const { t } = useI18n();
  const { sprite, previewSpriteUrl, animations } = props.settings;
  // Falls back to the bare state id when no listed animation has it, so the label for screen
  // readers is not left without a name.
  const name = animations.find(({ id }) => id === props.state)?.label ?? props.state;
  // A sprite need not have every state; the idle run takes the place of one it lacks, and the
  // duration comes from that same run.
  const run = sprite.states[props.state] ?? sprite.states.idle;
  return (
    <AtlasFrames
      src={previewSpriteUrl}
      label={t('settings.reactions.previewAria', { state: name })}
      box={previewBox}
      frames={selectSpriteFrames(sprite, run, props.state === 'idle')}
      durationMs={run.durationMs}
    />
  );
}
