/** Changes the user's list of models. One change at a time, since some wait for the secret store in their middle. */
import { isRecord } from '../../protocol/check';
import {
  isSameServer,
  type ProviderConfigurationSaveInput,
  type ProviderControlCenterSnapshot,
  type ProviderProfile,
  type ProviderProfilePatch,
  type ProviderRole,
  providerSupportsRole,
} from '../../protocol/providers';
import { inTurn } from '../files';
import { t } from '../i18n';
import { deleteProviderCredentialForProfile, type ProviderCredentials } from './credentials';
import {
  checkProfileId,
  isProviderRole,
  mergeProviderProfilePatch,
  providerSecretReference,
  validateProviderProfile,
} from './profile';
import {
  findProfile,
  normalizeSettings,
  type PluginPlatformSettings,
  type ProviderSettings,
  validateProviderGatesPatch,
} from './settings';
import { buildProviderControlCenterSnapshot } from './status';

/** Parameters come from the page as they are. Nothing has changed when one of these fails. */
export interface ProviderProfiles {
  getSnapshot(): Promise<ProviderControlCenterSnapshot>;
  /**
   * Isn't announced through modelsChanged, unlike the other changes here.
   */
  updateGates(patch: unknown): Promise<void>;
  create(profile: unknown): Promise<void>;
  update(id: string, patch: unknown): Promise<void>;
  delete(id: string): Promise<void>;
  select(role: ProviderRole, id: string | null): Promise<void>;
  /** A profile with its credential and its roles: all of it, or nothing. */
  save(input: ProviderConfigurationSaveInput): Promise<void>;
  /** What saving would make of the profile. */
  preview(input: ProviderConfigurationSaveInput): ProviderProfile;
  /**
   * False for an unknown id; nothing is thrown.
   */
  hasCredential(id: string): Promise<boolean>;
  /**
   * Refused while another profile names the same credential. The profile keeps its reference, so
   * it is seen to lack something.
   */
  deleteCredential(id: string): Promise<void>;
}

type Deps = {
  settings: ProviderSettings;
  credentials: ProviderCredentials;
  /** Any of the user's models, or which is chosen for what. */
  modelsChanged(): void;
};

export function createProviderProfiles({ settings, credentials, modelsChanged }: Deps): ProviderProfiles {
  const inOrder = (operation: () => Promise<void> | void) => inTurn('provider settings', operation);
  // A change that fails skips modelsChanged, since then runs on success alone.
  const change = (operation: () => Promise<void> | void) => inOrder(operation).then(modelsChanged);
  const all = () => Object.values(settings.current().profiles);

  async function hasCredential({ secretRef }: ProviderProfile): Promise<boolean> {
    return secretRef !== undefined && (await credentials.has(secretRef));
  }

  /** Once nobody names it any more. */
  async function forgetCredential(ref: string | undefined): Promise<void> {
    // Must run after persist: it looks for the reference in the settings as they stand, and before
    // that the old profile would still name it.
    if (ref !== undefined && !all().some(({ secretRef }) => secretRef === ref)) await credentials.delete(ref);
  }

  // Works out the outcome, remembers the credentials concerned, writes the new one, writes the
  // settings and drops the old one. A failure from the first write on leads to undo; before that
  // there is nothing to bring back.
  async function save(input: ProviderConfigurationSaveInput): Promise<void> {
    const before = settings.current();
    const prepared = prepareInput(before, input);
    const former = findProfile(before, input.profileId)?.secretRef;
    // A trial run: an invalid profile or role fails here, before the store has been touched, and
    // the result tells under which reference the credential will lie.
    const next = findProfile(prepareSettings(before, prepared), input.profileId)?.secretRef;
    // When both references are the same, the set keeps one, so it isn't restored twice. A value
    // that can't be read becomes undefined, and isThere then tells it from a credential that
    // doesn't exist.
    const remembered = await Promise.all(
      [...new Set([former, next])]
        .filter(ref => ref !== undefined)
        .map(async ref => ({
          ref,
          isThere: await credentials.has(ref),
          value: await credentials.get(ref).catch(() => undefined),
        })),
    );
    // Filled once the new settings are written, so undo knows whether there are settings to put
    // back.
    let replaced: PluginPlatformSettings | undefined;
    try {
      if (input.credentialValue !== undefined && next !== undefined)
        await credentials.set(next, input.credentialValue);
      // Another computer with the same home may have written meanwhile.
      const now = settings.current();
      settings.persist(prepareSettings(now, prepared));
      replaced = now;
      // Part of the attempt: if the old credential can't be deleted, the settings and the
      // credential are put back.
      await forgetCredential(former);
    } catch (error) {
      // The user hears of the first failure, not of those that follow from it.
      await undo().catch(() => {});
      throw error;
    }

    async function undo(): Promise<void> {
      for (const { ref, isThere, value } of remembered) {
        // Three cases: a value that was read is set again; where there was none, what this save
        // may have stored is deleted; for one that was there but unreadable this gives false, and
        // nothing is done.
        const restored =
          value === undefined ? !isThere && credentials.delete(ref) : credentials.set(ref, value);
        // One credential that can't be restored doesn't keep the next one, or the settings, from
        // being put back.
        await Promise.resolve(restored).catch(() => {});
      }
      if (replaced) settings.persist(replaced);
    }
  }

  return {
    async getSnapshot() {
      // Gathered beforehand, since the builder asks through a plain function that can't wait for
      // the store.
      const withCredential = new Set<string>();
      for (const profile of all()) if (await hasCredential(profile)) withCredential.add(profile.id);
      return buildProviderControlCenterSnapshot(settings.current(), ({ id }) => withCredential.has(id));
    },
    updateGates: patch =>
      inOrder(() => {
        const { quietHours, ...flags } = validateProviderGatesPatch(patch);
        const now = settings.current();
        // Quiet hours are merged one level deeper, so a patch with a new end alone keeps the
        // start.
        settings.persist(
          normalizeSettings({ ...now, ...flags, quietHours: { ...now.quietHours, ...quietHours } }),
        );
      }),
    create: profile =>
      change(() => {
        settings.persist(withNewProfile(settings.current(), profile));
      }),
    update: (id, patch) =>
      change(async () => {
        const now = settings.current();
        const former = knownProfile(now, id);
        // Passes no credential, so a move to another server drops the stored reference unless the
        // patch names a different one.
        settings.persist(withProfile(now, mergeForServer(former, patch)));
        await forgetCredential(former.secretRef);
      }),
    delete: id =>
      change(async () => {
        const now = settings.current();
        const { secretRef } = knownProfile(now, id);
        const { [id]: _, ...profiles } = now.profiles;
        // Profile and roles change in one write, so no role is left pointing at the deleted
        // profile.
        settings.persist({ ...now, profiles, selections: selectionsWhere(now, chosen => chosen !== id) });
        await forgetCredential(secretRef);
      }),
    select: (role, id) =>
      change(() => {
        // The role becomes a key of the selections, so an unknown one has to be stopped first.
        if (!isProviderRole(role)) throw new Error('Invalid provider role.');
        const now = settings.current();
        if (id !== null) assertSupports(knownProfile(now, id), role);
        settings.persist({ ...now, selections: { ...now.selections, [role]: id } });
      }),
    save: input => change(() => save(input)),
    // Takes the steps of save up to the point of writing, and so refuses the same profiles and
    // roles. It neither waits its turn nor stores anything.
    preview(input) {
      const now = settings.current();
      return knownProfile(prepareSettings(now, prepareInput(now, input)), input.profileId);
    },
    async hasCredential(id) {
      const profile = findProfile(settings.current(), id);
      return profile !== undefined && hasCredential(profile);
    },
    deleteCredential: id =>
      change(async () => {
        const profile = findProfile(settings.current(), id);
        if (profile) await deleteProviderCredentialForProfile(credentials, profile, all());
      }),
  };
}

// What a change makes of the settings

function knownProfile(settings: PluginPlatformSettings, id: string): ProviderProfile {
  checkProfileId(id);
  const profile = findProfile(settings, id);
  if (!profile) throw new Error('Provider profile was not found.');
  return profile;
}

function assertSupports({ adapter }: ProviderProfile, role: ProviderRole): void {
  if (!providerSupportsRole(adapter, role)) throw new Error(`Provider profile does not support ${role}.`);
}

/**
 * Copies instead of changing in place. Save relies on that, since undo writes back the settings
 * object it had read before.
 */
const withProfile = (settings: PluginPlatformSettings, profile: ProviderProfile): PluginPlatformSettings => ({
  ...settings,
  profiles: { ...settings.profiles, [profile.id]: profile },
});

function withNewProfile(settings: PluginPlatformSettings, value: unknown): PluginPlatformSettings {
  const profile = validateProviderProfile(value);
  if (findProfile(settings, profile.id)) throw new Error('Provider profile id is already in use.');
  // An id in quarantine counts as taken, though no usable profile has it.
  if (Object.hasOwn(settings.quarantinedProfiles, profile.id))
    throw new Error('Provider profile id is quarantined and must be recovered explicitly.');
  return withProfile(settings, profile);
}

/**
 * Builds new selections. A role without a profile stays null and isn't put to the callback.
 */
function selectionsWhere(
  { selections }: PluginPlatformSettings,
  stays: (id: string, role: ProviderRole) => boolean,
): PluginPlatformSettings['selections'] {
  const kept = (role: ProviderRole) => {
    const id = selections[role];
    return id !== null && stays(id, role) ? id : null;
  };
  return { text: kept('text'), stt: kept('stt'), tts: kept('tts') };
}

/** Another server gets only what was typed for it. */
function mergeForServer(former: ProviderProfile, patch: unknown, credential?: string): ProviderProfile {
  const merged = mergeProviderProfilePatch(former, patch);
  // A different path on the same server, say /v2 after /v1, keeps stored headers and credential.
  // So does a profile that had no address before.
  if (!former.baseUrl || isSameServer(former.baseUrl, merged.baseUrl)) return merged;
  const { secretRef, auth, headers = [], ...others } = merged;
  // The merge above has validated the patch, so the cast holds.
  const { headers: given = [], headerPatch = [] } = patch as ProviderProfilePatch;
  const typed = [...given, ...headerPatch.filter(edit => edit.op !== 'delete' && edit.value !== '')];
  // Headers stay if the patch itself brought them; reference and auth stay if a credential came
  // along or the reference differs from the former. With X-Team stored and X-Plan in the patch,
  // X-Plan alone goes to the new server.
  return validateProviderProfile({
    ...others,
    headers: headers.filter(header => typed.some(({ name }) => name.trim() === header.name)),
    ...((credential !== undefined || secretRef !== former.secretRef) && { secretRef, auth }),
  });
}

/** A credential needs a place to lie. */
function prepareInput(
  settings: PluginPlatformSettings,
  input: ProviderConfigurationSaveInput,
): ProviderConfigurationSaveInput {
  const { payload, profileId, credentialValue } = input;
  // Asks whether the field is there, not what it holds: null in the payload means removal and must
  // not fall back to the stored reference.
  const ref = 'secretRef' in payload ? payload.secretRef : findProfile(settings, profileId)?.secretRef;
  if (credentialValue === undefined || ref) return input;
  // A new credential for the profile 'mine' goes to 'profile:mine' when no other place is named.
  return { ...input, payload: { ...payload, secretRef: providerSecretReference(profileId) } };
}

function prepareSettings(
  settings: PluginPlatformSettings,
  input: ProviderConfigurationSaveInput,
): PluginPlatformSettings {
  // Returns new settings and leaves the given ones alone, which lets save run it twice and preview
  // run it without storing.
  const { isEditing, profileId, payload, credentialValue, activatedRoles, deactivatedRoles } = input;
  if (!isEditing && payload.id !== profileId)
    throw new Error('Provider configuration profile id is invalid.');
  const changed = isEditing
    ? withProfile(settings, mergeForServer(knownProfile(settings, profileId), payload, credentialValue))
    : withNewProfile(settings, payload);
  const profile = knownProfile(changed, profileId);
  // A role named twice is refused, in one list or across both: text in each makes two names but a
  // set of one.
  const named = [...deactivatedRoles, ...activatedRoles];
  if (!named.every(isProviderRole) || new Set(named).size < named.length)
    throw new Error('Provider configuration role changes are invalid.');
  // Selections are checked against the changed profile, so a switch of adapter frees the roles
  // that the new one can't fill.
  const selections = selectionsWhere(changed, (id, role) => {
    const adapter = findProfile(changed, id)?.adapter;
    return adapter !== undefined && providerSupportsRole(adapter, role) && !deactivatedRoles.includes(role);
  });
  // Comes after the clearing above, so an activated role passes to this profile from whichever
  // held it.
  for (const role of activatedRoles) {
    assertSupports(profile, role);
    selections[role] = profileId;
  }
  return { ...changed, selections };
}

/** What the page sends is judged here but for the profile itself. */
export function validateProviderConfigurationSaveInput(value: unknown): ProviderConfigurationSaveInput {
  const fits =
    isRecord(value) &&
    typeof value.isEditing === 'boolean' &&
    typeof value.profileId === 'string' &&
    isRecord(value.payload) &&
    Array.isArray(value.activatedRoles) &&
    Array.isArray(value.deactivatedRoles);
  if (!fits) throw new Error('Invalid provider configuration save.');
  const { isEditing, profileId, payload, activatedRoles, deactivatedRoles, credentialValue } = value;
  if (credentialValue !== undefined) assertCredential(credentialValue);
  // Rebuilt from known fields, so others are dropped. Without a credential the key credentialValue
  // is missing rather than undefined.
  return {
    isEditing,
    profileId,
    payload,
    activatedRoles,
    deactivatedRoles,
    ...(credentialValue === undefined ? {} : { credentialValue }),
  } as ProviderConfigurationSaveInput;
}

const longestCredential = 16 * 1024;

/**
 * Up to 16384 bytes pass. Allowed are printable ASCII and the characters from U+0080 to U+00FF; a
 * bullet, U+2022, lies beyond them.
 */
export function assertCredential(value: unknown): asserts value is string {
  if (typeof value !== 'string' || value === '' || Buffer.byteLength(value) > longestCredential)
    throw new Error('Invalid provider credential.');
  // It travels in a header. Copied from where only its ends are shown, it has dots in its middle.
  if (!/^[ -~\u0080-\u00ff]+$/.test(value)) throw new Error(t('providers.brokenKey'));
}
