/** A pet that stands in company on another machine goes home when an agent at home needs it. */
import type { VisitPet, VisitState } from '../../protocol/visits';

/** Whether the pet of a machine stands with others, wherever that is. */
export function isInCompany({ pets }: Pick<VisitState, 'pets'>, ownerHost: string): boolean {
  const place = pets.find(pet => pet.ownerHost === ownerHost)?.currentHost;
  return pets.filter(({ currentHost }) => currentHost === place).length >= 2;
}

export interface VisitWorkCall {
  ownerHost: string;
  sequence: number;
}

export interface VisitWorkActivityPlan {
  /** Calls that are new here. */
  observed: VisitWorkCall[];
  /** Those whose pets leave now. */
  departures: VisitWorkCall[];
}

export function planLanWorkActivities(
  localHost: string,
  { pets, updatedAt }: Pick<VisitState, 'pets' | 'updatedAt'>,
  seenSequences: ReadonlyMap<string, number>,
  longestCallMs: number,
): VisitWorkActivityPlan {
  const isInCompany = pets.filter(({ currentHost }) => currentHost === localHost).length >= 2;
  const called = pets.flatMap(pet => (pet.activity ? [{ ...pet, ...pet.activity }] : []));
  const observed = called.filter(({ ownerHost, sequence }) => sequence > (seenSequences.get(ownerHost) ?? 0));
  const isVisitor = ({ ownerHost, currentHost }: VisitPet) =>
    ownerHost !== localHost && currentHost === localHost;
  const departures = observed.filter(pet => {
    const ageMs = updatedAt - pet.createdAt;
    return isInCompany && isVisitor(pet) && ageMs >= 0 && ageMs <= longestCallMs;
  });
  const callOf = ({ ownerHost, sequence }: VisitWorkCall) => ({ ownerHost, sequence });
  return { observed: observed.map(callOf), departures: departures.map(callOf) };
}
