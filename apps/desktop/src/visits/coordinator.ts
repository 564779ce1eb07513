/**
 * The server's model of the office: which machines are there, who has the pet that all share, and where each machine's
 * own pet is. It settles to whom a pet goes that has reached an edge of the screen. Times are the server's.
 */
import type { VisitClient, VisitEdge, VisitPet, VisitPoint, VisitState } from '../../protocol/visits';
import type { VisitTopology } from './contract';

export interface VisitCoordinatorOptions {
  staleClientMs: number;
  topology?: VisitTopology;
}

export class VisitCoordinator {
  /** In the order in which they came. */
  private readonly clients = new Map<string, VisitClient>();
  private readonly pets = new Map<string, VisitPet>();
  private readonly lastSequences = new Map<string, number>();
  /** Owners whose pet has been away from every edge since it came. Others would bounce straight back. */
  private readonly armedPets = new Set<string>();
  private readonly topology: VisitTopology;
  private current: string | null = null;
  /** Gets the shared pet as soon as it is heard of. */
  private preferred: string | null = null;
  private isArmed = false;

  constructor(private readonly options: VisitCoordinatorOptions) {
    this.topology = options.topology ?? new Map();
  }

  setPreferredHost(host: string | null): void {
    this.preferred = host;
    if (host !== null && this.clients.has(host)) this.giveSharedPetTo(host);
  }

  /** A pet that visits another machine stays there when its owner comes back. */
  register(host: string, position: VisitPoint | undefined, now: number, petId?: string): VisitState {
    this.clients.set(host, { host, lastSeen: now, position, petId });
    if (petId === undefined) this.forgetPet(host);
    else {
      const old = this.pets.get(host);
      this.pets.set(host, {
        ownerHost: host,
        petId,
        currentHost: old && this.clients.has(old.currentHost) ? old.currentHost : host,
        position: old?.position ?? position,
        activity: old?.activity,
      });
    }
    this.considerForSharedPet(host);
    return this.snapshot(now);
  }

  /** Nothing for a machine that isn't there. */
  claim(host: string, now: number): VisitState | undefined {
    if (!this.hasClient(host, now)) return undefined;
    this.preferred = host;
    this.giveSharedPetTo(host);
    return this.snapshot(now);
  }

  /** `ownerHost` names the pet that the report is about. */
  updatePosition(
    host: string,
    position: VisitPoint | undefined,
    edge: VisitEdge | null,
    now: number,
    ownerHost?: string,
  ): VisitState {
    this.clients.set(host, { host, lastSeen: now, position, petId: this.clients.get(host)?.petId });
    if (ownerHost !== undefined) this.updatePet(host, ownerHost, position, edge);
    this.considerForSharedPet(host);
    if (host === this.current && position) {
      if (!edge) this.isArmed = true;
      else if (this.isArmed) this.handOverSharedPet(host, edge);
    }
    return this.snapshot(now);
  }

  currentHost(): string | null {
    return this.current;
  }

  hasClient(host: string, now: number): boolean {
    this.prune(now);
    return this.clients.has(host);
  }

  /** Calls a pet back that is in company elsewhere. Nothing for any other. */
  publishActivity(ownerHost: string, now: number): VisitState | undefined {
    const pet = this.pets.get(ownerHost);
    if (!pet || pet.currentHost === ownerHost) return undefined;
    const company = [...this.pets.values()].filter(({ currentHost }) => currentHost === pet.currentHost);
    if (company.length < 2) return undefined;
    const sequence = Math.max((this.lastSequences.get(ownerHost) ?? -1) + 1, now);
    this.lastSequences.set(ownerHost, sequence);
    this.pets.set(ownerHost, { ...pet, activity: { kind: 'work', sequence, createdAt: now } });
    return this.snapshot(now);
  }

  /** Only the machine that a pet visits sends it home, and may say why. */
  returnPet(host: string, ownerHost: string, now: number, reason?: unknown): VisitState | undefined {
    const pet = this.pets.get(ownerHost);
    const owner = this.clients.get(ownerHost);
    if (!pet || !owner || pet.currentHost !== host || host === ownerHost) return undefined;
    const { petId } = pet;
    this.pets.set(ownerHost, {
      ownerHost,
      petId,
      currentHost: ownerHost,
      position: owner.position,
      ...(reason === 'unknown_pet' && { unknownTo: host }),
      ...(reason === 'clean_screen' && { unseenBy: host }),
    });
    this.armedPets.delete(ownerHost);
    return this.snapshot(now);
  }

  snapshot(now: number): VisitState {
    this.prune(now);
    return {
      enabled: true,
      currentHost: this.current,
      clients: [...this.clients.values()].sort((a, b) => a.host.localeCompare(b.host)),
      pets: [...this.pets.values()].sort((a, b) => a.ownerHost.localeCompare(b.ownerHost)),
      updatedAt: now,
    };
  }

  /** Forgets the machines that have fallen silent. Their pets go with them, their visitors go home. */
  private prune(now: number): void {
    for (const { host, lastSeen } of this.clients.values())
      if (now - lastSeen > this.options.staleClientMs) this.clients.delete(host);
    for (const pet of this.pets.values())
      if (!this.clients.has(pet.ownerHost)) this.forgetPet(pet.ownerHost);
      else if (!this.clients.has(pet.currentHost)) {
        this.pets.set(pet.ownerHost, { ...pet, currentHost: pet.ownerHost });
        this.armedPets.delete(pet.ownerHost);
      }
    if (this.current !== null && !this.clients.has(this.current)) {
      const [next = null] = this.clients.keys();
      this.giveSharedPetTo(next);
    }
  }

  private forgetPet(ownerHost: string): void {
    this.pets.delete(ownerHost);
    this.armedPets.delete(ownerHost);
  }

  private giveSharedPetTo(host: string | null): void {
    this.current = host;
    this.isArmed = false;
  }

  private considerForSharedPet(host: string): void {
    const isOrphan = this.current === null || !this.clients.has(this.current);
    if (isOrphan || (host === this.preferred && host !== this.current)) this.giveSharedPetTo(host);
  }

  /** Without a neighbour it goes on waiting at the edge. */
  private handOverSharedPet(from: string, edge: VisitEdge): void {
    const next = this.neighborOf(from, edge);
    if (next === undefined) return;
    this.preferred = next;
    this.giveSharedPetTo(next);
  }

  private updatePet(
    host: string,
    ownerHost: string,
    position: VisitPoint | undefined,
    edge: VisitEdge | null,
  ): void {
    const pet = this.pets.get(ownerHost);
    if (pet?.currentHost !== host) return;
    let currentHost = host;
    if (!edge) this.armedPets.add(ownerHost);
    else if (this.armedPets.delete(ownerHost) && position) currentHost = this.neighborOf(host, edge) ?? host;
    const { unknownTo, unseenBy, ...further } = pet;
    const whyHome = currentHost === host && { unknownTo, unseenBy };
    this.pets.set(ownerHost, { ...further, ...whyHome, currentHost, position });
  }

  /**
   * Where nobody has said who stands there, the names go round to the left and right. The other edges then lead nowhere: pets
   * stand on the lower one all day, and would leave as soon as somebody has put them there.
   */
  private neighborOf(host: string, edge: VisitEdge): string | undefined {
    const named = this.topology.get(host)?.[edge];
    if (named !== undefined && this.clients.has(named)) return named;
    const hosts = [...this.clients.keys()].sort();
    const at = hosts.indexOf(host);
    if (at < 0 || hosts.length < 2 || edge === 'up' || edge === 'down') return undefined;
    const step = edge === 'right' ? 1 : -1;
    return hosts.at((at + step) % hosts.length);
  }
}
