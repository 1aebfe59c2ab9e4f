const DAY_MS = 86_400_000;

/** The day key so many days later. Counted in UTC, where no clock change makes a day shorter. */
export const addDays = (day: string, days: number) =>
  new Date(Date.parse(day) + days * DAY_MS).toISOString().slice(0, 10);
