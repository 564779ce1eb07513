/** Sets up a model, or changes one: from a template to an answer of its own in a minute. */
import { useId, useState } from 'react';
import type { ControlCenterApi } from '../../../../protocol/control-center';
import {
  isLocalEndpoint,
  isSameServer,
  needsCredential,
  type ProviderAdapter,
  type ProviderProfileSummary,
  type ProviderRole,
  providerCatalog,
  providerDefinition,
  providerRoles,
  providerSupportsRole,
} from '../../../../protocol/providers';
import type { MessageKey } from '../../../../src/i18n';
import { useI18n } from '../../app/i18n';
import { Button } from '../../kit/Button';
import { DetailDialog } from '../../kit/DetailDialog';
import { useFocusKept } from '../../kit/focus-kept';
import { CredentialOkIcon, KeyIcon, MicIcon, SpeakerIcon, WarningShieldIcon, ZapIcon } from '../../kit/icons';
import { Field } from '../../kit/sections';
import { AdvancedSettings } from './AdvancedSettings';
import {
  type Draft,
  draftOfProfile,
  draftOfTemplate,
  missingIn,
  needsNetwork,
  saveInputOf,
  withAdapter,
} from './draft';
import { customTemplateId, withScheme } from './offers';
import { roleIcons } from './RoleCard';
import type { Providers } from './use-providers';
import { type Outcome, type SetupTest, useSetupTest } from './use-setup-test';
import { VoiceFields } from './VoiceFields';

/**
 * Object.keys gives plain strings, hence the cast. The catalog's own order becomes the order of
 * the menu.
 */
const adapters = Object.keys(providerCatalog) as ProviderAdapter[];

/** What trying it means, for each thing that a model does. */
const trials: Record<ProviderRole, { hint: MessageKey; button: MessageKey; icon: typeof ZapIcon }> = {
  text: { hint: 'providers.testFirst', button: 'settings.providers.modal.test.button', icon: ZapIcon },
  stt: {
    hint: 'providers.speakFirst',
    button: 'settings.providers.modal.test.startRecording',
    icon: MicIcon,
  },
  tts: { hint: 'providers.hearFirst', button: 'settings.providers.modal.test.button', icon: SpeakerIcon },
};

/** Whether it would talk is all that one learns without doing it. */
const callTrial = { ...trials.text, hint: 'providers.callFirst' } as const;

/**
 * Shown in place of the trial's hint while the user can only wait. Phases that are missing here,
 * recording among them, fall back to the hint.
 */
const waiting: Partial<Record<SetupTest['phase'], MessageKey>> = {
  opening: 'providers.openingMicrophone',
  testing: 'providers.testing',
};

/**
 * Keeps one draft from the first template to the saved profile. Fields patch it through change,
 * which also takes back the last result; testing and saving both pass isComplete and build their
 * input with saveInputOf. The key's status, the hints and the locks are worked out from the draft
 * and the stored profile on each render, so there is no second state to keep in step.
 */
export function ProfileEditor(props: {
  api: ControlCenterApi;
  providers: Providers;
  /**
   * Undefined for a new model. That also decides whether templates are offered, the id can be
   * typed, and Enter activates.
   */
  stored: ProviderProfileSummary | undefined;
  /**
   * The caller keeps the chosen template. Here it marks the pressed chip and supplies the first
   * draft; a later change of this prop alone doesn't touch the draft.
   */
  templateId: string;
  onTemplate(id: string): void;
  onClose(): void;
}) {
  const { api, providers, stored, templateId, onClose } = props;
  const { t } = useI18n();
  const titleId = useId();
  const templates = providers.snapshot?.presets ?? [];
  /** One that is written by hand begins as a model that answers. */
  const templatesFor = (role: ProviderRole) => [
    ...templates.filter(({ adapter }) => providerSupportsRole(adapter, role)),
    ...(role === 'text' ? [{ id: customTemplateId, label: t('settings.providers.modal.group.custom') }] : []),
  ];
  // Runs once, on mounting, so a fresh snapshot doesn't overwrite what is being typed, and another
  // profile needs a new mount. An id that matches no preset hands undefined to draftOfTemplate.
  const [draft, setDraft] = useState<Draft>(() =>
    stored ? draftOfProfile(stored) : draftOfTemplate(templates.find(({ id }) => id === templateId)),
  );
  // Set by typing, not by choosing a template, so an editor in which only templates were tried can
  // still be dismissed.
  const [isTouched, setTouched] = useState(false);
  const [outcome, setOutcome] = useState<Outcome>();
  // tell is a function declaration further down and so already exists here. The test reports its
  // results through it, into the same line that shows missing fields.
  const test = useSetupTest(api, tell);
  // Recording is left out on purpose of the button: isLocked disables it, and it has to stay
  // pressable to end the recording.
  const isTesting = test.phase === 'opening' || test.phase === 'testing';
  const isRecording = test.phase === 'recording';
  // Follows the adapter in the draft, so choosing another adapter also changes the picture, the
  // heading and the kind of trial.
  const { role } = providerDefinition(draft.adapter);
  const talksFreely = draft.adapter === 'openai-realtime';
  const trial = talksFreely ? callTrial : trials[role];
  const RoleIcon = roleIcons[role];
  const isLocked = isTesting || providers.busyLabel !== '';
  useFocusKept(isTesting);
  const isOnline = needsNetwork(draft.adapter);
  // The checks below use this completed address, while the field goes on showing what was typed.
  const baseUrl = withScheme(draft.baseUrl.trim());
  const needsKey = needsCredential({ ...draft, baseUrl });
  // True only for a stored profile that had an address and now points to another server. A new
  // profile has nothing to compare, so it is false there.
  const isElsewhere = stored?.baseUrl !== undefined && !isSameServer(stored.baseUrl, baseUrl);
  // A stored key counts only for the server it was given to. After a move it is treated as absent,
  // and the user has to enter it again before use.
  const hasKey = !isElsewhere && (stored?.hasCredential ?? false);
  // A lost key gets its own words only where the address would do without one. Where a key is
  // needed, the status already says that it is required.
  const hasLostKey = !isElsewhere && !needsKey && (stored?.lacksCredential ?? false);
  // A lost key rules this out: the profile still refers to one, so calling it optional would hide
  // the loss.
  const isKeyOptional = isLocalEndpoint(baseUrl) && !needsKey && !hasLostKey;

  function tell(outcome?: Outcome): void {
    // The error has to go along with the outcome. The line below the editor falls back to it, so
    // an old failure would reappear as soon as the outcome is undefined.
    providers.forgetError();
    setOutcome(outcome);
  }
  // Any edit withdraws the last result, as it was about the draft before. The patch is laid over
  // the draft of this render, so several keys that belong together must come in one call, as
  // withAdapter's result does.
  function change(patch: Partial<Draft>): void {
    setDraft({ ...draft, ...patch });
    setTouched(true);
    tell();
  }
  // Replaces the whole draft, with the label and the key that were typed into it; nothing is
  // merged.
  function begin(id: string): void {
    props.onTemplate(id);
    setDraft(draftOfTemplate(templates.find(template => template.id === id)));
    tell();
  }

  /** A model that nobody uses yet may wait for its key. */
  function isComplete(isUsed: boolean): boolean {
    // The key is missed only if the model is to be used, the address needs one, none is stored for
    // this server and the field holds nothing but spaces.
    const lacksKey = isUsed && needsKey && !hasKey && draft.credential.trim() === '';
    // Missing fields are named before the key, one at a time. With neither, tell receives
    // undefined and clears the message that was there.
    const missing = missingIn(draft) ?? (lacksKey ? 'providers.pasteKey' : undefined);
    tell(missing && { kind: 'bad', text: t(missing) });
    return !missing;
  }

  function startTest(): void {
    // A test calls the endpoint, so it needs the key just as real use does. The input is built
    // without activate, and the draft goes along for the test itself.
    if (isComplete(true)) test.start(saveInputOf(draft, { stored }), draft);
  }

  async function save(activate: boolean): Promise<void> {
    // The same draft can pass for the library and fail for use: a new model without a key is saved
    // by save(false), but save(true) stops here with the request to paste one.
    if (!isComplete(activate)) return;
    // These words are for new profiles. A stored one is reported as updated whether or not it was
    // activated.
    const created = activate
      ? 'settings.providers.toast.createdActivated'
      : 'settings.providers.toast.createdSaved';
    const isSaved = await providers.change(
      t(stored ? 'settings.providers.busy.updating' : 'settings.providers.busy.creating'),
      api.saveProviderConfiguration(saveInputOf(draft, { stored, activate })),
      t(stored ? 'settings.providers.toast.updated' : created),
    );
    // On failure the editor stays open with the draft as it was. isComplete has already cleared
    // the outcome, so the error from providers is what appears.
    if (isSaved) onClose();
  }

  // Does nothing while a change is being saved, so the editor is still there if that fails. A
  // running test doesn't hold it back.
  const close = () => providers.busyLabel === '' && onClose();
  // The editor's own outcome comes before an error from providers. With neither, the line shows
  // what is being waited for, or else the trial's hint.
  const shown = outcome ?? (providers.error ? { kind: 'bad', text: providers.error } : undefined);
  return (
    <DetailDialog
      className="editor"
      titleId={titleId}
      picture={
        <span className="role-icon">
          <RoleIcon size={22} />
        </span>
      }
      eyebrow={t(`settings.providers.role.${role}.name`)}
      title={
        stored
          ? t('settings.providers.modal.titleEdit', { id: stored.id })
          : t('settings.providers.modal.titleAdd')
      }
      closeText={t('settings.providers.modal.cancel')}
      onClose={close}
      // What was typed shall not go by accident.
      onDismiss={() => !isTouched && close()}
      actions={
        <>
          <p role={shown?.kind === 'bad' ? 'alert' : 'status'} className={`outcome ${shown?.kind ?? ''}`}>
            {shown?.text ?? t(waiting[test.phase] ?? trial.hint)}
          </p>
          <Button
            variant={isRecording ? 'danger' : 'secondary'}
            deletes={false}
            size="compact"
            icon={<trial.icon size={14} />}
            disabled={isLocked}
            onClick={({ detail }) => {
              // One button starts the test and ends the recording. detail counts the clicks: the
              // second of a double-click carries 2 and is ignored, a single click carries 1, and a
              // press from the keyboard carries 0, so both of those stop it.
              if (!isRecording) startTest();
              // Whoever double-clicks to begin hasn't said anything yet.
              else if (detail < 2) test.finishRecording();
            }}
          >
            {t(isRecording ? 'settings.providers.modal.test.stopRecording' : trial.button)}
          </Button>
          <span className="editor-gap" />
          <Button variant="secondary" size="compact" disabled={isLocked} onClick={() => save(false)}>
            {t('settings.providers.modal.saveLibrary')}
          </Button>
          <Button size="compact" disabled={isLocked} onClick={() => save(true)}>
            {t(
              providers.busyLabel
                ? 'settings.providers.modal.saving'
                : 'settings.providers.modal.saveActivate',
            )}
          </Button>
        </>
      }
    >
      <p className="hint">{t('settings.providers.modal.subtitle')}</p>
      {!stored && (
        <fieldset className="templates" disabled={isLocked}>
          <legend className="eyebrow">{t('settings.providers.modal.templateLabel')}</legend>
          {providerRoles.map(role => (
            <div key={role}>
              <span className="eyebrow">{t(`settings.providers.modal.group.${role}`)}</span>
              <div>
                {templatesFor(role).map(({ id, label }) => (
                  <button
                    key={id}
                    type="button"
                    className="chip"
                    aria-pressed={id === templateId}
                    onClick={() => begin(id)}
                  >
                    {label}
                  </button>
                ))}
              </div>
            </div>
          ))}
        </fieldset>
      )}
      <fieldset
        className="editor-fields"
        disabled={isLocked}
        onKeyDown={({ key, target, nativeEvent }) => {
          // As in any form: the buttons lie many fields away.
          const isLine = (target as Element).localName === 'input';
          // Enter in an input saves: a new model is activated, while a stored one is updated
          // without touching which model is in use. Selects and buttons keep their own Enter.
          // While an input method is composing, Enter accepts the suggested characters and must
          // not save.
          if (key === 'Enter' && isLine && !nativeEvent.isComposing) void save(!stored);
        }}
      >
        <Field caption={t('settings.providers.modal.field.label')}>
          <input
            className="text-field"
            maxLength={160}
            placeholder={t('settings.providers.modal.field.labelPlaceholder')}
            value={draft.label}
            onChange={event => change({ label: event.target.value })}
          />
        </Field>
        <Field caption={t('settings.providers.modal.field.adapter')}>
          <select
            value={draft.adapter}
            onChange={event => change(withAdapter(draft, event.target.value as ProviderAdapter))}
          >
            {adapters.map(adapter => (
              <option key={adapter} value={adapter}>
                {t(`settings.providers.adapter.${adapter}`)}
              </option>
            ))}
          </select>
        </Field>
        <VoiceFields api={api} draft={draft} onChange={change} />
        {isOnline && (
          <>
            <Field
              caption={t(
                talksFreely ? 'settings.providers.field.textModel' : 'settings.providers.modal.field.model',
              )}
            >
              <input
                className="text-field code-field"
                maxLength={256}
                spellCheck={false}
                placeholder={t(
                  talksFreely
                    ? 'settings.providers.field.textModelPlaceholder'
                    : 'settings.providers.modal.field.modelPlaceholder',
                )}
                value={draft.model}
                onChange={event => change({ model: event.target.value })}
              />
            </Field>
            {talksFreely && (
              <Field caption={t('settings.providers.field.realtimeModel')}>
                <input
                  className="text-field code-field"
                  maxLength={256}
                  spellCheck={false}
                  placeholder={t('settings.providers.field.realtimeModelPlaceholder')}
                  value={draft.realtimeModel}
                  onChange={event => change({ realtimeModel: event.target.value })}
                />
              </Field>
            )}
            <Field caption={t('settings.providers.modal.field.baseUrl')}>
              <input
                className="text-field code-field"
                maxLength={512}
                spellCheck={false}
                placeholder={providerDefinition(draft.adapter).exampleUrl}
                value={draft.baseUrl}
                onChange={event => change({ baseUrl: event.target.value })}
              />
            </Field>
          </>
        )}
        <p className="hint editor-hint">{t(`settings.providers.adapterHint.${draft.adapter}`)}</p>
        {isOnline && (
          <div className="well editor-key">
            <Field
              caption={t('settings.providers.modal.key.label')}
              status={<KeyStatus isOptional={isKeyOptional} hasKey={hasKey} isLost={hasLostKey} />}
            >
              <input
                type="password"
                className="text-field code-field"
                autoComplete="off"
                placeholder={t(keyPlaceholder(isKeyOptional, hasKey))}
                value={draft.credential}
                onChange={event => change({ credential: event.target.value })}
              />
            </Field>
            <p className="hint">
              <KeyIcon size={14} />
              {t(
                isElsewhere
                  ? 'providers.newServer'
                  : isKeyOptional
                    ? 'settings.providers.modal.key.optionalBody'
                    : 'settings.providers.modal.key.note',
              )}
            </p>
          </div>
        )}
      </fieldset>
      {role === 'text' && <p className="hint">{t('providers.whatGoes')}</p>}
      {isOnline && (
        <AdvancedSettings
          draft={draft}
          isNew={!stored}
          keepsValues={!isElsewhere}
          isLocked={isLocked}
          onChange={change}
        />
      )}
    </DetailDialog>
  );
}

/**
 * Being optional is looked at first, then a stored key, and what remains is required and warned
 * of. isLost changes only the words, not the state or the icon; it isn't passed together with
 * isOptional, because a lost key rules that out.
 */
function KeyStatus({ isOptional, hasKey, isLost }: Record<'isOptional' | 'hasKey' | 'isLost', boolean>) {
  const { t } = useI18n();
  const state = isOptional ? 'optional' : hasKey ? 'stored' : 'required';
  return (
    <span className="credential" data-state={state}>
      {state === 'required' ? <WarningShieldIcon /> : <CredentialOkIcon />}
      {t(isLost ? 'settings.providers.library.keyMissing' : `settings.providers.modal.key.${state}`)}
    </span>
  );
}

function keyPlaceholder(isOptional: boolean, hasKey: boolean) {
  // A stored key comes first here, since whatever is typed would replace it, on a local server as
  // well.
  if (hasKey) return 'settings.providers.modal.key.placeholderReplace';
  return isOptional
    ? 'settings.providers.modal.key.optionalPlaceholder'
    : 'settings.providers.modal.key.placeholderNew';
}
