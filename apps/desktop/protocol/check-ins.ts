/** Now and then the pet asks how its person is, and takes the answer to their organization. */
import { notice, push, request } from './bridge';
import { ownCheck, params } from './check';

export const managerCheckInFeelingCodes = [
  'good',
  'steady',
  'stretched',
  'struggling',
  'need_support',
] as const;
export type ManagerCheckInFeelingCode = (typeof managerCheckInFeelingCodes)[number];

/** What the organization calls them. */
export type ManagerCheckInLabels = Record<ManagerCheckInFeelingCode, string>;

/** Who reads the answers. Without it nobody is asked. */
export interface ManagerCheckInVisibilityNotice {
  version: 1;
  text: string;
}

type DaysOfMonth = { dates: number[] } | { lastDay: true };

/** Dates are written as YYYY-MM-DD. 0 is Sunday, and 3 the last month of a quarter. */
export type ManagerCheckInRecurrence = { startsOn: string } & (
  | { kind: 'daily'; intervalDays: number }
  | { kind: 'weekly'; intervalWeeks: number; weekdays: number[] }
  | ({ kind: 'monthly'; intervalMonths: number } & DaysOfMonth)
  | ({ kind: 'quarterly'; quarterMonths: number[] } & DaysOfMonth)
);

interface Question {
  title: string;
  introduction: string;
  acknowledgement: string;
  notePlaceholder: string;
  labels: ManagerCheckInLabels;
}

export interface ManagerCheckInSchedule extends Question {
  id: string;
  revision: number;
  name: string;
  enabled: boolean;
  recurrence: ManagerCheckInRecurrence;
}

/** An answer that has arrived. */
export interface ManagerCheckInSubmission {
  id: string;
  clientGeneratedId: string;
  scheduleId: string;
  scheduleRevision: number;
  cycleId: string;
  cycleLocalDate: string;
  feelingCode: ManagerCheckInFeelingCode;
  note: string | null;
  /** ISO 8601. */
  submittedAt: string;
  /** As it was asked. */
  scheduleSnapshot: Question & {
    scheduleId: string;
    scheduleName: string;
    scheduleRevision: number;
    recurrence: ManagerCheckInRecurrence;
    visibilityNotice: ManagerCheckInVisibilityNotice;
  };
}

// What the Control Center sees

export interface ManagerCheckInsSnapshot {
  availability: 'available' | 'unenrolled' | 'unavailable';
  unavailableReason?: 'secure_storage_unavailable' | 'employee_identity_required';
  organization: { id: string; name: string } | null;
  /** Until the organization has been asked since the start, there is none, and both lists are empty. */
  visibilityNotice: ManagerCheckInVisibilityNotice | null;
  schedules: ManagerCheckInSchedule[];
  /** The newest first. */
  submissions: ManagerCheckInSubmission[];
  /** The pet doesn't ask on this computer. */
  devicePaused: boolean;
  /** ISO 8601. */
  lastSyncAt?: string;
  /** A sentence. */
  lastError?: string;
  /** See `ManagerCheckInPetSnapshot`. */
  isAnswerKept: boolean;
  lateAnswer?: LateAnswer;
}

/** A kept answer that the organization no longer took, for it asks something else by now. The next one may use its note. */
export interface LateAnswer {
  scheduleId: string;
  note: string | null;
}

export interface ManagerCheckInHistoryPage {
  submissions: ManagerCheckInSubmission[];
  /** Leads to what is older. */
  nextCursor: string | null;
}

// What the pet sees

export interface ManagerCheckInPetSnapshot {
  /** How many are due today. */
  pendingCount: number;
  /** The first of them: only that can be answered. */
  activeItem: ManagerCheckInPetItem | null;
  /**
   * The last answer couldn't be sent yet. It is kept, and sent as soon as the organization can be reached. Until then
   * nothing else is due.
   */
  isAnswerKept: boolean;
}

export interface ManagerCheckInPetItem extends Question {
  /** What its person has written when it was asked before, and nobody has read. */
  unreadNote?: string | undefined;
  scheduleId: string;
  scheduleRevision: number;
  /** The schedule on this day. */
  cycleId: string;
  cycleLocalDate: string;
  visibilityNotice: ManagerCheckInVisibilityNotice;
}

/** What the pet says by itself. */
export interface CheckInOffer {
  /** Due now. */
  item: ManagerCheckInPetItem | null;
  /** Whoever was promised that it goes out hears of that first. */
  lateAnswer: LateAnswer | undefined;
}

/** An answer. The first three come from the item. */
export interface ManagerCheckInSubmissionInput {
  scheduleId: string;
  scheduleRevision: number;
  cycleId: string;
  feelingCode: ManagerCheckInFeelingCode;
  /** At most 500 UTF-16 code units. */
  note?: string | null;
}

/** Told while the panel above the pet is open, and just before it opens. */
export const defaultPetCheckInEvent = push(
  'burrowly:default-pet-check-in-event',
  ownCheck<[ManagerCheckInPetSnapshot]>(),
);
export const defaultPetCheckInOpen = notice('burrowly:default-pet-check-in-open', params());
export const defaultPetCheckInClose = notice('burrowly:default-pet-check-in-close', params());
/** Answers what there is after it. A refusal is an error that people can read. */
export const defaultPetCheckInSubmit = request<ManagerCheckInPetSnapshot>()(
  'burrowly:default-pet-check-in-submit',
  ownCheck<[ManagerCheckInSubmissionInput]>(),
);
