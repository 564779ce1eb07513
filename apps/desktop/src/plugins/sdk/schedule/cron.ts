/** Cron expressions of five fields, in local time. */

export interface CronExpression {
  minutes: ReadonlySet<number>;
  hours: ReadonlySet<number>;
  daysOfMonth: ReadonlySet<number>;
  months: ReadonlySet<number>;
  /** Sunday is 0. */
  daysOfWeek: ReadonlySet<number>;
  /** Where both kinds of days are named, one of them is enough. */
  namesBothDays: boolean;
}

const ranges = [
  [0, 59],
  [0, 23],
  [1, 31],
  [1, 12],
  [0, 7],
] as const;

/** Whatever matches at all, also on the 29th of February, matches within this time. */
const searchMs = 4 * 366 * 86_400_000;

export function parseCronExpression(text: string): CronExpression {
  const fields = text.trim().split(/\s+/);
  if (fields.length !== 5) throw new Error('Cron expressions must have 5 fields (m h dom mon dow).');
  const [minutes, hours, daysOfMonth, months, daysOfWeek] = fields.map((field, at) =>
    parseField(field, ...(ranges[at] as readonly [number, number])),
  ) as [number[], number[], number[], number[], number[]];
  return {
    minutes: new Set(minutes),
    hours: new Set(hours),
    daysOfMonth: new Set(daysOfMonth),
    months: new Set(months),
    daysOfWeek: new Set(daysOfWeek.map(day => day % 7)),
    namesBothDays: fields[2] !== '*' && fields[4] !== '*',
  };
}

function parseField(field: string, first: number, last: number): number[] {
  if (field.length > 64) throw new Error('Invalid cron field.');
  return field.split(',').flatMap(part => {
    const [, base, stepText] = /^(.*?)(?:\/(\d+))?$/.exec(part) as unknown as [string, string, string?];
    const step = Number(stepText ?? 1);
    if (step < 1 || step > last) throw new Error('Invalid cron step.');
    const [, start, end] = /^(\d+)(?:-(\d+))?$/.exec(base === '*' ? `${first}-${last}` : base) ?? [];
    if (start === undefined) throw new Error('Invalid cron value.');
    const from = Number(start);
    const to = Number(end ?? (stepText ? last : start));
    if (from < first || to > last || from > to) throw new Error('Cron value out of range.');
    return Array.from({ length: Math.floor((to - from) / step) + 1 }, (_, at) => from + at * step);
  });
}

/**
 * The first matching minute after a moment, or none. A minute that the clock skips in spring never matches, and one that
 * it repeats in autumn does so once.
 */
export function nextCronRunMs(expression: CronExpression, after: number): number | undefined {
  const { minutes, hours, daysOfMonth, months, daysOfWeek, namesBothDays } = expression;
  function isDay(date: Date): boolean {
    const fits = [daysOfMonth.has(date.getDate()), daysOfWeek.has(date.getDay())];
    return namesBothDays ? fits.includes(true) : !fits.includes(false);
  }

  let at = new Date(after);
  at.setSeconds(0, 0);
  while (at.getTime() <= after + searchMs) {
    const [year, month, day, hour] = [at.getFullYear(), at.getMonth(), at.getDate(), at.getHours()];
    if (!months.has(month + 1)) at = new Date(year, month + 1, 1);
    else if (!isDay(at)) at = new Date(year, month, day + 1);
    else if (!hours.has(hour)) at = new Date(year, month, day, hour + 1);
    // In an hour that comes twice, local time leads back to its first pass.
    else if (!minutes.has(at.getMinutes()) || at.getTime() <= after)
      at = new Date(year, month, day, hour, at.getMinutes() + 1);
    else return at.getTime();
  }
  return undefined;
}
