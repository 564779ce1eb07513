/** Shows and changes the models that the user has set up, for the page. */
import { isRecord } from '../../protocol/check';
import type { ProviderControlCenterSnapshot } from '../../protocol/providers';
import { inActiveLanguage } from '../i18n';
import {
  assertCredential,
  isProviderRole,
  type Providers,
  validateProviderConfigurationSaveInput,
} from '../providers';
import type { Voice } from '../voice';
import type { Handlers } from './handlers';

/**
 * Requests that change something answer with a whole new snapshot by way of `after`, so the page
 * needn't ask again.
 */
export function createProviderHandlers(
  { profiles, tests }: Providers,
  voice: Pick<Voice, 'startProviderTranscriptionTest' | 'getPluginVoiceOperation' | 'pluginVoiceStop'>,
) {
  /** Whoever begins with a template keeps its English name, unless they give the model another. */
  async function getSnapshot(): Promise<ProviderControlCenterSnapshot> {
    const { profiles: known, presets, ...rest } = await profiles.getSnapshot();
    // Translates the label in a copy; what `profiles` holds keeps its own.
    const named = <T extends { label: string }>(one: T): T => ({
      ...one,
      label: inActiveLanguage(one.label),
    });
    return { ...rest, profiles: known.map(named), presets: presets.map(named) };
  }
  // The change is already under way when it gets here. If it fails, no snapshot is read and the
  // page gets the error.
  async function after(change: Promise<void>): Promise<ProviderControlCenterSnapshot> {
    await change;
    return getSnapshot();
  }

  return {
    getProviderProfiles: getSnapshot,
    createProviderProfile: profile => after(profiles.create(profile)),
    updateProviderProfile(id, patch) {
      if (typeof id !== 'string' || !isRecord(patch)) throw new Error('Invalid provider profile update.');
      return after(profiles.update(id, patch));
    },
    // The check runs before `save` is called, so input that it throws on changes nothing.
    saveProviderConfiguration: input => after(profiles.save(validateProviderConfigurationSaveInput(input))),
    testProviderConfiguration: input => tests.run(validateProviderConfigurationSaveInput(input)),
    beginProviderTranscriptionTest: async input => ({
      sessionId: await tests.beginTranscription(
        validateProviderConfigurationSaveInput(input),
        voice.startProviderTranscriptionTest,
      ),
    }),
    // Takes ids of 1 to 128 characters; one of 129 is refused before `tests` sees it.
    finishProviderTranscriptionTest(session) {
      if (typeof session !== 'string' || session === '' || session.length > 128)
        throw new Error('Invalid provider test session.');
      return tests.finishTranscription(session);
    },
    awaitProviderTranscriptionTest: session => tests.awaitRecording(session),
    // Without a session this cancels whatever test there is. With one it cancels just that, and a
    // value that isn't a string answers false without asking `tests`.
    async cancelProviderTranscriptionTest(session) {
      if (session === undefined || session === null) return { cancelled: await tests.cancel() };
      return { cancelled: typeof session === 'string' && (await tests.cancel(session)) };
    },
    deleteProviderProfile(id) {
      assertId(id);
      return after(profiles.delete(id));
    },
    // An id of null is allowed and leaves the role without a profile; undefined is refused.
    selectProviderProfile(role, id) {
      if (!isProviderRole(role) || (id !== null && typeof id !== 'string'))
        throw new Error('Invalid provider profile selection.');
      return after(profiles.select(role, id));
    },
    // Saves first: if that fails, nothing is stopped. A patch stops something just when it says
    // false outright, so `{ quietHours: { enabled: true } }` or a missing patch leaves plugins
    // listening and speaking.
    async updateProviderGates(patch) {
      const snapshot = await after(profiles.updateGates(patch));
      // Who no longer may is done at once.
      if (isRecord(patch) && patch.allowMicrophone === false) void voice.getPluginVoiceOperation()?.cancel();
      if (isRecord(patch) && patch.allowPluginVoice === false) voice.pluginVoiceStop();
      return snapshot;
    },
    // Goes through the same `save` as the whole form, as an edit that carries nothing but the id
    // and the credential. With both role lists empty it asks for no change to what is selected.
    setProviderProfileCredential(id, credentialValue) {
      if (typeof id !== 'string') throw new Error('Invalid provider credential.');
      assertCredential(credentialValue);
      const payload = { id };
      return after(
        profiles.save({
          isEditing: true,
          profileId: id,
          payload,
          credentialValue,
          activatedRoles: [],
          deactivatedRoles: [],
        }),
      );
    },
    async getProviderProfileCredentialStatus(id) {
      assertId(id);
      // Tells the page whether there is a credential, never the credential itself.
      return { hasCredential: await profiles.hasCredential(id) };
    },
    deleteProviderProfileCredential(id) {
      assertId(id);
      return after(profiles.deleteCredential(id));
    },
  } satisfies Partial<Handlers>;
}

/**
 * Narrows the type as well, so callers can use `id` as a string after this call.
 */
function assertId(id: unknown): asserts id is string {
  if (typeof id !== 'string') throw new Error('Invalid provider profile id.');
}
