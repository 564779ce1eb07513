/** How the user's models are doing, for the screen. No header's value and no credential is in it. */
import {
  needsCredential,
  type ProviderControlCenterSnapshot,
  type ProviderProfile,
  type ProviderProfileStatus,
  type ProviderProfileSummary,
  type ProviderRole,
  type ProviderTask,
  providerPresets,
  providerSupportsRole,
} from '../../protocol/providers';
import { profileIsReadyForRole } from './profile';
import { findProfile, type PluginPlatformSettings } from './settings';

/**
 * Answers at once, so the caller must already know which credentials exist when it builds the
 * snapshot.
 */
type HasCredential = (profile: ProviderProfile) => boolean;

export function buildProviderControlCenterSnapshot(
  settings: PluginPlatformSettings,
  hasCredential: HasCredential,
): ProviderControlCenterSnapshot {
  // `gates` is whatever remains. A field added to the settings goes to the screen among the gates
  // unless it is named here, as the version and the quarantined profiles are.
  const { version, profiles, quarantinedProfiles, selections, ...gates } = settings;
  const statusOf = (role: ProviderRole) => profileStatus(settings, role, hasCredential);
  return {
    gates,
    profiles: Object.values(profiles).map(profile => summarize(profile, hasCredential)),
    selections,
    statuses: {
      text: statusOf('text'),
      stt: statusOf('stt'),
      tts: statusOf('tts'),
      realtime: realtimeStatus(settings, hasCredential),
    },
    presets: providerPresets,
  };
}

function summarize(profile: ProviderProfile, hasCredential: HasCredential): ProviderProfileSummary {
  // Headers and `secretRef` are taken out and the rest is passed on. A new profile field that the
  // screen mustn't see has to be taken out here too.
  const { headers = [], secretRef, ...shown } = profile;
  return {
    ...shown,
    headerNames: headers.map(({ name }) => name),
    hasCredential: hasCredential(profile),
    lacksCredential: lacksCredential(profile, hasCredential),
  };
}

/** One that was stored and is gone is missed as well, where others need none. */
const lacksCredential = (profile: ProviderProfile, hasCredential: HasCredential): boolean =>
  (needsCredential(profile) || profile.secretRef !== undefined) && !hasCredential(profile);

type Verdict = Pick<ProviderProfileStatus, 'state' | 'code' | 'message'>;

const incomplete = (message: string): Verdict => ({
  state: 'invalid',
  code: 'provider.profile.incomplete',
  message,
});
const missingSecret = (message: string): Verdict => ({
  state: 'missing-secret',
  code: 'provider.credential.missing',
  message,
});

/**
 * Gives the first reason that stands in the way, from the profile to its adapter, its model and
 * its credential. Later ones stay hidden until it is gone, so a profile without model and
 * credential is first reported as lacking the model.
 */
function profileStatus(
  settings: PluginPlatformSettings,
  role: ProviderRole,
  hasCredential: HasCredential,
): ProviderProfileStatus {
  const profileId = settings.selections[role];
  if (profileId === null)
    return {
      role,
      state: 'disabled',
      code: 'provider.role.disabled',
      message: `No ${role} provider profile is selected.`,
    };
  return { role, profileId, ...judge(findProfile(settings, profileId)) };

  function judge(profile: ProviderProfile | undefined): Verdict {
    // A selection is only an id and can outlast its profile, so this has to come before anything
    // that reads the profile.
    if (!profile)
      return {
        state: 'invalid',
        code: 'provider.profile.missing',
        message: 'The selected provider profile no longer exists.',
      };
    if (!providerSupportsRole(profile.adapter, role))
      return {
        state: 'unsupported',
        code: 'provider.role.unsupported',
        message: `The selected provider profile does not support ${role}.`,
      };
    if (!profileIsReadyForRole(profile, role))
      return incomplete('The selected provider profile needs a model configuration before it can be used.');
    // True in two cases, which the messages keep apart: the adapter can't do without a credential,
    // or it can but the profile names one that isn't there.
    if (lacksCredential(profile, hasCredential))
      return missingSecret(
        needsCredential(profile)
          ? 'The selected provider profile requires a credential.'
          : 'The selected provider profile has no credential.',
      );
    return { state: 'ready', code: 'provider.ready', message: 'Provider profile is ready.' };
  }
}

/**
 * Judges the text selection, as `snapshot` does for realtime, since there is no selection for this
 * role.
 */
function realtimeStatus(
  settings: PluginPlatformSettings,
  hasCredential: HasCredential,
): ProviderProfileStatus {
  const role: ProviderTask = 'realtime';
  const profileId = settings.selections.text;
  if (profileId === null)
    return {
      role,
      state: 'disabled',
      code: 'provider.realtime.disabled',
      message: 'Realtime is unavailable because no text profile is selected.',
    };
  return { role, profileId, ...judge(findProfile(settings, profileId)) };

  function judge(profile: ProviderProfile | undefined): Verdict {
    // The optional chaining lets a missing profile end here too. It is reported as unsupported,
    // while `profileStatus` has a code of its own for it.
    if (profile?.adapter !== 'openai-realtime')
      return {
        state: 'unsupported',
        code: 'provider.realtime.unsupported',
        message: 'Realtime requires an explicit native OpenAI realtime profile.',
      };
    // Asks for more than an operation's snapshot does, which needs only the realtime model for
    // this role. The same profile is the one chosen for text, so both are wanted here.
    if (profile.model === '' || !profile.realtimeModel)
      return incomplete('The realtime profile needs both a text model and a realtime model.');
    // Asks `hasCredential` directly, not `lacksCredential`: for realtime a credential is needed
    // whether or not the profile names one.
    if (!hasCredential(profile)) return missingSecret('The selected realtime profile requires a credential.');
    return { state: 'ready', code: 'provider.ready', message: 'Realtime profile is ready.' };
  }
}
