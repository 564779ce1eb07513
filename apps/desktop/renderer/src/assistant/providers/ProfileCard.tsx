/** One model of the user's: where it is, what it does, and its key. */
import { useState } from 'react';
import type { ControlCenterApi } from '../../../../protocol/control-center';
import {
  isLocalEndpoint,
  needsCredential,
  type ProviderProfileSummary,
  providerDefinition,
} from '../../../../protocol/providers';
import { useI18n } from '../../app/i18n';
import { Button } from '../../kit/Button';
import { ConfirmDialog } from '../../kit/ConfirmDialog';
import {
  CloudIcon,
  CredentialOkIcon,
  EditIcon,
  KeyIcon,
  RemoveIcon,
  ServerIcon,
  SpeakerIcon,
  WarningShieldIcon,
} from '../../kit/icons';
import { Pill } from '../../kit/Pill';
import { Field } from '../../kit/sections';
import type { Providers } from './use-providers';

/**
 * Shared with KeyDrawer, which gets the card's props as they are and an onClose of its own.
 */
type Props = {
  profile: ProviderProfileSummary;
  api: ControlCenterApi;
  providers: Providers;
  onEdit(profile: ProviderProfileSummary): void;
  /** Who speaks, for people. */
  voiceNameOf(profile: ProviderProfileSummary): string;
};

/**
 * Draws one profile and starts its requests. Each goes through providers.change with a busy label,
 * the running request and the words for success; choosing, deleting and key changes all take this
 * road. What is shown comes from the profile and the snapshot, while only the open drawer and the
 * open question are kept here.
 */
export function ProfileCard(props: Props) {
  const { profile, api, providers, onEdit } = props;
  const { id, label, adapter, model, realtimeModel, baseUrl } = profile;
  const { t } = useI18n();
  const [isKeyOpen, setKeyOpen] = useState(false);
  const [isAsking, setAsking] = useState(false);
  const { snapshot, busyLabel, change } = providers;
  // The label belongs to providers, not to this card, so work begun on another card that shares
  // them disables the buttons here too.
  const isBusy = busyLabel !== '';
  // The adapter settles both what the profile does and whether it can take a key.
  const { role, credentialPolicy } = providerDefinition(adapter);
  const takesKey = credentialPolicy !== 'none';
  const roleName = t(`settings.providers.role.${role}.name`);
  // Without a snapshot the left side is undefined and the profile counts as inactive.
  const isActive = snapshot?.selections[role] === id;
  const roleAction = t(
    isActive ? 'settings.providers.library.assigned' : 'settings.providers.library.assign',
    { role: roleName },
  );
  // Without a key it is a voice of the system and gets the speaker. With one, the address decides:
  // the server for a local endpoint, the cloud for others.
  const Icon = takesKey ? (isLocalEndpoint(baseUrl) ? ServerIcon : CloudIcon) : SpeakerIcon;

  // Pairs of a translation key and a value; those with an empty value are left out when drawn. A
  // text profile with the model "large" shows just its model and endpoint, since its voice is
  // empty. A speech profile without a voice name shows the system default instead. The realtime
  // adapter has two models, so there the first is captioned as the text model.
  const facts = [
    [adapter === 'openai-realtime' ? 'textModel' : 'model', model],
    ['realtimeModel', realtimeModel],
    [
      'voice',
      role === 'tts' ? props.voiceNameOf(profile) || t('settings.voiceDevices.status.systemDefault') : '',
    ],
    ['endpoint', baseUrl],
  ] as const;

  // Pressing an active role sends null and leaves it without a profile; otherwise this id takes
  // the role. The success words follow the same test, so both must read isActive from one render.
  const toggleRole = () =>
    change(
      t('settings.providers.busy.selecting'),
      api.selectProviderProfile(role, isActive ? null : id),
      t(isActive ? 'settings.providers.toast.roleDisabled' : 'settings.providers.toast.profileActivated'),
    );
  // Both the reason and the switch: an empty text means that the profile may be deleted. Otherwise
  // the button shows this text as an error and doesn't open the question.
  const blocked = isActive ? t('settings.providers.library.deleteBlocked') : '';
  const remove = () =>
    change(
      t('settings.providers.busy.deleting'),
      api.deleteProviderProfile(id),
      t('settings.providers.toast.profileDeleted'),
    );

  return (
    <li className="glass model-card">
      <span className="model-icon">
        <Icon size={20} />
      </span>
      <div className="model-words">
        <h4 title={label}>
          <span>{label}</span>
          <Pill tone="blue">{t(`settings.providers.adapter.${adapter}`)}</Pill>
        </h4>
        <p>
          {facts.map(
            ([key, value]) =>
              value && (
                <span key={key} title={value}>
                  {t(`settings.providers.library.${key}`)} <b>{value}</b>
                </span>
              ),
          )}
        </p>
      </div>
      <div className="model-actions">
        <KeyState profile={profile} />
        <div className="model-buttons">
          {takesKey && (
            <Button
              variant="secondary"
              size="compact"
              icon={<KeyIcon />}
              disabled={isBusy}
              onClick={() => setKeyOpen(!isKeyOpen)}
              ariaLabel={`${t(keyActionOf(profile, isKeyOpen))}: ${label}`}
            >
              {t(keyActionOf(profile, isKeyOpen))}
            </Button>
          )}
          <Button
            variant={isActive ? 'success' : 'secondary'}
            size="compact"
            disabled={isBusy}
            title={t(
              isActive
                ? 'settings.providers.library.assignHintActive'
                : 'settings.providers.library.assignHintInactive',
              { role: roleName },
            )}
            ariaLabel={`${roleAction}: ${label}`}
            onClick={toggleRole}
          >
            {roleAction}
          </Button>
          <Button
            variant="secondary"
            size="compact"
            icon={<EditIcon />}
            ariaLabel={`${t('settings.providers.library.edit')}: ${label}`}
            title={t('settings.providers.library.editHint')}
            disabled={isBusy}
            onClick={() => onEdit(profile)}
          >
            {t('settings.providers.library.edit')}
          </Button>
          <button
            type="button"
            className="icon-button"
            aria-label={`${t('settings.providers.library.deleteHint')}: ${label}`}
            title={blocked || t('settings.providers.library.deleteHint')}
            // The keyboard reaches it all the same, and a press tells why it rests.
            aria-disabled={isActive}
            disabled={isBusy}
            onClick={() => (blocked ? providers.showError(blocked) : setAsking(true))}
          >
            <RemoveIcon />
          </button>
        </div>
      </div>
      {isKeyOpen && <KeyDrawer {...props} onClose={() => setKeyOpen(false)} />}
      {isAsking && (
        <ConfirmDialog
          question={t('providers.delete.question', { name: label })}
          text={t('providers.delete.goes')}
          action={t('settings.archive.delete')}
          onConfirm={() => {
            // The question closes before the request starts, so it can't be confirmed twice while
            // the answer is under way.
            setAsking(false);
            remove();
          }}
          onClose={() => setAsking(false)}
        />
      )}
    </li>
  );
}

/**
 * Gives the translation key for the button's text and for its spoken label, so the two agree.
 */
const keyActionOf = ({ hasCredential }: ProviderProfileSummary, isOpen: boolean) => {
  // An open drawer comes first, whether or not there is a key, because the next press will close
  // it.
  if (isOpen) return 'settings.providers.library.closeKey';
  return hasCredential ? 'settings.providers.library.changeKey' : 'settings.providers.library.setKey';
};

/**
 * Picks one state in a fixed order: no key possible, key lost, key stored, key optional on a local
 * server, no key at all. Each test relies on the earlier ones having failed.
 */
function KeyState({ profile }: { profile: ProviderProfileSummary }) {
  const { t } = useI18n();
  const { adapter, baseUrl, hasCredential, lacksCredential } = profile;
  if (providerDefinition(adapter).credentialPolicy === 'none')
    return (
      <p className="credential" data-state="optional">
        <CredentialOkIcon /> {t('settings.providers.library.systemNoKey')}
      </p>
    );
  // Comes before the look at the endpoint, so a lost key is warned of on a local server too, where
  // having none would pass as optional.
  if (lacksCredential)
    return (
      <p className="credential warned">
        <WarningShieldIcon /> {t('settings.providers.library.keyMissing')}
      </p>
    );
  const isLocal = isLocalEndpoint(baseUrl);
  // Used only if no key is stored. A local server without a key reads as optional and keeps the
  // icon; a remote one reads as absent and has none.
  const withoutKey = isLocal ? 'settings.providers.library.localKeyOptional' : 'providers.noKey';
  return (
    <p className="credential" data-state={hasCredential ? 'stored' : isLocal ? 'optional' : 'absent'}>
      {(hasCredential || isLocal) && <CredentialOkIcon />}
      {t(hasCredential ? 'settings.providers.library.keySaved' : withoutKey)}
    </p>
  );
}

/**
 * Takes a new key or removes the stored one. The card mounts it only while it is open, so closing
 * it also forgets what was typed.
 */
function KeyDrawer({ profile, api, providers, onClose }: Props & { onClose(): void }) {
  const { id, label, hasCredential, lacksCredential } = profile;
  const { t } = useI18n();
  // Starts empty even when a key is stored, as the drawer reads only whether there is one.
  const [typed, setTyped] = useState('');
  const [isAsking, setAsking] = useState(false);
  const { busyLabel, change } = providers;
  const isBusy = busyLabel !== '';
  /** From then on it is asked without a key. */
  const canDoWithout = !needsCredential(profile);

  /** What was typed stays when it can't be saved. */
  async function save(): Promise<void> {
    // Spaces that came along with a pasted key are cut from what is sent: " sk-1 " goes out as
    // "sk-1". The field itself isn't changed.
    const key = typed.trim();
    // The button rests on blank text as well; this check holds however the form is submitted.
    if (!key) return;
    const isSaved = await change(
      t('settings.providers.busy.savingKey'),
      api.setProviderProfileCredential(id, key),
      t('settings.providers.toast.keySaved'),
    );
    // A failed change gives a falsy result, and the drawer stays open for another try.
    if (isSaved) onClose();
  }
  async function remove(): Promise<void> {
    // There are two ways to remove a key. A profile that can do without one has its secretRef and
    // auth set to null, so it no longer refers to a key. One that needs a key loses only the
    // credential and keeps its settings, ready for a new one. The remove button is offered for a
    // stored key, and for a lost one only if the first way is open.
    const isRemoved = await change(
      t('settings.providers.busy.removingKey'),
      canDoWithout
        ? api.updateProviderProfile(id, { secretRef: null, auth: null })
        : api.deleteProviderProfileCredential(id),
      t('settings.providers.toast.keyRemoved'),
    );
    if (isRemoved) onClose();
  }

  return (
    <form
      className="well key-drawer"
      onSubmit={event => {
        // Enter in the field submits the form, and without this the page would load anew.
        event.preventDefault();
        save();
      }}
    >
      <Field
        caption={t(
          hasCredential
            ? 'settings.providers.library.drawer.update'
            : 'settings.providers.library.drawer.enter',
        )}
      >
        <input
          // biome-ignore lint/a11y/noAutofocus: whoever opened the drawer wants to type there.
          autoFocus
          type="password"
          className="text-field code-field"
          autoComplete="off"
          placeholder={t('settings.providers.library.drawer.placeholder')}
          value={typed}
          disabled={isBusy}
          onChange={event => setTyped(event.target.value)}
        />
      </Field>
      <div className="key-buttons">
        <Button type="submit" size="compact" disabled={isBusy || typed.trim() === ''}>
          {t(isBusy ? 'settings.providers.library.drawer.saving' : 'settings.providers.library.drawer.save')}
        </Button>
        {(hasCredential || (lacksCredential && canDoWithout)) && (
          <Button
            variant="danger"
            size="compact"
            disabled={isBusy}
            // One that is lost already can't be lost again.
            onClick={() => (hasCredential ? setAsking(true) : remove())}
          >
            {t('settings.providers.library.drawer.remove')}
          </Button>
        )}
        <Button variant="secondary" size="compact" disabled={isBusy} onClick={onClose}>
          {t('settings.providers.library.drawer.cancel')}
        </Button>
      </div>
      <p className="hint">{t('settings.providers.library.drawer.note')}</p>
      {isAsking && (
        <ConfirmDialog
          question={t('providers.removeKey.question', { name: label })}
          text={t('providers.removeKey.goes')}
          action={t('settings.providers.library.drawer.remove')}
          onConfirm={() => {
            // The question goes first; the drawer stays behind it until remove has succeeded.
            setAsking(false);
            remove();
          }}
          onClose={() => setAsking(false)}
        />
      )}
    </form>
  );
}
