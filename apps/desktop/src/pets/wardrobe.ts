/** Dresses the pets: which outfit each wears now, the change when the schedule says so, and the owner's choices. */
import { isRecord } from '../../protocol/check';
import type { AppState } from '../../protocol/state';
import type {
  OutfitScheduleRule,
  PetOutfit,
  PetWardrobe,
  PetWardrobePreference,
  PetWardrobeSnapshot,
  PetWardrobeUpdate,
} from '../../protocol/wardrobe';
import { inActiveLanguage } from '../i18n';
import type { Log } from '../log';
import { builtInPet, builtInPetWardrobe } from './built-in-pet';
import { assertSafePetId, petSourceOf } from './folders';
import type { InstalledPets } from './installed-pets';
import {
  automaticOutfitChoice,
  findActiveOutfitRuleIndex,
  findScheduledOutfitId,
  getEffectiveOutfitSchedule,
  isWardrobeOutfit,
  localTimeOf,
  maxOutfitScheduleRules,
  parseOutfitScheduleRule,
  resolveWornOutfitId,
} from './wardrobe-rules';

export interface WardrobeDeps {
  log: Log;
  state: {
    getAppStateSnapshot(): Pick<AppState, 'pets'>;
    getPetWardrobePreference(petId: string): PetWardrobePreference | undefined;
    setPetWardrobePreference(petId: string, preference: PetWardrobePreference | undefined): unknown;
  };
  installedPets: Pick<InstalledPets, 'readInstalledPetMetadata'>;
  /** Asks every window that shows the pet to render it anew. */
  refreshPetWindowsForPetId(petId: string, reason: 'outfit-schedule' | 'outfit-preference'): void;
  /** The clock; a test may bring its own. */
  now?: () => Date;
}

export interface WardrobeService {
  /** The outfit to render now. From then on the pet is watched, and refreshed when its schedule changes it. */
  resolveRenderedPetOutfit(petId: string, wardrobe?: PetWardrobe): string;
  /** None for a pet that isn't installed or has no wardrobe. */
  getPetWardrobeSnapshot(petId: string): Promise<PetWardrobeSnapshot | null>;
  /**
   * A field left out stays as it was; `auto` as the outfit and null as the schedule give the
   * choice back. An update that is refused rejects and stores nothing.
   */
  updatePetWardrobe(petId: string, update: PetWardrobeUpdate): Promise<PetWardrobeSnapshot | null>;
}

const minuteMs = 60_000;
/** After the whole minute, so that a clock which runs a little ahead doesn't hide the change for another minute. */
const checkDelayMs = 250;

/**
 * Remembers what each rendered pet wears and compares it with the schedule after each minute. A
 * pet enters by being rendered and leaves when its outfit changes, so only rendering keeps it
 * watched.
 */
export function createWardrobeService(deps: WardrobeDeps): WardrobeService {
  const { log, state, installedPets, refreshPetWindowsForPetId, now = () => new Date() } = deps;
  // The outfit is the one last rendered, and the wardrobe is kept beside it so that a check need
  // not read it again.
  const worn = new Map<string, { wardrobe: PetWardrobe; outfit: string }>();
  let timer: NodeJS.Timeout | undefined;

  // Reads the stored preference on each call, so a check follows the owner's latest choice.
  const resolveOutfit = (petId: string, wardrobe: PetWardrobe, at = now()) =>
    resolveWornOutfitId(wardrobe, state.getPetWardrobePreference(petId), localTimeOf(at));

  function watch(): void {
    // One timer serves all pets, however many are rendered.
    if (timer) return;
    // Counted from the clock, not a fixed minute, so delays don't add up: at 21:58:40.000 it waits
    // 60000 - 40000 + 250 = 20250 ms. Unreferenced, the timer doesn't keep the process running.
    timer = setTimeout(checkSchedules, minuteMs - (now().getTime() % minuteMs) + checkDelayMs).unref();
  }

  function checkSchedules(): void {
    // Cleared first, since `watch` does nothing while a timer is noted and the checks would end
    // here.
    timer = undefined;
    // One moment for all pets, so that a minute which turns during the loop can't split them.
    const at = now();
    // Goes through a copy, because a refresh may render at once and put its pet back, and a map
    // visits entries added while it is being walked.
    for (const [petId, { wardrobe, outfit }] of [...worn]) {
      const next = resolveOutfit(petId, wardrobe, at);
      if (next === outfit) continue;
      log.info('pet.wardrobe', 'scheduled outfit change', { petId, from: outfit, to: next });
      // Its windows render it again and so bring it back; a pet without windows is forgotten here.
      worn.delete(petId);
      refreshPetWindowsForPetId(petId, 'outfit-schedule');
    }
    if (worn.size > 0) watch();
  }

  async function readWardrobe(petId: string): Promise<PetWardrobe | undefined> {
    const pet = state.getAppStateSnapshot().pets.installed.find(({ id }) => id === petId);
    if (!pet) return undefined;
    // The built-in wardrobe is part of the program, so no metadata is read for it.
    if (pet.id === builtInPet.id) return builtInPetWardrobe;
    assertSafePetId(petId);
    return (await installedPets.readInstalledPetMetadata(petId, petSourceOf(pet))).wardrobe;
  }

  async function getPetWardrobeSnapshot(petId: string): Promise<PetWardrobeSnapshot | null> {
    const wardrobe = await readWardrobe(petId);
    if (!wardrobe) return null;
    // Read after the wardrobe has arrived, so the snapshot shows a choice stored during the wait.
    const preference = state.getPetWardrobePreference(petId);
    const schedule = getEffectiveOutfitSchedule(wardrobe, preference);
    const at = localTimeOf(now());
    const chosen = preference?.outfit;
    // Choice, worn outfit and active rule come from one preference and one moment, so they fit
    // together. The index points into `schedule`, not the creator's, and is -1 when no rule
    // matches.
    return {
      petId,
      outfits: wardrobe.outfits.map(({ id, displayName }: PetOutfit) => ({
        id,
        displayName: inActiveLanguage(displayName),
      })),
      creatorSchedule: wardrobe.schedule,
      schedule,
      scheduleCustomized: preference?.schedule !== undefined,
      choice: chosen !== undefined && isWardrobeOutfit(wardrobe, chosen) ? chosen : automaticOutfitChoice,
      wearing: resolveWornOutfitId(wardrobe, preference, at),
      scheduled: findScheduledOutfitId(wardrobe, schedule, at),
      activeRuleIndex: findActiveOutfitRuleIndex(wardrobe, schedule, at),
    };
  }

  return {
    resolveRenderedPetOutfit(petId, wardrobe) {
      if (!wardrobe) {
        // Without a wardrobe nothing can change by schedule, so an earlier watch ends.
        worn.delete(petId);
        return resolveWornOutfitId(undefined, undefined, localTimeOf(now()));
      }
      const outfit = resolveOutfit(petId, wardrobe);
      // Noted for the next check, which refreshes the pet only if the outfit then differs from
      // this one.
      worn.set(petId, { wardrobe, outfit });
      watch();
      return outfit;
    },

    getPetWardrobeSnapshot,

    async updatePetWardrobe(petId, update) {
      if (!isRecord(update)) throw new Error('Invalid wardrobe update.');
      const wardrobe = await readWardrobe(petId);
      if (!wardrobe) throw new Error('This pet has no wardrobe.');
      // Worked out in full before anything is stored, so an error leaves the old preference as it
      // was.
      const { outfit, schedule } = applyUpdate(wardrobe, state.getPetWardrobePreference(petId) ?? {}, update);
      // Keys without a value are left out. An empty schedule counts as a value and is stored.
      state.setPetWardrobePreference(petId, { ...(outfit && { outfit }), ...(schedule && { schedule }) });
      log.info('pet.wardrobe', 'wardrobe preference updated', {
        petId,
        outfit: outfit ?? automaticOutfitChoice,
        scheduleCustomized: schedule !== undefined,
      });
      // Forgotten before the refresh, so that the render it brings notes the new outfit and a
      // check can't compare with the old one.
      worn.delete(petId);
      refreshPetWindowsForPetId(petId, 'outfit-preference');
      return getPetWardrobeSnapshot(petId);
    },
  };
}

function applyUpdate(
  wardrobe: PetWardrobe,
  preference: PetWardrobePreference,
  { outfit, schedule }: PetWardrobeUpdate,
): PetWardrobePreference {
  // A copy, so that the stored object stays whole if a later part is refused.
  const next = { ...preference };
  if (outfit === automaticOutfitChoice) delete next.outfit;
  else if (outfit !== undefined) {
    if (!isWardrobeOutfit(wardrobe, outfit)) throw new Error('Unknown outfit.');
    next.outfit = outfit;
  }
  if (schedule === null) delete next.schedule;
  else if (schedule !== undefined) next.schedule = parseOwnSchedule(wardrobe, schedule);
  return next;
}

/**
 * One bad rule refuses the whole schedule, unlike in stored choices, where it is dropped, so the
 * owner's edit is not shortened unnoticed.
 */
function parseOwnSchedule(wardrobe: PetWardrobe, schedule: unknown): OutfitScheduleRule[] {
  if (!Array.isArray(schedule) || schedule.length > maxOutfitScheduleRules)
    throw new Error('Invalid outfit schedule.');
  return schedule.map(candidate => {
    const rule = parseOutfitScheduleRule(candidate);
    if (!isWardrobeOutfit(wardrobe, rule.outfit))
      throw new Error(`Outfit schedule references an unknown outfit: ${rule.outfit}`);
    return rule;
  });
}
