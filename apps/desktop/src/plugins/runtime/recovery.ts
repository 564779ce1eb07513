/** Brings back plugins that ended by no fault of their own, and notices when somebody may wait for one that is down. */
import type { PluginInspectorState } from '../../../protocol/plugins';

/** A failure of the program or of the machine: it may go well next time. */
export class PassingFailure extends Error {}

/** What a plugin still had to run when it failed, by the ids that it gave them. */
export type InterruptedSchedules = ReadonlyMap<string, PluginInspectorState['schedules'][number]>;

/** `passing` is the program's or the machine's, `foreign` that of another plugin, whom it won't meet again. */
export type PluginFault = 'own' | 'passing' | 'foreign';

export interface PluginRecovery {
  /** Answers what it has to make up for. */
  starts(id: string): InterruptedSchedules;
  hasStarted(id: string): void;
  /** Answers how soon it starts again, if it does so by itself. */
  failed(id: string, schedules: InterruptedSchedules, fault: PluginFault): number | undefined;
  /** It doesn't start by itself any more. */
  cancel(id: string): void;
  /** Nobody wants it to run. */
  forget(id: string): void;
}

export interface PluginRecoveryDeps {
  start(id: string): void;
  isDown(id: string): boolean;
  /** They are down, and had something to do by now. Each is told of once, until it has been well for a while. */
  missed(ids: string[]): void;
}

/** How long each new try waits. The last pause stays: so rare a start costs nothing, whatever the plugin does to its process. */
const pausesMs = [0, 5_000, 30_000, 180_000, 900_000, 3_600_000];
/** Who has run for so long is well again. */
const steadyMs = 600_000;
/** Whoever is back by then is hardly late. */
const patienceMs = 120_000;
const longestWaitMs = 3_600_000;

interface Patient {
  tries: number;
  /** None while it is down. */
  startedAt?: number | undefined;
  schedules: InterruptedSchedules;
  isTold: boolean;
  timer?: NodeJS.Timeout;
}

const newPatient = (): Patient => ({ tries: 0, schedules: new Map(), isTold: false });

export function createPluginRecovery({ start, isDown, missed }: PluginRecoveryDeps): PluginRecovery {
  const patients = new Map<string, Patient>();
  let watching: NodeJS.Timeout | undefined;

  const lateAfterMs = ({ schedules, isTold }: Patient) =>
    isTold
      ? Number.POSITIVE_INFINITY
      : Math.min(...Array.from(schedules.values(), ({ nextRunMs }) => nextRunMs)) + patienceMs - Date.now();

  function watch(): void {
    clearTimeout(watching);
    const nextMs = Math.min(...Array.from(patients.values(), lateAfterMs).filter(leftMs => leftMs > 0));
    if (Number.isFinite(nextMs)) watching = setTimeout(look, Math.min(nextMs, longestWaitMs)).unref();
  }

  function look(): void {
    const late = [...patients].filter(([id, patient]) => lateAfterMs(patient) <= 0 && isDown(id));
    for (const [, patient] of late) patient.isTold = true;
    if (late.length > 0) missed(late.map(([id]) => id));
    watch();
  }

  /** One that has run well is as good as new. */
  function patientOf(id: string): Patient {
    const known = patients.get(id);
    const isWell = known?.startedAt !== undefined && Date.now() - known.startedAt >= steadyMs;
    const patient = known && !isWell ? known : newPatient();
    patients.set(id, patient);
    return patient;
  }

  return {
    starts(id) {
      const patient = patientOf(id);
      patient.startedAt = undefined;
      return patient.schedules;
    },
    hasStarted: id => void Object.assign(patientOf(id), { startedAt: Date.now(), schedules: new Map() }),
    failed(id, schedules, fault) {
      const hasRun = patients.get(id)?.startedAt !== undefined;
      const patient = patientOf(id);
      patient.startedAt = undefined;
      patient.schedules = new Map([...patient.schedules, ...schedules]);
      // It isn't down yet.
      setImmediate(look);
      if (fault === 'own') return undefined;
      if (fault === 'foreign') {
        patient.timer = setTimeout(start, 0, id).unref();
        return 0;
      }
      // One that can't even start won't do so a moment later.
      if (!hasRun) patient.tries ||= 1;
      const pauseMs = pausesMs[Math.min(patient.tries++, pausesMs.length - 1)] as number;
      patient.timer = setTimeout(start, pauseMs, id).unref();
      return pauseMs;
    },
    cancel: id => clearTimeout(patients.get(id)?.timer),
    forget: id => void patients.delete(id),
  };
}
