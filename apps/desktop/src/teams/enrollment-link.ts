export interface TeamEnrollmentLink {
  intentId: string;
}

/** `burrowly://teams/enroll?intent=…` and nothing beside it. */
export function parseTeamEnrollmentLink(value: unknown): TeamEnrollmentLink | null {
  if (typeof value !== 'string' || value.length > 4096 || !URL.canParse(value)) return null;
  const { protocol, host, pathname, hash, username, password, searchParams } = new URL(value);
  const isForTeams = protocol === 'burrowly:' && host === 'teams' && pathname === '/enroll';
  if (!isForTeams || hash || username || password) return null;
  const [[name, intentId] = [], ...others] = searchParams;
  return name === 'intent' && others.length === 0 && isTeamIntentId(intentId) ? { intentId } : null;
}

export const isTeamIntentId = (value: unknown): value is string =>
  typeof value === 'string' && /^[\w-]{1,128}$/.test(value);
