/** What a pet wears, and when. */

export const outfitWeekdays = ['sun', 'mon', 'tue', 'wed', 'thu', 'fri', 'sat'] as const;
export type OutfitWeekday = (typeof outfitWeekdays)[number];

export interface OutfitScheduleWhen {
  /** Clock times `HH:MM`; the window may pass midnight. */
  time?: { from: string; to: string };
  days?: OutfitWeekday[];
  /** Dates `MM-DD`, both included; the window may pass the year's end. */
  dates?: { from: string; to: string };
}

export interface OutfitScheduleRule {
  outfit: string;
  when: OutfitScheduleWhen;
  enabled?: false;
}

export interface PetOutfit {
  id: string;
  displayName: string;
  spritesheetPath: string;
}

export interface PetWardrobe {
  outfits: PetOutfit[];
  schedule: OutfitScheduleRule[];
}

/** One pet's stored choice of its owner. */
export interface PetWardrobePreference {
  outfit?: string;
  schedule?: OutfitScheduleRule[];
}

/** A pet's wardrobe as screens and menus show it. */
export interface PetWardrobeSnapshot {
  petId: string;
  outfits: { id: string; displayName: string }[];
  creatorSchedule: OutfitScheduleRule[];
  /** The one that counts: the owner's, if there is one. */
  schedule: OutfitScheduleRule[];
  scheduleCustomized: boolean;
  /** An outfit's id, `default`, or `auto` for the schedule. */
  choice: string;
  wearing: string;
  /** What the schedule alone would choose now. */
  scheduled: string;
  /** The rule of `schedule` that counts now, or -1. */
  activeRuleIndex: number;
}

/** What is left out stays as it is. */
export interface PetWardrobeUpdate {
  /** An outfit's id, `default`, or `auto` for the schedule. */
  outfit?: string;
  /** `null` returns to the creator's schedule. */
  schedule?: OutfitScheduleRule[] | null;
}
