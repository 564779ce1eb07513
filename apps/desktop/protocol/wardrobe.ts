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
