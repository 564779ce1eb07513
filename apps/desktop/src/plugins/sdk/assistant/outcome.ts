/** How an assistant's use of a capability ended. */

export type AssistantCapabilityOutcome =
  { ok: true; result: Record<string, unknown> } | { ok: false; error: AssistantCapabilityFailure };

export interface AssistantCapabilityFailure {
  /** How far it came. */
  stage: 'handle' | 'lifecycle' | 'input' | 'handler' | 'result';
  code: string;
  message: string;
  /** Only something that its user didn't say is missing. */
  missingInformation?: true;
}

export class CapabilityError extends Error {
  constructor(
    readonly stage: AssistantCapabilityFailure['stage'],
    readonly code: string,
    message: string,
    readonly isMissingInformation = false,
  ) {
    super(message);
  }
}
